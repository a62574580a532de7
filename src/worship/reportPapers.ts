/*
 * Builds the two printed reports, prayers and memorisations, as HTML strings. Each report function
 * turns its rows into a Paper of title, filter line, figures and body, and onPaper sets that
 * between letterhead, signature and footer under one shared style. The prayer report is split into
 * a table for each month, since the days of a longer period don't fit side by side. The figures
 * are taken from the rows or the recap passed in; nothing is fetched here.
 */
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { formatLongDate, MONTHS } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { escapeHtml } from '@/core/lib/html';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import { ALL_CLASSES, DAY_LETTERS, type PrayerRecap, shareText } from './prayerRecap';
import type { Memorisation, MemorisationFilter, PrayerFilter } from './queries';

/** "05/08/2026"; a text that is no date stays as it stands. */
export function formatDmy(day: string | null): string {
  if (!day) return '-';
  // A time after the T is cut off first: "2026-08-05T07:00" becomes "05/08/2026". A text already
  // written with slashes has a single part and is returned unchanged.
  const parts = day.split('T')[0]!.split('-');
  return parts.length === 3 ? parts.toReversed().join('/') : day;
}

/**
 * "2026-08-05" becomes "05/08". Unlike formatDmy it doesn't cut off a time, so it needs a plain
 * date.
 */
export function formatDm(day: string): string {
  const parts = day.split('-');
  return parts.length === 3 ? `${parts[2]}/${parts[1]}` : day;
}

export function verseCell({
  jenis_setoran,
  ayat_mulai,
  ayat_akhir,
}: Pick<Memorisation, 'jenis_setoran' | 'ayat_mulai' | 'ayat_akhir'>): string {
  // Kinds with Do'a or SSKU in their name show no verses. Otherwise a missing or zero verse counts
  // as 1: null and 7 give "1 - 7".
  return /Do'a|SSKU/.test(jenis_setoran ?? '') ? '-' : `${ayat_mulai || 1} - ${ayat_akhir || 1}`;
}

/** What stands above and below every report. */
export interface Stationery {
  kop: MasterKopConfig;
  signer: string;
  footer: string;
}

interface Paper {
  title: string;
  /** What the report was filtered by. */
  about: string;
  /**
   * Labels and values go into the page unescaped; the reports below pass fixed words and numbers.
   */
  chips: [label: string, value: string | number][];
  /**
   * Finished HTML, inserted as it is: whoever builds it has to escape the texts from the database.
   */
  body: string;
}

/**
 * The classes H, T, S, U and A are the day letters themselves, so a further letter needs its own
 * rule here to get a colour. The memorisation report borrows H and T for its marks.
 */
const STYLE = `<style>
  .ibadah { color: #000; }
  .ibadah table { width: 100%; border-collapse: collapse; }
  .ibadah th, .ibadah td { border: 1px solid #64748b; padding: 2px 3px; text-align: center; }
  /* A class of forty on one landscape sheet. */
  .ibadah .hari :is(th, td) { padding: 1px 3px; line-height: 1.15; white-space: nowrap; }
  .ibadah th { background: #e2e8f0; }
  .ibadah tr { break-inside: avoid; }
  .ibadah tbody tr:nth-child(even) { background: #f8fafc; }
  .ibadah .l { text-align: left; }
  .ibadah .H { color: #15803d; } .ibadah .T { color: #b45309; } .ibadah .S { color: #1d4ed8; }
  .ibadah .U { color: #7e22ce; } .ibadah .A { color: #b91c1c; } .ibadah .none { color: #94a3b8; }
</style>`;

