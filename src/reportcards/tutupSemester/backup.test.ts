/*
 * Checks the two pure parts of the backup: joining pages into one JSON text and building the file
 * name.
 */
import { expect, test, vi } from 'vitest';
import { backupName, joinPages } from './backup';

vi.mock('@/core/backend/functions', () => ({}));

test('pages of several tables become one readable file', async () => {
  async function* pages(): AsyncGenerator<Record<string, unknown[]>> {
    yield { nilai: [{ id: 1, mapel: 'Fisika\n"A"' }, { id: 2 }] };
    // The same table continues on a second page and must not open a second "nilai" key.
    yield { nilai: [{ id: 3 }] };
    yield { absensi: [] };
    yield { jurnal_akademik: [{ id: 4 }] };
  }
  const text = await (await joinPages(pages())).text();
  expect(JSON.parse(text)).toEqual({
    nilai: [{ id: 1, mapel: 'Fisika\n"A"' }, { id: 2 }, { id: 3 }],
    absensi: [],
    jurnal_akademik: [{ id: 4 }],
  });
  // Parsing ignores white space, so the indentation is checked on the raw text.
  expect(text).toContain('\n  "nilai": [\n    {\n      "id": 1,');
});

test('the file is named for its period', () => {
  // Slash and trailing space each turn into a hyphen, while the underscores of the school's id
  // stay.
  expect(backupName({ idSekolah: 'SMA_1', tahunAjaran: '2025/2026 ', semester: 'Ganjil' })).toBe(
    'Arsip_Mentah_SMA_1_2025-2026-_Ganjil.json',
  );
});
