/*
 * Builds two printed documents for a homeroom class as HTML, the conduct notice and the attendance
 * report, and opens each in a preview from which it is printed. Both go the same way: they stop
 * with a message if there are no students, fetch the school's letterhead, prepare what all pages
 * share, and then build one page per student from an identity block and two columns of lists.
 * `newest` is asked again whenever the HTML is rebuilt, so the student rows can change while
 * letterhead, signatures and footer stay as they were at the call.
 */
import { dialogService } from '@/core/app/dialogService';
import { chunked } from '@/core/backend/paged';
import { fetchMasterKopConfig } from '@/core/documents/masterKop';
import { generateMasterKopHtml, headSignature, signatureBlock } from '@/core/documents/masterKopHtml';
import { A4, sheetMark } from '@/core/documents/paper';
import { previewThenPrint } from '@/core/documents/previewThenPrint';
import { type AttendanceStatus, readAttendance } from '@/core/lib/attendance';
import { dayKey } from '@/core/lib/dates';
import { escapeHtml } from '@/core/lib/html';
import type { SessionUser } from '@/core/session/sessionRecord';
import { signedPoints } from '@/discipline/shared/points';
import { type FooterBranding, reportFooter } from '../reportParts';

/**
 * Just the fields that the prints need. Only the attendance report shows `nip`, and it does
 * without it when there is none.
 */
export type HomeroomUser = Pick<SessionUser, 'id_sekolah' | 'nama' | 'waliKelas'> & { nip?: string };

/**
 * A status that is absent counts as 0, so readers must supply that zero themselves.
 */
type Counts = Partial<Record<AttendanceStatus, number>>;

interface Student {
  nis: string | null;
  nama: string | null;
}

/** What the conduct notice tells of a student. */
export interface ConductRecap extends Student {
  /**
   * Printed as 0 when absent.
   */
  poinPelanggaran?: number;
  counts: Counts;
  rawTelat: readonly { tanggal: string | null; jam_kedatangan?: string | null }[];
  rawLanggar: readonly {
    tanggal: string | null;
    bentuk_pelanggaran?: string | null;
    poin?: number | null;
  }[];
}

/** What the attendance report tells of a student. */
export interface AttendanceRecap extends Student {
  /**
   * Used when no period is chosen, and also when one is chosen but `filteredCounts` is absent.
   */
  counts: Counts;
  /** Of the chosen period alone. */
  filteredCounts?: Counts;
  dailyAbsen: readonly { tanggal: string | null; status: string | null; jam?: string | null }[];
}

type FormatDate = (date: string | null) => string;

/**
 * Each selector starts with `.laporan`, which keeps the rules off the page around the preview. The
 * dashed line between students is for the screen alone. Rows that hold an `h4` avoid a break after
 * them, so that a list's title does not end a sheet with its entries on the next.
 */
const STYLE = `<style>
.laporan{font-family:Inter,'Inter Variable',sans-serif;color:#0f172a;font-size:11px}
.laporan section{padding:8mm}
@media screen{.laporan section:not(:last-child){border-bottom:4px dashed #cbd5e1}}
.laporan .siswa{display:flex;align-items:center;gap:12px;border:1px solid #cbd5e1;border-radius:10px;padding:10px 14px;margin:10px 0}
.laporan .huruf{display:flex;align-items:center;justify-content:center;flex:none;width:38px;height:38px;border-radius:50%;background:#e2e8f0;font-size:17px;font-weight:800}
.laporan .siswa b{font-size:14px}
.laporan .angka{text-align:right;font-size:9px;color:#475569}
.laporan .angka strong{display:block;font-size:24px;line-height:1.1}
.laporan table{width:100%;table-layout:fixed;border-spacing:0}
.laporan :is(th,td){padding:0 7px;font-weight:400;text-align:left;vertical-align:top}
.laporan :is(th,td:first-child){padding-left:0}
.laporan :is(th,td:last-child){padding-right:0}
.laporan tr:has(h4){break-after:avoid}
.laporan h4{margin:10px 0 4px;padding-bottom:3px;border-bottom:1px solid #cbd5e1;font-size:11px;font-weight:700}
.laporan .baris{display:flex;justify-content:space-between;gap:10px;padding:3px 0;border-bottom:1px dotted #e2e8f0}
.laporan .baris small{display:block;color:#64748b;text-transform:uppercase}
.laporan .baris b{flex:none}
.laporan i{color:#64748b}
.laporan .ingat{margin-top:14px;border:1px solid #fca5a5;border-radius:8px;background:#fef2f2;padding:8px 12px;break-inside:avoid}
</style>`;