function onPaper(
  { title, about, chips, body }: Paper,
  { kop, signer, footer }: Stationery,
  now: Date,
): string {
  const facts = chips
    .map(
      ([label, value]) =>
        `<span style="border:1px solid #94a3b8;border-radius:4px;padding:2px 6px">${label} <b>${value}</b></span>`,
    )
    .join('');
  return `${STYLE}<div class="ibadah">
    ${generateMasterKopHtml(kop, { title, subtitle: about })}
    <div style="display:flex;flex-wrap:wrap;justify-content:center;gap:6px;margin-bottom:8px;font-size:8pt">${facts}</div>
    ${body}
    ${generateMasterSignatureHtml(kop, { nama: signer, jabatan: 'Pembina Ubudiyyah / Petugas' }, { tanggal: formatLongDate(now) })}
    <p style="margin-top:16px;text-align:center;font-size:8pt;color:#64748b;break-before:avoid">${escapeHtml(footer)}</p>
  </div>`;
}

/**
 * The wording of the printed key is separate from LETTER_NAMES, and no type ties it to
 * DAY_LETTERS: a new letter must be added here by hand. The dash stands for a day without a
 * record.
 */
const LEGEND = [
  ['H', 'Hadir'],
  ['T', 'Terlambat'],
  ['S', 'Sakit'],
  ['U', "Udzur Syar'i"],
  ['A', 'Alpha (Mangkir)'],
  ['-', 'Tidak Ada Data / Libur'],
];

/**
 * Fewer days get wider columns, in pixels: 21 days give 22, 11 to 20 give 26, and up to 10 give
 * 32.
 */
const dayWidth = (days: number) => {
  if (days > 20) return 22;
  return days > 10 ? 26 : 32;
};

/**
 * A day that is missing from `harian` arrives as undefined and takes the default, which prints a
 * grey dash.
 */
const letterCell = (letter = '-') => `<td class="${letter === '-' ? 'none' : letter}">${letter}</td>`;
const cells = (values: readonly (string | number)[]) => values.map(value => `<td>${value}</td>`).join('');

/** A month's days; the last one of a recap bears the totals of all. */
function monthTable(recap: PrayerRecap, days: readonly string[], hasClass: boolean, isLast: boolean): string {
  const { rows, presentOn, totals, avgPersen } = recap;
  const width = dayWidth(days.length);
  // The heading is taken from the first day, so `days` must not be empty and must lie within one
  // month; the grouping in prayerPaper sees to both.
  const [year, month] = days[0]!.split('-');
  const lines = rows.map(
    row => `<tr><td>${row.no}</td><td>${escapeHtml(row.nis)}</td><td class="l">${escapeHtml(row.nama)}</td>
      ${hasClass ? `<td>${escapeHtml(row.kelas)}</td>` : ''}
      ${days.map(date => letterCell(row.harian[date])).join('')}
      ${isLast ? `${cells(DAY_LETTERS.map(letter => row.counts[letter]))}<td><b>${shareText(row.persen)}</b></td>` : ''}</tr>`,
  );
  // The columns have to agree across both header rows, the body and the footer. The 4 or 3 columns
  // spanned in the last row are number, NIS, name and perhaps class, and the 5 under REKAPITULASI
  // are the DAY_LETTERS.
  return `<table class="hari" style="font-size:8px"><thead>
      <tr><th rowspan="2">NO</th><th rowspan="2">NIS</th><th rowspan="2" class="l">NAMA SISWA</th>
        ${hasClass ? '<th rowspan="2">KELAS</th>' : ''}
        <th colspan="${days.length}">TANGGAL KEGIATAN ${escapeHtml(`${MONTHS[Number(month) - 1] ?? ''} ${year}`.toUpperCase())}</th>
        ${isLast ? '<th colspan="5">REKAPITULASI</th><th rowspan="2">%</th>' : ''}</tr>
      <tr>${days.map(date => `<th style="width:${width}px">${Number(date.slice(8))}</th>`).join('')}
        ${isLast ? DAY_LETTERS.map(letter => `<th>${letter}</th>`).join('') : ''}</tr>
    </thead><tbody>${lines.join('')}
      <tr style="font-weight:700"><td colspan="${hasClass ? 4 : 3}" style="text-align:right">TOTAL KEHADIRAN:</td>
        ${cells(days.map(date => presentOn[date] ?? 0))}
        ${isLast ? `${cells(DAY_LETTERS.map(letter => totals[letter]))}<td>${avgPersen}%</td>` : ''}</tr>
    </tbody></table>`;
}

