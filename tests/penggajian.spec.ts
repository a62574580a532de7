/*
 * Runs one month of pay from attendance records to slips, with the treasurer calculating and the
 * principal approving on a phone. The november fixture replaces schedule, attendance and rates for
 * three teachers, so the totals can be worked out by hand. The treasurer's dialog is switched to
 * December and back before anything is issued, to show that figures stay tied to their month. The
 * database then tells which slips were approved.
 */
import type { Page } from '@playwright/test';
import type { TestBackend } from './harness.ts';
import { chooseMonth, DESKTOP, expect, PHONE, signInOn, test } from './journey.ts';

test.use({ viewport: DESKTOP });

const SITI = 'Siti Rahmawati, S.Pd.';
const BAYU = 'Bayu Prasetyo, S.Pd.';
const AHMAD = 'Ahmad Fauzi, S.Ag.';

/**
 * A month whose figures one can check by hand. Siti teaches 6 periods a week and was ill twice, Bayu 5, was absent once and
 * took two lessons for others; Ahmad teaches none and has taken an advance.
 */
async function november({ db }: TestBackend) {
  // Order matters in the rates: the first update clears deductions, advances and extra income for
  // everybody, and the later ones set what the three teachers need. December's attendance and
  // substitutions are deleted too, because the test pulls that month as well.
  await db.pg.exec(`
    delete from log_gaji where periode = '2026-11';
    delete from absensi_guru where tanggal like '2026-11-%' or tanggal like '2026-12-%';
    delete from jurnal_piket where tanggal like '2026-11-%' or tanggal like '2026-12-%';
    delete from jadwal_master where nama_guru in ('${SITI}', '${BAYU}', '${AHMAD}');
    insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, username_guru, nama_guru)
      select id_sekolah, '2026/2027', 'Ganjil', 'Senin', jam, 'X-1', username, nama
      from akun, generate_series(1, 6) as jam
      where nama = '${SITI}' or (nama = '${BAYU}' and jam < 6);
    insert into absensi_guru (id_sekolah, username, tanggal, status)
      select id_sekolah, username, tanggal, status from akun join (values
        ('${SITI}', '2026-11-02', 'Sakit'), ('${SITI}', '2026-11-30', 'Pending - Izin'), ('${BAYU}', '2026-11-09', 'Alpha'),
        ('${BAYU}', '2026-11-10', 'Telat')) as hari (nama, tanggal, status) using (nama);
    insert into jurnal_piket (id_sekolah, tanggal, kelas, jam_ke, guru_inval)
      select id_sekolah, '2026-11-03', 'X-2', jam, nama from akun, generate_series(1, 2) as jam where nama = '${BAYU}';
    update tarif_gaji set potongan_wajib = 0, potongan_bpjs = 0, sisa_kasbon = 0, komponen_pendapatan = '{}';
    update tarif_gaji set gaji_pokok = 2000000, tarif_jtm = 40000, potongan_wajib = 50000, potongan_bpjs = 30000,
      komponen_pendapatan = '{"Transport": 100000}' where nama_guru = '${SITI}';
    update tarif_gaji set gaji_pokok = 1500000, tarif_jtm = 30000 where nama_guru = '${BAYU}';
    update tarif_gaji set gaji_pokok = 1000000, sisa_kasbon = 750000 where nama_guru = '${AHMAD}'`);
}

async function openPayroll(page: Page) {
  await page.goto('/keuangan');
  await page.getByRole('button', { name: 'Penggajian', exact: true }).click();
  await expect(page.getByRole('heading', { name: /^Penggajian Pegawai/ })).toBeVisible();
}

