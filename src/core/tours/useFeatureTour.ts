import { useCallback, useEffect, useState } from 'react';
import { onceClear } from '@/ui/layers';
import { SESSION_KEYS } from '../session/sessionRecord';

interface Tour {
  storagePrefix: string;
  eventName: string;
  /** Names the tour in the console when its flag cannot be kept. */
  name?: string;
}

export interface FeatureTourState {
  isCompleted: boolean;
  isOpen: boolean;
  setIsOpen: (isOpen: boolean) => void;
  startTour: () => void;
  markCompleted: () => void;
  resetTour: () => void;
}

function currentUser(): string {
  try {
    const record = JSON.parse(localStorage.getItem(SESSION_KEYS.user) ?? '{}');
    return String(record?.username || record?.id || record?.nama || 'default');
  } catch {
    return 'default';
  }
}

/** Worked out afresh each time: another user of this device sees the tour once, too. */
export const tourFlagKey = (prefix: string): string => `${prefix}_${currentUser()}`;

function readFlag(prefix: string): boolean {
  try {
    return localStorage.getItem(tourFlagKey(prefix)) === 'true';
  } catch {
    return false;
  }
}

/** A feature tour's completion flag, in step with every other place that shows it, and whether it is open here. */
export function useFeatureTour({ storagePrefix, eventName, name = '' }: Tour): FeatureTourState {
  const [isCompleted, setCompleted] = useState(() => readFlag(storagePrefix));
  const [isOpen, setIsOpen] = useState(false);

  useEffect(() => {
    const read = () => setCompleted(readFlag(storagePrefix));
    read();
    window.addEventListener(eventName, read);
    window.addEventListener('storage', read);
    return () => {
      window.removeEventListener(eventName, read);
      window.removeEventListener('storage', read);
    };
  }, [storagePrefix, eventName]);

  const change = useCallback(
    (completed: boolean) => {
      try {
        const key = tourFlagKey(storagePrefix);
        if (completed) localStorage.setItem(key, 'true');
        else localStorage.removeItem(key);
      } catch (error) {
        console.warn(
          completed
            ? `Gagal menyimpan status tour${name}:`
            : `Gagal mereset ${name ? `tour${name}` : 'status tour'}:`,
          error,
        );
        return;
      }
      setCompleted(completed);
      setIsOpen(!completed);
      window.dispatchEvent(new Event(eventName));
    },
    [storagePrefix, eventName, name],
  );

  return {
    isCompleted,
    isOpen,
    setIsOpen,
    startTour: useCallback(() => setIsOpen(true), []),
    markCompleted: useCallback(() => change(true), [change]),
    resetTour: useCallback(() => change(false), [change]),
  };
}

/**
 * Begins a tour that nobody has finished here as soon as its page can show it: later it would come between somebody and
 * the work just begun.
 */
export function useTourAtOnce({ isCompleted, startTour }: FeatureTourState, canStart: boolean): void {
  const starts = canStart && !isCompleted;
  useEffect(() => (starts ? onceClear(startTour) : undefined), [starts, startTour]);
}

const LJK = { storagePrefix: 'tavinelo_tour_ljk_v1', eventName: 'tavinelo_tour_ljk_updated' };
const NILAI_EXCEL = {
  storagePrefix: 'tavinelo_tour_nilai_excel_v1',
  eventName: 'tavinelo_tour_nilai_excel_updated',
};
const PENUGASAN = {
  storagePrefix: 'tavinelo_tour_penugasan_v2',
  eventName: 'tavinelo_tour_penugasan_updated',
  name: ' penugasan',
};
const WALI_KELAS = {
  storagePrefix: 'tavinelo_tour_walikelas_v4',
  eventName: 'tavinelo_tour_walikelas_updated',
  name: ' wali kelas',
};
const TATIB = { storagePrefix: 'tavinelo_info_tatib', eventName: 'tavinelo_info_tatib_updated' };

export const useLjkTour = () => useFeatureTour(LJK);
export const useNilaiExcelTour = () => useFeatureTour(NILAI_EXCEL);
export const usePenugasanTour = () => useFeatureTour(PENUGASAN);
export const useWaliKelasTour = () => useFeatureTour(WALI_KELAS);
export const useTatibInfo = () => useFeatureTour(TATIB);
