/*
 * Hands stored entries to the `read` of a single queue and checks how they are split: into writes
 * for the school, and into `unread`, which stays on the device.
 */
import { expect, it } from 'vitest';
import { DEVICE_QUEUES } from './deviceQueues';

const queueOf = (name: string) => DEVICE_QUEUES.find(({ key }) => key === name)!;

it('takes over the discipline entries that it understands and leaves the others', () => {
  // Has no `absensi`. A 'telat' entry needs both rows, so this one gives no write at all and stays
  // whole.
  const odd = { jenis: 'telat', payload: { keterlambatan: { id: 'T2' } } };
  const { writes, unread } = queueOf('TaviNeloTatibQueue').read(
    [
      { jenis: 'telat', payload: { keterlambatan: { id: 'T1' }, absensi: { id: 'A1' } } },
      odd,
      { jenis: 'pelanggaran', payload: { id: 'P1' } },
    ],
    'A',
  );
  expect(writes.map(write => [write.table, write.payload])).toEqual([
    ['keterlambatan', [{ id: 'T1' }]],
    ['absensi', [{ id: 'A1' }]],
    ['pelanggaran', [{ id: 'P1' }]],
  ]);
  expect(unread).toEqual([odd]);
});

it('sends the cards that a scanner has left, with the day’s attendance, and leaves those of another school', () => {
  const card = (id_sekolah: string) => ({
    id: 'TLT_1_2',
    id_sekolah,
    nis: '7',
    jam_kedatangan: '07.05',
    poin: 5,
  });
  const { writes, unread } = queueOf('tatib_scan_buffer').read([card('A'), card('B')], 'A');
  // One card becomes two rows, and the attendance id is built from the card's: TLT_1_2 with nis 7
  // gives ABS_7_1_2.
  expect(writes).toMatchObject([
    { table: 'keterlambatan', payload: [{ id: 'TLT_1_2', nis: '7' }], tells: 'keterlambatan' },
    { table: 'absensi', payload: [{ id: 'ABS_7_1_2', status: 'Terlambat', jam: '07.05' }] },
  ]);
  expect(writes[0]!.payload).not.toHaveProperty('0.poin');
  expect(unread).toEqual([card('B')]);
});
