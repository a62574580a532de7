/*
 * Checks the plain rules behind the finance tabs without drawing a screen: who sees the whole
 * portal, what a cashier is offered, and which tabs stay in memory after a step.
 */
import { expect, test } from 'vitest';
import { financeMenu, hasFullFinanceAccess, keptTabs } from './tabs';

test.each([
  ['kasir', false],
  ['', false],
  ['kepsek', true],
  ['guru, bendahara', true],
])('"%s" sees the whole portal: %s', (role, expected) => {
  expect(hasFullFinanceAccess(role)).toBe(expected);
});

test('a cashier is offered the counter first, and nothing about the school’s own money', () => {
  const tabs = financeMenu(false).flatMap(group => group.tabs.map(({ id }) => id));
  expect(tabs[0]).toBe('kasir');
  // The fixed list is an upper bound: an offered tab outside it fails the test, while one missing
  // from the menu does not.
  expect(['kasir', 'tunggakan', 'tabungan']).toEqual(expect.arrayContaining(tabs));
});

test('the counter stays in memory, of the others only the last one', () => {
  expect(keptTabs(['analytics'], 'analytics', 'kasir')).toEqual(['analytics', 'kasir']);
  expect(keptTabs(['analytics', 'kasir'], 'kasir', 'bku')).toEqual(['kasir', 'bku']);
  expect(keptTabs(['kasir', 'bku'], 'bku', 'laporan')).toEqual(['kasir', 'bku', 'laporan']);
});
