import { useSyncExternalStore } from 'react';
import { localDate } from '@/core/lib/dates';
import type { GateScanEntry } from './gateScan';

const WAITING = 'tatib_scan_buffer';
const SENT = 'tatib_scan_sent';

const listeners = new Set<() => void>();
let known: { text: string | null; entries: readonly GateScanEntry[] } = { text: null, entries: [] };

function parse(text: string | null): GateScanEntry[] {
  try {
    const entries: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(entries) ? entries : [];
  } catch (error) {
    console.error('Error parse local buffer:', error);
    return [];
  }
}

function allEntries(): readonly GateScanEntry[] {
  const text = localStorage.getItem(WAITING);
  if (text !== known.text) known = { text, entries: parse(text) };
  return known.entries;
}

const ofSchool = (entries: readonly GateScanEntry[], idSekolah: string) =>
  entries.filter(({ id_sekolah }) => id_sekolah === idSekolah);

/**
 * Late arrivals that wait on this device, newest first. The device's store is their only copy. It may serve two schools:
 * one refused entry of the other would hold up all of this one.
 */
export const scanBuffer = (idSekolah: string): GateScanEntry[] => ofSchool(allEntries(), idSekolah);

function store(entries: readonly GateScanEntry[]): void {
  if (entries.length > 0) localStorage.setItem(WAITING, JSON.stringify(entries));
  else localStorage.removeItem(WAITING);
  for (const changed of listeners) changed();
}

export const addToBuffer = (entry: GateScanEntry): void => store([entry, ...allEntries()]);

interface Sent {
  tanggal: string;
  /** Each with its school. */
  nis: string[];
}

const nameOf = ({ id_sekolah, nis }: Pick<GateScanEntry, 'id_sekolah' | 'nis'>) => `${id_sekolah} ${nis}`;

function sentToday(): Sent {
  const today = localDate();
  try {
    const sent = JSON.parse(localStorage.getItem(SENT) ?? 'null') as Sent | null;
    if (sent?.tanggal === today && Array.isArray(sent.nis)) return sent;
  } catch {
    // Begins anew.
  }
  return { tanggal: today, nis: [] };
}

/** Whether this device has handed on a late arrival of the student today: a card held up twice counts once. */
export const wasSentToday = (student: Parameters<typeof nameOf>[0]): boolean =>
  sentToday().nis.includes(nameOf(student));

/** How many students this device has scanned today, whether they were handed on or wait. */
export function scannedToday(idSekolah: string): number {
  const { tanggal, nis } = sentToday();
  const waiting = scanBuffer(idSekolah).filter(entry => entry.tanggal === tanggal);
  return new Set([...nis.filter(name => name.startsWith(`${idSekolah} `)), ...waiting.map(nameOf)]).size;
}

/** Takes away what was handed on; what was scanned meanwhile stays. */
export function removeSent(entries: readonly GateScanEntry[]): void {
  const { tanggal, nis } = sentToday();
  const ofToday = entries.filter(entry => entry.tanggal === tanggal).map(nameOf);
  localStorage.setItem(SENT, JSON.stringify({ tanggal, nis: [...new Set([...nis, ...ofToday])] }));
  const ids = new Set(entries.map(({ id }) => id));
  store(allEntries().filter(({ id }) => !ids.has(id)));
}

function subscribe(changed: () => void) {
  listeners.add(changed);
  window.addEventListener('storage', changed);
  return () => {
    listeners.delete(changed);
    window.removeEventListener('storage', changed);
  };
}

export const useScanBuffer = (idSekolah: string): readonly GateScanEntry[] =>
  ofSchool(useSyncExternalStore(subscribe, allEntries), idSekolah);
