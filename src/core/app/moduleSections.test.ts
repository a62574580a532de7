/*
 * Checks how a path leads to its module's section and colour: letter case, query and trailing
 * slashes don't count, and a deeper path falls back to its first segment.
 */
import { expect, it } from 'vitest';
import { getAccent, getModuleSection, getTransitionGradient, isSameModuleSection } from './moduleSections';

it.each([
  ['/', 'launcher'],
  ['/E-Office/?x=1', 'office'],
  ['/p5', 'rapor'],
  ['/bk/sesi', 'bk'],
  ['/bkx', '/bkx'],
  ['/command-center', '/command-center'],
])('%s belongs to %s', (path, section) => {
  expect(getModuleSection(path)).toBe(section);
});

it('draws the curtain between modules only', () => {
  expect(isSameModuleSection('/presensi', '/nilai')).toBe(true);
  expect(isSameModuleSection('/presensi', '/tatib')).toBe(false);
  expect(isSameModuleSection('/', '/')).toBe(false);
});

it('returns to the launcher in the colour of the module that was left', () => {
  expect(getTransitionGradient('/', '/tatib')).toBe('rose');
  expect(getTransitionGradient('/presensi')).toBe('blue');
});

// The first segment must match whole: `/bkx` finds no page and gets the default indigo, not the
// cyan of `/bk`.
it.each([
  ['/bk/sesi', 'cyan'],
  ['/bkx', 'indigo'],
  ['/Keuangan/', 'teal'],
])('%s is %s: a module shares no colour with another of a similar name', (path, accent) => {
  expect(getAccent(path)).toBe(accent);
});
