/*
 * Checks how a name and two gender fields become a form of address. The rows pit the sources
 * against each other: title in the name, recorded gender, then typical name parts.
 */
import { expect, it } from 'vitest';
import { getSapaanNama } from './sapaan';

it.each([
  [undefined, '', '', 'Bapak/Ibu Guru'],
  ['Hj. Siti Aminah, S.Pd.', 'L', '', 'Bu Siti'],
  ['h. Mulyadi', '', '', 'Pak Mulyadi'],
  ['Ustadz', '', '', 'Pak Ustadz'],
  ['Ibu Rina', '', '', 'Bu Rina'],
  ['Abidin Syah', 'L', '', 'Pak Abidin'],
  ['Umidah', 'P', '', 'Bu Umidah'],
  ['Bayu Laksono, M.Pd.', 'L', 'P', 'Pak Bayu'],
  ['Kris', '', 'Perempuan', 'Bu Kris'],
  ['Dra. Lestari, M.Pd.', 'P', '', 'Bu Lestari'],
  ['Dwi Hartono', '-', 'P', 'Bu Dwi'],
  ['Rahmawati', '-', '-', 'Bu Rahmawati'],
  ['Joko Purnomo', '-', '', 'Pak Joko'],
  ['Zx Qy', '-', '', 'Bapak/Ibu Zx'],
])('addresses %s (%s, %s) as %s', (nama, gender, jk, sapaan) => {
  // "Abidin" and "Umidah" begin like the titles "abi" and "umi", but must keep their whole name.
  expect(getSapaanNama(nama, gender, jk)).toBe(sapaan);
});
