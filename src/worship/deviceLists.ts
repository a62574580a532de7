import { useMemo } from 'react';
import { create } from 'zustand';
import { clockWithPoint, localDate } from '@/core/lib/dates';
import {
  latestRows,
  type PrayerAttendance,
  type PrayerSession,
  prayerKey,
  type WorshipStudent,
} from './prayers';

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
  /** Saved without a connection: the queue will send them, and until then they count here. */
  offline: PrayerAttendance[];
  feed: WorshipFeedEntry[];
}

const KEYS: Record<keyof DeviceLists, string> = {
  scans: 'ibadah_scan_buffer',
  offline: 'ibadah_queue',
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
  offline: readList('offline').filter(({ tanggal }) => tanggal === localDate()),
  feed: readList('feed'),
});

const useDeviceLists = create<DeviceLists>()(readLists);

/** Takes up what another tab or an earlier visit has left. */
export const reloadDeviceLists = () => useDeviceLists.setState(readLists());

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

export function useOfflineRows(idSekolah: string): PrayerAttendance[] {
  const offline = useDeviceLists(state => state.offline);
  return useMemo(() => ofSchool(offline, idSekolah), [offline, idSekolah]);
}

export const addScan = (row: PrayerAttendance) => store('scans', [...useDeviceLists.getState().scans, row]);

/** Scans taken while these were on their way stay. */
export function removeScans(sent: readonly PrayerAttendance[]): void {
  const keys = new Set(sent.map(prayerKey));
  const { scans } = useDeviceLists.getState();
  store(
    'scans',
    scans.filter(row => !keys.has(prayerKey(row))),
  );
}

export const addOfflineRows = (rows: readonly PrayerAttendance[]) =>
  store('offline', latestRows([...useDeviceLists.getState().offline, ...rows]));

/** What the school has by now holds over what was noted here. */
export function removeOfflineRows(saved: readonly PrayerAttendance[]): void {
  const { offline } = useDeviceLists.getState();
  if (offline.length === 0) return;
  const keys = new Set(saved.map(prayerKey));
  store(
    'offline',
    offline.filter(row => !keys.has(prayerKey(row))),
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