test('a month’s pay goes from attendance to approved slips', async ({
  page,
  signIn,
  school,
  browser,
  baseURL,
}) => {
  await november(school);
  await signIn('bendahara');
  await openPayroll(page);
  await page.getByRole('button', { name: 'Hitung Gaji Bulan Ini' }).click();
  const run = page.getByRole('dialog', { name: 'Proses Gaji Massal' });
  const pullNovember = async () => {
    await chooseMonth(run, 'Periode', '2026-11');
    await run.getByRole('button', { name: 'Tarik Absensi & Piket' }).click();
    await page.getByPlaceholder('Contoh: 25000').fill('25000');
    await page.getByRole('button', { name: 'Terapkan Honor Inval' }).click();
  };
  await pullNovember();

  const row = (name: string) => run.getByRole('row', { name });
  // Four weeks of 6 periods less 2 for the days away leave 22, at 40,000 each 880,000. With
  // 2,000,000 basic pay and 100,000 transport, less 80,000 in deductions, that makes 2,900,000.
  // The leave still pending counts as a day away.
  await expect(row(SITI)).toContainText('Rp 2.900.000');
  // Four weeks of 5 periods less 1 absence are 19, or 570,000; with 1,500,000 basic pay and two
  // substitutions at 25,000 that gives 2,120,000. Coming late costs nothing.
  await expect(row(BAYU)).toContainText('Rp 2.120.000');
  // 1,000,000 basic pay less the whole advance of 750,000.
  await expect(row(AHMAD)).toContainText('Rp 250.000');
  // A bonus typed into the column of other income.
  await row(AHMAD)
    .getByRole('textbox', { name: /Pemasukan Lain/ })
    .fill('50000');
  await expect(row(AHMAD)).toContainText('Rp 300.000');
  // November's hours don't become December's slips unasked.
  const issue = run.getByRole('button', { name: 'Jadikan Draft & Approval' });
  await chooseMonth(run, 'Periode', '2026-12');
  await issue.click();
  await expect(page.getByText('yang terisi adalah milik 2026-11, bukan 2026-12.')).toBeVisible();
  await page.getByRole('button', { name: 'Batal' }).click();
  // Nor are November's substitutes paid again in a month that had none.
  await run.getByRole('button', { name: 'Tarik Absensi & Piket' }).click();
  // Without absence or substitutions: 1,500,000 plus 20 periods at 30,000.
  await expect(row(BAYU)).toContainText('Rp 2.100.000');
  await pullNovember();
  await expect(row(BAYU)).toContainText('Rp 2.120.000');
  await issue.click();
  await page.getByRole('button', { name: 'Ya, Proses Sekarang!' }).click();
  await expect(page.getByRole('table', { name: 'Menunggu Persetujuan' })).toContainText(SITI);

  const phone = await browser.newContext({ viewport: PHONE, baseURL, hasTouch: true });
  const principal = await phone.newPage();
  await signInOn(principal, 'kepsek');
  await principal.goto('/keuangan');
  await principal.getByRole('button', { name: 'Lainnya' }).click();
  await principal.getByRole('button', { name: 'Penggajian', exact: true }).click();
  await principal.getByRole('tab', { name: 'Persetujuan' }).click();
  await chooseMonth(principal, 'Periode', '2026-11');
  // The search narrows what the bulk approval covers: with three teachers' drafts waiting, the
  // question must speak of 1 slip.
  await principal.getByPlaceholder('Cari nama...').fill('Siti');
  await principal.getByRole('button', { name: 'Setujui Seluruh Draft' }).click();
  await expect(principal.getByText('Anda akan menyetujui 1 slip gaji untuk periode 2026-11.')).toBeVisible();
  await principal.getByRole('button', { name: 'Ya, Setujui Semua' }).click();
  await expect(principal.getByText('Tidak ada draft gaji yang menunggu persetujuan.')).toBeVisible();
  await phone.close();

  const { rows } = await school.db.pg.query(
    `select detail_json ->> 'nama_guru' as nama, (detail_json ->> 'thp_bersih')::int as thp, detail_json ->> 'status' as status,
       sisa_kasbon::int as kasbon
     from log_gaji join tarif_gaji on nama_guru = detail_json ->> 'nama_guru'
     where periode = '2026-11' and nama_guru = any ($1) order by 2`,
    [[SITI, BAYU, AHMAD]],
  );
  // Sorted by net pay. The bonus of 50,000 has outlived two more pulls, hence 300,000. The advance
  // of 750,000 is already down to 0 although that slip is still a draft, so it is settled on
  // issuing and not on approval.
  expect(rows).toEqual([
    { nama: AHMAD, thp: 300_000, status: 'Draft', kasbon: 0 },
    { nama: BAYU, thp: 2_120_000, status: 'Draft', kasbon: 0 },
    { nama: SITI, thp: 2_900_000, status: 'Approved', kasbon: 0 },
  ]);
});
