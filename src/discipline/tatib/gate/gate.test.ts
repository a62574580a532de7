// @vitest-environment happy-dom
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { attendanceOf } from '@/core/lib/lateRows';
import type { SessionUser } from '@/core/session/sessionRecord';
import { lateEntry } from './gateScan';
import { addToBuffer, removeSent, scanBuffer, scannedToday, wasSentToday } from './scanBuffer';

const ROLL = [
  { nis: '2627001', nama: 'Siti Nurhaliza', kelas: 'X-1' },
  { nis: '2627002', nama: 'Rizky - Pratama', kelas: 'X-2' },
];
const user = { id_sekolah: 'A', nama: 'Tono', tahun_ajaran: '2026/2027', semester: 'Genap' } as SessionUser;
/**
 * Months count from zero: this is 4 January 2027, 07:05 local time.
 */
const MORNING = new Date(2027, 0, 4, 7, 5);

// The buffer lives in localStorage and would carry over from test to test. The fixed clock keeps
// the sent list on the same day as the entries.
beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: MORNING });
});
afterAll(() => vi.useRealTimers());

test('a late arrival keeps its own minute, and its attendance the same id however often it is sent', () => {
  // Drops `poin` as the upload does. The blank reason must give way to the usual one, and 42 fixes
  // the random part of the id.
  const { poin, ...row } = lateEntry(user, ROLL[0]!, ' ', MORNING, 42);
  expect(row).toMatchObject({
    tanggal: '2027-01-04',
    jam_kedatangan: '07.05',
    alasan: 'Terlambat Masuk Sekolah',
  });
  expect(attendanceOf(row)).toEqual(attendanceOf(row));
  expect(attendanceOf(row).id).toBe(`ABS_2627001_${MORNING.getTime()}_42`);
});

test('sending takes away what was sent and remembers the student until the day is over', () => {
  // Unreadable text counts as an empty buffer, and parse logs it, hence the muted console.
  localStorage.setItem('tatib_scan_buffer', 'rusak');
  const silent = vi.spyOn(console, 'error').mockReturnValue();
  const [first, second] = ROLL.map((student, index) => lateEntry(user, student, '', MORNING, index));
  addToBuffer(first!);
  silent.mockRestore();
  // Taken before the second card, like an upload during which scanning goes on.
  const sent = scanBuffer('A');
  addToBuffer(second!);
  // A phone that was lent out, or has shown the demo.
  addToBuffer({ ...first!, id: 'TLT_B', id_sekolah: 'B' });
  removeSent(sent);
  expect(scanBuffer('A').map(({ nis }) => nis)).toEqual(['2627002']);
  expect(scanBuffer('B').map(({ id }) => id)).toEqual(['TLT_B']);
  // School A has one sent and one waiting, school B only its waiting one.
  expect([scannedToday('A'), scannedToday('B')]).toEqual([2, 1]);
  expect([first!, second!, { ...first!, id_sekolah: 'B' }].map(wasSentToday)).toEqual([true, false, false]);
  // A day later the sent list carries yesterday's date and counts as empty.
  vi.setSystemTime(new Date(2027, 0, 5, 7, 5));
  expect(wasSentToday(first!)).toBe(false);
});
