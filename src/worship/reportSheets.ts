/*
 * Turns a prayer recap or a list of memorisation records into plain descriptions of a sheet, with
 * a name, columns and rows. Nothing is fetched or written here. A cell finds its place by key
 * alone, so the keys of a row must match those of the columns.
 */
import type { CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';
import { DAY_LETTERS, LETTER_NAMES, type PrayerRecap, shareText } from './prayerRecap';
import type { Memorisation } from './queries';
import { formatDm, formatDmy, verseCell } from './reportPapers';

/** A row for each student, a column for each day. */
export function prayerSheet({ dates, rows, presentOn, totals, avgPersen }: PrayerRecap): SheetTask {
  // The closing row uses the same date and letter keys as the students' rows, so the sums land
  // under their own columns. It has no number, NIS or class.
  const total: Record<string, CellValue> = {
    nama: 'TOTAL HADIR (H)',
    ...presentOn,
    ...totals,
    persen: `${avgPersen}%`,
  };
  return {
    sheetName: 'Rekap_Presensi_Matriks',
    columns: [
      { header: 'No', key: 'no' },
      { header: 'NIS', key: 'nis' },
      { header: 'Nama Siswa', key: 'nama' },
      { header: 'Kelas', key: 'kelas' },
      // The same day of two years has one heading and two columns.
      ...dates.map(date => ({ header: formatDm(date), key: date })),
      ...DAY_LETTERS.map(letter => ({ header: `${LETTER_NAMES[letter]} (${letter})`, key: letter })),
      { header: '% Kehadiran', key: 'persen' },
    ],
    rows: [
      ...rows.map(({ no, nis, nama, kelas, harian, counts, persen }) => ({
        no,
        nis,
        nama,
        kelas,
        ...Object.fromEntries(dates.map(date => [date, harian[date] ?? '-'])),
        ...counts,
        persen: shareText(persen),
      })),
      total,
    ],
  };
}

/**
 * Each heading is also the key of its column, so no two may be alike.
 */
const HEADS = [
  'No',
  'Tanggal',
  'Waktu',
  'NIS',
  'Nama Siswa',
  'Kelas',
  'Jenis Setoran',
  'Surah/Doa',
  'Ayat',
  'Nilai',
  'Catatan',
  'Penguji',
];

export function memorisationSheet(rows: readonly Memorisation[]): SheetTask {
  return {
    sheetName: 'Setoran_Hafalan',
    columns: HEADS.map(header => ({ header, key: header })),
    rows: rows.map((row, index) => {
      // The cells follow the order of HEADS, since the two are joined by position. A new column
      // has to go in at the same place in both.
      const cells = [
        index + 1,
        formatDmy(row.tanggal),
        row.jam_setor,
        row.nis,
        row.nama_siswa,
        row.kelas,
        row.jenis_setoran,
        row.surah,
        verseCell(row),
        row.nilai,
        row.catatan,
        row.penguji,
      ];
      // Null and empty text become a dash, and so would a zero.
      return Object.fromEntries(HEADS.map((head, column) => [head, cells[column] || '-']));
    }),
  };
}
