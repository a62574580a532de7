/*
 * Takes one freshly opened school through a whole school year and into the next in real browsers,
 * and then has a teacher try the office's work by direct calls to the database API. People sign in
 * to browser contexts of their own and their pages are reused later, so what one of them does has
 * to reach screens that others left open. The order of the steps is the scenario: people and
 * lessons come before teaching, teaching before the report card, and closing and archiving before
 * the next year. Steps that run side by side use different pages.
 */
import { todayWib } from '../src/core/lib/dates.ts';
import { periodOf } from '../supabase/seed/clock.ts';
import { DESKTOP, expect, PHONE, signInOn, test } from './journey.ts';
import * as people from './schoolYear.ts';

const { SCHOOL, PASSWORD } = people;
const today = periodOf(todayWib());
/** The semester before that of the date: whoever goes by that instead of by the school's own settings, works in another. */
const semester = today.semester === 'Ganjil' ? 'Genap' : 'Ganjil';
/**
 * Shifts both halves of the school year: 2026/2027 with 1 becomes 2027/2028.
 */
const schoolYear = (later: number) =>
  today.tahun_ajaran
    .split('/')
    .map(year => Number(year) + later)
    .join('/');
/**
 * Before a Ganjil comes the Genap of the previous school year, before a Genap the Ganjil of the
 * same one. On a date in Ganjil 2026/2027 the test therefore works in Genap 2025/2026 and moves on
 * to 2026/2027; in Genap 2026/2027 it works in Ganjil 2026/2027 and moves on to 2027/2028.
 */
const begun = semester === 'Genap' ? -1 : 0;
const [year, nextYear] = [schoolYear(begun), schoolYear(begun + 1)];

// The photo of an answer sheet is as sharp as a phone's.
test.use({ viewport: DESKTOP, deviceScaleFactor: 2 });

