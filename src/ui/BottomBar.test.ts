/*
 * Checks which mark `menuMark` picks for the closed menu: urgent, then new, then the first.
 */
import { LayoutGrid } from 'lucide-react';
import { expect, it } from 'vitest';
import { menuMark } from './BottomBar';
import type { PlaceMark } from './places';

const HOMEWORK = { count: 8, title: '8 PR sedang berjalan' };
const PARENTS = { count: 10, isUrgent: true, title: '10 siswa mengajukan izin' };
/**
 * Has no `count`, which is how `menuMark` recognises news.
 */
const NEWS = { title: 'Fitur Baru: Rekap 360°' };

it.each<[PlaceMark[], string | undefined]>([
  [[HOMEWORK, NEWS, PARENTS], PARENTS.title],
  [[HOMEWORK, NEWS], 'Ada Fitur Baru'],
  [[HOMEWORK], HOMEWORK.title],
  [[], undefined],
])('of %j the closed menu tells "%s"', (marks, title) => {
  const places = marks.map((mark, index) => ({ id: `${index}`, label: '', icon: LayoutGrid, mark }));
  // Its mark is urgent and would win every row, so the last three rows hold only if places on the
  // bar are left out.
  const onBar = { id: 'bar', label: '', icon: LayoutGrid, mark: PARENTS };
  expect(menuMark([{ label: '', places: [...places, onBar] }], [onBar])?.title).toBe(title);
});
