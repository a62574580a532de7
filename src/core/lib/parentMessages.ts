/** What staff send to a family by hand, through the messenger. Asterisks are its bold marks. */

import { formatLongDate, weekdayName } from './dates';
import { greetingAt } from './greeting';

/**
 * Opens the messages to parents here except termReportMessage, which has a heading of its own;
 * arrearsWords leaves it out too, being only the bare statement of the debt.
 */
const SALAM = "Assalamu'alaikum Wr. Wb.";

interface Pupil {
  nama: string;
  kelas: string | null;
}

export interface Sender {
  sender: string;
  school: string;
}

/** A homeroom teacher's first line to the parents. */
export function contactMessage({ nama, kelas }: Pupil, { sender, school }: Sender, now = new Date()): string {
  // Only the last word is lowered, because the pattern is tied to the end of the text: "Selamat
  // Pagi" would become "Selamat pagi". A greeting that ended in a punctuation mark would stay as
  // it is.
  const greeting = greetingAt(now).replace(/\w+$/, word => word.toLowerCase());
  return `${SALAM} ${greeting} Bapak/Ibu wali dari ananda *${nama}* (Kelas ${kelas || '-'}). Saya *${sender}* selaku Wali Kelas di ${school}. Mohon izin mengabarkan perkembangan ananda terkait pembelajaran dan kehadiran di kelas. Terima kasih.`;
}

/** Asks for a talk about what worries the school. */
export const concernMessage = (
  { nama, kelas }: Pupil,
  ortu: string | null,
  { sender, school }: Sender,
  reasons: string,
): string =>
  `${SALAM} Yth. Bapak/Ibu ${ortu || `wali dari ananda ${nama}`}, saya ${sender} dari ${school}. Kami ingin berbincang tentang perkembangan ananda ${nama} (${kelas || '-'}): ${reasons}.`;

/** The same where nobody has named the reasons. */
export const evaluationMessage = (nama: string | undefined, kelas: string | undefined): string =>
  `${SALAM} Yth. Orang Tua/Wali dari ${nama || 'ananda'} (${kelas ?? ''}), kami dari sekolah ingin menginformasikan hasil evaluasi dan pendampingan ananda.`;

/**
 * Amounts arrive as finished text, so nothing here adds the lines up or compares them with the
 * total; the caller has to keep both in step.
 */
interface Debt {
  /** In Rupiah, as written. */
  amount: string;
  lines: readonly string[];
}

/**
 * Gives an array to be spread into a message's lines, so that the final join puts each entry on
 * its own line. An empty list adds nothing, but the heading above it stays.
 */
const listed = (lines: readonly string[]) => lines.map(line => `- ${line}`);

/**
 * Names neither the pupil nor the school, so whoever shows this text must make clear whose debt it
 * is.
 */
export const arrearsWords = ({ amount, lines }: Debt): string =>
  [`Tagihan sebesar ${amount} belum diselesaikan.`, 'Rincian Tagihan:', ...listed(lines)].join('\n');

/**
 * The empty strings become blank lines once joined. An empty school gives "Bendahara Sekolah", and
 * a pupil without a class gets "-".
 */
export const arrearsMessage = ({ nama, kelas }: Pupil, { amount, lines }: Debt, school: string): string =>
  [
    SALAM,
    '',
    `Informasi dari Bendahara ${school || 'Sekolah'}.`,
    `Kami menginformasikan bahwa ananda *${nama}* (Kelas ${kelas || '-'}) memiliki administrasi yang belum diselesaikan sebesar *${amount}*.`,
    '',
    'Rincian:',
    ...listed(lines),
    '',
    'Mohon untuk segera diselesaikan. Atas perhatiannya kami ucapkan terima kasih.',
    'Jazakumullah Khairan Katsiran.',
  ].join('\n');

/** Where the money of a receipt went. */
const MOVED = {
  received: 'UANG DITERIMA',
  handedOut: 'Uang diserahkan',
  paidBills: 'Dipakai membayar tagihan',
};

interface Receipt {
  day: string;
  lines: readonly { kategori: string; amount: string }[];
  total: string;
  /**
   * Picks the wording in front of the total; a new kind of movement needs its entry in MOVED
   * first, or it won't compile.
   */
  moved: keyof typeof MOVED;
  /**
   * Null or empty is printed as "-".
   */
  cashier: string | null;
  school: string;
}

/**
 * Each item takes two lines, the category in bold and the indented amount below it, hence flatMap:
 * "Tabungan" with "Rp 20.000" gives "- *Tabungan*" and then "   Rp 20.000".
 */
