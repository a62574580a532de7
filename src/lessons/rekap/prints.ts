/*
 * Builds the HTML of three printed documents: the class recap, the scores by evaluation and a
 * month of attendance. Each report turns its rows into table markup with the same small cell, head
 * and line helpers, then hands the body to one frame that puts styles and letterhead before it and
 * signatures and footer after it. Status letters double as class names, so a letter picks its own
 * colours from the style sheet. Nothing is fetched or stored here: the same rows give the same
 * tables, apart from the period, which is capped at the current day.
 */
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import type { AttendanceStatus } from '@/core/lib/attendance';
import { dayKey, formatLongDate, localDate, parseDay } from '@/core/lib/dates';
import { escapeHtml } from '@/core/lib/html';
import { showDecimals, showNumber } from '@/ui/numbers';
import { namedApart, reportFooter, uprightHead, uprightStyle } from '../reportParts';
import { type GradeColumn, gradeColumns, gradesByLabel } from './gradeColumns';
import { countLetters, dayIn, LETTERS, type Letter, lessonOn, lessonsByDay, letterOf } from './monthGrid';
import {
  type ClassRecapRow,
  type ClassRecapStats,
  type LessonRow,
  meanText,
  presenceText,
} from './recapRows';

/** Whose letterhead the document has, and who signs it. */
export interface PrintSource {
  kop: MasterKopConfig;
  signer: { nama?: string; nip_nik?: string };
}

/** Ink and ground of each status; the same on all sheets of the recap. */
const STYLE = `<style>
.rekap{font-family:Inter,'Inter Variable',sans-serif;color:#0f172a;background:#fff}
.rekap table{font-size:10px;line-height:1.35}
.rekap td,.rekap th{text-align:center;padding:2px 5px}
.rekap .nama{text-align:left;width:170px}
.rekap .H{color:#15803d;background:#f0fdf4}
.rekap .S{color:#4f46e5;background:#eef2ff}
.rekap .I{color:#2563eb;background:#eff6ff}
.rekap .A{color:#e11d48;background:#fff1f2}
.rekap .T{color:#d97706;background:#fffbeb}
.rekap td:is(.H,.S,.I,.A,.T){font-weight:700}
.rekap .kosong{color:#94a3b8;font-weight:400}
.rekap .gelap th{background:#0f172a;color:#fff;font-size:8px}
.rekap .gelap th.rata{background:#4338ca}
.rekap td.rata{color:#4338ca;background:#eef2ff;font-weight:700}
.rekap td.kurang{color:#e11d48;background:#fff1f2;font-weight:700}
.rekap td.cukup{color:#15803d;font-weight:700}
.rekap .hijau{background:#f0fdf4}
.rekap .bulan{font-size:9px;table-layout:fixed}
.rekap .bulan td,.rekap .bulan th{padding:2px 0;font-size:8px}
.rekap .bulan .nama{padding:2px 4px;font-size:9px}
.rekap .bulan td.kosong{color:#cbd5e1}
.rekap .banyak{table-layout:fixed;font-size:8px}
.rekap .banyak td{padding:3px 0}
.rekap .banyak .nama{padding:3px 4px}
.rekap .banyak .rata{padding:0;letter-spacing:0}

.rekap .angka{display:flex;gap:10px;margin:10px 0}
.rekap .angka div{flex:1;border:1px solid #cbd5e1;border-radius:8px;padding:5px;text-align:center;font-size:10px}
.rekap .angka b{display:block;font-size:20px}
</style>`;

function frame({ kop, signer }: PrintSource, title: string, subtitle: string, body: string): string {
  // An empty name falls back to Administrator just as a missing one does, while only a missing
  // number is replaced by empty text.
  const signatures = generateMasterSignatureHtml(
    kop,
    { nama: signer.nama || 'Administrator', nip: signer.nip_nik ?? '' },
    { rightTitle: 'Guru Pengajar / Wali Kelas' },
  );
  // The wrapper's class is what the rules in STYLE hang on; markup placed outside it would lose
  // its colours and widths.
  return `${STYLE}<div class="rekap">${generateMasterKopHtml(kop, { title, subtitle })}${body}${signatures}${reportFooter()}</div>`;
}

/**
 * Content is escaped here, so callers pass plain text. The look goes in as it is and must be a
 * class name; an empty one leaves the attribute out.
 */
const cell = (content: string | number, look = '') =>
  `<td${look && ` class="${look}"`}>${escapeHtml(content)}</td>`;
const heads = (titles: readonly (string | number)[], look = '') =>
  titles.map(title => `<th${look && ` class="${look}"`}>${escapeHtml(title)}</th>`).join('');
/**
 * Whatever draw returns goes into the row unescaped, so it has to be finished cells.
 */
const lines = <Row>(rows: readonly Row[], draw: (row: Row, index: number) => string) =>
  `<tbody>${rows.map((row, index) => `<tr>${draw(row, index)}</tr>`).join('')}</tbody>`;

