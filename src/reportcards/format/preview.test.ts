/*
 * Pins the sample grades and the subject order of the preview under the default settings, with no
 * weights set by the school.
 */
import { expect, test } from 'vitest';
import { DEFAULT_PTS_CONFIG } from '../rules/ptsConfig';
import { previewRows } from './preview';

const ipas = (kurikulum: string) =>
  previewRows(DEFAULT_PTS_CONFIG, null, kurikulum).find(({ mapel }) => mapel === 'IPAS')!;

// One subject under two curricula shows that the final grade depends on the curriculum even
// without school weights.
test('the preview grades as the school would', () => {
  expect(ipas('MERDEKA')).toMatchObject({ tengah: 82, predikatTengah: 'Baik', akhir: 84 });
  expect(ipas('K13').akhir).toBe(83);
});

test('the preview lists subjects as report cards will', () => {
  // Only urutanMapel differs between the two calls, so the order alone is tested.
  const first = (urutanMapel: 'disiplin_ilmu' | 'alfabetis', count: number) =>
    previewRows({ ...DEFAULT_PTS_CONFIG, urutanMapel }, null, 'MERDEKA')
      .slice(0, count)
      .map(({ mapel }) => mapel);
  expect(first('alfabetis', 3)).toEqual(["Al-Qur'an Hadis", 'Bahasa Indonesia', 'Bahasa Inggris']);
  expect(first('disiplin_ilmu', 6)).toEqual([
    'Pendidikan Agama Islam',
    "Al-Qur'an Hadis",
    'Fikih',
    'Pendidikan Pancasila',
    'PJOK',
    'Seni Rupa',
  ]);
});