export const receiptMessage = ({ nama, kelas }: Pupil, receipt: Receipt): string =>
  [
    SALAM,
    '',
    `Alhamdulillah, pada hari ini *${receipt.day}*, kami telah memproses transaksi untuk ananda:`,
    '',
    `Siswa: *${nama}* (${kelas})`,
    '',
    '*Rincian Transaksi:*',
    ...receipt.lines.flatMap(({ kategori, amount }) => [`- *${kategori}*`, `   ${amount}`]),
    '',
    `${MOVED[receipt.moved]}: *${receipt.total}*`,
    '',
    'Status: *TERCATAT* (BERHASIL)',
    `Bendahara: ${receipt.cashier || '-'}`,
    '',
    'Jazakumullah Khairan Katsiran.',
    `_${receipt.school || 'TaviNelo'}_`,
  ].join('\n');

interface TermReport {
  nis: string;
  /**
   * Empty means that the report covers all subjects.
   */
  subjects: readonly string[];
  /** In days; whoever came late was there. */
  present: number;
  /**
   * Counts occasions and is already contained in the days present, so the two must not be added.
   */
  late: number;
  /** With one decimal; null where nothing has been graded. */
  average: string | null;
  /** "STS Fisika". */
  belowPassMark: readonly string[];
}

export function termReportMessage(
  { nama, kelas }: Pupil,
  { sender, school }: Sender,
  report: TermReport,
): string {
  const { subjects, average, belowPassMark } = report;
  const about = subjects.length > 0 ? `mata pelajaran *${subjects.join(', ')}*` : 'semua mata pelajaran';
  // The order of the cases matters. One mark below the pass mark brings the remedial list,
  // whatever the average. With an empty list, an average of "82.5" means that everything was
  // passed, while null means that nothing has been graded; without that last test, parents of an
  // ungraded pupil would read that all marks were passed.
  const evaluation =
    belowPassMark.length > 0
      ? [
          '*\u26a0\ufe0f CATATAN EVALUASI & TUGAS:*',
          '🔄 *Perlu Remidi (Di Bawah KKM):*',
          ...listed(belowPassMark),
        ]
      : average !== null
        ? ['*✅ CATATAN EVALUASI:*', 'Seluruh nilai tugas dan ulangan TUNTAS (Di atas batas KKM).']
        : ['*CATATAN EVALUASI:*', 'Belum ada tugas atau ulangan yang dinilai.'];
  // The signature drops an empty sender or school before joining, so that no stray comma is left:
  // without a school only the sender's name follows the dash.
  return [
    '*LAPORAN AKADEMIK TAVINELO*',
    '',
    'Halo Bapak/Ibu Wali Murid,',
    `Berikut pantauan akademik anak Anda di kelas *${kelas ?? '-'}* untuk ${about}:`,
    '',
    `- *Nama:* ${nama}`,
    `- *NIS:* ${report.nis}`,
    `- *Kehadiran:* ${report.present} Hari`,
    `- *Terlambat:* ${report.late} Kali`,
    `- *Rata-Rata Nilai:* ${average === null ? '-' : `${average}/100`}`,
    '',
    ...evaluation,
    '',
    'Mohon kerja samanya dalam memantau perkembangan belajar siswa di rumah. Terima kasih.',
    '',
    `- ${[sender, school].filter(Boolean).join(', ')}`,
  ].join('\n');
}

/** For the homeroom teacher and the parents of a class, who answer for those who are missing from a prayer. */
export const absenteesMessage = (
  { kelas, sesi }: { kelas: string; sesi: string },
  missing: readonly Pick<Pupil, 'nama'>[],
  sender: string,
  now = new Date(),
): string =>
  [
    SALAM,
    `Yth. Wali Kelas dan Orang Tua / Wali Murid Kelas *${kelas}*,`,
    '',
    `Berikut kami sampaikan laporan ketidakhadiran (mangkir) kegiatan Ubudiyyah Harian sesi *${sesi}* pada hari ini (${weekdayName(now)}, ${formatLongDate(now)}):`,
    '',
    '*Daftar Siswa Belum Hadir:*',
    ...missing.map(({ nama }, index) => `${index + 1}. ${nama}`),
    '',
    "Mohon konfirmasi jika ada udzur syar'i (sakit/izin) atau hal lain. Atas perhatian dan kerja samanya, kami ucapkan terima kasih.",
    '',
    "Wassalamu'alaikum Wr. Wb.",
    `- ${sender} (Ubudiyyah Harian)`,
  ].join('\n');
