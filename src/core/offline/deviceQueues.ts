import { attendanceOf, type LateRow } from '../lib/lateRows';
import type { AnyRow } from './naturalKeys';
import type { PlainWrite } from './queueStore';

interface DeviceQueue {
  key: string;
  /** Writes of the stored entries, and the entries that stay: of another school, or such as nobody can read any more. */
  read(entries: unknown[], idSekolah: string): { writes: PlainWrite[]; unread: unknown[] };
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
  const { keterlambatan, absensi, pelanggaran = entry.payload } = entry.payload;
  if (entry.jenis === 'telat' && isRow(keterlambatan) && isRow(absensi)) {
    return [insertion('tatib', 'keterlambatan', [keterlambatan]), insertion('tatib', 'absensi', [absensi])];
  }
  return entry.jenis === 'pelanggaran' && isRow(pelanggaran)
    ? [insertion('tatib', 'pelanggaran', [pelanggaran])]
    : [];
}

/** Cards that were scanned and not sent yet. */
const scans = (key: string, writesOf: (rows: AnyRow[]) => PlainWrite[]): DeviceQueue => ({
  key,
  read: (entries, idSekolah) => {
    const own = entries.filter(isRow).filter(({ id_sekolah }) => id_sekolah === idSekolah);
    return {
      writes: own.length > 0 ? writesOf(own) : [],
      unread: entries.filter(entry => !own.includes(entry as AnyRow)),
    };
  },
});

/** Where scanners keep their cards until a batch is full, and earlier versions of the application their waiting writes. */
export const DEVICE_QUEUES: readonly DeviceQueue[] = [
  scans('tatib_scan_buffer', entries => {
    const late = entries.map(({ poin, ...row }) => row);
    const attendance = late.map(row => attendanceOf(row as unknown as LateRow));
    return [
      { ...insertion('tatib', 'keterlambatan', late), tells: 'keterlambatan' },
      insertion('tatib', 'absensi', attendance),
    ];
  }),
  scans('ibadah_scan_buffer', rows => [{ ...insertion('ibadah', 'log_sholat', rows), tells: 'ibadah' }]),
  {
    key: 'TaviNeloTatibQueue',
    read: entries => ({
      writes: entries.flatMap(disciplineWrites),
      unread: entries.filter(entry => disciplineWrites(entry).length === 0),
    }),
  },
  {
    key: 'TaviNeloOfflineQueue',
    read: entries => ({
      writes: entries.length > 0 ? [insertion('absensi', 'absensi', entries as AnyRow[])] : [],
      unread: [],
    }),
  },
];