/**
 * `currentColor` gives the drawing the colour of the title it stands in.
 */
const icon = (path: string) =>
  `<svg width="12" height="12" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2.5" stroke-linecap="round" style="display:inline;vertical-align:-2px">${path}</svg>`;
const CLOCK = icon('<circle cx="12" cy="12" r="10"/><path d="M12 6v6l4 2"/>');
const WARNING = icon('<path d="M12 3 2 20h20zM12 10v4M12 17v.1"/>');

const orange = '#b45309';
const red = '#b91c1c';

/**
 * Name and number come from stored data and are escaped here. The `figures` go in as they are, so
 * a caller may pass only its own labels, numbers and colours.
 */
function identity(
  { nama, nis }: Student,
  figures: readonly [label: string, value: string, ink: string][],
): string {
  const shown = figures.map(
    ([label, value, ink]) =>
      `<div class="angka">${label}<strong style="color:${ink}">${value}</strong></div>`,
  );
  return `<div class="siswa"><span class="huruf">${escapeHtml(nama?.charAt(0))}</span><div style="flex:1"><b>${escapeHtml(nama?.toUpperCase())}</b><br>NIS: ${escapeHtml(nis)}</div>${shown.join('')}</div>`;
}

/**
 * `mark` stands at the right edge of the line, `below` in small capitals under the text. All three
 * are escaped by `history`, so they are given as plain text.
 */
interface Entry {
  text: string;
  below?: string;
  mark: string;
}

/**
 * A titled list; without entries it says so. It comes in pieces of `step` entries: as high as those of the list beside
 * it, they leave no gaps.
 */
function history(title: string, entries: readonly Entry[], ink: string, none: string, step = 1): string[] {
  // Only the entries are escaped. `title` may hold markup, such as an icon, and must not carry
  // stored text; the same goes for `none`.
  const lines = entries.map(
    ({ text, below, mark }) =>
      `<div class="baris"><span>${escapeHtml(text)}${below ? `<small>${escapeHtml(below)}</small>` : ''}</span><b style="color:${ink}">${escapeHtml(mark)}</b></div>`,
  );
  // Seven entries with a step of 3 give pieces of 3, 3 and 1, which with the title make four table
  // cells. Without entries there are two cells, the title and the `none` line.
  const pieces = chunked(lines, step).map(some => some.join(''));
  return [`<h4>${title}</h4>`, ...(pieces.length > 0 ? pieces : [`<i>${none}</i>`])];
}

/** Two lists side by side. Whose they are stands above them on every sheet: parents sign the last one. */
function record(owner: string, left: readonly string[], right: readonly string[]): string {
  // As many rows as the longer side has pieces: with 4 on the left and 2 on the right, the last
  // two rows have an empty right cell. Short rows let a long record break between sheets.
  const rows = Array.from(
    { length: Math.max(left.length, right.length) },
    (_, at) => `<tr><td>${left[at] ?? ''}</td><td>${right[at] ?? ''}</td></tr>`,
  );
  // The owner is in the `thead` because browsers repeat that on each sheet over which a table
  // runs.
  return `<table><thead><tr><th colspan="2">${owner}</th></tr></thead><tbody>${rows.join('')}</tbody></table>`;
}

const PARENT = { title: 'Orang Tua / Wali Siswa' };

/** Each page is a sheet of its own, in the phone's PDF too. */
const documentOf = (id: string, pages: readonly string[]) =>
  `${STYLE}<div id="${id}" class="laporan">${pages.map(page => `<section data-sheet="${sheetMark(A4)}">${page}</section>`).join('')}</div>`;

