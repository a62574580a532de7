/*
 * Builds the printable HTML of the monthly recap and of a single teacher's slip. Both papers make
 * a letterhead, column titles, table lines and signatures, and hand them to one function that sets
 * them on an A4 sheet. Lines are strings of finished cells, so text has to be escaped when a cell
 * is made. The slip walks through each day of the month, taking the recorded entry if there is one
 * and otherwise working out what to say of the day.
 */
import { legibleColour } from '@/core/branding/brandingConfig';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { A4, sheetMark } from '@/core/documents/paper';
import { buildPrintFooter } from '@/core/documents/printStyle';
import { parseDay, weekdayName } from '@/core/lib/dates';
import { escapeHtml } from '@/core/lib/html';
import {
  attendancePercent,
  type DayEntry,
  daysOf,
  formatJamRekap,
  isDayOff,
  type MonthRecap,
  monthText,
  type StatusClass,
  statusClass,
  type TeacherRecap,
} from '../shared/recapRules';

export const MODE_LABELS = {
  dinamis: 'Sesuai Jam Mengajar (Dinamis)',
  tetap: 'Jam Masuk Tetap',
};

/** Dark enough for cheap printers and copies. */
const COLOURS: Record<StatusClass, string> = {
  hadirTepat: '#047857',
  telat: '#b45309',
  sakit: '#4338ca',
  izin: '#6d28d9',
  alpha: '#b91c1c',
  none: '#475569',
};
/**
 * For what matters least on a slip: a missing arrival and days without a schedule.
 */
const FAINT = '#64748b';

/** The school's letterhead and colour. */
export interface Stationery {
  kop: MasterKopConfig;
  colour: string;
}

/**
 * Puts its content in as it stands, so free text must be escaped before it gets here, as slipLine
 * does with the status.
 */
const cell = (content: string | number, style = '') =>
  `<td style="text-align:center;${style}">${content}</td>`;
/**
 * Escapes its text itself: what is passed in must be plain, or its entities would show on paper.
 */
const named = (text: string, style = '') => `<td style="${style}">${escapeHtml(text)}</td>`;

/**
 * The padding is a parameter because a slip has up to 31 lines to fit on its sheet and needs
 * tighter rows than the recap.
 */
const tableStyle = (colour: string, padding: string) => `<style>
.rekap{width:calc(100% - 1px);margin:8px 0 0;border-collapse:collapse;font-size:10.5px;line-height:1.3}
.rekap tr,.rekap .akhir{break-inside:avoid}
.rekap th,.rekap td{padding:${padding};border:1px solid #cbd5e1}
.rekap th{background:${legibleColour(colour)};color:#fff;font-size:10px;text-transform:uppercase}
.rekap tr:nth-child(even) td{background:#f8fafc}
.rekap .ttd td{padding:0;border:0;background:none}
</style>`;

/**
 * The heading, titles, lines and signatures are all HTML and go in unescaped. Each line holds the
 * cells of one row without the row's own tag, and has to have as many cells as there are titles.
 */
interface PaperParts {
  heading: string;
  titles: readonly string[];
  lines: readonly string[];
  signatures: string;
  colour: string;
  padding: string;
}

/** The last two lines go with the signatures, which never stand alone on a sheet. */
function sheet({ heading, titles, lines, signatures, colour, padding }: PaperParts): string {
  const row = (line: string) => `<tr>${line}</tr>`;
  const head = titles.map(title => `<th>${title}</th>`).join('');
  // The body is split in two, and the second part may not break across pages. Of 23 lines, 21 go
  // in the first part and 2 stay with the signatures; with one line the first part is empty, and
  // with none only the signatures are left.
  return `${tableStyle(colour, padding)}<article data-sheet="${sheetMark(A4)}" style="box-sizing:border-box;width:${A4.width}mm;padding:${A4.margin.map(side => `${side}mm`).join(' ')}">
${heading}
<table class="rekap"><thead>${row(head)}</thead><tbody>${lines.slice(0, -2).map(row).join('')}</tbody>
<tbody class="akhir">${lines.slice(-2).map(row).join('')}<tr class="ttd"><td colspan="${titles.length}">${signatures}${buildPrintFooter()}</td></tr></tbody></table>
</article>`;
}

