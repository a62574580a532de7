/*
 * Turns one SnbpDocument into two outputs: sheet tasks for a workbook and an HTML report for
 * printing. Both take the students and cohort rows in the order they are given, without filtering
 * or sorting them again. The sheets are described as columns with a function for each value, which
 * one helper turns into keyed rows. The report is put together from strings, so its table builders
 * escape names and labels before handing them to the cell helper, which inserts them as they are.
 */
import { signatureBlock } from '@/core/documents/masterKopHtml';
import { escapeHtml } from '@/core/lib/html';
import type { CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';
import { LEVELS, type Series, type SnbpTrendRow } from './cohort';
import { type SnbpConfig, type SnbpRankedStudent, snbpQuotaPercent } from './ranking';
import type { RankingSummary } from './rankingList';

/** What the workbook and the printed report show: the ranking as the screen filters it, and the cohort's means. */
export interface SnbpDocument {
  sekolah: string;
  /** What its head signs as. */
  kepala: string;
  /**
   * Its order is the order of the rows in both outputs.
   */
  list: readonly SnbpRankedStudent[];
  /**
   * Counts for the report's heading, taken as given and not recounted from the list.
   */
  summary: RankingSummary;
  config: SnbpConfig;
  /**
   * Named in the workbook only; the printed report does not mention it.
   */
  isLive: boolean;
  cohort: readonly SnbpTrendRow[];
  /**
   * Only a label here: the cohort rows must already be means of this subject.
   */
  cohortMapel: string;
}

/**
 * The percentage already has the bonus taken into account by snbpQuotaPercent. The bonus text
 * merely explains it inside the brackets and adds nothing to the number.
 */
const percentText = ({ akreditasi, bonusErapor }: SnbpConfig, bonus: string) =>
  `${akreditasi} (${snbpQuotaPercent(akreditasi, bonusErapor)}%${bonusErapor ? bonus : ''})`;

const title = (text: string) => ({ values: [text], style: { font: { bold: true, size: 13 } } });
const note = (text: string) => ({ values: [text], style: { font: { italic: true, size: 10 } } });
const EMPTY_ROW = { values: [] };
/** Two lines of title, an empty one, the heads. */
const HEAD_ROWS = 4;

/** Columns as [heading, width, value of a row]. */
type Columns<Row> = readonly (readonly [string, number, (row: Row) => CellValue])[];

/**
 * Callers must pass exactly three header rows: together with the column heads they make the four
 * rows of HEAD_ROWS that stay frozen.
 */
function sheet<Row>(
  sheetName: string,
  headerRows: SheetTask['headerRows'],
  columns: Columns<Row>,
  rows: readonly Row[],
): SheetTask {
  // Columns are keyed by their position, "0", "1" and so on, in both the heads and the rows. Keyed
  // by heading, two columns with the same text would overwrite each other's values.
  return {
    sheetName,
    headerRows,
    columns: columns.map(([header, width], at) => ({ header, width, key: String(at) })),
    rows: rows.map(row => Object.fromEntries(columns.map(([, , value], at) => [String(at), value(row)]))),
    freezeRow: HEAD_ROWS,
  };
}

/**
 * One row for each student, with fixed columns first and then one for each semester that occurs in
 * the list.
 */
function rankingSheet({ sekolah, list, config, isLive }: SnbpDocument): SheetTask {
  const { mapelPendukung, semLimit } = config;
  // Supporting subjects count for half only if some are chosen; otherwise the mean of all subjects
  // is the whole score.
  const formula =
    mapelPendukung.length > 0
      ? `50% Rata-rata Semua Mapel + 50% Mapel Pendukung (${mapelPendukung.join(', ')})`
      : '100% Rata-rata Semua Mapel';
  // Distinct labels in order of first appearance. If the first student has semesters A and B and
  // the second B and C, the columns are A, B, C.
  const labels = [...new Set(list.flatMap(({ semesters }) => semesters.map(({ label }) => label)))];
  const facts = [
    `Akreditasi ${percentText(config, ' incl. +5% e-Rapor')}`,
    `Rumus: ${formula}`,
    `Rentang: ${semLimit === 'sem1_5' ? 'Sem 1-5 (PDSS)' : 'Semua Sem'}`,
    `Live: ${isLive ? 'Ya' : 'Tidak'}`,
  ];
  // A missing supporting mean, or a slope with fewer than two semesters, shows a hyphen. A
  // semester the student lacks gives null instead.
  const columns: Columns<SnbpRankedStudent> = [
    ['Kelompok', 14, student => student.groupKey],
    ['Rank', 8, student => student.rankParalel],
    ['Kuota', 10, student => `${student.kuotaKelompok}/${student.totalKelompok}`],
    ['NIS', 14, student => student.nis],
    ['Nama Siswa', 28, student => student.nama],
    ['Kelas', 14, student => student.kelasEfektif],
    ['Jml Sem', 10, student => student.usedSemCount],
    ['Rata² Semua', 14, student => student.avgSemuaMapel],
    ['Rata² Pendukung', 16, student => student.avgPendukung ?? '-'],
    ['Skor Akhir SNBP', 16, student => student.skorKomposit],
    ['Selisih Tren', 12, student => (student.semesters.length > 1 ? student.slopeSemua : '-')],
    ['Status Kuota', 14, student => (student.isKuotaEligible ? 'ELIGIBLE' : 'Cadangan')],
    ...labels.map(
      label =>
        [
          label,
          16,
          (student: SnbpRankedStudent) =>
            student.semesters.find(semester => semester.label === label)?.rataRata ?? null,
        ] as const,
    ),
  ];
  const heads = [title(`REKAP RANKING & KUOTA SNBP — ${sekolah}`), note(facts.join(' | ')), EMPTY_ROW];
  return {
    ...sheet('Ranking SNBP', heads, columns, list),
  };
}

function cohortSheet({ sekolah, cohort, cohortMapel, isLive }: SnbpDocument): SheetTask {
  const source = isLive ? 'Disertakan' : 'Arsip Saja';
  const heads = [
    title(`GRAFIK RATA-RATA NILAI UMUM (X–XII) — ${sekolah}`),
    note(`Filter Mapel: ${cohortMapel} | Semester Aktif: ${source}`),
    EMPTY_ROW,
  ];
  // Each of the three levels brings a mean and its number of students, so there are 2 + 3 × 2 + 2
  // = 10 columns. The const assertion keeps the entries as tuples, which Columns requires.
  const columns: Columns<SnbpTrendRow> = [
    ['Semester', 20, row => row.semester],
    ['Sumber', 12, row => row.sumber],
    ...LEVELS.flatMap(
      level =>
        [
          [`Rata² Kelas ${level}`, 14, (row: SnbpTrendRow) => row[level] ?? '-'],
          [`Siswa ${level}`, 10, (row: SnbpTrendRow) => row.counts[level]],
        ] as const,
    ),
    ['Rata² Semua', 14, row => row.semua ?? '-'],
    ['Total Siswa', 12, row => row.counts.semua],
  ];
  return sheet('Tren Umum X-XII', heads, columns, cohort);
}

export const snbpWorkbook = (document: SnbpDocument): SheetTask[] => [
  rankingSheet(document),
  cohortSheet(document),
];

/** The day in world time, as all file names of exports have it. */
export const workbookName = (now = new Date()): string =>
  `Analitik_SNBP_${now.toISOString().slice(0, 10)}.xlsx`;

/** Cells take their row's colour: printed tables would shade every second row. */
const LINE = 'border:1px solid #cbd5e1;padding:4px 6px;background:inherit';
/**
 * Inserts the text as HTML, so callers escape whatever comes from data. The extra style comes last
 * and can therefore override LINE.
 */
const cell = (text: string, style = '') => `<td style="${LINE};${style}">${text}</td>`;
/**
 * Only null becomes a hyphen; a real zero is printed as "0.00", unlike in showMark.
 */
const figure = (value: number | null, style = '') =>
  cell(value === null ? '-' : value.toFixed(2), `text-align:right;${style}`);

/**
 * Expects finished table rows, whose cells must match the heads in number and order.
 */
function table(size: string, heads: readonly string[], rows: readonly string[]): string {
  const head = heads
    .map(text => `<th style="${LINE};background:#f1f5f9;text-transform:none">${text}</th>`)
    .join('');
  return `<table style="width:100%;border-collapse:collapse;font-size:${size};margin:0">
<thead><tr>${head}</tr></thead>
<tbody>${rows.join('\n')}</tbody>
</table>`;
}

/**
 * Asks the printer not to break the page between a heading and its table.
 */
const heading = (text: string) =>
  `<h2 style="margin:14px 0 6px;font-size:12px;font-weight:700;break-after:avoid">${text}</h2>`;

/**
 * Without cohort rows the whole section goes, heading included.
 */
function cohortTable({ cohort, cohortMapel }: SnbpDocument): string {
  if (cohort.length === 0) return '';
  // A mean of 82.5 from 31 students reads "82.50 (31)"; without a mean the count is left out too.
  const level = (row: SnbpTrendRow, series: Series, style?: string) => {
    const average = row[series];
    return cell(average === null ? '-' : `${average.toFixed(2)} (${row.counts[series]})`, style);
  };
  const rows = cohort.map(
    row =>
      `<tr style="background:#fff">${cell(escapeHtml(row.semester), 'font-weight:700')}${cell(escapeHtml(row.sumber))}${LEVELS.map(each => level(row, each)).join('')}${level(row, 'semua', 'font-weight:700')}</tr>`,
  );
  const heads = ['Semester', 'Sumber', ...LEVELS.map(each => `Kelas ${each} (n)`), 'Semua (n)'];
  return `${heading(`Ringkasan Rata-Rata Nilai Umum (Kelas X–XII) — ${escapeHtml(cohortMapel)}`)}
${table('11px', heads, rows)}`;
}

/**
 * Eligible students get a tinted row and a green status, the others a white row and a grey one.
 */
function rankingTable({ list, summary }: SnbpDocument): string {
  const rows = list.map(student => {
    const inside = student.isKuotaEligible;
    const cells = [
      cell(String(student.rankParalel), 'font-weight:700;text-align:center'),
      cell(escapeHtml(student.groupKey)),
      cell(escapeHtml(student.nis), 'font-family:monospace'),
      cell(escapeHtml(student.nama), 'font-weight:600'),
      cell(escapeHtml(student.kelasEfektif)),
      cell(String(student.usedSemCount), 'text-align:center'),
      figure(student.avgSemuaMapel),
      figure(student.avgPendukung),
      figure(student.skorKomposit, 'font-weight:700'),
      cell(
        inside ? 'ELIGIBLE' : 'Cadangan',
        `font-weight:700;text-align:center;color:${inside ? '#047857' : '#64748b'}`,
      ),
    ];
    return `<tr style="background:${inside ? '#ecfdf5' : '#fff'}">${cells.join('')}</tr>`;
  });
  // Ten heads for the ten cells above, in the same order; a new column has to be added in both
  // places.
  const heads = [
    ...['Rank', 'Kelompok', 'NIS', 'Nama Siswa', 'Kelas', 'Sem'],
    ...['Semua (50%)', 'Pendukung (50%)', 'Skor Akhir', 'Status'],
  ];
  return `${heading(`Daftar Peringkat Paralel (${summary.eligible} Eligible dari Kuota ${summary.quota} / ${summary.total} siswa)`)}
${table('10.5px', heads, rows)}`;
}

/**
 * Formats the day in the local time zone, while workbookName takes the UTC day, so the two can
 * differ near midnight.
 */
const longDay = new Intl.DateTimeFormat('id-ID', { day: '2-digit', month: 'long', year: 'numeric' });

/** The ranking on paper, with a place for the principal's signature. */
export function snbpReport(document: SnbpDocument, now = new Date()): string {
  const { sekolah, kepala, config } = document;
  const { mapelPendukung, semLimit } = config;
  const day = longDay.format(now);
  // The labels are fixed text and go in as they are; the values are escaped. An empty choice of
  // subjects joins to an empty string, which brings up the fallback text.
  const facts = [
    ['Akreditasi: ', percentText(config, ' termasuk +5% e-Rapor')],
    ['Mapel Pendukung (50%): ', mapelPendukung.join(', ') || 'Tidak dipilih (100% semua mapel)'],
    ['Rentang: ', semLimit === 'sem1_5' ? 'Semester 1–5 (PDSS)' : 'Semua Semester'],
  ].map(([label, value]) => `${label}<b>${escapeHtml(value)}</b>`);
  // The school's name is put in capitals before it is escaped, so that the escape codes themselves
  // are not changed.
  return `<div style="font-family:Arial,sans-serif;color:#0f172a">
<header style="border-bottom:2px solid #0f172a;padding-bottom:8px">
<div style="font-size:16px;font-weight:800">${escapeHtml(sekolah.toUpperCase())}</div>
<h1 style="margin:2px 0;font-size:13px;font-weight:700">Laporan Analitik &amp; Peringkat Paralel Eligible SNBP</h1>
<div style="font-size:11px;color:#64748b">${[...facts, `Dicetak: ${day}`].join(' • ')}</div>
</header>
${cohortTable(document)}
${rankingTable(document)}
${signatureBlock([{ title: `${day}\n<b>${kepala}</b>` }])}
</div>`;
}