/** Prints the conduct notice for parents: a page for each student, in the given order. `newest`: the students by then. */
export async function handleCetakTatib(
  user: HomeroomUser,
  newest: () => readonly ConductRecap[],
  formatDate: FormatDate,
  branding?: FooterBranding,
): Promise<void> {
  // Asked before the letterhead is fetched, so an empty class gets its message without waiting for
  // the network.
  if (newest().length === 0) {
    const text = 'Tidak ada siswa bermasalah (terlambat/pelanggaran) di kelas ini.';
    void dialogService.fire('Aman!', text, 'info');
    return;
  }
  const { waliKelas, nama } = user;
  const kop = generateMasterKopHtml(await fetchMasterKopConfig(user.id_sekolah), {
    title: 'SURAT PEMBERITAHUAN & LAPORAN KEDISIPLINAN',
    subtitle: `Tahun Ajaran Aktif | Kelas: ${waliKelas || '-'} | Wali Kelas: ${nama || '-'}`,
  });
  const signatures = signatureBlock([PARENT, { title: 'Wali Kelas', name: nama }]);
  const footer = reportFooter(branding);
  const page = (student: ConductRecap) => {
    // Without a time of arrival the line says "Terlambat" instead.
    const late = student.rawTelat.map(({ tanggal, jam_kedatangan }) => ({
      text: formatDate(tanggal),
      mark: jam_kedatangan || 'Terlambat',
    }));
    // The date goes below the text, which makes an entry two lines high. Hence pieces of 2 here
    // beside pieces of 3 one-line entries for the late arrivals.
    const violations = student.rawLanggar.map(({ tanggal, bentuk_pelanggaran, poin }) => ({
      text: bentuk_pelanggaran || '-',
      below: formatDate(tanggal),
      mark: signedPoints(poin ?? 0),
    }));
    const lateTitle = `${CLOCK} Riwayat Keterlambatan (${student.counts.Terlambat ?? 0}x)`;
    return `${kop}${record(
      identity(student, [['Akumulasi Poin', String(student.poinPelanggaran ?? 0), red]]),
      history(lateTitle, late, orange, 'Bersih dari keterlambatan.', 3),
      history(`${WARNING} Riwayat Pelanggaran`, violations, red, 'Bersih dari pelanggaran.', 2),
    )}
<div class="ingat" style="break-before:avoid"><b>Peringatan:</b> Kami mengharapkan kerjasama Bapak/Ibu Wali Murid untuk memantau kedisiplinan Ananda. Jika akumulasi poin pelanggaran mencapai ambang batas yang ditetapkan sekolah, siswa dapat dikenakan sanksi berupa Skorsing hingga Dikembalikan ke Orang Tua.</div>
${signatures}${footer}`;
  };
  // A function and not a string: each call asks `newest` again. The preview gets one result to
  // show and the function itself to notice newer rows.
  const html = () => documentOf('print-tatib-container', newest().map(page));
  // Not awaited: the caller's promise settles once the preview has been started, not when
  // something was printed.
  void previewThenPrint({
    title: 'Pratinjau Cetak Laporan',
    html: html(),
    restsOn: html,
    confirm: 'Cetak Semua',
    printTitle: `Laporan_TATIB_Kelas_${waliKelas || 'UMUM'}`,
    width: 800,
  });
}

/**
 * Both days belong to the period, and an empty one leaves its side open.
 */
export interface DateRange {
  /** YYYY-MM-DD, or empty. */
  start: string;
  end: string;
}

/**
 * Number drops the leading zeros: "2024-05-06" becomes "6/5/2024".
 */
const numericDay = (key: string) => key.split('-').reverse().map(Number).join('/');

/**
 * Added to the subtitle, hence the separator in front: " | Periode: 1/5/2024 - 31/5/2024", or " |
 * Mulai: 1/5/2024" with a start alone.
 */
function periodLine({ start, end }: DateRange): string {
  if (start && end) return ` | Periode: ${numericDay(start)} - ${numericDay(end)}`;
  return start ? ` | Mulai: ${numericDay(start)}` : '';
}

