/*
 * Pins the order of the back rules: every path in the table is tried with history available, so
 * the `replace` rows prove that their rules win over a plain step back.
 */
import { expect, it } from 'vitest';
import { backStep } from './backRules';

it.each([
  ['/', { kind: 'ask-exit' }],
  ['/keuangan', { kind: 'ask-leave', root: '/keuangan', name: 'Portal Keuangan' }],
  ['/absensi/pengaturan', { kind: 'replace', path: '/absensi' }],
  ['/presensi', { kind: 'replace', path: '/e-office' }],
  ['/validasi/abc', { kind: 'replace', path: '/e-office' }],
  ['/snbp', { kind: 'history' }],
  ['/bk/sesi', { kind: 'history' }],
])('from %s', (path, step) => {
  expect(backStep(path, true)).toEqual(step);
});

it('returns to the launcher when there is no history', () => {
  expect(backStep('/tugas', false)).toEqual({ kind: 'replace', path: '/' });
});
