/*
 * Shows that `containedPath` drops dot segments instead of resolving them: `a/../..` stays `a`,
 * and nothing left becomes `berkas`.
 */
import { expect, test } from 'vitest';
import { containedPath } from './nativeShell';

test.each([
  ['Rekap Kelas.pdf', 'Rekap Kelas.pdf'],
  ['Kelas XI/IPA 1.pdf', 'Kelas XI/IPA 1.pdf'],
  ['../../data/akun.json', 'data/akun.json'],
  ['/etc//./hosts', 'etc/hosts'],
  ['a/../..', 'a'],
  ['..', 'berkas'],
])('%s is written as %s', (name, path) => expect(containedPath(name)).toBe(path));
