/*
 * Checks the file storage through real clients: who may upload, overwrite and remove, and what a
 * public address then serves. The tests share one backend and run in order, and they depend on
 * each other: the letter uploaded in the first is overwritten in the second and must still be
 * there in the last. Running one of those alone, or reordering them, breaks its expectations.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Client, startTestBackend, type TestBackend } from '../tests/harness.ts';

let school: TestBackend;
let office: Client;

beforeAll(async () => {
  school = await startTestBackend();
  // Two ordinary schools, A and B, allow checks across schools, and `DEMO_99` holds the demo
  // account. The usernames are what `school.as` takes.
  await school.db.pg.exec(`
    insert into akun (username, id_sekolah, role) values
      ('tu', 'A', 'admin_tu'), ('guru', 'A', 'guru'), ('lain', 'B', 'admin_tu'), ('bendahara', 'A', 'bendahara'), ('demo', 'DEMO_99', 'admin_tu')`);
  office = await school.as('tu');
});
afterAll(() => school.close());

const pdf = (text: string) => new Blob([text], { type: 'application/pdf' });
const letter = 'A/surat_keluar/1.pdf';

/**
 * Goes straight to the backend without a client, so the downloads carry no login.
 */
const download = (address: string, headers = {}) => school.backend.fetch(new Request(address, { headers }));
const addressOf = (bucket: string, name: string) =>
  school.anonymous().storage.from(bucket).getPublicUrl(name).data.publicUrl;

it('keeps a file that anybody with its address can read', async () => {
  const letters = office.storage.from('berkas_surat');
  const { data, error } = await letters.upload(letter, pdf('satu'));
  expect(error).toBeNull();
  expect(data).toMatchObject({ path: letter, fullPath: `berkas_surat/${letter}` });

  const found = await download(addressOf('berkas_surat', letter));
  expect(await found.text()).toBe('satu');
  expect(Object.fromEntries(found.headers)).toMatchObject({
    'access-control-allow-origin': '*',
    'cache-control': 'max-age=3600',
    'content-disposition': 'inline',
    'content-type': 'application/pdf',
    'x-content-type-options': 'nosniff',
  });
  const known = { 'if-none-match': found.headers.get('etag')! };
  expect((await download(addressOf('berkas_surat', letter), known)).status).toBe(304);
});

it('overwrites only when asked, and serves the new content', async () => {
  const letters = office.storage.from('berkas_surat');
  // Without `upsert` the second upload must fail and leave "satu" in place; only then is the
  // overwrite tried.
  const again = await letters.upload(letter, pdf('dua'));
  expect(again.error).toMatchObject({ status: 409, message: 'The resource already exists' });
  expect(await (await download(addressOf('berkas_surat', letter))).text()).toBe('satu');
  expect((await letters.upload(letter, pdf('dua'), { upsert: true })).error).toBeNull();
  expect(await (await download(addressOf('berkas_surat', letter))).text()).toBe('dua');
});

it('removes the photo of a receipt only as long as the cash book doesn’t name it', async () => {
  const receipts = (await school.as('bendahara')).storage.from('bukti_transaksi');
  const names = ['A/PGL_1.webp', 'A/PGL_2.webp'];
  for (const name of names) {
    const photo = new Blob(['foto'], { type: 'image/webp' });
    expect((await receipts.upload(name, photo)).error).toBeNull();
  }
  // Only the first photo is entered in the cash book, by its full public address rather than its
  // path in the bucket.
  await school.db.pg.query(
    `insert into log_pengeluaran (id_sekolah, tahun_ajaran, kategori, nominal_keluar, foto_nota) values ('A', '2627', 'ATK', 1, $1)`,
    [receipts.getPublicUrl(names[0]!).data.publicUrl],
  );
  // Both are asked for in one call. The downloads show what became of them: the named one stays
  // (200), the other is gone (404).
  await receipts.remove(names);
  const found = await Promise.all(names.map(name => download(addressOf('bukti_transaksi', name))));
  expect(found.map(({ status }) => status)).toEqual([200, 404]);
});

it('hands out everything but images and PDF as a download', async () => {
  // The script in the content stands for something a browser must not open in place. The download
  // is named by the last part of the path alone.
  const name = 'A/lampiran/1.docx';
  const type = 'application/octet-stream';
  await office.storage
    .from('berkas_surat')
    .upload(name, new TextEncoder().encode('<script>'), { contentType: type });
  const found = await download(addressOf('berkas_surat', name));
  expect(found.headers.get('content-disposition')).toBe("attachment; filename*=UTF-8''1.docx");
});

// The columns are title, username (null for no login), bucket, path, file and expected status. The
// paths must not exist yet, because a refused upload is followed by a download that has to give
// 404; `A/surat_keluar/1.pdf` from the first test would give 200. The last file is one byte over 5
// MiB.
it.each([
  ['a teacher, who writes no letters', 'guru', 'berkas_surat', 'A/surat_keluar/2.pdf', pdf('x'), 403],
  [
    'a teacher, who keeps no receipts',
    'guru',
    'bukti_transaksi',
    'A/PGL_9.webp',
    new Blob(['foto'], { type: 'image/webp' }),
    403,
  ],
  ['the office of another school', 'lain', 'berkas_surat', 'A/surat_keluar/2.pdf', pdf('x'), 403],
  ['the demo account', 'demo', 'berkas_surat', 'DEMO_99/surat_keluar/2.pdf', pdf('x'), 403],
  ['nobody', null, 'berkas_surat', 'A/surat_keluar/2.pdf', pdf('x'), 403],
  ['a path out of the folder', 'tu', 'berkas_surat', 'A/surat_keluar/..%2f..%2f2.pdf', pdf('x'), 400],
  ['a name with a null byte', 'tu', 'berkas_surat', 'A/surat_keluar/%00.pdf', pdf('x'), 400],
  ['an unknown bucket', 'tu', 'rahasia', 'A/1.pdf', pdf('x'), 404],
  ['a type the bucket does not take', 'tu', 'foto_siswa', 'foto_1.jpg', pdf('x'), 415],
  [
    'a file over the size limit',
    'tu',
    'foto_siswa',
    'foto_1.jpg',
    new Blob([new Uint8Array(5 * 1024 * 1024 + 1)], { type: 'image/jpeg' }),
    413,
  ],
])('refuses %s', async (_, username, bucket, name, file, status) => {
  const client = username ? await school.as(username) : school.anonymous();
  const { error } = await client.storage.from(bucket).upload(name, file);
  expect(error).toMatchObject({ status });
  expect((await download(addressOf(bucket, name))).status).toBe(404);
});

it('removes only what the caller may remove', async () => {
  const template = 'templates/A/aktif_1.docx';
  const letters = office.storage.from('berkas_surat');
  await letters.upload(template, pdf('x'));
  const stranger = await school.as('lain');
  // A removal that isn't allowed gives an empty list rather than a file entry.
  expect((await stranger.storage.from('berkas_surat').remove([template])).data).toEqual([]);
  // Two files are asked for but only the template comes back as removed. `toMatchObject` also
  // compares the length of arrays, so a second entry would fail here.
  expect((await letters.remove([template, letter])).data).toMatchObject([{ name: template }]);
  expect((await download(addressOf('berkas_surat', template))).status).toBe(404);
  expect((await download(addressOf('berkas_surat', letter))).status).toBe(200);
});