/**
 * Has to keep the order of COUNTER_TITLES, since cells and titles are matched by position alone.
 */
const COUNTERS = ['hadirTepat', 'telat', 'sakit', 'izin', 'alpha'] as const;
const COUNTER_TITLES = ['Tepat', 'Telat', 'Sakit', 'Izin', 'Alpha'];

/** The recap of all teachers, with the signature of whoever prints it. */
export function recapPaper(
  { month, mode, teachers }: MonthRecap,
  { kop, colour }: Stationery,
  petugas: string,
) {
  const isDynamic = mode === 'dinamis';
  const heading = generateMasterKopHtml(kop, {
    title: 'REKAPITULASI KEHADIRAN GURU & TENAGA PENDIDIK',
    subtitle: `Periode: <b>${monthText(month)}</b> &bull; Mode Kehadiran: <b>${MODE_LABELS[mode]}</b>`,
  });
  // The optional second title must depend on the same condition as the cell for teaching days
  // below, or the columns after it shift.
  const titles = [
    'No',
    'Nama Guru',
    ...(isDynamic ? ['Hari Mengajar'] : []),
    ...COUNTER_TITLES,
    'Tot. Hadir',
    isDynamic ? 'Target' : 'Tdk Hadir',
  ];
  // In 'tetap' mode the cell for teaching days is false, and the filter takes it out before
  // joining. Zeros are not lost by this, as they are already wrapped in a cell.
  const lines = teachers.map((teacher, index) =>
    [
      cell(index + 1),
      named(teacher.nama, 'font-weight:700'),
      isDynamic &&
        named(teacher.hariMengajar.join(', ') || 'Sesuai Jadwal', 'white-space:nowrap;font-size:9.5px'),
      ...COUNTERS.map(counter => cell(teacher[counter], `color:${COLOURS[counter]};font-weight:700`)),
      cell(teacher.totalHadir),
      cell(isDynamic ? `${teacher.totalHadir}/${teacher.targetHari}` : teacher.totalTidakHadir),
    ]
      .filter(Boolean)
      .join(''),
  );
  const signatures = generateMasterSignatureHtml(
    kop,
    { nama: petugas, jabatan: 'Petugas Rekapitulasi' },
    { rightTitle: '&nbsp;<br>Petugas Rekapitulasi' },
  );
  return sheet({ heading, titles, lines, signatures, colour, padding: '5.5px 6px' });
}

/** What a slip says of a day on which nobody was missed; null for weekends, which it leaves out. */
function emptyStatus(
  day: string,
  { mode, hariKerja, liburLabelMap }: MonthRecap,
  { hariMengajar }: TeacherRecap,
): string | null {
  // The order of the checks matters. A day off is left out even when a holiday falls on it, and a
  // holiday's name goes before the remark that nothing was scheduled. A working day that gets
  // through all of them shows a dash, for example one still to come.
  const date = parseDay(day);
  if (isDayOff(date.getDay(), hariKerja)) return null;
  const holiday = liburLabelMap.get(day);
  if (holiday) return holiday;
  if (mode === 'dinamis' && !hariMengajar.includes(weekdayName(date))) return 'Tidak Ada Jadwal';
  return '-';
}

/**
 * The entry may be missing, in which case both times come out as dashes and only the status tells
 * about the day.
 */
