/*
 * Checks the home pages of principal, office, demo visitor and teacher against counts taken
 * straight from the database. Tests reshape the school's rows where they need a special case, sign
 * in, open the page and compare a tile with the result of count on the same condition. Two tests
 * also cut off a backend function, to see what the page does without it. The last one measures the
 * laid-out text itself, on a small screen with enlarged letters.
 */
import type { Page } from '@playwright/test';
import { parseDay, slashDate, todayWib, weekdayName } from '../src/core/lib/dates.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

/**
 * A ready-made SQL condition, not a value. A table name can be put before it, as in
 * siswa.${SCHOOL}, where a join would leave the column ambiguous.
 */
const SCHOOL = "id_sekolah = 'SMA_NUSANTARA'";
const TODAY = parseDay(todayWib());

/**
 * Takes everything after the select list, so the same helper counts a table, a join or a subquery.
 * The cast gives a plain number instead of a bigint, and the string is ready for comparing with
 * page text.
 */
async function count({ db }: TestBackend, sql: string): Promise<string> {
  const { rows } = await db.pg.query<{ count: number }>(`select count(*)::int as count ${sql}`);
  return String(rows[0]!.count);
}

/**
 * The label's parent element holds label and figure together, so a check on it sees both.
 */
const tile = (page: Page, label: string) =>
  page.getByRole('main').getByText(label, { exact: true }).locator('..');

test('the principal sees who is at school today, and no numbers made of failed reads', async ({
  page,
  school,
  signIn,
}) => {
  // More lessons than one answer holds; some students came for the last one only, and X-1 has not been marked.
  await school.db.pg.exec(`
    delete from absensi where ${SCHOOL};
    insert into absensi (id_sekolah, id, nis, nama, kelas, mapel, tanggal, status, tahun_ajaran, semester)
    select siswa.id_sekolah, 'ABS_' || lpad(lesson::text, 3, '0') || nis, nis, nama, kelas, 'Fisika ' || lesson, '${slashDate(TODAY)}',
      case when nis like '%1' and lesson < 150 or nis like '%2' then 'Izin' else 'Hadir' end, tahun_ajaran, semester
    from siswa join config using (id_sekolah), generate_series(1, 150) as lesson
    where siswa.${SCHOOL} and status = 'Aktif' and kelas <> 'X-1'`);
  // In the rows above, a nis ending in 1 is excused in lessons 1 to 149 and present in lesson 150;
  // one ending in 2 is excused in all 150. The first counts as present today, the second as
  // absent. The condition is reused inside the queries below.
  const marked = `from absensi where ${SCHOOL}`;
  // Guards the setup: with fewer rows the test would still pass, but no longer show that the page
  // copes with more than one answer holds.
  expect(Number(await count(school, marked))).toBeGreaterThan(1000);

  await page.setViewportSize(DESKTOP);
  await signIn('kepsek');
  await page.route('**/rpc/ringkas_presensi*', route => route.abort());
  await page.goto('/e-office');
  const retry = page.getByRole('button', { name: 'Coba lagi' });
  await expect(retry).toBeVisible();
  // Checked after the retry button is there, when the failed read has been dealt with: an unread
  // class must not be reported as an unmarked one.
  await expect(page.getByText('belum mengisi presensi')).toBeHidden();
  await page.unroute('**/rpc/ringkas_presensi*');
  await retry.click();

  // A student has a row per lesson, so heads are counted, not rows.
  const present = await count(school, `from (select distinct nis ${marked} and status = 'Hadir') as present`);
  // Figure and label stand without a blank between them in the page's text, as in "540Hadir Hari
  // Ini".
  await expect(page.getByRole('main')).toContainText(`${present}Hadir Hari Ini`);
  await expect(page.getByText('Terdapat 1 kelas yang belum mengisi presensi hari ini (X-1).')).toBeVisible();
  const enrolled = `from siswa where ${SCHOOL} and status = 'Aktif'`;
  await expect(tile(page, 'Total Siswa')).toContainText(await count(school, enrolled));
  await expect(tile(page, 'Tenaga Pendidik')).toContainText(
    await count(school, `from akun where ${SCHOOL} and role like '%guru%' and role not like '%nonaktif%'`),
  );

  // One day with lessons is no line yet: two points stand for it.
  await expect(page.locator('.recharts-area-dot')).toHaveCount(2);

  await page.getByRole('button', { name: 'Detail Siswa Absen' }).click();
  // A student is absent when none of the day's rows says Hadir; bool_and over the rows gives just
  // that. A single attended lesson takes the student off this list.
  const absent = await count(
    school,
    `from (select nis ${marked} group by nis having bool_and(status <> 'Hadir')) as absent`,
  );
  await expect(page.getByRole('dialog')).toContainText(`Total: ${absent} Siswa`);
});

