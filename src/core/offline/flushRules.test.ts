/*
 * Checks the rules that decide what becomes of a queued write, with items built in memory and
 * nothing sent. Results are often passed on from one rule to the next: a failed item goes back in
 * to fail again, and a thrown refusal becomes the error of an attempt. The rules return new items
 * instead of changing the given one, so the shared fixtures can serve several cases.
 */
import { describe, expect, it } from 'vitest';
import {
  afterFailure,
  isHeldConflict,
  isSetAside,
  lessonOf,
  matchOf,
  mustWait,
  overtaken,
  refuseTakenLesson,
  wordsOf,
} from './flushRules';
import type { OfflineQueueItem } from './queueStore';

/**
 * Without an action an item counts as an insert, so cases name one only where it matters.
 */
const item = (part: Partial<OfflineQueueItem>): OfflineQueueItem => ({
  id: 'queue_1',
  module: 'bk',
  table: 'bk_sesi',
  payload: {},
  ownerAuthId: 'a',
  timestamp: 0,
  retryCount: 0,
  nextRetryTimestamp: 0,
  ...part,
});

describe('afterFailure', () => {
  it('waits about 4, 8, 16 and 32 seconds, then sets the item aside', () => {
    let current = item({});
    for (const seconds of [4, 8, 16, 32]) {
      // With a clock of 0 the next retry time is the delay itself. The first failure gives 2 ** 1
      // * 2000 = 4000 ms, the fourth 32000.
      current = afterFailure(current, { message: 'duplicate key' }, 0);
      // Rounding down drops the random part, which stays below one second.
      expect(Math.floor(current.nextRetryTimestamp / 1000)).toBe(seconds);
      expect(isSetAside(current)).toBe(false);
    }
    current = afterFailure(current, { message: 'duplicate key' }, 0);
    expect(current).toMatchObject({ retryCount: 5, lastError: 'DEAD_LETTER: duplicate key' });
  });

  it('never gives up a write for a bad connection alone', () => {
    let current = item({});
    // Twelve is well past the limit of five: network errors stop the count at 4.
    for (let attempt = 0; attempt < 12; attempt++) {
      current = afterFailure(current, { message: 'TypeError: Failed to fetch' });
    }
    expect(isSetAside(current)).toBe(false);
  });
});

describe('mustWait', () => {
  // Marks differ in student and score alone; a new score must still count as the same record.
  const mark = (nis: string, skor: number) => ({
    id_sekolah: 'S',
    nis,
    mapel: 'IPA',
    jenis: 'UH 1',
    tahun_ajaran: '2025/2026',
    semester: 'Ganjil',
    skor,
  });
  const session = item({ action: 'insert', payload: [{ id_sekolah: 'S' }] });
  const exam = item({ table: 'ljk_ujian', payload: { id: 'u' } });
  const marks = item({ table: 'nilai', payload: [mark('1', 70), mark('2', 80)] });

  // Updates and deletes wait for any earlier item of their table, whatever they match. Inserts
  // wait only for the same record or for the exam they refer to, and a null row is skipped before
  // comparing.
  it.each([
    ['an update after a waiting insert', item({ action: 'update', matchQuery: { id: 1 } }), true],
    ['a delete after a waiting insert', item({ action: 'delete', matchQuery: { id: 1 } }), true],
    ['an update of another table', item({ table: 'izin_siswa', action: 'update' }), false],
    ['a new record', item({ action: 'insert', payload: [{ id_sekolah: 'S' }] }), false],
    ['a second save of the same mark', item({ table: 'nilai', payload: [mark('2', 90)] }), true],
    ['a batch with a gap', item({ table: 'nilai', payload: [null as never, mark('2', 90)] }), true],
    ['a mark of another student', item({ table: 'nilai', payload: [mark('3', 90)] }), false],
    ['a result of a waiting exam', item({ table: 'ljk_hasil', payload: [{ ujian_id: 'u' }] }), true],
    ['a result of another exam', item({ table: 'ljk_hasil', payload: [{ ujian_id: 'v' }] }), false],
  ])('%s', (_, later, expected) => expect(mustWait(later, [session, exam, marks])).toBe(expected));
});

