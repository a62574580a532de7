/*
 * Turns the parsed entries of two stored lists into insert writes. The readers only compute a
 * result from what they are given: storing the writes and clearing the lists is left to their
 * caller.
 */
import type { AnyRow } from './naturalKeys';
import type { PlainWrite } from './queueStore';

interface LegacyQueue {
  key: string;
  /** Writes of the stored entries, and the entries that nobody can read any more. */
  read(entries: unknown[]): { writes: PlainWrite[]; unread: unknown[] };
}

const isRow = (value: unknown): value is AnyRow =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const insertion = (module: string, table: string, payload: AnyRow[]): PlainWrite => ({
  module,
  table,
  action: 'insert',
  payload,
});

function disciplineWrites(entry: unknown): PlainWrite[] {
  if (!isRow(entry) || !isRow(entry.payload)) return [];
  // The default applies only when `pelanggaran` is undefined: the payload is then itself the row.
  // A null stays null and fails `isRow` below.
  const { keterlambatan, absensi, pelanggaran = entry.payload } = entry.payload;
  // Both rows or neither: with one missing, the entry yields no write and so counts as unread.
  if (entry.jenis === 'telat' && isRow(keterlambatan) && isRow(absensi)) {
    return [insertion('tatib', 'keterlambatan', [keterlambatan]), insertion('tatib', 'absensi', [absensi])];
  }
  return entry.jenis === 'pelanggaran' && isRow(pelanggaran)
    ? [insertion('tatib', 'pelanggaran', [pelanggaran])]
    : [];
}

/** Where earlier versions of the application kept their waiting writes. */
export const LEGACY_QUEUES: readonly LegacyQueue[] = [
  {
    key: 'TaviNeloTatibQueue',
    read: entries => ({
      writes: entries.flatMap(disciplineWrites),
      unread: entries.filter(entry => disciplineWrites(entry).length === 0),
    }),
  },
  {
    key: 'TaviNeloOfflineQueue',
    // Three entries become one write with three rows.
    read: entries => ({
      writes: entries.length > 0 ? [insertion('absensi', 'absensi', entries as AnyRow[])] : [],
      unread: [],
    }),
  },
];