/** From the first to the last day that a recap has anything of; what lies ahead counts as today. */
export function coveredPeriod(rows: readonly ClassRecapRow[], today = new Date()): string {
  // Days are compared as YYYY-MM-DD text, whose alphabetical order is also the order in time. With
  // today at 2025-03-09, a score dated 2025-03-20 counts as 2025-03-09. A score without a readable
  // day of its own falls back to the day it was written; records with neither are dropped.
  const now = localDate(today);
  const days = rows
    .flatMap(({ dailyAbsen, sNilai }) => [
      ...dailyAbsen.map(({ tanggal }) => dayKey(tanggal)),
      ...sNilai.map(({ tanggal, created_at }) => dayKey(tanggal) ?? dayKey(created_at)),
    ])
    .filter(day => day !== null)
    .map(day => [day, now].sort()[0]!)
    .sort();
  const [first, last] = [days[0], days.at(-1)];
  // Without a single dated record there is no range to name.
  if (!first || !last) return 'Semua Periode';
  const [from, to] = [first, last].map(day => formatLongDate(parseDay(day)));
  // When both ends fall on one day, that day is printed once.
  return from === to ? from! : `${from} s.d. ${to}`;
}

/**
 * Order of the columns on paper. The title may differ from the status that the counts are keyed
 * by, as Telat does from Terlambat; the letter is the class of a cell whose count is above 0.
 */
const COUNTED: readonly (readonly [title: string, status: AttendanceStatus, look: Letter])[] = [
  ['Hadir', 'Hadir', 'H'],
  ['Izin', 'Izin', 'I'],
  ['Sakit', 'Sakit', 'S'],
  ['Alpha', 'Alpha', 'A'],
  ['Telat', 'Terlambat', 'T'],
];

/** The class's figures and a line for each student. */
export function recapReport(
  source: PrintSource,
  rows: readonly ClassRecapRow[],
  about: { kelas: string; mapel: string; kkm: number },
  { avgHadir, avgNilai, kritisCount, totalKasus }: ClassRecapStats,
): string {
  // Label and value are not escaped here, so they must stay fixed words and formatted numbers.
  const figure = (label: string, value: string, ink: string) =>
    `<div>${label}<b style="color:${ink}">${value}</b></div>`;
  const nameOf = namedApart(rows);
  // With a kkm of 75, a mean of 75.5 is green, 60 is red and 0 is grey. A mean of 0 also belongs
  // to students without any score; meanText then prints a dash for those and the number for those
  // who scored only zeros.
  const gradeLook = (mean: number) => (mean >= about.kkm ? 'cukup hijau' : mean > 0 ? 'kurang' : 'kosong');
  // A class mean of 0 is passed on as null, so that a class without scores gets a dash instead of
  // a zero.
  const body = `<div class="angka">
${figure('Total Kehadiran', presenceText(avgHadir), '#15803d')}
${figure('Rata-Rata Nilai', showNumber(avgNilai || null) || '-', '#2563eb')}
${figure('Siswa Kritis', String(kritisCount), '#e11d48')}
${figure('Kasus Alpha / Telat', String(totalKasus), '#d97706')}
</div>
<table><thead><tr><th>No</th><th class="nama">Nama Siswa</th>${heads([...COUNTED.map(([title]) => title), 'Rata Nilai'])}</tr></thead>
${lines(
  rows,
  (row, index) =>
    cell(index + 1) +
    cell(nameOf(row), 'nama') +
    COUNTED.map(([, status, look]) =>
      cell(row.counts[status], row.counts[status] > 0 ? look : 'kosong'),
    ).join('') +
    cell(meanText(row), gradeLook(row.rataNilai)),
)}</table>`;
  const subtitle = `Kelas: ${about.kelas} | Mapel: ${about.mapel} | Periode: ${coveredPeriod(rows)}`;
  return frame(source, 'LAPORAN REKAPITULASI KELAS', subtitle, body);
}

/** Over all subjects a class has some sixty evaluations: their names then stand upright. */
const MOST_FLAT_HEADS = 10;
/** More than these go on on a further sheet, so that each head can be read. */
const MOST_UPRIGHT_HEADS = 32;

const uprightTitle = ({ mapel, jenis }: GradeColumn) =>
  mapel ? uprightHead(mapel, jenis) : uprightHead(jenis);

