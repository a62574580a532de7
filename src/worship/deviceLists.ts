import { useMemo } from 'react';
import { create } from 'zustand';
import { serverTime } from '@/core/backend/clock';
import { clockWithPoint } from '@/core/lib/dates';
import { isSetAside, payloadRows } from '@/core/offline/flushRules';
import { useOfflineQueue } from '@/core/offline/queueStore';
import { onSessionChange } from '@/core/session/sessionRecord';
import { type PrayerAttendance, type PrayerSession, prayerKey, type WorshipStudent } from './prayers';

/** One line of "Aktivitas Terakhir". */
export interface WorshipFeedEntry {
  id: number;
  waktu: string;
  nama: string;
  kelas: string;
  aksi: string;
  sesi: string;
}

interface DeviceLists {
  /** Scanned, and not with the school yet. */
  scans: PrayerAttendance[];
  feed: WorshipFeedEntry[];
}

const KEYS: Record<keyof DeviceLists, string> = {
  scans: 'ibadah_scan_buffer',
  feed: 'ibadah_riwayat_ui',
};

function readList<Name extends keyof DeviceLists>(name: Name): DeviceLists[Name] {
  try {
    const list: unknown = JSON.parse(localStorage.getItem(KEYS[name]) ?? '[]');
    return (Array.isArray(list) ? list : []) as DeviceLists[Name];
  } catch {
    return [];
  }
}

const readLists = (): DeviceLists => ({
  scans: readList('scans'),
  feed: readList('feed'),
});

const useDeviceLists = create<DeviceLists>()(readLists);

/**
 * Takes up what another tab or an earlier visit has left, and follows what others do with it. A new user of the device finds
 * an empty feed; scans may be in memory alone, and wait on.
 */
export function followDeviceLists(): () => void {
  const reload = () => useDeviceLists.setState(readLists());
  const changed = ({ key }: StorageEvent) => key === KEYS.scans && reload();
  reload();
  window.addEventListener('storage', changed);
  const stopFeed = onSessionChange(() => useDeviceLists.setState({ feed: readList('feed') }));
  return () => {
    window.removeEventListener('storage', changed);
    stopFeed();
  };
}

function store<Name extends keyof DeviceLists>(name: Name, list: DeviceLists[Name]): void {
  useDeviceLists.setState({ [name]: list } as Pick<DeviceLists, Name>);
  try {
    localStorage.setItem(KEYS[name], JSON.stringify(list));
  } catch (error) {
    // They are still sent from memory, as long as the page stays open.
    console.error(`Gagal menyimpan ${KEYS[name]}:`, error);
  }
}

/** A device may hold scans of another school, whose account has to send them. */
const ofSchool = (rows: readonly PrayerAttendance[], idSekolah: string) =>
  rows.filter(row => row.id_sekolah === idSekolah);

export const waitingScans = (idSekolah: string): PrayerAttendance[] =>
  ofSchool(useDeviceLists.getState().scans, idSekolah);

export function useWaitingScans(idSekolah: string): PrayerAttendance[] {
  const scans = useDeviceLists(state => state.scans);
  return useMemo(() => ofSchool(scans, idSekolah), [scans, idSekolah]);
}

/** Saved without a connection: until the school has them, they count here. */
export function useOfflineRows(idSekolah: string): PrayerAttendance[] {
  const queue = useOfflineQueue();
  return useMemo(() => {
    const waiting = queue.filter(item => item.table === 'log_sholat' && !isSetAside(item));
    return ofSchool(waiting.flatMap(payloadRows) as unknown as PrayerAttendance[], idSekolah);
  }, [queue, idSekolah]);
}

export const addScan = (row: PrayerAttendance) =>
  store('scans', [...useDeviceLists.getState().scans, { ...row, updated_at: serverTime().toISOString() }]);

/** Scans taken while these were on their way stay. */
export function removeScans(sent: readonly PrayerAttendance[]): void {
  const keys = new Set(sent.map(prayerKey));
  const { scans } = useDeviceLists.getState();
  store(
    'scans',
    scans.filter(row => !keys.has(prayerKey(row))),
  );
}

const FEED_LENGTH = 15;

export const useFeed = () => useDeviceLists(state => state.feed);

export function addRecentActivity(student: WorshipStudent, aksi: string, sesi: PrayerSession): void {
  const now = new Date();
  const { nama, kelas } = student;
  const entry = { id: now.getTime(), waktu: clockWithPoint(now), nama, kelas, aksi, sesi };
  store('feed', [entry, ...useDeviceLists.getState().feed].slice(0, FEED_LENGTH));
}