/** A day that can't be read is listed whatever the period. */
function isWithin(stored: string | null, { start, end }: DateRange): boolean {
  const day = dayKey(stored);
  // Keys of the form YYYY-MM-DD sort as text in the order of their days, so comparing strings is
  // enough.
  return day === null || ((!start || day >= start) && (!end || day <= end));
}

/** Prints the attendance of a class in detail: a page for each student. `newest`: the students by then. */
export async function handleCetakPresensi(
  user: HomeroomUser,
  newest: () => readonly AttendanceRecap[],
  range: DateRange,
  formatDate: FormatDate,
  branding?: FooterBranding,
): Promise<void> {
  if (newest().length === 0) {
    void dialogService.fire('Data Kosong', 'Tidak ada data presensi untuk dicetak.', 'info');
    return;
  }
  const { waliKelas, nama, nip } = user;
  // Kept in a variable because both the letterhead and the head's signature are made from it.
  const school = await fetchMasterKopConfig(user.id_sekolah);
  const kop = generateMasterKopHtml(school, {
    title: 'LAPORAN RINCIAN PRESENSI SISWA',
    subtitle: `Kelas: ${waliKelas || '-'} | Wali Kelas: ${nama || '-'}${periodLine(range)}`,
  });
  // Without a `nip` no number is passed, which avoids a bare "NIP." under the name.
  const signatures = signatureBlock([
    headSignature(school),
    PARENT,
    { title: `Wali Kelas\n${waliKelas}`, name: nama, number: nip && `NIP. ${nip}` },
  ]);
  const footer = reportFooter(branding);

  const page = (student: AttendanceRecap) => {
    // A period on either side is enough to ask for the counts of that period.
    const counts = (range.start || range.end ? student.filteredCounts : undefined) ?? student.counts;
    const count = (status: AttendanceStatus) => counts[status] ?? 0;
    // Late students did come, so they count as present. With Hadir 18, Terlambat 2, Izin 1, Sakit
    // 2 and Alpha 2, 20 of 25 are present: 80%, which is still blue, since red begins below 80.
    const present = count('Hadir') + count('Terlambat');
    const total = present + count('Izin') + count('Sakit') + count('Alpha');
    // Null when nothing was counted, because 0 / 0 would print "NaN%"; the page shows "-" instead.
    const percent = total > 0 ? Math.round((present / total) * 100) : null;
    const missed = student.dailyAbsen.filter(({ tanggal }) => isWithin(tanggal, range));
    // One list for one status. The number in its title comes from the counts, the lines from the
    // daily entries of the period.
    const list = (status: AttendanceStatus, title: string, ink: string, none: string) => {
      // The stored status is compared only after `readAttendance` has read it. A late entry shows
      // its time if it has one; the others repeat the status.
      const entries = missed
        .filter(entry => readAttendance(entry.status) === status)
        .map(({ tanggal, jam }) => ({
          text: formatDate(tanggal),
          mark: status === 'Terlambat' ? jam || status : status,
        }));
      // No step is given: these entries have nothing below their text, so single lines stand level
      // in both columns.
      return history(`${title} (${count(status)}x)`, entries, ink, none);
    };
    return `${kop}${record(
      identity(student, [
        ['Total Hadir', String(present), '#15803d'],
        [
          'Persentase',
          percent === null ? '-' : `${percent}%`,
          percent !== null && percent < 80 ? red : '#1d4ed8',
        ],
      ]),
      [
        ...list('Alpha', 'Tanpa Keterangan / Alpha', red, 'Bersih dari Alpha.'),
        ...list('Terlambat', 'Terlambat Hadir', orange, 'Bersih dari keterlambatan.'),
      ],
      [
        ...list('Sakit', 'Sakit', '#4338ca', 'Tidak ada riwayat sakit.'),
        ...list('Izin', 'Izin', '#1d4ed8', 'Tidak ada riwayat izin.'),
      ],
    )}${signatures}${footer}`;
  };
  const html = () => documentOf('print-presensi-container', newest().map(page));
  void previewThenPrint({
    title: 'Pratinjau Laporan Presensi',
    html: html(),
    restsOn: html,
    confirm: 'Cetak Sekarang',
    printTitle: `Laporan_Presensi_Kelas_${waliKelas || 'UMUM'}`,
    width: 800,
  });
}
