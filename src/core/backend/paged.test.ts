/*
 * Checks the paging helpers against a test backend whose school and admin account are set up once
 * and shared. Each paging case refills the table first, so none depends on rows left by another.
 * The last test needs only a made-up reply.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { isNetworkError } from './filters';
import { countOf, readPage, supabaseFetchAll } from './paged';

let school: TestBackend;
let admin: Client;

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into akun (username, id_sekolah, role) values ('admin', 'A', 'admin')`);
  admin = await school.as('admin');
});
afterAll(() => school.close());

/**
 * Counts stay below 10 because nis is compared as text, where '10' sorts before '2'.
 */
const fill = (count: number) =>
  school.db.pg.exec(`truncate siswa cascade;
    insert into siswa (id_sekolah, nis, nama, kelas) select 'A', n, n, 'X-1' from generate_series(1, ${count}) as n`);

// Three rows fill the first page exactly, so only an empty second page ends the reading.
test.each([0, 2, 3, 4, 7])('reads all of %i rows in pages of three', async count => {
  await fill(count);
  const { data } = await supabaseFetchAll(admin.from('siswa').select('nis').order('nis'), 3);
  expect(data!.map(({ nis }) => nis)).toEqual(Array.from({ length: count }, (_, at) => String(at + 1)));
});

// Page 9 of 3 rows: ceil(3 / 2) gives 2 pages, and min(8, 2) reads page 2.
test.each([
  ['the page that was asked for', 2, 5, 2, ['3', '4']],
  ['the last that there is, when the only row of the next has gone', 3, 4, 2, ['3', '4']],
  ['the last that there is, when more have gone', 9, 3, 2, ['3']],
  ['the first, when nothing is left', 2, 0, 1, []],
])('reads %s', async (_name, page, count, shown, nis) => {
  await fill(count);
  const found = await readPage(admin.from('siswa').select('nis', { count: 'exact' }).order('nis'), page, 2);
  expect(found).toEqual({ rows: nis.map(each => ({ nis: each })), total: count, page: shown });
});

test('a count that a busy server refuses is asked for again', () => {
  // With an empty message, only the status carried into the exception can mark it as a network
  // error.
  const refused = { count: null, error: { message: '', code: '' }, status: 503 };
  expect(() => countOf(refused)).toThrow(expect.toSatisfy(isNetworkError));
});
