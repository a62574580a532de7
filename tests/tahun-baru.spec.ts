import { settings } from '../src/core/settings.ts';
import { buildWorkbook } from '../src/core/spreadsheet/buildWorkbook.ts';
import { XLSX_TYPE } from '../src/core/spreadsheet/excelWorker.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, signInOn, test } from './journey.ts';

const SCHOOL = 'SMA_BARU';
const PASSWORD = 'selamat1';

/** As the official templates stand: two rows above the heads. */
const spreadsheet = async (heads: string[], ...rows: string[][]) => ({
  name: 'data.xlsx',
  mimeType: XLSX_TYPE,
  buffer: Buffer.from(
    await buildWorkbook({
      sheetName: 'Data',
      headerRows: [{ values: ['SMA Baru'] }, { values: [] }],
      columns: heads.map(header => ({ header, key: header })),
      rows: rows.map(cells => Object.fromEntries(cells.map((cell, column) => [heads[column], cell]))),
    }),
  ),
});

/** What the operator hands over: a school with nothing in it but the first accounts. */
async function openSchool({ db }: TestBackend): Promise<void> {
  await db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('${SCHOOL}', 'SMA Baru');
    insert into config (id_sekolah) values ('${SCHOOL}');
    insert into layanan.pengaturan (kunci, nilai) values ('password_awal', '${PASSWORD}')`);
  for (const [username, role] of Object.entries({
    kantorbaru: 'admin_tu',
    kepalabaru: 'kepsek',
    adminbaru: 'admin',
  }))
    await db.pg.query(
      `with login as (insert into auth.users (email, encrypted_password)
         values ($1 || '@${settings.LOGIN_EMAIL_DOMAIN}', extensions.crypt($3, extensions.gen_salt('bf', 4))) returning id)
       insert into akun (username, id_sekolah, nama, role, auth_id) select $1, '${SCHOOL}', $1, $2, id from login`,
      [username, role, PASSWORD],
    );
}

test.use({ viewport: DESKTOP });

test('an empty school comes through its first year, and a teacher changes none of it', async ({
  browser,
  baseURL,
  school,
}) => {
  test.slow();
  await openSchool(school);
  const enter = async (username: string) => {
    const page = await (await browser.newContext({ baseURL })).newPage();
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

  const office = await enter('kantorbaru');
  await office.goto('/pegawai');
  await expect(office.getByText('Tidak ada data pegawai yang ditemukan.')).toBeVisible();
  await office
    .getByLabel('File data pegawai')
    .setInputFiles(
      await spreadsheet(
        ['NIP/NIK (Wajib)', 'Nama Lengkap (Wajib)', 'Jabatan'],
        ['7001', 'Sri Lestari, S.Pd.', 'Guru'],
        ['7002', 'Bambang Irawan', 'Satpam'],
      ),
    );
  await expect(office.getByText('Berhasil mengimpor 2 data pegawai!')).toBeVisible();

  await office.goto('/tu');
  await office.getByRole('button', { name: 'Upload' }).click();
  await office
    .getByLabel('File', { exact: true })
    .setInputFiles(
      await spreadsheet(
        ['NIS (Wajib)', 'Nama Lengkap (Wajib)', 'Kelas (Wajib)'],
        ['101', 'Ayu Lestari', 'XI-1'],
        ['102', 'Bima Saputra', 'XI-1'],
        ['103', 'Citra Dewi', 'XII-1'],
      ),
    );
  await expect(office.getByText('3 data siswa berhasil diproses!')).toBeVisible();

  const principal = await enter('kepalabaru');
  await principal.goto('/pengaturan');
  const year = `${new Date().getFullYear()}/${new Date().getFullYear() + 1}`;
  await principal.getByLabel('Tahun Ajaran').click();
  await principal.getByRole('option', { name: year }).click();
  await principal.getByLabel('Semester').click();
  await principal.getByRole('option', { name: 'Ganjil' }).click();
  await principal.getByRole('button', { name: 'Simpan Konfigurasi' }).click();
  await expect(principal.getByText('Konfigurasi Aplikasi berhasil disimpan!')).toBeVisible();

  const admin = await enter('adminbaru');
  await admin.goto('/akun');
  await admin.getByRole('button', { name: 'Buat Kredensial Baru' }).click();
  const account = admin.getByRole('dialog', { name: 'Buat Kredensial Baru' });
  await account.getByLabel('Pilih Pegawai').click();
  await admin.getByRole('option', { name: /Sri Lestari/ }).click();
  await account.getByRole('button', { name: 'Tambah Mapel' }).click();
  await account.getByLabel('Nama mata pelajaran').fill('Fisika');
  await account.getByRole('button', { name: 'XI-1', exact: true }).click();
  await account.getByRole('button', { name: 'Buat Akun' }).click();
  await expect(admin.getByText('Data kredensial berhasil disimpan.')).toBeVisible();

  const teacher = await enter('7001');
  await teacher.goto('/siswa');
  await teacher.getByRole('button', { name: /Ayu Lestari/ }).click();
  await teacher.getByRole('button', { name: 'Input Baru' }).click();
  const grade = teacher.getByRole('dialog', { name: 'Tambah Nilai' });
  await grade.getByLabel('Jenis Tugas / Evaluasi').fill('PAS');
  await grade.getByLabel('Skor / Nilai').fill('88');
  await grade.getByRole('button', { name: 'Simpan' }).click();
  await expect(teacher.getByText('Fisika - PAS')).toBeVisible();

  await office.goto('/surat');
  await office.getByRole('button', { name: 'Mutasi & Pindah' }).click();
  await office.getByLabel('Pilih Data Siswa').fill('bima');
  await office.getByRole('option', { name: /Bima/ }).click();
  await office.getByLabel('Sekolah Tujuan').fill('SMA Tujuan');
  await office.getByLabel('Alasan Pindah').fill('Ikut orang tua');
  await office.getByRole('button', { name: 'Lihat Pratinjau' }).click();
  await office.getByRole('button', { name: 'Cetak & Terbitkan' }).click();
  await expect(office.getByText('PDF Surat Pindah untuk Bima Saputra berhasil dicetak!')).toBeVisible();
  await office.goto('/tu');
  await office.getByRole('row', { name: /Bima/i }).getByRole('button', { name: 'Mutasi/Keluarkan' }).click();
  await office.getByLabel('Sekolah Tujuan').fill('SMA Tujuan');
  await office.getByLabel('Alasan Mutasi').fill('Ikut orang tua');
  await office.getByRole('button', { name: 'Ya, Proses Mutasi' }).click();
  await expect(office.getByText('Siswa telah dimutasi keluar.')).toBeVisible();

  await principal.reload();
  const backup = principal.waitForEvent('download');
  await principal.getByRole('button', { name: 'Unduh', exact: true }).click();
  expect((await backup).suggestedFilename()).toMatch(/^Backup_.*\.xlsx$/);
  await principal.getByRole('button', { name: 'OK' }).click();
  await principal.getByRole('button', { name: 'Wipe Data' }).click();
  await principal.getByLabel('Ketik HAPUS').fill('HAPUS');
  await principal.getByRole('button', { name: 'Arsipkan & Hapus' }).click();
  await expect(principal.getByText('Berhasil & Terarsip!')).toBeVisible();
  await teacher.reload();
  await teacher.getByRole('button', { name: /Ayu Lestari/ }).click();
  await expect(teacher.getByText('Belum ada riwayat evaluasi.')).toBeVisible();
  await teacher.getByRole('tab', { name: 'ARSIP HISTORIS' }).click();
  await expect(teacher.getByText('Dari 1 Tugas')).toBeVisible();

  await office.getByRole('button', { name: 'Naik Kelas', exact: true }).click();
  await office.getByRole('button', { name: /Kelulusan Kelas XII/ }).click();
  await office.getByRole('button', { name: 'Ya, Luluskan' }).click();
  await expect(office.getByText('Siswa Kelas XII telah diluluskan.')).toBeVisible();
  await office.getByRole('button', { name: 'Naik Kelas', exact: true }).click();
  await office.getByRole('button', { name: /Kenaikan Linier/ }).click();
  await office.getByLabel('Pilih Kelas Asal').click();
  await office.getByRole('option', { name: 'XI-1' }).click();
  await office.getByLabel('Ubah Menjadi (Kelas Tujuan)').fill('XII-1');
  await office.getByRole('button', { name: 'Terapkan Pemindahan' }).click();
  await office.getByRole('button', { name: 'Ya, Lanjutkan' }).click();
  await expect(office.getByText('Seluruh siswa Kelas XI-1 berhasil dipindah ke XII-1.')).toBeVisible();
  const after = ['101 XII-1 Aktif', '102 XI-1 Mutasi Keluar', '103 XII-1 Lulus'];
  expect(await students()).toEqual(after);

  // The same steps by somebody without the right, past all screens.
  const client = await school.as('7001');
  const own = { id_sekolah: SCHOOL };
  const period = { p_id_sekolah: SCHOOL, p_tahun_ajaran: year, p_semester: 'Ganjil' };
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
    period: client.from('config').update({ semester: 'Genap' }).match(own).select('id_sekolah'),
  };
  for (const [step, attempt] of Object.entries(attempts)) {
    const { data, error } = await attempt;
    expect(error !== null || (data as unknown[]).length === 0, step).toBe(true);
  }
  expect(await students()).toEqual(after);
});
