/*
 * Empties the device's buffer into storeLate and reports the outcome in toasts. An accepted card
 * starts a countdown whose end, like a full batch or the button, leads to uploadScanBuffer and
 * from there to sendBuffer. The upload under way is shared by all users of the hook, so a second
 * call joins it instead of sending the same entries twice.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { DialogIcon } from '@/core/app/dialogStore';
import { messageOf } from '@/core/lib/text';
import { notifyParentOfLateness, storeLate } from '../storeLate';
import { removeSent, scanBuffer } from './scanBuffer';

const BATCH = 15;
const PAUSE_SECONDS = 30;

/** At the top, where it covers neither the camera nor the last name, and gone by itself. */
export const gateToast = (icon: DialogIcon, timer: number, title: string, text?: string): void =>
  void dialogService.fire({ toast: true, position: 'top', icon, timer, title, text });

async function sendBuffer(idSekolah: string): Promise<void> {
  const entries = scanBuffer(idSekolah);
  if (entries.length === 0) return;
  const rows = entries.map(({ poin, ...row }) => row);
  try {
    // `known` has to hold the very row objects passed in, since the filter below compares by
    // identity.
    const { offline, known } = await storeLate(rows);
    // Only after storeLate has resolved: if it throws, the buffer is untouched and the next upload
    // takes the same entries.
    removeSent(entries);
    if (offline) {
      const text = 'Data akan tersinkron saat internet kembali.';
      return gateToast('info', 3000, `${rows.length} Siswa Tersimpan Offline`, text);
    }
    const added = rows.filter(row => !known.includes(row));
    const others =
      known.length > 0
        ? `${known.map(({ nama_siswa }) => nama_siswa).join(', ')} Sudah Tercatat Hari Ini`
        : undefined;
    // With nothing added every row was known, so `others` is set here.
    if (added.length === 0) return gateToast('info', 4000, others!);
    void notifyParentOfLateness(added);
    gateToast(
      'success',
      others ? 4000 : 2500,
      `✅ ${added.length} Siswa Terlambat Berhasil Diunggah`,
      others,
    );
  } catch (error) {
    console.error('Gagal upload buffer:', error);
    gateToast('error', 4000, 'Gagal mengunggah, data tetap aman di lokal', messageOf(error));
  }
}

/** The upload under way. It outlives a scanner that is closed and opened again: parents are told once. */
let sending: Promise<void> | null = null;

/** Sends the waiting arrivals when there are fifteen, half a minute after the last card, or on demand. */
export function useGateUpload(idSekolah: string) {
  const [isUploading, setUploading] = useState(false);
  const [countdown, setCountdown] = useState<{ left: number } | null>(null);

  async function uploadScanBuffer(): Promise<void> {
    if (!sending) {
      setCountdown(null);
      sending = sendBuffer(idSekolah).finally(() => {
        sending = null;
      });
    }
    setUploading(true);
    await sending;
    setUploading(false);
  }

  // Counts from 30 down to 1, and the tick at 1 sends.
  const tick = useEffectEvent((left: number) => {
    if (left > 1) setCountdown({ left: left - 1 });
    else {
      setCountdown(null);
      void uploadScanBuffer();
    }
  });
  useEffect(() => {
    // Each countdown is a new object, so another card restarts the second even if the number is
    // still 30.
    const timer = countdown ? setTimeout(() => tick(countdown.left), 1000) : undefined;
    return () => clearTimeout(timer);
  }, [countdown]);

  const sendFullBatch = useEffectEvent(() => {
    if (scanBuffer(idSekolah).length >= BATCH) void uploadScanBuffer();
  });
  // A full batch left from earlier goes out on opening; a smaller one waits for a card or the
  // button.
  useEffect(() => sendFullBatch(), []);

  /** After each accepted card. */
  function cardAccepted(): void {
    // Set before the upload, which clears it when it starts. If one is already running the
    // countdown stays, and this card goes with the next.
    setCountdown({ left: PAUSE_SECONDS });
    if (scanBuffer(idSekolah).length >= BATCH) void uploadScanBuffer();
  }

  return { isUploading, secondsLeft: countdown?.left ?? null, cardAccepted, uploadScanBuffer };
}
