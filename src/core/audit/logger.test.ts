import { expect, it, vi } from 'vitest';
import { activityLine, shouldLogActivity } from './logger';

vi.mock('../backend/client', () => ({ supabase: null }));

it.each([
  ['CREATE', 'Presensi Kelas', false],
  ['DELETE', 'Presensi Kelas', false],
  ['DELETE', 'Pengumuman', true],
  ['CREATE', 'Kelola Akun', true],
  ['CREATE', 'Pengumuman', false],
  ['update', 'Pengumuman', true],
  ['DATA_EXPORT', 'Keamanan', true],
  ['HAPUS_SEMUA', '', true],
])('%s on "%s" is recorded: %s', (action, entity, expected) =>
  expect(shouldLogActivity(action, entity)).toBe(expected),
);

it('writes the activity line with the time as the school reads it and nothing executable', () => {
  const user = { id_sekolah: 'S', nama: 'Bu <b>Ani</b>', username: 'ani' };
  const line = activityLine(user, 'DATA_EXPORT', '<script>', new Date(2026, 7, 5, 9, 7));
  expect(line).toMatchObject({ waktu: '5 Ags, 09.07', ikon: 'fa-info-circle', background: 'bg-slate-100' });
  expect(line.teks_aktivitas).toContain('Bu &lt;b&gt;Ani&lt;/b&gt;</b>');
  expect(line.teks_aktivitas).toContain('&lt;script&gt;');
});