test('a class without a homeroom teacher has the principal to answer its parents', async ({
  page,
  school,
  signIn,
}) => {
  await school.db.pg.exec(`
    update akun set wali_kelas = '-' where ${SCHOOL} and wali_kelas = 'X-1';
    delete from izin_siswa where ${SCHOOL} and status = 'Diajukan Ortu';
    insert into izin_siswa (id_sekolah, tanggal, nis, nama_siswa, kelas, alasan, kategori_izin, status)
    select id_sekolah, '${todayWib()}', nis, nama, kelas, 'Demam', 'Sakit', 'Diajukan Ortu'
    from siswa where ${SCHOOL} and kelas in ('X-1', 'XI-IPA-1') and nis like '%5'`);
  // Counts anew at each call, before and after the approval. Requests from XI-IPA-1 are among
  // them, so the page also has some that belong to another class.
  const waiting = () => count(school, `from izin_siswa where ${SCHOOL} and status = 'Diajukan Ortu'`);
  const before = Number(await waiting());
  await page.setViewportSize(PHONE);
  await signIn('kepsek');
  await page.goto('/e-office');
  await expect(page.getByText('Kelas X-1 belum memiliki Wali Kelas')).toBeVisible();
  await page.getByRole('button', { name: 'Setujui Izin' }).first().click();
  await page.getByRole('button', { name: 'Ya, Setujui Sekarang' }).click();
  // Saving takes a moment, so the count is repeated until it has dropped by one.
  await expect.poll(async () => Number(await waiting())).toBe(before - 1);
  // One row signed by the school's head shows that the approval touched a single request and
  // recorded who gave it.
  expect(
    await count(school, `from izin_siswa where ${SCHOOL} and petugas_piket like 'Pimpinan Sekolah (%'`),
  ).toBe('1');
});

test('the office sees its school and reads an announcement as it was typed', async ({
  page,
  school,
  signIn,
}) => {
  // One student moves away, so that the tile for transfers has at least one to show and the active
  // count must leave that student out. The announcement has a bare <, an ampersand, tags and a
  // real line break.
  await school.db.pg.exec(`
    update siswa set status = 'Pindah' where nis = (select min(nis) from siswa where ${SCHOOL});
    insert into pengumuman (id_sekolah, judul, isi, target_level)
    values ('SMA_NUSANTARA', 'Nilai <75 & remidi', 'Tulis <b>N/A</b>' || chr(10) || 'bukan nol', 'DARURAT')`);
  await page.setViewportSize(PHONE);
  await signIn('staftu');
  await page.goto('/e-office');
  // Pairs of a tile's label and the condition behind its figure; a further tile needs one more
  // line here.
  for (const [label, sql] of [
    ['Siswa Aktif', `from siswa where ${SCHOOL} and status = 'Aktif'`],
    ['Total Pegawai', `from pegawai where ${SCHOOL} and status_aktif`],
    [
      'Rombel / Kelas',
      `from (select distinct kelas from siswa where ${SCHOOL} and status = 'Aktif') as classes`,
    ],
    ['Mutasi Siswa', `from siswa where ${SCHOOL} and status in ('Mutasi', 'Mutasi Keluar', 'Pindah')`],
  ] as const) {
    await expect(tile(page, label)).toContainText(await count(school, sql));
  }
  await page.getByRole('button', { name: 'Nilai <75 & remidi' }).click();
  // The tags must come out as letters. Were they taken for markup, the page would show N/A without
  // them.
  await expect(page.getByRole('dialog')).toContainText('Tulis <b>N/A</b>\nbukan nol');
});

test('a visitor of the demo may send nothing, and still sees every figure', async ({
  page,
  school,
  signIn,
}) => {
  await signIn('demo');
  await page.goto('/e-office');
  // The demo account has a school of its own, hence the literal id instead of SCHOOL.
  const students = await count(school, "from siswa where id_sekolah = 'DEMO_99' and status = 'Aktif'");
  await expect(tile(page, 'Total Siswa')).toContainText(students);
  await page.goto('/dashboard-guru');
  // Any digit will do, zero included; a tile left without a figure fails.
  for (const label of ['Perlu Atensi', 'Total Alpha']) await expect(tile(page, label)).toContainText(/\d/);
});

