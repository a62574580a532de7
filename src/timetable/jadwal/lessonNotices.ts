import { clockWithColon } from '@/core/lib/dates';
import type { TimetableBlock } from '../shared/lessonBlocks';

export interface TeacherReminder {
  id: string;
  kelas: string | null;
  teks: string | null;
}

/** What is left to do for a class, newest first. */
export const openReminders = <T extends TeacherReminder>(
  reminders: readonly T[],
  done: readonly string[],
  kelas: string,
): T[] => reminders.filter(reminder => reminder.kelas === kelas && !done.includes(reminder.id));

const minutesOf = (time: string): number => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
};

/** The notices look once a minute: with two minutes to choose from, none is missed. */
const AHEAD = [10, 9];

export interface LessonNotice {
  /** Remembers on the device that it was shown. */
  marker: string;
  title: string;
  body: string;
}

const MARKER = 'TaviNelo_Notified_';
const CLEANED = `${MARKER}CleanupDate`;

/** The notices that are due now for the day's lessons. */
export function dueNotices(
  blocks: readonly TimetableBlock[],
  reminders: readonly TeacherReminder[],
  done: readonly string[],
  now: Date,
): LessonNotice[] {
  return blocks
    .filter(({ jam_mulai }) => {
      if (!jam_mulai) return false;
      return AHEAD.includes(minutesOf(jam_mulai) - minutesOf(clockWithColon(now)));
    })
    .map(({ kelas, mapel, jam_ke, jam_ke_end }) => {
      const notes = openReminders(reminders, done, kelas).map(({ teks }) => `📌 ${teks}`);
      return {
        marker: `${MARKER}${kelas}_${mapel}_${now.toDateString()}`,
        title: `10 menit lagi → ${kelas} (${mapel}) — JP ${jam_ke === jam_ke_end ? jam_ke : `${jam_ke}-${jam_ke_end}`}`,
        body: notes.join('\n') || 'Siapkan materi dan peralatan mengajar Anda.',
      };
    });
}

/** On a new day the marks of the days before go. */
export function forgetOldNotices(storage: Storage, now: Date): void {
  const today = now.toDateString();
  if (storage.getItem(CLEANED) === today) return;
  for (const key of Object.keys(storage)) {
    if (key.startsWith(MARKER) && !key.endsWith(today)) storage.removeItem(key);
  }
  storage.setItem(CLEANED, today);
}
