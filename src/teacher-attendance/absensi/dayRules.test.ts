/*
 * Pins down the rules of the day at their edges: which state a row means, when coming counts as
 * late, and until when leaving is refused. The cases pass a fixed clock time, settings and lessons
 * straight to the functions, so neither the real time nor a backend plays a part.
 */
import { describe, expect, it } from 'vitest';
import { checkInStatus, dayState, tooEarlyToLeave } from './dayRules';

const rules = {
  tipe_kehadiran: 'tetap',
  jam_masuk: '07:15',
  jam_pulang: '14:00',
  toleransi_menit: 0,
} as const;
/**
 * Without a zone the text is read as local time, the same clock on which the rules set their
 * hours, so the tests hold in any time zone.
 */
const at = (time: string) => new Date(`2026-11-02T${time}`);
const slot = (jam_mulai: string | null, jam_selesai: string | null = null) => ({ jam_mulai, jam_selesai });

// A check-out time outranks the status, and 'Belum Absen' on an existing row still counts as
// having come.
it.each([
  [null, 'none'],
  [{ status: 'Tepat' }, 'in'],
  [{ status: 'Belum Absen' }, 'in'],
  [{ status: 'Telat', jam_pulang: '2026-11-02T07:05:00Z' }, 'out'],
  [{ status: 'Pending - Sakit' }, 'pending'],
  [{ status: 'Alpha' }, 'decided'],
])('reads the day of %j', (row, state) => {
  expect(dayState(row)).toBe(state);
});

describe('coming', () => {
  // Out of order on purpose: the result is right only if the lessons are sorted by their
  // beginning.
  const lessons = [slot('09:40', '10:20'), slot('07:30', '08:10')];
  const dynamic = { ...rules, tipe_kehadiran: 'dinamis' } as const;
  // Grace is added to the minutes: 07:55 plus 10 is minute 65 of hour 7, which the date carries
  // over to 08:05. An empty start sorts before 07:30 and then stands for 07:00, so 07:01 is late.
  it.each([
    ['the minute itself is in time', '07:15:00.000', rules, [], 'Tepat'],
    ['a millisecond later is not', '07:15:00.001', rules, [], 'Telat'],
    [
      'grace runs into the next hour',
      '08:05:00.000',
      { ...rules, jam_masuk: '07:55', toleransi_menit: 10 },
      [],
      'Tepat',
    ],
    [
      'grace stored as text never counted',
      '07:16',
      { ...rules, toleransi_menit: '15' as never },
      [],
      'Telat',
    ],
    ['the first lesson decides', '07:30', dynamic, lessons, 'Tepat'],
    ['not the second', '07:31', dynamic, lessons, 'Telat'],
    ['a lesson without a time begins at seven', '07:01', dynamic, [...lessons, slot(null)], 'Telat'],
    ['without lessons the fixed time holds', '07:15', dynamic, [], 'Tepat'],
  ])('%s', (_, time, settings, slots, status) => {
    expect(checkInStatus(at(time), settings, slots)).toBe(status);
  });
});

describe('leaving', () => {
  const dynamic = { ...rules, tipe_kehadiran: 'dinamis' } as const;
  // The last lesson is the one that begins last, not the one that ends last: 09:40 to 10:20
  // decides although another runs until 11:00. Where it has no end, or there are no lessons,
  // nobody is held back.
  it.each([
    ['13:59:59', rules, [], '14:00'],
    ['14:00:00', rules, [], null],
    ['13:00', { ...rules, jam_pulang: '' }, [], '14:00'],
    ['10:19', dynamic, [slot('09:40', '10:20'), slot('07:30', '11:00')], '10:20 (selesai jadwal terakhir)'],
    ['06:00', dynamic, [slot('07:30', '08:10'), slot('09:40')], null],
    ['06:00', dynamic, [], null],
  ])('at %s', (time, settings, slots, wait) => {
    expect(tooEarlyToLeave(at(time), settings, slots)).toBe(wait);
  });
});
