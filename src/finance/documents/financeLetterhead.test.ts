// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { keepReceiptLetterhead, resolveFinanceLetterhead } from './financeLetterhead';

/** What every look at the school's settings leaves on the device. */
const readMaster = (kop: object) => {
  // The second key is the fallback for a school that has no letterhead under its own key.
  for (const key of ['master_kop_A', 'master_kop_active']) localStorage.setItem(key, JSON.stringify(kop));
};
const master = { baris1: 'YAYASAN HARAPAN', namaSekolah: 'SMA HARAPAN', alamatSekolah: 'Jl. Melati 1' };
/**
 * The three lines in the order they are printed, then the school's name, which typing doesn't
 * change.
 */
const lines = (school = 'A') => {
  const { baris1, baris2, baris3, namaSekolah } = resolveFinanceLetterhead(school);
  return [baris1, baris2, baris3, namaSekolah];
};

// The tests share one storage, and a line typed in one would show up in the next.
beforeEach(() => localStorage.clear());

test('what was typed for receipts outlives the next look at the school’s letterhead, the rest follows it', () => {
  readMaster(master);
  const kop = resolveFinanceLetterhead('A');
  // The whole letterhead is handed over, but just the third line differs from the school's, so it
  // alone is kept as typed.
  keepReceiptLetterhead('A', { ...kop, baris3: 'Kampus 2, Jl. Mawar 9' });
  // The letters and report cards of this device keep the school's own heading.
  expect(JSON.parse(localStorage.getItem('master_kop_A')!)).toEqual(master);
  readMaster({ ...master, baris1: 'YAYASAN HARAPAN BANGSA', alamatSekolah: 'Jl. Melati 3' });
  expect(lines()).toEqual(['YAYASAN HARAPAN BANGSA', 'SMA HARAPAN', 'Kampus 2, Jl. Mawar 9', 'SMA HARAPAN']);
  // Typed lines are kept by school: B has none and shows the address from the shared key.
  expect(lines('B')[2]).toBe('Jl. Melati 3');

  // An emptied line isn't kept, so the school's new address shows through again.
  keepReceiptLetterhead('A', { ...resolveFinanceLetterhead('A'), baris3: '' });
  expect(lines()[2]).toBe('Jl. Melati 3');

  // Where the second line names somebody else, the school's own name stands below it.
  keepReceiptLetterhead('A', { ...resolveFinanceLetterhead('A'), baris2: 'DINAS PENDIDIKAN' });
  expect(lines().slice(1)).toEqual(['DINAS PENDIDIKAN', 'Jl. Melati 3', 'SMA HARAPAN']);
});

// Each row goes one step further back: a school letterhead wins over an old receipt heading, which
// counts when it stands alone. There the blank `baris2` is trimmed away and gives way to the
// placeholder, and the phone number is appended to the word "Alamat" because no address is stored.
test.each<[what: string, stored: Record<string, object>, expected: string[]]>([
  ['nothing', {}, ['YAYASAN PENDIDIKAN', 'NAMA SEKOLAH', 'Alamat Sekolah', 'NAMA SEKOLAH']],
  [
    'a receipt heading from earlier days beside the school’s letterhead',
    { master_kop_A: master, TaviNelo_kop_surat: { baris1: 'LAMA' } },
    ['YAYASAN HARAPAN', 'SMA HARAPAN', 'Jl. Melati 1', 'SMA HARAPAN'],
  ],
  [
    'a receipt heading alone',
    { TaviNelo_kop_surat: { baris1: 'LAMA', baris2: ' ' }, tavi_surat_settings: { teleponSekolah: '021' } },
    ['LAMA', 'NAMA SEKOLAH', 'Alamat - 021', 'NAMA SEKOLAH'],
  ],
])('with %s stored', (_, stored, expected) => {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value));
  expect(lines()).toEqual(expected);
});