// The same expectations run twice, so the page's own way of working them out must agree with the
// backend function.
for (const isMissing of [false, true]) {
  test(`a teacher sees today's lessons and weak grades ${isMissing ? 'without' : 'with'} the backend's help`, async ({
    page,
    school,
    signIn,
  }) => {
    // Makes one select for one lesson hour; three of them, joined by union all, fill the timetable
    // in a single insert.
    const lesson = (jam_ke: number, kelas: string) =>
      `select id_sekolah, tahun_ajaran, semester, '${weekdayName(TODAY)}', ${jam_ke}, '${kelas}', 'Bahasa Indonesia', 'guru' from config where ${SCHOOL}`;
    await school.db.pg.exec(`
      delete from jadwal_master where ${SCHOOL} and hari = '${weekdayName(TODAY)}';
      insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, mapel, username_guru)
      ${[lesson(3, 'X-1'), lesson(4, 'X-1'), lesson(5, 'X-2')].join(' union all ')};
      delete from nilai where ${SCHOOL} and mapel = 'Bahasa Indonesia' and (kelas <> 'X-1' or skor >= 75 and nis like '%1')`);
    // Answers as PostgREST does for a function it doesn't know. The exact code matters, since a
    // missing function is another case than a broken connection.
    if (isMissing) {
      await page.route('**/rpc/get_guru_tugas_kosong*', route =>
        route.fulfill({ status: 404, json: { code: 'PGRST202', message: 'Could not find the function' } }),
      );
    }
    await page.setViewportSize(PHONE);
    await signIn('guru');
    await page.goto('/e-office');
    const lessons = page.getByRole('main').getByRole('listitem');
    // Hours 3 and 4 in X-1 are shown as one entry, "3-4", so X-2 comes second. The tile still
    // counts hours, not entries: 3.
    await expect(lessons.nth(0)).toContainText('3-4');
    await expect(lessons.nth(1)).toContainText('X-2');
    await expect(tile(page, 'Jadwal Hari Ini')).toContainText('3 jam');
    // Grades without a score count as weak. They need their own condition, because null < 75 isn't
    // true in SQL. The join keeps to the current semester.
    const weak = `from nilai join config using (id_sekolah, tahun_ajaran, semester)
      where ${SCHOOL} and mapel = 'Bahasa Indonesia' and (skor is null or skor < 75)`;
    await expect(tile(page, 'Perlu Atensi')).toContainText(await count(school, weak));
  });
}

test('a small phone with large letters keeps the words of choices and figures whole', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 360, height: 740 });
  await signIn('demo');
  for (const [path, part] of [
    ['/walikelas', page.getByRole('combobox')],
    ['/command-center', page.getByRole('region', { name: 'Pagi ini' })],
    ['/keuangan', page.getByTitle(/^Klik untuk melihat/)],
  ] as const) {
    await page.goto(path);
    // A style tag is lost with the next page load, so it is added after goto on each of the pages.
    await page.addStyleTag({ content: 'html { font-size: 130% }' });
    // evaluateAll doesn't wait, and an empty list would report no broken words; something must be
    // there first.
    await expect(part.last()).toBeVisible();
    const broken = await part.evaluateAll(parts => {
      const range = document.createRange();
      const found: string[] = [];
      for (const one of parts) {
        const texts = document.createTreeWalker(one, NodeFilter.SHOW_TEXT);
        while (texts.nextNode()) {
          const text = texts.currentNode as Text;
          // Lines may break at blanks and hyphens, so the pieces between them are what has to stay
          // whole.
          for (const { 0: word, index } of text.data.matchAll(/[^\s-]+/g)) {
            range.setStart(text, index);
            range.setEnd(text, index + word.length);
            const { right, height } = range.getBoundingClientRect();
            const isOut = right > one.getBoundingClientRect().right;
            if (isOut || height > 2 * range.getClientRects()[0]!.height - 1) found.push(word);
          }
        }
      }
      return found;
    });
    // The path is given as message, so a failure names its page.
    expect(broken, path).toEqual([]);
  }
});