function slipLine(day: string, entry: DayEntry | undefined, status: string, colour: string): string {
  const arrival = formatJamRekap(entry?.jam_masuk);
  // Matches the text that emptyStatus gives for days without a schedule, in any case of letters.
  // Such days are printed faintly instead of in the colour of a status class.
  const isFree = /tidak ada jadwal|non jadwal/i.test(status);
  return [
    cell(Number(day.slice(8))),
    named(weekdayName(parseDay(day))),
    cell(arrival, `color:${arrival === '-' ? FAINT : legibleColour(colour)}`),
    cell(formatJamRekap(entry?.jam_pulang)),
    cell(escapeHtml(status), `font-weight:700;color:${isFree ? FAINT : COLOURS[statusClass(status)]}`),
  ].join('');
}

function slipSummary(teacher: TeacherRecap, { month, mode }: MonthRecap, colour: string): string {
  const { nama, hariMengajar, hadirTepat, telat, sakit, izin, alpha, totalHadir, targetHari } = teacher;
  // Left out when there are no teaching days, so the label never stands without a list.
  const schedule =
    mode === 'dinamis' && hariMengajar.length > 0 ? ` &bull; Jadwal: ${hariMengajar.join(', ')}` : '';
  // Without days due there is no percentage to give, and the line ends after the two numbers.
  const percent = targetHari > 0 ? ` (${attendancePercent(teacher)}%)` : '';
  const accent = `color:${legibleColour(colour)};font-weight:700`;
  return `<div style="display:flex;justify-content:space-between;gap:16px;margin:8px 0;padding:8px 12px;border:1px solid #cbd5e1;border-radius:6px;font-size:11px;line-height:1.6">
<div>Nama Guru: <span style="font-size:13px;${accent}">${escapeHtml(nama)}</span><br>Periode: <b>${monthText(month)}</b><br>Mode Absensi: <b>${MODE_LABELS[mode]}</b>${schedule}</div>
<div style="text-align:right;white-space:nowrap">Hadir Tepat: <b>${hadirTepat}</b> hari | Terlambat: <b>${telat}</b> hari<br>Sakit/Izin: <b>${sakit + izin}</b> hari | Alpha: <b style="color:${COLOURS.alpha}">${alpha}</b> hari<br><span style="${accent}">Target Kehadiran: ${totalHadir} / ${targetHari} Hari${percent}</span></div>
</div>`;
}

/** The month of one teacher, day by day, on one sheet. */
export function slipPaper(recap: MonthRecap, teacher: TeacherRecap, { kop, colour }: Stationery): string {
  const heading = generateMasterKopHtml(kop, {
    title: 'SLIP REKAPITULASI KEHADIRAN GURU',
    subtitle: `Periode: <b>${monthText(recap.month)}</b> &bull; Mode Absensi: <b>${MODE_LABELS[recap.mode]}</b>`,
  });
  // Goes through the whole month, not just the recorded days, so that days without an entry get
  // their line as well.
  const lines = daysOf(recap.month).flatMap(day => {
    const entry = teacher.dailyData.find(({ tanggal }) => tanggal === day);
    // A recorded entry goes before the rules for empty days, which is why a check-in on a free
    // Saturday is printed. An entry with an empty status gets a dash and keeps its line.
    const status = entry ? entry.status || '-' : emptyStatus(day, recap, teacher);
    // An empty array adds nothing to the flattened list, so a day off without an entry leaves no
    // blank row.
    return status === null ? [] : [slipLine(day, entry, status, colour)];
  });
  const signatures = generateMasterSignatureHtml(
    kop,
    { nama: teacher.nama, jabatan: 'Guru Pengampu' },
    { rightTitle: '&nbsp;<br>Guru Bersangkutan' },
  );
  // The same five columns in both modes, in the order in which slipLine writes its cells.
  const titles = ['Tgl', 'Hari', 'Jam Masuk', 'Jam Pulang', 'Status'];
  // The summary goes into the heading and so stands above the table, between the letterhead and
  // the first day.
  return sheet({
    heading: heading + slipSummary(teacher, recap, colour),
    titles,
    lines,
    signatures,
    colour,
    padding: '2.5px 8px',
  });
}
