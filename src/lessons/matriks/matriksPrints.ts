/*
 * Turns a pull into the HTML of three prints: a month by days, the sessions in sheets of fourteen
 * columns, and the absences by subject. Letters, counts and percentages come from matriksData;
 * here they only become table cells, coloured by one shared table of classes. Each print builds
 * its body as a string, adds signatures and a closing line, and passes it through documentOf with
 * its own CSS. The daily and session prints derive their row height from the number of students,
 * to keep a class on its sheet.
 */
import { chunked } from '@/core/backend/paged';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { headSignature, signatureBlock } from '@/core/documents/masterKopHtml';
import { escapeHtml } from '@/core/lib/html';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import { closingLine, uprightHead, uprightStyle } from '../reportParts';
import {
  type Absences,
  fitsOneSheet,
  getLabelPeriode,
  type MatrixStudent,
  monthDays,
  monthLabel,
  type Pull,
  type Session,
  sessionCounts,
  sessionDate,
  sessionLetter,
  studentMonths,
  subjectTally,
  taughtDays,
} from './matriksData';

/** Whose class it is, and who signs. */
export interface Homeroom {
  /**
   * Holds the class, not the teacher: it stands after "Kelas:", while the teacher's name is in
   * nama.
   */
  waliKelas: string;
  nama: string;
  nip?: string;
}

export interface MatriksPrint {
  user: Homeroom;
  kop: MasterKopConfig;
  students: readonly MatrixStudent[];
  pull: Pull;
}

/**
 * Upper case comes first, so that the entities which escaping writes are left as they are. Null
 * gives an empty text.
 */
const upper = (text: string | null | undefined) => escapeHtml((text ?? '').toUpperCase());
/**
 * Zero shows as a dash, so that the real counts stand out in a full table.
 */
const orDash = (count: number) => (count > 0 ? String(count) : '-');

/** The letters, their inks and grounds; the sheets of all three prints share them. */
const STYLE = `
.matriks{font-family:Inter,'Inter Variable',sans-serif;color:#0f172a;background:#fff}
.matriks table{width:100%;border-collapse:collapse;margin:6px 0}
.matriks th,.matriks td{border:1px solid #cbd5e1;text-align:center;color:inherit}
.matriks th{letter-spacing:0;color:#0f172a}
.matriks .nama{text-align:left;overflow:hidden;white-space:nowrap;text-overflow:ellipsis}
.matriks .st-h{color:#166534;background:#f0fdf4}
.matriks .st-t{color:#b45309;background:#fefce8}
.matriks .st-i{color:#1d4ed8;background:#eff6ff}
.matriks .st-s{color:#4338ca;background:#e0e7ff}
.matriks .st-a{color:#b91c1c;background:#fef2f2}
.matriks td:is(.st-h,.st-t,.st-i,.st-s,.st-a){font-weight:700}
.matriks .st-empty{color:#cbd5e1}
.matriks .col-sun{color:#dc2626;background:#fee2e2;font-weight:700}
.matriks .kepala{display:flex;justify-content:space-between;align-items:flex-end;gap:12px;padding-bottom:5px;break-after:avoid}
.matriks h1{margin:0;font-size:15px;font-weight:800;text-transform:uppercase}
.matriks .kepala p{margin:0;font-size:9px;color:#475569}
.matriks .lencana{flex:none;border:1px solid #cbd5e1;border-radius:6px;padding:3px 8px;font-size:9px;font-weight:700}
`;

/**
 * "L" shares the class of the Sunday columns. The dash for an unknown day has no entry on purpose
 * of the lookup below, which then falls back to the pale st-empty.
 */
const looks: Record<string, string> = { H: 'st-h', T: 'st-t', I: 'st-i', S: 'st-s', A: 'st-a', L: 'col-sun' };
/**
 * The letter goes into the HTML unescaped, so only the letters of matriksData belong here, no free
 * text.
 */
const letterCell = (letter: string) => `<td class="${looks[letter] ?? 'st-empty'}">${letter}</td>`;
/**
 * Has no fallback class, so the letter must be one of those in looks. The column keeps its colour
 * even where the count is a dash.
 */
const countCell = (letter: string, count: number) => `<td class="${looks[letter]}">${orDash(count)}</td>`;

const signatures = ({ user, kop }: MatriksPrint) =>
  signatureBlock(
    [
      headSignature(kop),
      {
        title: `Wali Kelas\n${user.waliKelas}`,
        name: user.nama,
        number: user.nip && `NIP. ${user.nip}`,
      },
    ],
    true,
  );

