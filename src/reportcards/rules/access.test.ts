/*
 * Checks, role by role, who may change report card settings and who may close a semester, also
 * where one string holds several roles.
 */
import { expect, test } from 'vitest';
import { canCloseSemester, canManageSettings } from './access';

test.each([
  ['kepsek', true, false],
  ['Guru, admin_tu', true, false],
  ['guru, wali_kelas', false, false],
  ['staf_tu', false, false],
  // Holds "admin", and is none.
  ['admin_keuangan', false, false],
  ['owner', true, true],
  ['admin', true, true],
])('%s changes settings: %s, closes semesters: %s', (role, manages, closes) => {
  expect([canManageSettings(role), canCloseSemester(role)]).toEqual([manages, closes]);
});
