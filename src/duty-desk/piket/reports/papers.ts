/*
 * Builds the HTML of two printed reports, one of a day and one of a month. Each is a single string
 * of style, letterhead, boxes of figures, tables and signatures. The counting is done elsewhere:
 * dailyPaper has dailyRows count the lessons, while monthlyPaper gets finished figures. Lines are
 * made cell by cell and then handed to table, which inserts them as they stand, so text from
 * records has to be escaped before that point.
 */
import type { BrandingConfig } from '@/core/branding/brandingConfig';
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { formatLongDate, MONTHS, weekdayName } from '@/core/lib/dates';
import { escapeHtml } from '@/core/lib/html';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import { type Lesson, teacherOf } from '../../shared/dutyDay';
import { permitGroup, shortTime } from '../../shared/permits';
import type { Permit } from '../queries';
import { dailyRows, type MergedRow, type ReportFormat } from './dailyRows';
import type { MonthFigures } from './monthlyFigures';

/**
 * What the caller brings for either paper. The branding is read only by the closing line, which
 * the paper of the day has and that of the month has not.
 */
export interface Stationery {
  kop: MasterKopConfig;
  signer: { nama: string; nip?: string };
  branding: Pick<BrandingConfig, 'printFooter' | 'appName' | 'appDescription'>;
}

export const longDay = (date: Date): string => `${weekdayName(date)}, ${formatLongDate(date)}`;

/**
 * The style travels within the string, and each rule starts with .piket so that it leaves the
 * letterhead's and the page's own elements outside that block alone. The thead rule lets headings
 * repeat on every printed page of a long table. The .ringkas rules tighten the spacing of the
 * short report.
 */
const STYLE = `<style>
  .piket { font: 11px/1.4 Inter, Arial, sans-serif; color: #0f172a; }
  .piket h2 { margin: 14px 0 6px; font-size: 12px; font-weight: 800; break-after: avoid; }
  .piket table { margin: 0; font-size: 10px; }
  .piket thead { display: table-header-group; }
  .piket.ringkas :is(th, td) { padding: 1px 6px; line-height: 1.3; }
  .piket.ringkas h2 { margin: 8px 0 4px; }
  .piket.ringkas .notice { margin: 0; padding: 4px 10px; }
  .piket.ringkas .box { padding: 3px 4px; }
  .piket .boxes { display: flex; gap: 6px; }
  .piket .box { flex: 1; border: 1px solid #94a3b8; border-radius: 6px; padding: 6px 4px; text-align: center; }
  .piket .box b { display: block; font-size: 15px; font-weight: 800; }
  .piket .box span { font-size: 8.5px; }
  .piket .good { color: #15803d; } .piket .attention { color: #b45309; } .piket .trouble { color: #b91c1c; } .piket .care { color: #6b21a8; }
  .piket .notice { border: 1px solid #94a3b8; border-radius: 6px; padding: 8px 10px; break-inside: avoid; }
  .piket .c { text-align: center; white-space: nowrap; }
</style>`;

/**
 * These are the class names that the style above colours; the empty one keeps the normal text
 * colour.
 */
type Tone = 'good' | 'attention' | 'trouble' | 'care' | '';
type Box = readonly [value: string | number, label: string, tone: Tone];

/**
 * Values and labels go in unescaped, so pass only figures and fixed texts.
 */
const boxes = (items: readonly Box[]) =>
  `<div class="boxes">${items
    .map(
      ([value, label, tone]) => `<div class="box"><b class="${tone}">${value}</b><span>${label}</span></div>`,
    )
    .join('')}</div>`;

/**
 * Only the value is escaped. The look goes into the class attribute as it is: 'c' centres the text
 * and keeps it on one line, and a tone may follow it.
 */
const cell = (value: unknown, look = '') => `<td class="${look}">${escapeHtml(value)}</td>`;

/**
 * Each row must be a finished run of cells, as many as there are heads. Without rows, one cell
 * across all columns shows the text of none.
 */
const table = (heads: readonly string[], rows: readonly string[], none: string) =>
  `<table><thead><tr>${heads.map(head => `<th>${head}</th>`).join('')}</tr></thead><tbody>${
    rows.map(row => `<tr>${row}</tr>`).join('') ||
    `<tr><td colspan="${heads.length}" class="c">${none}</td></tr>`
  }</tbody></table>`;

const signatures = ({ kop, signer }: Stationery, rightTitle: string) =>
  generateMasterSignatureHtml(kop, signer, { rightTitle });

/**
 * A count of zero is nothing to warn of and stays uncoloured.
 */
const warn = (count: number, tone: Tone): Tone => (count > 0 ? tone : '');

function lessonLine({ jam, lesson: { slot }, status, isEmpty, isLate, note }: MergedRow): string {
  // An unchecked lesson is neither empty nor late, so it has to be singled out before 'good', or
  // it would be printed green like a lesson that was held.
  const tone = isEmpty ? 'trouble' : isLate ? 'attention' : status === 'Belum Dicek' ? '' : 'good';
  return [
    cell(jam, 'c'),
    cell(slot.kelas, 'c'),
    cell(slot.mapel),
    cell(teacherOf(slot) || '-'),
    cell(status, `c ${tone}`),
    `<td>${note.map(escapeHtml).join('<br>') || '-'}</td>`,
  ].join('');
}