/**
 * The print's own CSS follows the shared one, so at equal weight it wins: the session print's
 * white-space for names replaces the shared nowrap this way. The wrapping div is needed as well,
 * because the shared rules all start from its class.
 */
const documentOf = (css: string, body: string) =>
  `<style>${STYLE}${css}</style><div class="matriks">${body}</div>`;

/**
 * Both texts go in as HTML, and the year is that of the printing, not of the period shown.
 */
const closing = (before: string, about: string) =>
  closingLine(`${before} <b>taviNelo</b> • ${about} © ${new Date().getFullYear()}`);

/** What a sheet has for its lines, in pixels, once its head, legend and signatures stand. */
const DAILY_ROOM = 520;

/** As high as one likes for a small class, and low enough that one of forty stays on its sheet. */
const dailyCss = (students: number) => `
.matriks table{table-layout:fixed;font-size:8px}
.matriks th,.matriks td{height:${Math.min(15, Math.max(9, Math.floor(DAILY_ROOM / (students + 3)) - 1))}px;padding:0;font-size:8px;line-height:9px}
.matriks th{font-size:7px}
.matriks .nama{padding:0 3px}
.matriks .baris{display:flex;justify-content:center;gap:6px;border:1px solid #cbd5e1;border-radius:6px;padding:3px;font-size:9px}
.matriks .bawah{display:flex;justify-content:space-between;break-inside:avoid}
.matriks .legenda{font-size:9px}
`;

/**
 * Only explains the letters; "L" is listed because Sundays show it, though it is never counted.
 */
const LEGEND = [
  ['H', 'Hadir'],
  ['T', 'Terlambat'],
  ['I', 'Izin'],
  ['S', 'Sakit'],
  ['A', 'Alpha'],
  ['L', 'Libur'],
];
/**
 * The order of the five count columns, for head and rows alike. The head's colspan and the column
 * widths state the number five separately, so a further letter must be added there too.
 */
const COUNTED = ['H', 'T', 'I', 'S', 'A'] as const;

/** One month, a letter a day. */
export function dailyPrint(print: MatriksPrint, month: string): string {
  const { user, students, pull } = print;
  const days = monthDays(month);
  const label = monthLabel(month);
  // Each line's letters stand in the order of the days, one for each, so the same index finds a
  // day in both.
  const lines = studentMonths(students, days, pull);
  const dayHeads = days.map(
    ({ day, dayName, isSunday }) =>
      `<th${isSunday ? ' class="col-sun"' : ''}>${day}<br>${dayName.toUpperCase()}</th>`,
  );
  // Below 75 the percentage turns red: 14 of 20 days give 70% and red, 15 of 20 give 75% and stay
  // dark. A student without any day to count has null, which shows as a dash and isn't red.
  const rows = lines.map(
    ({ student, letters, counts, percent }, index) =>
      `<tr><td>${index + 1}</td><td>${escapeHtml(student.nis || '-')}</td><td class="nama">${upper(student.nama)}</td>${letters
        .map(letterCell)
        .join('')}${COUNTED.map(letter => countCell(letter, counts[letter])).join(
        '',
      )}<td style="font-weight:700;color:${percent !== null && percent < 75 ? '#dc2626' : '#0f172a'}">${percent === null ? '-' : `${percent}%`}</td></tr>`,
  );
  // Counts down a column instead of along a row: late students are present too, so 28 "H" and 2
  // "T" give 30. Sundays hold "L" throughout and get a fixed dash.
  const totals = days.map(({ isSunday }, at) => {
    const present = lines.filter(({ letters }) => letters[at] === 'H' || letters[at] === 'T').length;
    return isSunday ? '<td class="col-sun">-</td>' : `<td><b>${orDash(present)}</b></td>`;
  });
  // The effective days are those of the class. A student's percentage can rest on a different
  // number, since it adds days on which he alone had lessons and may leave out days when he wasn't
  // at the school.
  const facts = [
    `Kelas: <b>${escapeHtml(user.waliKelas || '-')}</b>`,
    `Wali Kelas: <b>${escapeHtml(user.nama || '-')}</b>`,
    `Hari Efektif KBM: <b>${taughtDays(days, pull)} Hari</b>`,
    `Total Siswa: <b>${students.length} Siswa</b>`,
  ];
  // The widths, heads and rows must agree on the columns: 3 for the student, one a day, 5 counts
  // and the percentage, so 40 in a month of 31 days. The last row covers the same 40 with spans of
  // 3 and 6 around the days. With the fixed table layout it is the colgroup that sets the widths,
  // not the contents.
  const body = `<div class="kepala" style="border-bottom:3px double #0f172a"><div><p>SISTEM INFORMASI MANAJEMEN AKADEMIK • LAPORAN WALI KELAS</p><h1>REKAPITULASI PRESENSI HARIAN SISWA</h1></div><span class="lencana">Bulan: ${upper(label)}</span></div>
<div class="baris" style="margin-top:5px">${facts.join('<span>•</span>')}</div>
<table><colgroup><col style="width:22px"><col style="width:55px"><col style="width:155px"><col span="${days.length}" style="width:19px"><col span="5" style="width:18px"><col style="width:28px"></colgroup>
<thead><tr><th rowspan="2">NO</th><th rowspan="2">NIS</th><th rowspan="2" class="nama">NAMA SISWA</th><th colspan="${days.length}">TANGGAL (BULAN ${upper(label)})</th><th colspan="5">REKAPITULASI</th><th rowspan="2">%</th></tr>
<tr>${dayHeads.join('')}${COUNTED.map(letter => `<th class="${looks[letter]}">${letter}</th>`).join('')}</tr></thead>
<tbody>${rows.join('')}<tr><td colspan="3" style="text-align:right;padding-right:4px"><b>TOTAL HADIR (H+T)</b></td>${totals.join('')}<td colspan="6"></td></tr></tbody></table>
<div class="bawah"><div class="legenda"><b>Keterangan Status:</b><br>${LEGEND.map(([letter, word]) => `<b>${letter}</b> = ${word}`).join(' &nbsp; ')}</div>${signatures(print)}</div>
${closing('Dicetak otomatis via', 'Rekapitulasi Presensi Bulanan Resmi')}`;
  // The number of students sets the row height, with three more rows for the two heads and the
  // totals: 40 students give floor(520 / 43) - 1 = 11 pixels. 20 would give 21 and are held at 15;
  // 60 would give 7 and are raised to 9, from where the table grows beyond its room.
  return documentOf(dailyCss(students.length), body);
}