describe('matchOf', () => {
  // A usable matchQuery wins. Otherwise an update takes only the id and school from its payload,
  // leaving out changed values such as a, while a delete matches by its whole payload.
  it.each([
    [
      { action: 'update', payload: { a: 1 }, matchQuery: { id: 7, id_sekolah: '' } },
      { id: 7, id_sekolah: '' },
    ],
    [
      { action: 'update', payload: { id: 7, id_sekolah: 'S', a: 1 }, matchQuery: {} },
      { id: 7, id_sekolah: 'S' },
    ],
    [
      { action: 'delete', payload: { id: 7, id_sekolah: 'S' } },
      { id: 7, id_sekolah: 'S' },
    ],
  ] as const)('%j', (part, match) => expect(matchOf(item(part as never))).toEqual(match));

  // An array payload can't stand in for a match, even with an id. Dropping the undefined id
  // instead would leave id_sekolah alone and update the whole school.
  it.each([
    [{ action: 'update', payload: [{ id: 7 }] }, /required for update/],
    [{ action: 'update', payload: { a: 1 }, matchQuery: { id: undefined, id_sekolah: 'S' } }, /for update/],
    [{ action: 'delete', payload: {}, matchQuery: {} }, /required for delete/],
  ] as const)('refuses %j, which would touch other rows', (part, message) =>
    expect(() => matchOf(item(part as never))).toThrow(message),
  );
});

describe('a lesson attendance batch', () => {
  const row = { id: 'ABS_1', nis: '1', id_sekolah: 'S', kelas: 'VII A', mapel: 'IPA', tanggal: '05/08/2026' };

  it('belongs to one lesson', () => {
    expect(lessonOf([row, { ...row, nis: '2' }])).toEqual({
      id_sekolah: 'S',
      kelas: 'VII A',
      mapel: 'IPA',
      tanggal: '05/08/2026',
    });
    // One row of another day is enough to refuse the whole batch.
    for (const odd of [
      { ...row, tanggal: '06/08/2026' },
      { ...row, nis: '' },
    ]) {
      expect(() => lessonOf([row, odd])).toThrow(/tidak memiliki identitas/);
    }
  });

  it('meets its own rows without a conflict, another device’s rows with one', () => {
    expect(() => refuseTakenLesson([row], [{ id: 'ABS_1' }])).not.toThrow();
    // Stays undefined if nothing is thrown, and the last expectation then fails.
    let conflict: unknown;
    try {
      refuseTakenLesson([row], [{ id: 'ABS_1' }, { id: 'ABS_9' }]);
    } catch (error) {
      conflict = error;
    }
    // The message's prefix sets the item aside at its first failure, without the usual five
    // attempts.
    expect(isHeldConflict(afterFailure(item({}), conflict))).toBe(true);
  });
});

// Present pupils are counted, others named. In a journal the attendance part is cut off before the
// tags go; a verdict loses its underscores and precedes the note.
it.each<[says: string, write: Partial<OfflineQueueItem>]>([
  [
    'Hadir: 1. Sakit: Adi, Budi',
    {
      module: 'akademik',
      table: 'absensi',
      payload: [
        { nama: 'Citra', status: 'Hadir' },
        { nama: 'Adi', status: 'Sakit' },
        { nama: 'Budi', status: 'Sakit' },
      ],
    },
  ],
  [
    'Sel\nMengamati bawang',
    {
      action: 'update',
      payload: { materi_kegiatan: '[TOPIK] Sel\n[URAIAN] Mengamati bawang\n[KEHADIRAN] Hadir: 8' },
    },
  ],
  [
    'tidak mengerjakan · Bukunya tertinggal',
    { action: 'update', payload: { status_guru: 'tidak_mengerjakan', catatan_guru: 'Bukunya tertinggal' } },
  ],
])('shows "%s" of what somebody else has settled meanwhile', (says, write) => {
  expect(wordsOf(overtaken(item(write)))).toBe(says);
  // The same write, not yet settled by others, has nothing to show.
  expect(wordsOf(item(write))).toBe('');
});
