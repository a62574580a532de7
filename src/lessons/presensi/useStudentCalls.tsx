/*
 * Polls for calls waiting for one class, shows them to the teacher one after another, and passes
 * on as delivered only those the teacher has confirmed. A round runs on mount, every 45 seconds
 * and whenever the page's visibility changes. `isBusy` keeps rounds from overlapping while a
 * dialog is open, and `isActive` stops a running round from opening further dialogs after the
 * effect is cleaned up.
 */
import { useEffect } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { localDate } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { deliverCall } from './mutations';
import { readWaitingCalls } from './queries';

const POLL_MS = 45_000;

async function tellTeacher(call: { nama_siswa: string | null; alasan_panggilan: string | null }) {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'PANGGILAN DARI PIKET!',
    html: (
      <>
        <p>
          Siswa <b className="text-ink">{call.nama_siswa}</b> ditunggu di Meja Piket.
        </p>
        <p className="mt-3 italic">Alasan: {call.alasan_panggilan}</p>
      </>
    ),
    confirmButtonText: 'Oke, Saya Sampaikan',
  });
  return isConfirmed;
}

/** Brings the duty desk's calls for students of this class to the teacher who has it before them. */
export function useStudentCalls({ id_sekolah, nama }: SessionUser, kelas: string): void {
  useEffect(() => {
    let isActive = true;
    let isBusy = false;

    async function pollStudentCalls() {
      // A hidden page or a missing connection skips the round; coming back into view starts one at
      // once through the listener below.
      if (isBusy || document.hidden || !navigator.onLine) return;
      isBusy = true;
      try {
        for (const call of await readWaitingCalls(id_sekolah, kelas, localDate())) {
          // Another question is open, and its answer must not get lost; the next poll finds the call again.
          if (!isActive || dialogService.isVisible() || !(await tellTeacher(call))) break;
          await deliverCall(call, nama);
        }
      } catch (error) {
        console.error('Panggilan polling error:', error);
      }
      // Reached after a break and after a caught error alike, so a failed round does not block the
      // next.
      isBusy = false;
    }

    void pollStudentCalls();
    const timer = setInterval(pollStudentCalls, POLL_MS);
    document.addEventListener('visibilitychange', pollStudentCalls);
    return () => {
      isActive = false;
      clearInterval(timer);
      document.removeEventListener('visibilitychange', pollStudentCalls);
    };
  }, [id_sekolah, nama, kelas]);
}
