// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest';
import { tourFlagKey } from './useFeatureTour';

afterEach(() => localStorage.clear());

it.each([
  [null, 'default'],
  ['{rusak', 'default'],
  ['{"username":"guru01","id":3}', 'guru01'],
  ['{"username":"","id":7}', '7'],
  ['{"nama":"Ani"}', 'Ani'],
])('keeps the flag of %s under %s', (record, user) => {
  // The null row stores nothing, so the absent record is parsed as an empty object and ends at the
  // same default as the broken JSON.
  if (record) localStorage.setItem('TaviNeloUser', record);
  expect(tourFlagKey('tavinelo_tour_ljk_v1')).toBe(`tavinelo_tour_ljk_v1_${user}`);
});