function lessonsPart(lessons: readonly Lesson[], format: ReportFormat): string {
  // The rows can't be counted instead of these figures: the short report leaves out lessons
  // without a note, and neighbouring periods with the same to tell are merged into one row. The
  // figures cover all lessons.
  const { rows, total, empty, late, unchecked } = dailyRows(lessons, format);
  const isShort = format === 'ringkas';
  const open =
    isShort && unchecked > 0
      ? `<p class="notice attention">⚠️ ${unchecked} jam pelajaran belum dicek oleh petugas piket.</p>`
      : '';
  // Nothing to list in the short report means that no lesson was late or empty. A day without any
  // lessons goes on to the table, which says that none were scheduled.
  if (isShort && total > 0 && rows.length === 0) {
    // A day on which nobody has looked is no day without trouble.
    if (open) return open;
    return `<div class="notice good"><b>✅ SELURUH KBM BERJALAN TERTIB & LANCAR</b><br>Semua guru pengampu (${total} jam) hadir tepat waktu sesuai jadwal pelajaran. Tidak ada kelas kosong atau guru terlambat hari ini.</div>`;
  }
  // With 2 empty and 1 late it names both counts; with none late the second half is dropped. It is
  // shown only in the short report, and only if either count is above zero.
  const count = `⚠️ Terdata ${empty} jam kelas butuh inval/tindak lanjut${late > 0 ? ` dan ${late} jam guru terlambat` : ''}:`;
  const heads = ['Jam', 'Kelas', 'Mata Pelajaran', 'Pengajar', 'Status', 'Keterangan / Inval / Tugas'];
  return [
    open,
    isShort && empty + late > 0 ? `<p class="trouble" style="margin:6px 0">${count}</p>` : '',
    table(heads, rows.map(lessonLine), 'Tidak ada jadwal KBM'),
  ].join('');
}

/**
 * A status that isn't listed here is printed without colour.
 */
const PERMIT_TONES: Record<string, Tone> = {
  'Belum Kembali': 'attention',
  'Sudah Kembali': 'good',
  Selesai: 'good',
  Pulang: 'trouble',
};

/**
 * A permit without a category is named after its status. The time cell shows exit and return, with
 * three dots in place of a return that isn't recorded yet.
 */
function permitLine(permit: Permit): string {
  const kind = permit.kategori_izin || (permit.status === 'Pulang' ? 'Pulang Awal' : 'Keluar Sementara');
  // Who went home, or stayed there, isn't waited for.
  const back =
    permitGroup(permit.status) === 'home' || !permit.waktu_keluar
      ? ''
      : ` - ${permit.waktu_kembali ? shortTime(permit.waktu_kembali) : '...'}`;
  return [
    cell(permit.nama_siswa),
    cell(permit.kelas, 'c'),
    cell(kind),
    cell(`${shortTime(permit.waktu_keluar)}${back}`, 'c'),
    cell(permit.alasan),
    cell(permit.status, `c ${PERMIT_TONES[permit.status] ?? ''}`),
  ].join('');
}

function closingLine({ branding }: Stationery, now: Date): string {
  const { printFooter, appName, appDescription } = branding;
  // The school's own footer replaces the whole sentence, the year included. An empty footer, name
  // or description counts as not set and falls back to the default.
  const text = printFooter
    ? escapeHtml(printFooter)
    : `Dicetak secara otomatis menggunakan <b>${escapeHtml(appName || 'TaviNelo')}</b> - ${escapeHtml(appDescription || 'Sistem Informasi Sekolah Modern')} © ${now.getFullYear()}`;
  return `<p style="margin:8px 0 0;border-top:1px dashed #94a3b8;padding-top:6px;text-align:center;font-size:8.5px;break-before:avoid">${text}</p>`;
}

/** The day on paper: how lessons went, and which students had permits. */
export function dailyPaper(
  lessons: readonly Lesson[],
  permits: readonly Permit[],
  format: ReportFormat,
  stationery: Stationery,
  now: Date,
): string {
  // These figures are the same in both formats, since the format only affects which rows are
  // listed. The rate is null on a day without lessons and is then printed as a dash instead of a
  // percentage.
  const { total, rate, late, empty } = dailyRows(lessons, format);
  // Counts only those marked as not yet back; a permit that is approved but not used yet isn't
  // among them.
  const out = permits.filter(({ status }) => status === 'Belum Kembali').length;
  const name = format === 'ringkas' ? 'Ringkasan Eksekutif (1 Lembar)' : 'Laporan Lengkap Seluruh KBM';
  const heads = ['Nama Siswa', 'Kelas', 'Jenis Izin', 'Waktu', 'Alasan', 'Status'];
  // The format doubles as a class name, which is how 'ringkas' gets its tighter rules.
  return `${STYLE}<div class="piket ${format}">
    ${generateMasterKopHtml(stationery.kop, {
      title: 'LAPORAN REKAPITULASI PIKET HARIAN',
      subtitle: `Hari / Tanggal: <b>${longDay(now)}</b> &bull; Format: <b>${name}</b>`,
      compact: format === 'ringkas',
    })}
    ${boxes([
      [total, 'Total Jam KBM', ''],
      [rate === null ? '–' : `${rate}%`, 'Tingkat Hadir Guru', 'good'],
      [late, 'Guru Terlambat', warn(late, 'attention')],
      [empty, 'Kelas Inval/Kosong', warn(empty, 'trouble')],
      [permits.length, 'Total Izin Siswa', ''],
      [out, 'Belum Kembali', warn(out, 'attention')],
    ])}
    <h2>1. JURNAL KONDISI KELAS & KBM</h2>
    ${lessonsPart(lessons, format)}
    <h2>2. REKAP PERIZINAN SISWA</h2>
    ${
      permits.length === 0
        ? '<p class="notice">Nihil (Tidak ada siswa izin keluar / pulang hari ini)</p>'
        : table(heads, permits.map(permitLine), '')
    }
    ${signatures(stationery, '<br>Petugas Meja Piket')}
    ${closingLine(stationery, now)}
  </div>`;
}

