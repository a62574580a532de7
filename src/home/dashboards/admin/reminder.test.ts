/*
 * Runs settingsReminder over pairs of day and settings and compares the title, undefined where no
 * reminder is due.
 */
import { expect, test } from 'vitest';
import { settingsReminder } from './reminder';

/**
 * Two keys count as complete, the default alone doesn't.
 */
const COMPLETE = { default: 75, X: 76 };
const DEFAULT_ONLY = { default: 75 };

test.each([
  ['2025-07-15', '2025-2026', 'Ganjil', COMPLETE, undefined],
  ['2025-07-15', '2024/2025', 'Genap', COMPLETE, 'Transisi Tahun Ajaran Baru'],
  ['2025-07-15', '', '', COMPLETE, 'Transisi Tahun Ajaran Baru'],
  ['2025-08-15', '2024/2025', 'Ganjil', COMPLETE, undefined],
  ['2025-08-15', '2025/2026', 'Genap', DEFAULT_ONLY, 'Pergantian Semester Ganjil'],
  ['2026-06-21', '2026/2027', 'Ganjil', COMPLETE, undefined],
  ['2026-03-15', '2025/2026', 'Ganjil', DEFAULT_ONLY, 'Pergantian Semester Genap'],
  ['2026-03-15', '2025/2026', 'Genap', DEFAULT_ONLY, 'Pengaturan KKM Kelas Belum Lengkap'],
])('on %s in %s %s with pass marks %j: %s', (day, tahun_ajaran, semester, kkm_map, title) => {
  // Noon without a zone is read as local time, so month and year are those of the table wherever
  // the test runs.
  expect(settingsReminder({ tahun_ajaran, semester, kkm_map }, new Date(`${day}T12:00`))?.title).toBe(title);
});
