/*
 * Checks how a stored recap and the absences counted from lessons are brought together: when a
 * class is synchronised, when the editor opens, when the two are compared and when the form is
 * turned back into what is stored. The counted absences are one day of sakit and one of izin
 * throughout.
 */
import { expect, test } from 'vitest';
import { summarizeKehadiranRapor } from '@/grades/shared/eraportUtils';
import { KEEP_DECISION, otherAbsences, recapDetails, recapForm, syncedDetails } from './recap';

const absences = summarizeKehadiranRapor([
  { tanggal: '2027-01-05', status: 'Sakit' },
  { tanggal: '2027-01-06', status: 'Izin' },
]);
const stored = (detail_mapel: object) => ({ rata_rata: 80, detail_mapel });

test('a class-wide synchronisation replaces counts and decisions, and nothing that was written by hand', () => {
  const recap = stored({ sakit: 4, catatan_pts: 'Rajin', keputusan_akhir: 'Tinggal Kelas', lainnya: [1] });
  const counts = { sakit: 1, izin: 1, alpha: 0 };
  // Sakit falls from 4 to the counted 1, and a key unknown to the recap type, such as lainnya,
  // survives because the stored details are spread first.
  expect(syncedDetails(recap, absences, KEEP_DECISION)).toEqual({
    ...counts,
    catatan_pts: 'Rajin',
    keputusan_akhir: 'Tinggal Kelas',
    lainnya: [1],
  });
  expect(syncedDetails(recap, absences, 'Lulus').keputusan_akhir).toBe('Lulus');
  // Nobody has decided yet.
  expect(syncedDetails(undefined, undefined, KEEP_DECISION)).toEqual({ sakit: 0, izin: 0, alpha: 0 });
  // The school keeps no attendance of its lessons.
  expect(syncedDetails(recap, undefined, KEEP_DECISION).sakit).toBe(4);
});

test('a new recap begins with what the lessons say, a stored one with what it says itself', () => {
  expect(recapForm(undefined, absences)).toMatchObject({
    sakit: 1,
    izin: 1,
    ekskul_list: [{ nama: 'Pramuka', predikat: 'B' }],
    keputusan_akhir: '',
  });
  // This older form has numbered activity fields and a single note. Its sakit alone makes the
  // recap the source of all three counts, so izin is 0 although the lessons counted 1.
  const older = { ekskul_1_nama: 'PMR', ekskul_1_nilai: 'A', ekskul_2_nama: '', catatan: 'Baik', sakit: 3 };
  expect(recapForm(stored(older), absences)).toMatchObject({
    sakit: 3,
    izin: 0,
    ekskul_list: [{ nama: 'PMR', predikat: 'A', keterangan: '' }],
    catatan_pts: '',
    catatan_semester: 'Baik',
    p5_notes: 'Menunjukkan pemahaman yang baik terkait gotong royong.',
  });
});

// Counts are compared after conversion to whole days, so '1' equals 1. Stored zeros count as an
// entry of the recap's own and are reported, while absent keys are not.
test.each([
  ['none of its own', { catatan_pts: 'Rajin' }, null],
  ['the same', { sakit: 1, izin: '1' }, null],
  ['other ones', { sakit: 1, izin: 1, alpha: 1 }, '1S / 1I / 1A → 1S / 1I / 0A'],
  ['those of its first save', { sakit: 0, izin: 0, alpha: 0 }, '0S / 0I / 0A → 1S / 1I / 0A'],
])('days of absence in a recap: %s', (_, details, expected) => {
  expect(otherAbsences(stored(details), absences)).toBe(expected);
  expect(otherAbsences(stored(details), undefined)).toBeNull();
});

test('activities without a name and empty achievements are not stored', () => {
  const form = recapForm(undefined, absences);
  const details = recapDetails({
    ...form,
    catatan_semester: 'Naik',
    ekskul_list: [
      { nama: ' ', predikat: 'A', keterangan: 'ada' },
      { nama: 'Futsal', predikat: 'C', keterangan: '' },
    ],
    prestasi_list: [
      { jenis: '', keterangan: ' ' },
      { jenis: '', keterangan: 'Juara 1' },
    ],
  });
  // The nameless activity is dropped before the numbered fields are filled, so Futsal moves up to
  // the first place and the second stays empty. An achievement needs text in only one of its two
  // fields.
  expect(details).toMatchObject({
    catatan: 'Naik',
    ekskul_1_nama: 'Futsal',
    ekskul_1_nilai: 'C',
    ekskul_2_nama: '',
    ekskul_list: [{ nama: 'Futsal' }],
    prestasi_list: [{ keterangan: 'Juara 1' }],
  });
});
