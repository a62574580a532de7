/*
 * Runs the real query against a test database, signed in as a user of school A. Fifty failed
 * sign-ins stand beside four other events, to show that the flood doesn't push these out.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { readAuditTrail } from './trail';

/**
 * The mock reads the client through a getter, as it exists only once `beforeAll` has signed in.
 */
const session = vi.hoisted(() => ({ client: null as unknown }));
vi.mock('../backend/client', () => ({
  get supabase() {
    return session.client;
  },
}));

let school: TestBackend;
beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into akun (username, id_sekolah, role) values ('kepsek', 'A', 'kepsek');
    insert into audit_log (id_sekolah, action, created_at)
      select 'A', action, timestamptz '2027-01-01' + n * interval '1 minute'
      from (values ('DELETE', 1), ('UPDATE', 2), ('DATA_EXPORT', 3), ('UPDATE', 4)) as kerja (action, n);
    insert into audit_log (id_sekolah, action) select 'A', 'FAILED_LOGIN' from generate_series(1, 50)`);
  session.client = await school.as('kepsek');
});
afterAll(() => school.close());

// Failed sign-ins get 4 / 2 = 2 places. Without a filter four others join them, and the six are
// cut to four.
it.each<[number, string[] | undefined, string[]]>([
  [4, undefined, ['FAILED_LOGIN', 'FAILED_LOGIN', 'UPDATE', 'DATA_EXPORT']],
  [4, ['DATA_EXPORT', 'DELETE'], ['FAILED_LOGIN', 'FAILED_LOGIN', 'DATA_EXPORT', 'DELETE']],
])('shows what happened beside a flood of failed sign-ins: %i places, %s', async (places, actions, shown) => {
  expect((await readAuditTrail('A', places, actions)).map(({ action }) => action)).toEqual(shown);
});
