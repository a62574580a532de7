// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { DEFAULT_MASTER_KOP } from '@/core/documents/masterKop';
import { newTracer, tracerNote } from './archive';
import { certificateHtml } from './certificate';

/**
 * Name and next school hold markup, quotes and an ampersand on purpose, to show that they arrive
 * as plain text.
 */
const STUDENT = {
  nama: 'Ani <b>Lestari</b>',
  nis: '007',
  nisn: null,
  kelas: 'XII-1',
  jk: 'P',
  alasan_mutasi: null,
  sekolah_tujuan: 'SMA "Tunas" & Bangsa',
  tgl_mutasi: '2026-06-15',
};
const KOP = {
  ...DEFAULT_MASTER_KOP,
  namaSekolah: 'SMA Nusantara',
  alamatSekolah: 'Jl. Merdeka 1, Bogor',
  namaKepsek: 'Dr. Ratna',
};

/**
 * Reads the letter as a browser would. Unescaped, the <b> in the name would become an element and
 * vanish from the text, so finding it literally proves the escaping. Runs of blanks and line
 * breaks shrink to one blank, which frees the expectations from the template's layout.
 */
function lettersText(...letter: Parameters<typeof certificateHtml>): string {
  const page = new DOMParser().parseFromString(certificateHtml(...letter), 'text/html');
  return page.body.textContent.replace(/\s+/g, ' ');
}

test('a leaver gets the reason and the next school in the letter, as text', () => {
  const text = lettersText(STUDENT, 'mutasi', { ...KOP, kota: 'Bogor' }, new Date(2027, 0, 5));
  expect(text).toContain('SURAT KETERANGAN PINDAH SEKOLAH');
  expect(text).toContain('Ani <b>Lestari</b>');
  expect(text).toContain('dengan alasan mengikuti kepindahan domisili orang tua.');
  expect(text).toContain('Adapun sekolah yang dituju adalah SMA "Tunas" & Bangsa.');
  expect(text).toContain('Bogor, 5 Januari 2027');
  expect(text).not.toContain('NIP.');
});

test('a graduate gets another letter, and a school without a letterhead gets one, too', () => {
  const text = lettersText(STUDENT, 'alumni', DEFAULT_MASTER_KOP, new Date(2027, 0, 5));
  // The default letterhead has no school name, so "Sekolah" takes its place.
  expect(text).toContain('dinyatakan L U L U S dari satuan pendidikan Sekolah');
  expect(text).toMatch(/[^,] ?5 Januari 2027/);
});

test.each([
  ['SMA Nusantara', '000', '2026-06-15', '421 / 00 / SMANusa / 2026'],
  ['TK A', '1997', '15/12/2026', '421 / 0998 / TKA / 2026'],
  ['TK A', '1997', null, '421 / 0998 / TKA / 2028'],
])(
  'a letter of %s to number %s has one number, however often and late it is printed',
  (namaSekolah, nis, tgl_mutasi, number) => {
    // Printing is set in 2028, so 2026 in the first two rows can only come from the leaving date;
    // the third has none and takes 2028. The number 1997 leaves 998 when divided by 999, which is
    // printed as 0998.
    const student = { ...STUDENT, nis, tgl_mutasi };
    const text = lettersText(student, 'alumni', { ...KOP, namaSekolah }, new Date(2028, 0, 5));
    expect(text).toContain(`Nomor: ${number} `);
  },
);

test('where an alumnus went is kept in one line', () => {
  // The fixed year replaces the current one from newTracer, so the result doesn't depend on the
  // clock.
  const form = { ...newTracer(), tahun: 2027, instansi: 'Universitas Merdeka' };
  expect(tracerNote(form)).toBe('[2027] Kuliah di Universitas Merdeka ');
  expect(tracerNote({ ...form, jurusan: 'Teknik' })).toBe('[2027] Kuliah di Universitas Merdeka (Teknik)');
});