/** "Januari 2027" of "2027-01". */
export function monthName(month: string): [name: string, year: string] {
  const [year = '', number = ''] = month.split('-');
  // Months are written from 1 but indexed from 0, so "01" reads entry 0. A month that can't be
  // found gives an empty name, which callers can still put in capitals.
  return [MONTHS[Number(number) - 1] ?? '', year];
}

/** A month on paper, for whoever looks at how reliably lessons are held. */
export function monthlyPaper(figures: MonthFigures, month: string, stationery: Stationery): string {
  const [name, year] = monthName(month);
  // With the tone 'trouble', 3 becomes a red "3 Jam", while 0 becomes a plain dash. Without a tone
  // the count stays uncoloured.
  const hours = (count: number, tone: Tone = '') =>
    cell(count > 0 ? `${count} Jam` : '-', `c ${warn(count, tone)}`);
  // The lines arrive sorted from monthlyFigures, so the number in the first column is also the
  // place in that order.
  const teachers = figures.guru.map(({ nama, terlambat, menit, kosong, inval }, index) =>
    [
      cell(index + 1, 'c'),
      cell(nama),
      cell(terlambat > 0 ? `${terlambat}x` : '-', `c ${warn(terlambat, 'attention')}`),
      cell(menit > 0 ? `${menit} mnt` : '-', 'c'),
      hours(kosong, 'trouble'),
      hours(inval, 'care'),
    ].join(''),
  );
  // For a class only the missed lessons are coloured; covered and late ones pass no tone.
  const classes = figures.kelas.map(({ kelas, kosong, inval, terlambat }, index) =>
    [
      cell(index + 1, 'c'),
      cell(`Kelas ${kelas}`),
      hours(kosong, 'trouble'),
      hours(inval),
      hours(terlambat),
    ].join(''),
  );
  const { hari, terlambat, menit, kosong, inval, izin } = figures;
  return `${STYLE}<div class="piket">
    ${generateMasterKopHtml(stationery.kop, {
      title: 'LAPORAN REKAPITULASI PIKET BULANAN',
      subtitle: `Periode: <b>${name.toUpperCase()} ${year}</b> &bull; Dokumen Evaluasi &amp; Audit KBM Meja Piket`,
    })}
    ${boxes([
      [`${hari} Hari`, 'Hari Efektif Piket', ''],
      [`${terlambat} Jam`, `Guru Terlambat (${menit} mnt)`, warn(terlambat, 'attention')],
      [`${kosong} Jam`, 'Kelas Kosong / Izin', warn(kosong, 'trouble')],
      [`${inval} Jam`, 'Penanganan Inval', 'good'],
      [`${izin} Siswa`, 'Total Izin Siswa', ''],
    ])}
    <h2>1. REKAPITULASI KEDISIPLINAN & KINERJA GURU (BULAN ${name.toUpperCase()} ${year})</h2>
    ${table(['No', 'Nama Guru', 'Terlambat', 'Total Menit Telat', 'Izin / Kosong', 'Menjadi Inval'], teachers, 'Tidak ada data guru tercatat')}
    <h2>2. REKAPITULASI KONDISI KELAS & JAM KOSONG</h2>
    ${table(['No', 'Rombel / Kelas', 'Jam Kosong / Izin', 'Tertangani Inval', 'Guru Terlambat'], classes, 'Tidak ada data kelas tercatat')}
    <h2>3. REKAPITULASI PERIZINAN SISWA</h2>
    <div class="boxes">${(
      [
        ['🚶 Izin Keluar Lingkungan', figures.keluar],
        ['🩺 Izin Sakit / UKS', figures.sakit],
        ['🏠 Izin Pulang Lebih Awal', figures.pulang],
      ] as const
    )
      .map(
        ([label, count]) =>
          `<div class="notice" style="flex:1"><strong>${label}:</strong> ${count} Siswa</div>`,
      )
      .join('')}</div>
    ${signatures(stationery, `Petugas Meja Piket<br>Bulan ${name} ${year}`)}
  </div>`;
}
