/*
 * Checks the button's caption, the status text and the blocking rule together, so that the three
 * can't drift apart. Each case changes a few facts of one teacher who may check in, and runs all
 * three functions on the result. A second test looks at the notes and the tone, which the table
 * leaves out.
 */
import { expect, it } from 'vitest';
import { buttonCaption, type CheckInFacts, isBlocked, statusLine } from './checkInView';

const gps = {
  coordinates: { lat: 0, lng: 0, accuracy: 8.6 },
  error: null,
  isLoading: false,
  mockLocationSuspected: false,
  mockReason: '',
};
/**
 * Distance equals radius on purpose: 50 of 50 metres must still count as inside.
 */
const atTheGate: CheckInFacts = {
  gps,
  distance: 50,
  radius: 50,
  schoolPoint: 'set',
  isLoading: false,
  isSending: false,
  isOwnDevice: true,
  state: 'none',
  status: '',
  isTooEarly: false,
};
/**
 * Built from the whole gps object because the cases are merged one level deep: a partial gps would
 * lose its coordinates and error.
 */
const fake = { ...gps, mockLocationSuspected: true, mockReason: 'Aplikasi Fake GPS terdeteksi: x' };

// Columns are the case's name, the changed facts, the caption with both parts joined, and the
// status text, undefined where statusLine returns null. The case with two faults fixes their
// order: the unknown device is told before the false position.
it.each<[string, Partial<CheckInFacts>, string, string | undefined]>([
  ['on the edge of the zone', {}, 'TAHAN UNTUK ABSEN MASUK', 'Posisi valid: Dalam zona sekolah (50m)'],
  ['to go home', { state: 'in' }, 'TAHAN UNTUK ABSEN PULANG', 'Posisi valid: Dalam zona sekolah (50m)'],
  [
    'before the last lesson ends',
    { state: 'in', isTooEarly: true },
    'BELUM WAKTUNYA',
    'Posisi valid: Dalam zona sekolah (50m)',
  ],
  ['far away', { distance: 1234 }, 'DITOLAK', 'Di luar zona sekolah! Jarak Anda: 1.234 meter'],
  ['without the school’s point', { schoolPoint: 'unread' }, 'DITOLAK', 'Titik lokasi sekolah belum terbaca'],
  ['without a position', { distance: null }, 'DITOLAK', undefined],
  [
    'with another phone and a false position',
    { isOwnDevice: false, gps: fake },
    'DIBLOKIR',
    'Perangkat Tidak Dikenali (Gunakan HP Utama)',
  ],
  ['with a false position', { gps: fake }, 'DITOLAK', 'Fake GPS Terdeteksi!'],
  ['while the request waits', { state: 'pending' }, 'PROSES IZIN', 'Posisi valid: Dalam zona sekolah (50m)'],
  ['refused leave', { state: 'decided', status: 'Alpha' }, 'ALPHA', 'Posisi valid: Dalam zona sekolah (50m)'],
  ['after work', { state: 'out' }, 'SELESAI', undefined],
])('%s', (_, change, caption, status) => {
  const facts = { ...atTheGate, ...change };
  expect(buttonCaption(facts).join(' ')).toBe(caption);
  expect(statusLine(facts)?.text).toBe(status);
  // The expectation comes from the caption: only a button that says 'TAHAN' may work, so each case
  // tests isBlocked without a column of its own.
  expect(isBlocked(facts)).toBe(!caption.startsWith('TAHAN'));
});

it('tells how far is allowed and how good the signal is', () => {
  // One metre beyond the radius of 50 brings out the limit, and 8.6 is rounded to 9.
  expect(statusLine({ ...atTheGate, distance: 51 })?.notes).toEqual([
    'Batas maksimal absen: 50m',
    'Akurasi Sinyal: ±9m',
  ]);
  expect(statusLine({ ...atTheGate, distance: 51, schoolPoint: 'unset' })?.notes?.[0]).toContain(
    'Minta admin',
  );
  // An accuracy of 60 is past the mark of 50, so the tone warns although the distance is still
  // valid.
  const rough = { ...gps, coordinates: { lat: 0, lng: 0, accuracy: 60 } };
  expect(statusLine({ ...atTheGate, gps: rough })?.tone).toBe('attention');
});