test('a school that begins with nothing comes through a whole year and into the next, and a teacher changes none of it', async ({
  browser,
  baseURL,
  school,
}) => {
  await people.openSchool(school);
  const visit = async (options = {}) => {
    const context = await browser.newContext({ baseURL, viewport: DESKTOP, ...options });
    return context.newPage();
  };
  const enter = async (username: string) => {
    const page = await visit({ deviceScaleFactor: 2 });
    // Has to come before the sign-in: an init script runs ahead of the page's own scripts, so the
    // tours already count as seen when the app starts. The name is passed as an argument because
    // the function runs in the browser and can't reach variables of this file.
    await page.addInitScript(user => {
      for (const tour of ['penugasan_v2', 'ljk_v1', 'walikelas_v4', 'nilai_excel_v1'])
        localStorage.setItem(`tavinelo_tour_${tour}_${user}`, 'true');
    }, username);
    await signInOn(page, username, PASSWORD);
    return page;
  };
  const students = async () =>
    (
      await school.db.pg.query<{ nis: string; kelas: string; status: string }>(
        'select nis, kelas, status from siswa where id_sekolah = $1 order by nis',
        [SCHOOL],
      )
    ).rows.map(({ nis, kelas, status }) => `${nis} ${kelas} ${status}`);

  const [office, principal, admin] = await Promise.all(['kantorbaru', 'kepalabaru', 'adminbaru'].map(enter));
  await Promise.all([
    people.beginYear(principal!, { tahun_ajaran: year, semester }, 'sudah lewat'),
    people.bringPeople(office!),
  ]);
  await people.hireTeacher(admin!);
  await people.planLesson(office!);

  const [teacher, treasurer, keeper] = await Promise.all(['7001', 'bendaharabaru', 'sarprasbaru'].map(enter));
  await Promise.all([
    (async () => {
      await people.keepTheGate(teacher!, await visit({ viewport: PHONE }));
      await people.teach(teacher!);
      await people.care(teacher!);
    })(),
    (async () => {
      await people.keepTheBooks(treasurer!);
      await people.approvePay(principal!);
    })(),
    people.lendProjector(keeper!, await visit({ viewport: PHONE })),
  ]);

  await principal!.goto('/command-center');
  await expect(principal!.getByText('Gerak lurus')).toBeVisible();
  const code = await people.printReportCard(principal!);
  // The teacher's other device sleeps through the turn.
  const tablet = await enter('7001');
  await tablet.goto('/nilai');
  const yearOnTablet = tablet.getByRole('combobox', { name: 'Tahun Ajaran' });
  await expect(yearOnTablet).toHaveText(year);
  // Cuts off this context alone; the teacher's first page stays online through the closing and
  // archiving.
  await tablet.context().setOffline(true);

  await people.closeSemester(admin!);
  await people.archiveYear(principal!);
  await people.moveEverybodyUp(office!);
  const after = ['101 XII-1 Aktif', '102 XI-1 Mutasi Keluar', '103 XII-1 Lulus'];
  expect(await students()).toEqual(after);

  // The second year knows what the first one left: a history, a debt, and a card that still proves itself.
  await people.beginYear(principal!, { tahun_ajaran: nextYear, semester }, '1 PR belum lewat tenggatnya');
  await tablet.context().setOffline(false);
  // There was no reload since the tablet went offline, so the open page itself has to notice the
  // new year.
  await expect(yearOnTablet).toHaveText(nextYear);
  await yearOnTablet.click();
  await tablet.getByRole('option', { name: year, exact: true }).click();
  await expect(tablet.getByText('Semester ini sudah diarsipkan')).toBeVisible();

  await teacher!.goto('/siswa');
  await teacher!.getByPlaceholder('Cari nama atau NIS...').fill('Ayu');
  await teacher!.getByRole('button', { name: /Ayu Lestari/ }).click();
  await expect(teacher!.getByText('Belum ada riwayat evaluasi.')).toBeVisible();
  await teacher!.getByRole('tab', { name: 'ARSIP HISTORIS' }).click();
  await expect(teacher!.getByText('Dari 2 Tugas')).toBeVisible();

  // The books turn by the calendar, on 1 July.
  await treasurer!.evaluate(next => localStorage.setItem('TaviNelo_tahun_aktif', next), schoolYear(1));
  await people.findAtCounter(treasurer!, 'Ayu');
  // The fee began in the month of this test, but one that is set in June begins with the next year; July was paid.
  const month = new Date().getMonth();
  // Counts the months from the current one to June: October is month 9, (9 + 6) % 12 = 3, and 12 -
  // 3 leaves 9. July would give 12, less the one that was paid.
  const owed = month === 6 ? 11 : 12 - ((month + 6) % 12);
  // For nine months this is 1.350.000, with its dots escaped because the text becomes part of a
  // regular expression.
  const total = (owed * 150_000).toLocaleString('id-ID').replaceAll('.', '\\.');
  if (month !== 5) await expect(treasurer!.getByText(new RegExp(`Total: Rp\\s${total}`))).toBeVisible();

  const stranger = await visit({ viewport: PHONE });
  await stranger.goto(`/validasi/${code}`);
  await expect(stranger.getByRole('heading', { name: 'DOKUMEN E-RAPORT RESMI' })).toBeVisible();
  await expect(stranger.getByRole('heading', { name: /Ayu Lestari/i })).toBeVisible();

  // The same steps by somebody without the right, past all screens.
  const client = await school.as('7001');
  const own = { id_sekolah: SCHOOL };
  const period = { p_id_sekolah: SCHOOL, p_tahun_ajaran: year, p_semester: semester };
  const attempts = {
    staff: client
      .from('pegawai')
      .insert({ ...own, nip_nik: '1', nama: 'A' })
      .select('id'),
    students: client
      .from('siswa')
      .insert({ ...own, nis: '1', nama: 'A' })
      .select('id'),
    account: client
      .from('akun')
      .insert({ ...own, username: 'a', role: 'guru' })
      .select('username'),
    promotion: client.from('siswa').update({ kelas: 'Lulus' }).match(own).select('id'),
    transfer: client.from('siswa').update({ status: 'Pindah' }).match(own).select('id'),
    letter: client
      .from('surat')
      .insert({ ...own, jenis: 'Keluar' })
      .select('id'),
    number: client.rpc('ganti_nis', { p_id_sekolah: SCHOOL, p_lama: '101', p_baru: '1' }).select(),
    archive: client.rpc('archive_academic_data_and_wipe', period).select(),
    period: client.from('config').update({ semester: today.semester }).match(own).select('id_sekolah'),
  };
  for (const [step, attempt] of Object.entries(attempts)) {
    // The query builders send nothing until they are awaited, so the attempts run one by one here.
    const { data, error } = await attempt;
    // A refusal has two forms: an error, or an answer without rows when row rules hide whatever
    // the update would have matched. The select() on the attempts makes the second form visible.
    expect(error !== null || (data as unknown[]).length === 0, step).toBe(true);
  }
  expect(await students()).toEqual(after);
});
