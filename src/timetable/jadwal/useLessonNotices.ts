import { useEffect } from 'react';
import { weekdayName } from '@/core/lib/dates';
import { type LessonSlot, mergeTimetableBlocks } from '../shared/lessonBlocks';
import { dueNotices, forgetOldNotices, type LessonNotice, type TeacherReminder } from './lessonNotices';

const showing = new Set<string>();

async function showNotice({ marker, title, body }: LessonNotice): Promise<void> {
  if (localStorage.getItem(marker) || showing.has(marker)) return;
  showing.add(marker);
  const options = { body, icon: '/pwa-192x192.png' };
  try {
    try {
      new Notification(title, options);
    } catch {
      // Browsers on phones show notices only through the service worker.
      const worker = await navigator.serviceWorker?.getRegistration();
      if (!worker) return;
      await worker.showNotification(title, { ...options, data: { route: '/jadwal' } });
    }
    localStorage.setItem(marker, 'true');
  } catch (error) {
    console.warn('Notifikasi jadwal tidak bisa ditampilkan:', error);
  } finally {
    showing.delete(marker);
  }
}

interface Day {
  slots: readonly (LessonSlot & { hari: string })[];
  reminders: readonly TeacherReminder[];
  done: readonly string[];
  /** Moves on while the screen is open; each step looks again. */
  now: Date;
}

/** Announces today's lessons some minutes ahead, whatever day the screen shows. */
export function useLessonNotices({ slots, reminders, done, now }: Day): void {
  // Not with the clock: a browser that is asked again and again blocks notices for good.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other lessons or reminders are a new reason to ask
  useEffect(() => {
    if ('Notification' in window && Notification.permission === 'default')
      void Notification.requestPermission();
  }, [slots, reminders]);

  useEffect(() => {
    if (!('Notification' in window)) return;
    forgetOldNotices(localStorage, now);
    if (Notification.permission !== 'granted') return;
    const today = weekdayName(now).toLowerCase();
    const blocks = mergeTimetableBlocks(slots.filter(({ hari }) => hari.toLowerCase() === today));
    if (today === 'minggu') return;
    for (const notice of dueNotices(blocks, reminders, done, now)) void showNotice(notice);
  }, [slots, reminders, done, now]);
}