/**
 * Exported because the preview's note works out the number of sheets from it.
 */
export const SESSIONS_A_SHEET = 14;

/** What a sheet has for its students, in pixels: the last one also holds the signatures. */
const SESSION_ROOM = 490;

/**
 * Rows are 10 to 15 pixels high: 40 students give floor(490 / 40) - 1 = 11, and 50 would give 8
 * but get 10. Without students the division gives Infinity, which the upper limit turns into 15.
 * Each section but the last ends its page, so the signatures can follow on the last sheet.
 */
const sessionCss = (students: number) => `
.matriks th,.matriks td{padding:0 3px;font-size:9px;line-height:10px}
.matriks td{height:${Math.min(15, Math.max(10, Math.floor(SESSION_ROOM / students) - 1))}px}
.matriks .nama{width:290px;white-space:normal}
.matriks .mapel{display:block;max-width:46px;margin:auto;overflow:hidden;white-space:nowrap;text-overflow:ellipsis;font-size:7px;font-weight:600}
.matriks section:not(:nth-last-of-type(1)){break-after:page}
`;

/** The sessions in sight, fourteen on a sheet, so that they stay legible. */
export function sessionPrint(print: MatriksPrint, sessions: readonly Session[], period: string): string {
  const { user, students, pull } = print;
  const sheets = chunked(sessions, SESSIONS_A_SHEET);
  const about = `Bulan: ${escapeHtml(period)} | Kelas: ${escapeHtml(user.waliKelas)} | Wali Kelas: ${escapeHtml(user.nama)}`;
  const sheet = (some: readonly Session[], at: number) => {
    // Columns are numbered on across the sheets, which relies on all earlier ones being full. Of
    // 30 sessions the third sheet starts at 2 * 14 + 1 = 29 and ends at 29 + 2 - 1 = 30.
    const first = at * SESSIONS_A_SHEET + 1;
    // The CSS cuts a long subject at 46 pixels; the title attribute keeps the whole name for the
    // preview on the screen.
    const heads = some.map(
      session =>
        `<th>${sessionDate(session)}<span class="mapel" title="${escapeHtml(session.mapel)}">${escapeHtml(session.mapel)}</span></th>`,
    );
    const rows = students.map((student, index) => {
      const counts = sessionCounts(pull, student, some);
      return `<tr><td>${index + 1}</td><td class="nama">${upper(student.nama)}</td>${some
        .map(session => letterCell(sessionLetter(pull, student, session)))
        .join(
          '',
        )}${(['A', 'S', 'I'] as const).map(letter => `<td>${orDash(counts[letter])}</td>`).join('')}</tr>`;
    });
    return `<section><div class="kepala" style="border-bottom:2px solid #0f172a"><div><h1>Matriks Kehadiran Terpadu (KBM)</h1><p>${about}</p></div><span class="lencana">Bagian ${at + 1} dari ${sheets.length} (Kolom ${first} - ${first + some.length - 1})</span></div>
<table><thead><tr><th>NO</th><th class="nama">NAMA SISWA</th>${heads.join('')}<th>A</th><th>S</th><th>I</th></tr></thead><tbody>${rows.join('')}</tbody></table></section>`;
  };
  // Signatures and closing line come once, behind the last section, and need the space that
  // SESSION_ROOM leaves there.
  const body = `${sheets.map(sheet).join('')}${signatures(print)}${closing('Dicetak otomatis via', 'Mode Cetak Landscape Multi-Halaman Proporsional')}`;
  return documentOf(sessionCss(students.length), body);
}

