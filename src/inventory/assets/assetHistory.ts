import type { AssetLogEntry } from './assets';

export type LogTone = 'green' | 'amber' | 'sky' | 'indigo' | 'rose' | 'grey';

const TONES: readonly [LogTone, RegExp][] = [
  ['green', /pendaftaran|tambah/],
  ['amber', /peminjaman/],
  ['sky', /pengembalian/],
  ['indigo', /perbaikan|ubah|mutasi/],
  ['rose', /hapus/],
];

/** The colour in which an event stands in every history. */
export function logActionTone(action: string | null | undefined): LogTone {
  const word = (action ?? '').toLowerCase();
  return TONES.find(([, words]) => words.test(word))?.[0] ?? 'grey';
}

/**
 * Units that are away for repair. Nothing stores them: they follow from the notes of the history, whose wording is
 * therefore fixed.
 */
export function countUnitsInService(
  log: readonly Pick<AssetLogEntry, 'aksi' | 'catatan' | 'created_at'>[],
): number {
  let units = 0;
  for (const { aksi, catatan } of log.toSorted(
    (a, b) => Date.parse(a.created_at) - Date.parse(b.created_at),
  )) {
    if (aksi !== 'perbaikan' || !catatan) continue;
    const moved = Number(/untuk (\d+) unit/.exec(catatan)?.[1] ?? 0);
    if (catatan.startsWith('Mulai')) units += moved;
    else if (catatan.startsWith('Selesai')) units = Math.max(0, units - moved);
  }
  return units;
}
