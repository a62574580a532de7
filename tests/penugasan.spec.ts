/*
 * Takes homework through the teacher's page and checks each stage against the database: the task,
 * the confirmation rows of the class, the notices to parents and the marks in nilai. The long test
 * builds on itself, since the three verdicts given in class decide the three scores that are
 * synced later. The others cover the introductory tour and a note that is added after a verdict.
 * Parents never appear in the browser here; SQL signs for them, and their notices are read from
 * the outbox or from what the school sends.
 */
import { todayWib } from '../src/core/lib/dates.ts';
import { periodOf } from '../supabase/seed/clock.ts';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

// tap() needs a context with touch. The last test goes back to desktop size and clicks instead.
test.use({ viewport: PHONE, hasTouch: true });

/**
 * Handed to addInitScript, so it runs in the browser before the page's own scripts and keeps the
 * tour from covering the controls. The tour test leaves it out on purpose.
 */
const TOUR_SEEN = () => localStorage.setItem('tavinelo_tour_penugasan_v2_guru', 'true');

test('homework is given, signed by the parents, checked in class and carried into the grade book', async ({
  page,
  signIn,
  school,
}) => {
  await page.addInitScript(TOUR_SEEN);
  await signIn('guru');
  await page.goto('/penugasan');
  await page.getByRole('button', { name: 'Terbitkan PR Baru' }).click();
  const form = page.getByRole('dialog', { name: 'Terbitkan Tugas' });
  await form.getByRole('button', { name: 'Terbitkan Sekarang' }).click();
  await expect(page.getByText('Form Belum Lengkap')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await form.getByLabel('Judul Tugas / Materi PR').fill('Pantun, bagian "dua"');
  await form.getByRole('button', { name: 'PR Buku Paket' }).click();
  // The button fills in a sentence and leaves the cursor at the page number. Typing 45 therefore
  // has to give "Buku Paket Hal. 45,", which the query below looks for.
  await expect(form.getByLabel('Petunjuk Buku Fisik & Halaman')).toBeFocused();
  await page.keyboard.type('45');
  await form.getByRole('button', { name: 'Terbitkan Sekarang' }).click();
  await expect(page.getByText('Tugas Diterbitkan!')).toBeVisible();
  await expect(form).toBeHidden();

  const { pg } = school.db;
  const { rows: items } = await pg.query<{ id: string; kelas_id: string; mapel: string }>(
    "select id, kelas_id, mapel from tugas_pr where judul = $1 and instruksi_buku like 'Buku Paket Hal. 45,%'",
    ['Pantun, bagian "dua"'],
  );
  const [task] = items;
  // A row for each pupil exists as soon as the task is published. Sorting by creation and then id
  // makes the choice of the first three repeatable; the test needs a class of at least three.
  const { rows: class_ } = await pg.query<{ nis: string; nama: string }>(
    `select nis, nama from siswa join tugas_konfirmasi_ortu on siswa_nis = nis and tugas_id = $1
     where siswa.id_sekolah = 'SMA_NUSANTARA' order by tugas_konfirmasi_ortu.created_at, tugas_konfirmasi_ortu.id`,
    [task!.id],
  );
  // Resolves to the nis of each outbox entry whose message fits the LIKE pattern, so both the
  // number of notices and their receivers can be compared.
  const told = async (pesan: string) => {
    const { rows } = await pg.query<{ nis: string }>(
      "select penerima ->> 'nis' as nis from layanan.notifikasi_keluar where isi ->> 'pesan' like $1",
      [pesan],
    );
    return rows.map(({ nis }) => nis);
  };
  expect(await told('%"Pantun, bagian%')).toHaveLength(class_.length);

  const [first, second, third] = class_;
  // The parent signs while the teacher's page is open, and the note has to turn up there without a
  // reload.
  await pg.query(
    `update tugas_konfirmasi_ortu set is_confirmed = true, confirmed_at = now(), catatan_ortu = 'Sudah, Bu.'
     where tugas_id = $1 and siswa_nis = $2`,
    [task!.id, first!.nis],
  );

  await page
    .getByRole('listitem')
    .filter({ hasText: 'Pantun' })
    .getByRole('button', { name: 'Periksa Buku' })
    .tap();
  await expect(page.getByText('“Sudah, Bu.”')).toBeVisible();
  const rowOf = ({ nama }: { nama: string }) => page.getByRole('listitem').filter({ hasText: nama });
  await rowOf(first!).getByRole('button', { name: 'Lengkap' }).tap();
  await expect(rowOf(first!).getByRole('button', { name: 'Lengkap', pressed: true })).toBeVisible();
  // The blanks around the note are deliberate: the notice must carry "Nomor 3 belum." without
  // them.
  await rowOf(second!)
    .getByLabel(/^Catatan untuk/)
    .fill(' Nomor 3 belum ');
  await rowOf(second!).getByRole('button', { name: 'Revisi' }).tap();
  await expect(rowOf(second!).getByRole('button', { name: 'Revisi', pressed: true })).toBeVisible();
  await rowOf(third!).getByRole('button', { name: 'Tidak Ada' }).tap();
  await expect(rowOf(third!).getByRole('button', { name: 'Tidak Ada', pressed: true })).toBeVisible();
  // Polled, because the button may show as pressed before the notice has reached the outbox. Just
  // the second pupil's parents may get this text.
  await expect.poll(() => told('%perlu diperbaiki. Catatan guru: Nomor 3 belum.')).toEqual([second!.nis]);

  // One parent has signed, so a class of 30 would leave 29 to remind.
  await page.getByRole('button', { name: `Ingatkan Ortu (${class_.length - 1})` }).tap();
  await page.getByRole('button', { name: 'Ya, Kirim Pengingat' }).tap();
  await expect(page.getByText('Pengingat Terkirim!')).toBeVisible();
  // The message has to be gone before the next tap, or it could lie over the button.
  await expect(page.getByText('Pengingat Terkirim!')).toBeHidden();

  // Syncs the verdicts with a given score for Revisi. 175 is refused first; the correction is then
  // typed without touching the field again, so the refusal must leave the focus there and the old
  // figure ready to be replaced.
  const sync = async (revisi: string) => {
    await page.getByRole('button', { name: 'Sinkron Nilai' }).tap();
    await page.getByLabel('Nama Kolom / Jenis Nilai').fill('PR Pantun');
    await page.getByLabel('Skor Revisi').tap();
    await page.keyboard.type('175');
    await page.getByRole('button', { name: 'Sinkron ke Buku Nilai' }).tap();
    await expect(page.getByText('Isi antara 0 dan 100.')).toBeVisible();
    await page.keyboard.type(revisi);
    await page.getByRole('button', { name: 'Sinkron ke Buku Nilai' }).tap();
    await expect(page.getByText('3 nilai tugas berhasil dikirim ke Input Nilai (PR Pantun).')).toBeVisible();
    await expect(page.getByText('Tersinkron ke Buku Nilai!')).toBeHidden();
  };
  await sync('75');
  // The school moves on a day after the homework was given: its marks stay where they belong.
  await pg.query("update config set tahun_ajaran = '2040/2041' where id_sekolah = 'SMA_NUSANTARA'");
  // The new period starts a day ahead, so today, when the homework was given, still falls before
  // it.
  await pg.query(
    "update periode_sekolah set aktif_sejak = now() + interval '1 day' where tahun_ajaran = '2040/2041'",
  );
  // The same column is sent a second time with another score. Three rows in all must remain, with
  // 75 turned into 70.
  await sync('70');
  const { rows: marks } = await pg.query(
    `select nis, skor::integer, mapel, kelas, tahun_ajaran, semester from nilai where jenis = 'PR Pantun' order by skor desc`,
  );
  // The period comes from today's date and not from config, which already says 2040/2041.
  const shared = { mapel: task!.mapel, kelas: task!.kelas_id, ...periodOf(todayWib()) };
  // Sorted by falling score, the verdicts read Lengkap 90, Revisi 70 as typed in the last sync,
  // and Tidak Ada 0.
  expect(marks).toEqual([
    { nis: first!.nis, skor: 90, ...shared },
    { nis: second!.nis, skor: 70, ...shared },
    { nis: third!.nis, skor: 0, ...shared },
  ]);

  await page.goBack();
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Pantun' })
    .getByRole('button', { name: 'Hapus Tugas' })
    .tap();
  await page.getByRole('button', { name: 'Ya, Hapus' }).tap();
  await expect(page.getByText('Tugas Dihapus')).toBeVisible();
  // The confirmations have to disappear together with their task.
  const { rows: left } = await pg.query('select 1 from tugas_konfirmasi_ortu where tugas_id = $1', [
    task!.id,
  ]);
  expect(left).toHaveLength(0);
});

test('the first visit begins with the tour, and only the first', async ({ page, signIn }) => {
  // With the page's clock under control, the five seconds below pass without real waiting.
  await page.clock.install();
  await signIn('guru');
  await page.goto('/penugasan');
  const tour = page.getByRole('dialog', { name: 'Buku Penghubung PR Digital' });
  await expect(tour).toContainText('Langkah 1 dari 5');
  await page.keyboard.press('Escape');
  await expect(tour).toBeHidden();
  await page.reload();
  await page.getByRole('button', { name: 'Terbitkan PR Baru' }).waitFor();
  // The button shows that the page is ready; the extra time gives a tour that opens late its
  // chance to appear.
  await page.clock.runFor(5000);
  await expect(tour).toBeHidden();
});

test('a note written after the whole class was marked complete leaves the verdict alone, and who was told otherwise hears', async ({
  page,
  signIn,
  school,
}) => {
  const teacher = await school.as('guru');
  const { data: tasks } = await teacher
    .from('tugas_pr')
    .insert({
      id_sekolah: 'SMA_NUSANTARA',
      guru_nama: 'guru',
      kelas_id: 'X-1',
      mapel: 'Bahasa Indonesia',
      judul: 'Puisi',
      instruksi_buku: 'Hal. 12',
      deadline: new Date().toISOString(),
    })
    .select('id');
  const tugas_id = tasks![0]!.id;
  // Nothing here creates these rows: inserting the task is enough to have them for the class.
  const { data: pupils } = await teacher.from('tugas_konfirmasi_ortu').select('id').eq('tugas_id', tugas_id);
  const { id } = pupils![0]!;
  await page.setViewportSize(DESKTOP);
  await page.addInitScript(TOUR_SEEN);
  await signIn('guru');
  await page.goto(`/penugasan?id=${tugas_id}`);
  const row = page.locator(`[id="paraf-${id}"]`);
  await row.getByRole('button', { name: 'Revisi' }).click();
  await expect(row.getByRole('button', { name: 'Revisi', pressed: true })).toBeVisible();
  // Sends what is waiting and keeps the texts about this task. The second expectation does not
  // list the first notice again, so a call gives back what it has newly sent.
  const heard = async () => (await school.sendNotices()).filter(text => text.includes('"Puisi"'));
  await expect.poll(heard).toEqual([expect.stringMatching(/"Puisi", perlu diperbaiki\.$/)]);
  await page.getByRole('button', { name: 'Tandai Semua Lengkap' }).click();
  await page.getByRole('button', { name: 'Ya, Tandai Lengkap' }).click();
  await expect(row.getByRole('button', { name: 'Lengkap', pressed: true })).toBeVisible();
  await expect(page.getByText('Verifikasi Berhasil')).toBeHidden();
  // Just the pupil who was told "perlu diperbaiki" has a verdict to take back, so the rest of the
  // class causes no notice about this task.
  await expect
    .poll(heard)
    .toEqual([expect.stringMatching(/^\d+ Hasil Pemeriksaan PR: .*"Puisi", sudah lengkap\.$/)]);
  await row.getByLabel(/^Catatan untuk/).fill('Rapi');
  await page.keyboard.press('Enter');
  const stored = () => teacher.from('tugas_konfirmasi_ortu').select('status_guru,catatan_guru').eq('id', id);
  // Both columns are read together: saving the note must neither bring back Revisi nor clear the
  // verdict.
  await expect
    .poll(async () => (await stored()).data)
    .toEqual([{ status_guru: 'lengkap', catatan_guru: 'Rapi' }]);
});
