/*
 * Follows a leave slip from the code held before a camera to the status stored in izin_siswa. Each
 * test writes the slip straight into the database, prepares the camera before it opens the
 * scanning page, and shows codes through the function that cameraInHand returns. The first test
 * covers the passage out and the way back, the second what the guard's page says of a finished
 * slip.
 */
import { todayWib } from '../src/core/lib/dates.ts';
import { cameraInHand } from './film.ts';
import type { TestBackend } from './harness.ts';
import { expect, PHONE, test } from './journey.ts';

const SLIP = 'https://sekolah.test/gate?id=slip-1_A';
/** What a camera needs to forget a code that was taken away, and a little more. */
const FORGOTTEN_MS = 3500;

test.use({ viewport: PHONE, hasTouch: true });

/**
 * The id has to be the one that the SLIP link carries, and the row is dated today.
 */
const writeSlip = ({ db }: TestBackend, status: string) =>
  db.pg.query(
    `insert into izin_siswa (id, id_sekolah, tanggal, waktu_keluar, nama_siswa, kelas, kategori_izin, status)
     values ('slip-1_A', 'SMA_NUSANTARA', $1, '07:00:00', 'Ayu Gerbang', 'X-1', 'Meninggalkan Kelas', $2)`,
    [todayWib(), status],
  );

test('a slip before the camera: out when it is shown, back only when it is shown again', async ({
  page,
  signIn,
  school,
}) => {
  await writeSlip(school, 'Disetujui Piket');
  const status = async () => {
    const { rows } = await school.db.pg.query<{ status: string }>(
      "select status from izin_siswa where id = 'slip-1_A'",
    );
    return rows[0]!.status;
  };
  const holdUp = await cameraInHand(page);
  await signIn('piket');
  await page.goto('/piket');
  await page.getByRole('button', { name: 'Izin', exact: true }).click();
  await page.getByRole('button', { name: 'Scan Gerbang' }).click();
  await holdUp(SLIP);
  await expect(page.getByText('Tercatat KELUAR gerbang pukul')).toBeVisible();
  // Held up longer than a camera forgets, it is still one passage.
  await page.waitForTimeout(FORGOTTEN_MS);
  // One showing has led from Disetujui Piket to Belum Kembali. Had the code that was still held up
  // counted twice, the status would be Sudah Kembali by now.
  expect(await status()).toBe('Belum Kembali');
  // Another code takes the slip's place before the camera. It is refused as no slip, and after the
  // wait the slip counts as newly shown, which records the return.
  await holdUp('2627001');
  await expect(page.getByText('Bukan QR Izin Siswa')).toBeVisible();
  await page.waitForTimeout(FORGOTTEN_MS);
  await holdUp(SLIP);
  await expect(page.getByText('Tercatat kembali pukul')).toBeVisible();
  expect(await status()).toBe('Sudah Kembali');
});

test("the guard's page reads the same slip", async ({ page, school }) => {
  await writeSlip(school, 'Sudah Kembali');
  const holdUp = await cameraInHand(page);
  // There is no sign-in before this step: the guard's page has to work without one.
  await page.goto('/gate');
  await page.getByRole('button', { name: 'Scanner' }).click();
  await holdUp(SLIP);
  await expect(page.getByRole('heading', { name: 'Ayu Gerbang' })).toBeVisible();
  await expect(page.getByText('SUDAH KEMBALI (SELESAI)')).toBeVisible();
});