export function prayerPaper(
  recap: PrayerRecap,
  { kelas, sesi }: Pick<PrayerFilter, 'kelas' | 'sesi'>,
  period: string,
  stationery: Stationery,
  now = new Date(),
): string {
  const { dates, rows, totals, avgPersen } = recap;
  // More days than a month has don't fit beside each other.
  const months = [...groupBy(dates, date => date.slice(0, 7)).values()];
  // Joining puts a page break between the tables but none after the last. For July and August, the
  // August table carries the sums of both months. Without any dates there is no table, just the
  // key. The class column appears only when all classes are shown, as otherwise it would repeat
  // one value.
  const body = `${months.map((days, at) => monthTable(recap, days, kelas === ALL_CLASSES, at === months.length - 1)).join('<div style="break-after:page"></div>')}
    <p style="margin-top:6px;font-size:8pt;break-before:avoid"><b>Keterangan Status:</b> ${LEGEND.map(
      ([letter, meaning]) => `<b class="${letter === '-' ? 'none' : letter}">${letter}</b> = ${meaning}`,
    ).join(' &nbsp; ')}</p>`;
  const paper: Paper = {
    title: 'REKAPITULASI PRESENSI IBADAH / UBUDIYYAH',
    about: `Periode: ${period} • Kelas: ${kelas} • Sesi: ${sesi}`,
    chips: [
      ['TOTAL SISWA:', rows.length],
      ['HARI KEGIATAN:', `${dates.length} Hari`],
      ['HADIR (H):', totals.H],
      ['TERLAMBAT (T):', totals.T],
      ['SAKIT (S):', totals.S],
      ['UDZUR (U):', totals.U],
      ['ALPHA (A):', totals.A],
      ['RATA-RATA:', `${avgPersen}%`],
    ],
    body,
  };
  return onPaper(paper, stationery, now);
}

/**
 * The order must match the ten cells of a row in memorisationPaper; the time has no heading
 * because it stands below the date in the same cell.
 */
const LIST_HEADS = [
  'NO',
  'TANGGAL',
  'NAMA SISWA',
  'KELAS',
  'JENIS',
  "SURAH/DO'A",
  'AYAT',
  'NILAI',
  'CATATAN',
  'PENGUJI',
];

/**
 * Rows are numbered and printed in the order given, so a caller who wants them by date must sort
 * them first. `now` dates the signature.
 */
export function memorisationPaper(
  rows: readonly Memorisation[],
  { kelas, jenis }: MemorisationFilter,
  stationery: Stationery,
  now = new Date(),
): string {
  const text = (value: string | null) => escapeHtml(value || '-');
  // Only the exact mark Lancar gets the green of H; any other, even a missing one, gets the amber
  // of T.
  const lines = rows.map(
    (row, index) => `<tr><td>${index + 1}</td>
      <td>${escapeHtml(formatDmy(row.tanggal))}<br><small>${escapeHtml(row.jam_setor)}</small></td>
      <td class="l">${text(row.nama_siswa)}</td><td>${text(row.kelas)}</td><td>${text(row.jenis_setoran)}</td>
      <td>${text(row.surah)}</td><td>${verseCell(row)}</td>
      <td><b class="${row.nilai === 'Lancar' ? 'H' : 'T'}">${text(row.nilai)}</b></td>
      <td class="l">${text(row.catatan)}</td><td>${text(row.penguji)}</td></tr>`,
  );
  const paper: Paper = {
    title: 'LAPORAN SETORAN HAFALAN',
    about: `Kelas: ${kelas} • Jenis: ${jenis}`,
    chips: [
      ['TOTAL SETORAN:', rows.length],
      ['LANCAR:', rows.filter(({ nilai }) => nilai === 'Lancar').length],
    ],
    body: `<table style="font-size:8pt"><thead><tr>${LIST_HEADS.map(head => `<th>${head}</th>`).join('')}</tr></thead><tbody>${lines.join('')}</tbody></table>`,
  };
  return onPaper(paper, stationery, now);
}
