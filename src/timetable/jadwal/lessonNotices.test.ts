// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { mergeTimetableBlocks } from '../shared/lessonBlocks';
import { dueNotices, forgetOldNotices } from './lessonNotices';

/**
 * Two periods of the same class and subject, starting at 07:15 and 08:00, which merge into one
 * block for periods 1 to 2 that starts at 07:15.
 */
const blocks = mergeTimetableBlocks(
  [1, 2].map(jam_ke => ({
    jam_ke,
    kelas: 'X-1',
    mapel: 'Fisika',
    ruang: null,
    jam_mulai: jam_ke === 1 ? '07:15' : '08:00',
    jam_selesai: null,
  })),
);
const reminders = [
  { id: 'a', kelas: 'X-1', teks: 'Bawa kamus' },
  { id: 'b', kelas: 'X-1', teks: 'Kumpulkan tugas' },
  { id: 'c', kelas: 'X-2', teks: 'Lain' },
];
/**
 * A date and time without a zone is read as local time, so the tests give the same result in any
 * time zone. The day is a Monday.
 */
const at = (time: string) => new Date(`2025-01-06T${time}`);

test('a lesson is announced ten or nine minutes ahead, once for the whole block', () => {
  // Counted back from 07:15 the times lie 11, 10, 9 and 8 minutes ahead, and only 10 and 9 count.
  // 07:50 is ten minutes before the second period, but that one has no start of its own inside the
  // block.
  const counts = ['07:04', '07:05', '07:06', '07:07', '07:50'].map(
    time => dueNotices(blocks, [], [], at(time)).length,
  );
  expect(counts).toEqual([0, 1, 1, 0, 0]);
});

test('the notice names the lesson and what is left to do for its class', () => {
  // Of the three notes 'b' is ticked off and 'c' belongs to another class, which leaves 'a' for
  // the body.
  expect(dueNotices(blocks, reminders, ['b'], at('07:05'))).toEqual([
    {
      marker: 'TaviNelo_Notified_X-1_Fisika_Mon Jan 06 2025',
      title: '10 menit lagi → X-1 (Fisika) — JP 1-2',
      body: '📌 Bawa kamus',
    },
  ]);
});

test('the marks of earlier days go on a new day', () => {
  const today = 'TaviNelo_Notified_X-1_Fisika_Mon Jan 06 2025';
  localStorage.setItem(today, 'true');
  localStorage.setItem('TaviNelo_Notified_X-1_Fisika_Fri Jan 03 2025', 'true');
  // This key lacks the prefix of the marks, so the cleanup must leave it alone although it does
  // not end in today's date.
  localStorage.setItem('TaviNelo_DonePengingat', '[]');
  forgetOldNotices(localStorage, at('07:00'));
  expect(Object.keys(localStorage).sort()).toEqual([
    'TaviNelo_DonePengingat',
    'TaviNelo_Notified_CleanupDate',
    today,
  ]);
});
