/*
 * Checks which activities earn a line in the log, and how often old lines are removed. The backend
 * client is replaced by a stub that always has a session, so the pruning test hangs only on the
 * stored user, the month's marker and the answer of `rpc`.
 */
import { expect, it, vi } from 'vitest';
import { pruneAuditLogsMonthly, shouldLogActivity } from './logger';

/**
 * Hoisted, because `vi.mock` runs before the imports and its factory needs it.
 */
const rpc = vi.hoisted(() => vi.fn());
vi.mock('../backend/client', () => ({
  supabase: { rpc, auth: { getSession: async () => ({ data: { session: { access_token: 'token' } } }) } },
}));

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

it('prunes once a month, and again when the backend has refused', async () => {
  const stored = new Map([
    ['TaviNeloUser', JSON.stringify({ id_sekolah: 'S', username: 'tu', role: 'admin_tu' })],
  ]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  const told = vi.spyOn(console, 'info').mockReturnValue();
  // The refused first visit leaves no marker, the second prunes and sets it, and the third stops
  // there: two calls, one message.
  rpc.mockResolvedValueOnce({ error: { code: 'PGRST202' } }).mockResolvedValue({ error: null });
  for (let visit = 0; visit < 3; visit++) await pruneAuditLogsMonthly();
  expect(rpc).toHaveBeenCalledTimes(2);
  expect(told).toHaveBeenCalledOnce();
});
