import { todayWib } from '../src/core/lib/dates.ts';
import { cameraShowing } from './film.ts';
import { expect, PHONE, test } from './journey.ts';

const SLIP = 'https://sekolah.test/gate?id=slip-1_A';
const CARD = '2627001';

// The slip is held up longer than a camera forgets, and shown again after a card that is none.
test.use({
  launchOptions: cameraShowing(SLIP, SLIP, SLIP, SLIP, SLIP, CARD, CARD, CARD, CARD, CARD),
  viewport: PHONE,
  hasTouch: true,
});
test.slow();

test('a slip before the camera: out when it is shown, back only when it is shown again', async ({
  page,
  signIn,
  school,
}) => {
  await school.db.pg.query(
    `insert into izin_siswa (id, id_sekolah, tanggal, waktu_keluar, nama_siswa, kelas, kategori_izin, status)
     values ('slip-1_A', 'SMA_NUSANTARA', $1, '07:00:00', 'Ayu Gerbang', 'X-1', 'Meninggalkan Kelas', 'Disetujui Piket')`,
    [todayWib()],
  );
  const status = async () => {
    const { rows } = await school.db.pg.query<{ status: string }>(
      "select status from izin_siswa where id = 'slip-1_A'",
    );
    return rows[0]!.status;
  };

  await signIn('piket');
  await page.goto('/piket');
  await page.getByRole('button', { name: 'Izin', exact: true }).click();
  await page.getByRole('button', { name: 'Scan Gerbang' }).click();
  await expect(page.getByText('Tercatat KELUAR gerbang pukul')).toBeVisible({ timeout: 20_000 });
  await expect(page.getByText('Bukan QR Izin Siswa')).toBeVisible({ timeout: 10_000 });
  expect(await status()).toBe('Belum Kembali');
  await expect(page.getByText('Tercatat kembali pukul')).toBeVisible({ timeout: 10_000 });
  expect(await status()).toBe('Sudah Kembali');

  // The guard's page reads the same code.
  await page.goto('/gate');
  await page.getByRole('button', { name: 'Scanner' }).click();
  await expect(page.getByRole('heading', { name: 'Ayu Gerbang' })).toBeVisible({ timeout: 20_000 });
  await expect(page.getByText('SUDAH KEMBALI (SELESAI)')).toBeVisible();
});