/** The scores by evaluation. Its mean counts zeros, unlike the recap's. */
export function gradeMatrixReport(
  source: PrintSource,
  rows: readonly ClassRecapRow[],
  { kelas, mapel, kkm }: { kelas: string; mapel: string; kkm: number },
): string {
  // Columns come from the rows of the whole class, so every student's line has the same
  // evaluations in the same order.
  const evaluations = gradeColumns(rows);
  const isMany = evaluations.length > MOST_FLAT_HEADS;
  // Without evaluations the quotient is 0, and one sheet with the names is still printed.
  const count = Math.ceil(evaluations.length / MOST_UPRIGHT_HEADS) || 1;
  // Spreads the columns evenly instead of filling sheets up and leaving a short last one. 70
  // evaluations need 3 sheets, which start at 0, 23 and 47 and so hold 23, 24 and 23. The start
  // after the last sheet equals the number of evaluations, so none is lost.
  const start = (sheet: number) => Math.round((evaluations.length * sheet) / count);
  // Keyed by the row object itself, so lookups must use the very objects in rows. Each student's
  // grades are indexed once rather than again for every cell.
  const grades = new Map(rows.map(row => [row, gradesByLabel(row)]));
  const score = (row: ClassRecapRow, { label }: GradeColumn) => grades.get(row)!.get(label)?.skor ?? null;
  // Colour follows the printed number: 74.9 is shown as 74 and is red at a kkm of 75. A score of 0
  // is printed as such, and only a missing one becomes a dash.
  const scoreCell = (value: number | null) =>
    value === null
      ? cell('-', 'kosong')
      : cell(Math.trunc(value), Math.trunc(value) < kkm ? 'kurang' : 'cukup');
  // Averages the untruncated scores of all evaluations, not just those on the sheet at hand.
  // Scores of 0, 80 and a missing one give 40, since the zero counts and the gap doesn't.
  const meanCell = (row: ClassRecapRow) => {
    const given = evaluations.map(each => score(row, each)).filter(value => value !== null);
    // Also keeps the division below from running on zero scores.
    if (given.length === 0) return cell('-', 'kosong');
    const mean = given.reduce((sum, value) => sum + value, 0) / given.length;
    return cell(showDecimals(mean), mean < kkm ? 'kurang' : 'rata');
  };
  // Each sheet repeats number and name, so it can be read alone. The mean covers all sheets and
  // therefore stands only on the last.
  const table = (shown: readonly GradeColumn[], isLast: boolean) => {
    const titles = isMany ? shown.map(uprightTitle).join('') : heads(shown.map(({ label }) => label));
    // The columns listed here must match the cells of a line, the mean's included. Only the fixed
    // layout of the crowded table uses them; evaluation columns have no width and share what is
    // left.
    const widths = `<colgroup><col style="width:46px"><col style="width:165px"><col span="${shown.length}">${isLast ? '<col style="width:26px">' : ''}</colgroup>`;
    const line = (row: ClassRecapRow) =>
      cell(row.nis) +
      cell(row.nama ?? '-', 'nama') +
      shown.map(each => scoreCell(score(row, each))).join('') +
      (isLast ? meanCell(row) : '');
    // Both branches close the opening tag themselves, which is why no bracket follows the
    // condition.
    return `<table${isMany ? ` class="banyak">${widths}` : '>'}<thead class="gelap"><tr><th>NIS</th><th class="nama">Nama Siswa</th>${titles}${isLast ? '<th class="rata">Rata</th>' : ''}</tr></thead>${lines(rows, line)}</table>`;
  };
  const tables = Array.from({ length: count }, (_, at) =>
    table(evaluations.slice(start(at), start(at + 1)), at === count - 1),
  );
  // Joining puts a page break between sheets but none after the last, which would add an empty
  // page before the signatures.
  const body = `<style>${uprightStyle(132, 2)}</style>${tables.join('<div style="break-after:page"></div>')}`;
  return frame(source, 'MATRIKS NILAI SISWA', `Kelas: ${kelas} | Mapel: ${mapel} | KKM: ${kkm}`, body);
}

/** A month of attendance; the first lesson of a day stands for the day. */
export function attendanceMatrixReport(
  source: PrintSource,
  rows: readonly ClassRecapRow[],
  { kelas, bulan, days }: { kelas: string; bulan: string; days: readonly number[] },
  lessons: readonly LessonRow[],
): string {
  const month = lessonsByDay(lessons);
  const line = ({ nis, nama }: ClassRecapRow) => {
    // A day without a letter stays in the list as a gap, which keeps the cells aligned with the
    // day numbers in the head.
    const letters = days.map(day => letterOf(lessonOn(month, nis, dayIn(bulan, day))));
    // Counted from the letters just printed, so the totals agree with the line: a day with three
    // lessons adds one.
    const counts = countLetters(letters);
    return (
      cell(nis) +
      cell(nama ?? '-', 'nama') +
      letters.map(letter => cell(letter ?? '-', letter ?? 'kosong')).join('') +
      LETTERS.map(letter => cell(counts[letter], letter)).join('')
    );
  };
  // The head spans one column per day and five for the totals, so it depends on LETTERS having
  // five entries. Only the first two columns have widths; the fixed layout divides the rest
  // evenly.
  const body = `<table class="bulan"><colgroup><col style="width:58px"><col style="width:150px"></colgroup>
<thead><tr><th rowspan="2">NIS</th><th rowspan="2" class="nama">Nama Siswa</th><th colspan="${days.length}">Tanggal</th><th colspan="5">Rekap</th></tr>
<tr>${heads(days)}${LETTERS.map(letter => `<th class="${letter}">${letter}</th>`).join('')}</tr></thead>${lines(rows, line)}</table>`;
  return frame(source, 'MATRIKS ABSENSI BULANAN', `Kelas: ${kelas} | Periode Bulan: ${bulan}`, body);
}
