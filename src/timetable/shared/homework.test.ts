/*
 * Pins the limits of the homework counts around a fixed moment, and the filter text that finds a
 * teacher's own homework.
 */
import { expect, test } from 'vitest';
import { countHomework, ownHomework } from './homework';

const task = (id: string, deadline: string | null) => ({
  id,
  judul: id,
  kelas_id: 'X-1',
  mapel: 'Fisika',
  deadline,
});
const TEN_WIB = new Date('2025-01-15T03:00:00Z');

test('homework is active until its deadline and near in its last day; "today" begins at 07:00 in Jakarta', () => {
  const tasks = [
    task('sekarang', '2025-01-15T03:00:00+00:00'),
    task('besok 06.59', '2025-01-15T23:59:00Z'),
    task('besok 07.00', '2025-01-16T00:00:00Z'),
    task('tepat 24 jam', '2025-01-16T03:00:00Z'),
    task('lebih', '2025-01-16T03:00:00.001Z'),
    task('pagi tadi 06.00', '2025-01-14T23:00:00Z'),
    task('tanpa batas', null),
  ];
  const count = countHomework(tasks, { total: 7, butuhVerif: 0, totalSiswaBelumVerif: 0 }, TEN_WIB);
  // Exactly 24 hours is still near, one millisecond more is not. A null deadline counts nowhere.
  expect(count).toMatchObject({ aktif: 5, mendekatiTenggat: 4 });
  // The day spans 00:00 to 24:00 UTC, so 06:59 tomorrow in Jakarta is inside and 07:00 outside.
  expect(count.tugasHariIniList.map(({ id }) => id)).toEqual(['sekarang', 'besok 06.59']);
});

test('own homework is found by login and names; a name never adds a condition of its own', () => {
  const id = '0b7e0f0a-2f5c-4b6e-9d55-1a2b3c4d5e6f';
  // Quoting keeps the name's comma from splitting the list.
  expect(ownHomework({ auth_id: id, nama: 'Ani, "S.Pd"', username: 'ani' })).toBe(
    `guru_id.eq.${id},and(guru_id.is.null,guru_nama.in.("Ani, \\"S.Pd\\"","ani"))`,
  );
  // Equal name and login are listed once.
  expect(ownHomework({ auth_id: 'bukan-uuid', nama: 'ani', username: 'ani' })).toBe('guru_nama.in.("ani")');
});
