/*
 * Pins down the pure calendar rules: how a span of days is worded, which days and months it
 * covers, who may edit, and which kind is stored.
 */
import { expect, test } from 'vitest';
import { eventsOfDay, eventsOfMonth, formatAgendaRange, isCalendarEditor, kindOf } from './agenda';

test.each([
  ['2026-08-05', null, '5 Agustus 2026'],
  ['2026-08-05', '2026-08-05', '5 Agustus 2026'],
  ['2026-08-05', '2026-08-17', '5 - 17 Agustus 2026'],
  ['2026-01-30', '2026-02-02', '30 Januari - 2 Februari 2026'],
  ['2026-12-21', '2027-01-02', '21 Desember 2026 - 2 Januari 2027'],
])('%s to %s reads "%s"', (tanggal, tanggal_akhir, label) => {
  expect(formatAgendaRange({ tanggal, tanggal_akhir })).toBe(label);
});

test('an item that crosses months stands in each of its months and on each of its days, and nowhere else', () => {
  const events = [{ tanggal: '2026-01-30', tanggal_akhir: '2026-02-02' }];
  const months = ['2025-12', '2026-01', '2026-02', '2026-03'];
  expect(months.filter(month => eventsOfMonth(events, month).length)).toEqual(['2026-01', '2026-02']);
  const days = ['2026-01-29', '2026-01-30', '2026-01-31', '2026-02-02', '2026-02-03'];
  // The list has one day just outside each end of the span, so slice(1, 4) leaves 30 January to 2
  // February.
  expect(days.filter(day => eventsOfDay(events, day).length)).toEqual(days.slice(1, 4));
});

// Roles come as one text, separated by commas and in either case; one matching role is enough.
test.each([
  ['guru, ADMIN_TU', true],
  ['kepala_tu', true],
  ['staf_tu', false],
  ['kepsek', true],
  ['', false],
])('an account with the role "%s" edits the calendar: %s', (role, expected) => {
  expect(isCalendarEditor(role)).toBe(expected);
});

// "Libur" counts only as a whole word at the start, so "Liburan" is no day off. A typed kind wins
// and is trimmed.
test.each([
  ['Libur Semester', '', 'Libur Sekolah'],
  ['Masuk sekolah setelah libur semester', '', 'Kegiatan'],
  ['Liburan ke museum', '', 'Kegiatan'],
  ['Libur Semester', ' Rapat ', 'Rapat'],
])('"%s" with the typed kind "%s" is stored as "%s"', (nama_agenda, kategori, stored) => {
  expect(kindOf({ nama_agenda, kategori })).toBe(stored);
});
