// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { seedSampleSchools } from '../../../supabase/seed/sampleSchools.ts';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { endImpersonation, impersonateUser } from './impersonation';
import { parseRecord, SESSION_KEYS, type SessionUser } from './sessionRecord';

let school: TestBackend;
let client: Client;

// A getter, so each access sees the client that the running test has assigned; a plain property
// would keep the value from when the mock was built.
vi.mock('../backend/client', () => ({
  get supabase() {
    return client;
  },
}));
vi.mock('../backend/queryClient', () => ({
  queryClient: { clear: () => undefined },
  removeUserQueryCache: async () => undefined,
}));
/**
 * Keeps the page in place and lets the tests see whether a switch was carried through.
 */
const assign = vi.spyOn(location, 'assign').mockImplementation(() => undefined);

beforeAll(async () => {
  // One fixed day feeds both the seed and its key, so the two can't drift apart.
  const today = '2027-01-13';
  school = await startTestBackend({
    prepare: { key: `rights-${today}`, run: pg => seedSampleSchools(pg, { today, size: 'small' }) },
  });
});
afterAll(() => school.close());
// Storage and the spy's calls are shared by the tests and would leak from one into the next.
beforeEach(() => {
  localStorage.clear();
  assign.mockClear();
});

const recordOf = (username: string) => ({ username, id_sekolah: 'SMA_NUSANTARA' }) as SessionUser;
const stored = (key: keyof typeof SESSION_KEYS) => parseRecord(localStorage.getItem(SESSION_KEYS[key]));

// The first row passes the check of rights and fails at the target; the other two are refused
// before the target is read.
it.each([
  ['tu', 'gurusd', 'Akun target tidak ditemukan.'],
  ['guru', 'tu', 'Anda tidak memiliki otorisasi untuk melakukan impersonasi akun.'],
  ['demo', 'guru', 'Anda tidak memiliki otorisasi untuk melakukan impersonasi akun.'],
])('refuses %s acting as %s and changes nothing', async (admin, target, message) => {
  client = await school.as(admin);
  await expect(impersonateUser(target, recordOf(admin))).rejects.toThrow(message);
  expect(localStorage.length).toBe(0);
  expect(assign).not.toHaveBeenCalled();
});

it('leads back to the real administrator, also from a second borrowed account', async () => {
  client = await school.as('pemilik');
  await impersonateUser('guru', recordOf('pemilik'));
  expect(stored('user')).toMatchObject({ username: 'guru', nama_sekolah: 'SMA Nusantara Mandiri' });
  // The auth_id is added at sign-in, not by readAccountRecord, so a borrowed record has none.
  expect(stored('user')).not.toHaveProperty('auth_id');
  // Passes the borrowed record as the current one, which must not replace the administrator's kept
  // record.
  await impersonateUser('gurusd', stored('user')!);
  expect(stored('user')).toMatchObject({ username: 'gurusd', id_sekolah: 'SD_TUNAS_HARAPAN' });
  expect(stored('adminOriginal')?.username).toBe('pemilik');
  await endImpersonation();
  expect(stored('user')?.username).toBe('pemilik');
  expect(localStorage.getItem(SESSION_KEYS.adminOriginal)).toBeNull();
});