const written = ({ A, S, I }: Absences) =>
  [A && `${A}A`, S && `${S}S`, I && `${I}I`].filter(Boolean).join(' ');

/**
 * Cells stay on one line so that "2A 1I" isn't torn apart, yet names may wrap: two classes in a
 * selector outweigh a class and an element.
 */
const SUBJECT_CSS = `
.matriks th,.matriks td{padding:2px 4px;font-size:9px;line-height:1.15}
.matriks td{white-space:nowrap}
.matriks .nama{width:230px;white-space:normal}
${uprightStyle(110)}`;

/** How often each student was missing in each subject, over all that was pulled. */
export function subjectPrint(print: MatriksPrint): string {
  const { user, students, pull } = print;
  // One column for each subject in the pull, whoever had it. The names match the keys of
  // subjectTally exactly, as both come from the same session keys.
  const subjects = uniqueSorted(
    pull.sessions.map(({ mapel }) => mapel),
    comparePlain,
  );
  const rows = students.map((student, index) => {
    const tally = subjectTally(pull, student);
    const cells = subjects.map(mapel => {
      // A student without a mark in a subject has no entry in his tally, and counts as never
      // missing there.
      const missed = tally.get(mapel) ?? { A: 0, S: 0, I: 0 };
      const text = written(missed);
      const look = missed.A > 0 ? 'st-a' : text ? '' : 'st-empty';
      return `<td class="${look}">${text ? `<b>${text}</b>` : '-'}</td>`;
    });
    // Sums the tally rather than the cells' text. Since every mark counts, a student with two
    // marks in one session can have more here than in the session print, which takes the first.
    const total = (letter: keyof Absences) =>
      orDash([...tally.values()].reduce((sum, missed) => sum + missed[letter], 0));
    return `<tr><td>${index + 1}</td><td class="nama">${upper(student.nama)}</td>${cells.join('')}<td>${total('A')}</td><td>${total('S')}</td><td>${total('I')}</td></tr>`;
  });
  const about = `Periode: ${escapeHtml(getLabelPeriode(pull.bulan))} | Kelas: ${escapeHtml(user.waliKelas)} | Wali Kelas: ${escapeHtml(user.nama)}`;
  // The badge only promises one sheet for classes of up to 42; the layout itself doesn't change
  // with it.
  const body = `<div class="kepala" style="border-bottom:2px solid #0f172a"><div><h1>Rekapitulasi Kehadiran per Mata Pelajaran</h1><p>${about}</p></div><span class="lencana">Format Ringkas${fitsOneSheet(students) ? ' 1 Lembar' : ''}</span></div>
<table><thead><tr><th rowspan="2">NO</th><th rowspan="2" class="nama">NAMA SISWA</th><th colspan="${subjects.length}">MATA PELAJARAN (TOTAL KETIDAKHADIRAN: A / S / I)</th><th rowspan="2">TOT A</th><th rowspan="2">TOT S</th><th rowspan="2">TOT I</th></tr>
<tr>${subjects.map(mapel => uprightHead(mapel)).join('')}</tr></thead><tbody>${rows.join('')}</tbody></table>
${signatures(print)}${closing('Dicetak via', 'Rekapitulasi Rangkuman Kehadiran per Mapel')}`;
  return documentOf(SUBJECT_CSS, body);
}
