/*
 * Checks how the first older queue becomes writes: one entry may yield several, each with its row
 * in an array.
 */
import { expect, it } from 'vitest';
import { LEGACY_QUEUES } from './legacyQueues';

it('takes over the discipline entries that it understands and leaves the others', () => {
  const odd = { jenis: 'telat', payload: { keterlambatan: { id: 'T2' } } };
  const { writes, unread } = LEGACY_QUEUES[0]!.read([
    { jenis: 'telat', payload: { keterlambatan: { id: 'T1' }, absensi: { id: 'A1' } } },
    odd,
    { jenis: 'pelanggaran', payload: { id: 'P1' } },
  ]);
  expect(writes.map(write => [write.table, write.payload])).toEqual([
    ['keterlambatan', [{ id: 'T1' }]],
    ['absensi', [{ id: 'A1' }]],
    ['pelanggaran', [{ id: 'P1' }]],
  ]);
  // An entry understood only in part comes back whole, and its T2 row isn't written.
  expect(unread).toEqual([odd]);
});
