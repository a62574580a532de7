/*
 * Checks the weight groups against the default config: that the defaults total 100, that a change
 * also shows in the config's top-level copies, and in which order wrong groups are told.
 */
import { expect, test } from 'vitest';
import { DEFAULT_BOBOT_CONFIG } from '@/grades/shared/bobotUtils';
import { firstWrongGroup, groupOf, totalOf, WEIGHT_GROUPS, withWeights } from './weights';

const [midMerdeka, finalMerdeka, midK13, finalK13] = [
  groupOf('MERDEKA', 'PTS'),
  groupOf('MERDEKA', 'SEMESTER'),
  groupOf('K13', 'PTS'),
  groupOf('K13', 'SEMESTER'),
];

test('the usual weights come to 100, and older readers find the changed ones', () => {
  expect(WEIGHT_GROUPS.map(group => totalOf(DEFAULT_BOBOT_CONFIG, group))).toEqual([100, 100, 100, 100]);
  // The change leaves out pts, which keeps its 25: 40 + 25 + 35 is 100 again.
  const changed = withWeights(withWeights(DEFAULT_BOBOT_CONFIG, finalK13, { uh: 40, pas: 35 }), midMerdeka, {
    formatif: 50,
    sumatif: 50,
  });
  // withWeights itself writes to semester.k13; the top-level k13 read here comes from
  // toStoredBobotConfig.
  expect(changed.k13).toEqual({ uh: 40, pts: 25, pas: 35 });
  expect(changed.merdeka).toEqual({ formatif: 50, sumatif: 50 });
  expect(changed.pts.k13).toEqual(DEFAULT_BOBOT_CONFIG.pts.k13);
});

test('the wrong total that is told first is the nearest to what is in sight', () => {
  const midK13Wrong = withWeights(DEFAULT_BOBOT_CONFIG, midK13, { uh: 10 });
  const both = withWeights(midK13Wrong, finalMerdeka, { sas: 0 });
  expect(firstWrongGroup(DEFAULT_BOBOT_CONFIG, finalK13)).toBeUndefined();
  // finalMerdeka stands earlier in the list, but midK13 shares the curriculum in sight and wins.
  expect(firstWrongGroup(both, finalK13)).toBe(midK13);
  expect(firstWrongGroup(both, finalMerdeka)).toBe(finalMerdeka);
  expect(firstWrongGroup(both, midMerdeka)).toBe(finalMerdeka);
  // No Merdeka group is wrong here, so the last fallback answers.
  expect(firstWrongGroup(midK13Wrong, midMerdeka)).toBe(midK13);
});
