import { expect, test } from 'vitest';
import type { HomeworkTask } from '../shared/homework';
import { deadlineBadge, homeworkFigures, NO_FILTER, percentOf, shownTasks } from './homeworkList';

const NOW = new Date('2025-01-15T08:00:00Z');
const inHours = (hours: number) => new Date(NOW.getTime() + hours * 3_600_000).toISOString();
const task = (id: string, hours: number, judul = 'Latihan') =>
  ({
    id,
    judul,
    mapel: 'Fisika',
    kelas_id: 'X-1',
    instruksi_buku: 'Hal. 45',
    deadline: inHours(hours),
  }) as HomeworkTask;

test.each([
  [-0.02, 'Selesai / Lewat'],
  [0, '⚡ Besok / Hari Ini'],
  [24, '⚡ Besok / Hari Ini'],
  [24.5, '⏳ 2 hari lagi'],
  [48, '⏳ 2 hari lagi'],
  [49, '⏳ 3 hari lagi'],
])('with %f hours left the badge reads %s', (hours, text) => {
  expect(deadlineBadge(inHours(hours), NOW).text).toBe(text);
});

test('percentages are whole, halves up, and nothing of nothing is 0', () => {
  expect([percentOf(2, 3), percentOf(1, 8), percentOf(0, 0)]).toEqual([67, 13, 0]);
});

const tasks = [task('a', 2, 'Rangkuman'), task('b', -2), task('c', 30)];

test('status and search narrow the list; the figures stay those of all items read', () => {
  const shown = (change: object) => shownTasks(tasks, { ...NO_FILTER, ...change }, NOW).map(({ id }) => id);
  expect(shown({ status: 'aktif' })).toEqual(['a', 'c']);
  expect(shown({ status: 'selesai' })).toEqual(['b']);
  expect(shown({ cari: ' rangkum ' })).toEqual(['a']);
  expect(shown({ cari: 'hal. 45' })).toHaveLength(3);
  const stats = { a: { total: 2, confirmed: 1, verified: 1 }, b: { total: 6, confirmed: 0, verified: 2 } };
  expect(homeworkFigures(tasks, stats, NOW)).toEqual({ total: 3, active: 2, signed: 13, complete: 3 });
});
