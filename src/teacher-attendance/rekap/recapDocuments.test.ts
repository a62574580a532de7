// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { DEFAULT_MASTER_KOP } from '@/core/documents/masterKop';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import { readSheet } from '@/core/spreadsheet/readSheet';
import { buildRecap, type RecapMode } from '../shared/recapRules';
import { recapPaper, slipPaper } from './recapPapers';
import { recapFileName, recapSheet } from './recapWorkbook';

/**
 * The timetable built from this belongs to another teacher, lain, so Ani has no teaching days. The
 * calendar has a holiday on Wednesday the 18th, and today is set to Tuesday the 17th.
 */
const WEEK = ['Senin', 'Selasa', 'Rabu', 'Kamis', 'Jumat'];
/**
 * Ani's one check-in is on Saturday the 7th, a day off. The month in the Date is counted from 0,
 * so 2 is March. The angle brackets in the names are there to test escaping.
 */
const recapFor = (mode: RecapMode, mulai?: string) =>
  buildRecap(
    {
      accounts: [{ username: 'ani', nama: 'Ani <b> & Co', role: 'guru', mulai }],
      timetable: WEEK.map(hari => ({ hari, username_guru: 'lain', nama_guru: null })),
      calendar: [{ tanggal: '2026-03-18', tanggal_akhir: null, nama: 'Hari Raya <Nyepi>', jenis: 'Libur' }],
      attendance: [
        {
          username: 'ani',
          nama_guru: null,
          tanggal: '2026-03-07',
          status: 'Tepat',
          jam_masuk: new Date(2026, 2, 7, 6, 50).toISOString(),
          jam_pulang: null,
          created_at: '',
        },
      ],
      since: '2026-03-01',
    },
    '2026-03',
    mode,
    '2026-03-17',
  );
const stationery = { kop: DEFAULT_MASTER_KOP, colour: '#2563eb' };

// For 'tetap' the 12 weekdays from the 2nd to the 17th are all missed, and with the Saturday
// attended the target is 13. For 'dinamis' nothing was due but that Saturday counts, which makes 1
// of 1.
it.each([
  [
    'tetap',
    'Mode Absensi: JAM MASUK TETAP',
    'Total Tdk Hadir',
    [1, 'Ani <b> & Co', 1, 0, 0, 0, 12, 1, 12, 13],
  ],
  [
    'dinamis',
    'Mode Absensi: SESUAI JAM MENGAJAR (DINAMIS)',
    'Target Hari',
    [1, 'Ani <b> & Co', 'Sesuai Jadwal', 1, 0, 0, 0, 0, 1, 1, '100%'],
  ],
] as const)('writes the workbook of the mode %s', async (mode, label, column, line) => {
  const { rows, sheetNames } = readSheet(await buildWorkbook(recapSheet(recapFor(mode))), 0);
  expect(sheetNames).toEqual(['Rekap Absensi Guru']);
  expect(rows[0]![0]).toBe('REKAPITULASI KEHADIRAN GURU - MARET 2026');
  expect(rows[1]![0]).toBe(label);
  // The header is the fourth row of the sheet, and the first teacher follows it.
  expect(rows[3]).toContain(column);
  expect(rows[4]).toEqual(line);
  expect(recapFileName('2026-03')).toBe('Rekap_Kehadiran_Guru_Maret_2026.xlsx');
});

/**
 * Reads the table body as a browser would, with entities decoded and the cells of a row run
 * together. The row of signatures counts as a line too.
 */
function linesOf(html: string): string[] {
  const page = new DOMParser().parseFromString(html, 'text/html');
  return [...page.querySelectorAll('.rekap tbody tr')].map(line => line.textContent.trim());
}

it('prints a slip with one line for each day but free weekends', () => {
  const recap = recapFor('tetap');
  const lines = linesOf(slipPaper(recap, recap.teachers[0]!, stationery));
  // 22 working days, one Saturday with a check-in, and the signatures.
  expect(lines).toHaveLength(24);
  // A slip line reads day, weekday, arrival, departure, status. The 2nd has no times, so two
  // dashes stand before Alpha.
  expect(lines[0]).toBe('2Senin--Alpha');
  expect(lines[5]).toBe('7Sabtu06:50-Tepat');
  expect(lines).toContain('18Rabu--Hari Raya <Nyepi>');
  expect(lines).toContain('19Kamis---');
  // With a start on the 4th, the two days before it show a dash and aren't counted as missed.
  const late = recapFor('tetap', '2026-03-04');
  expect(linesOf(slipPaper(late, late.teachers[0]!, stationery)).slice(0, 3)).toEqual([
    '2Senin---',
    '3Selasa---',
    '4Rabu--Alpha',
  ]);
});

it('prints names as they are written', () => {
  const paper = recapPaper(recapFor('dinamis'), stationery, 'Budi <i>');
  // After the schedule come the five counters 1, 0, 0, 0, 0, then the total 1 and the target 1/1.
  expect(linesOf(paper)[0]).toBe('1Ani <b> & CoSesuai Jadwal1000011/1');
  expect(paper).not.toContain('<i>');
});
