import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { create } from 'qrcode';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

const PAGE = '/tests/pages/widgets.html';
const CAMERA = resolve('.cache/camera.y4m');

/** A film of one still picture, a QR code, that the browser plays as its camera. */
function filmQrCode(text: string) {
  const [width, height, scale] = [640, 480, 10];
  const { size, data } = create(text).modules;
  const light = Buffer.alloc(width * height, 235);
  const [left, top] = [(width - size * scale) / 2, (height - size * scale) / 2];
  for (let y = 0; y < size * scale; y++) {
    for (let x = 0; x < size * scale; x++) {
      if (data[Math.floor(y / scale) * size + Math.floor(x / scale)])
        light[(top + y) * width + left + x] = 16;
    }
  }
  const frame = Buffer.concat([Buffer.from('FRAME\n'), light, Buffer.alloc((width * height) / 2, 128)]);
  const head = Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\n`);
  mkdirSync(resolve('.cache'), { recursive: true });
  writeFileSync(CAMERA, Buffer.concat([head, frame, frame]));
}

filmQrCode('INV-2027-0001');
test.use({
  launchOptions: {
    executablePath: process.env.CHROMIUM || '/usr/bin/chromium',
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${CAMERA}`,
    ],
  },
});

test('the scanner reads a label and lets the camera go', async ({ page }) => {
  await page.goto(PAGE);
  await page.getByRole('button', { name: 'Pindai' }).click();
  await expect(page.getByTestId('code')).toHaveText('INV-2027-0001', { timeout: 20_000 });
  await expect(page.getByText('Scan Label Aset')).toHaveCount(0);
  await expect(page.locator('video')).toHaveCount(0);
});

test('without a camera the scanner says so', async ({ page }) => {
  await page.addInitScript(() => {
    navigator.mediaDevices.enumerateDevices = async () => [];
  });
  await page.goto(PAGE);
  await page.getByRole('button', { name: 'Pindai' }).click();
  await expect(page.getByText('Kamera tidak ditemukan di perangkat ini.')).toBeVisible();
});

test('a deadline is picked by day and time, and cleared', async ({ page }) => {
  await page.clock.setFixedTime(new Date('2025-12-28T09:07:00+07:00'));
  await page.goto(PAGE);
  const deadline = page.getByTestId('deadline');
  await page.getByText('Pilih tanggal & waktu...').click();
  await page.getByRole('button', { name: '⚡ 1 Pekan' }).click();
  await expect(deadline).toHaveText('2026-01-04T07:00');
  await expect(page.getByText('Januari 2026')).toBeVisible();
  await page.getByRole('button', { name: '23:59 Malam' }).click();
  await page.getByRole('button', { name: '12', exact: true }).click();
  await expect(deadline).toHaveText('2026-01-12T23:59');
  await page.getByRole('button', { name: 'Batal' }).click();
  await page.getByRole('button', { name: 'Hapus tanggal' }).click();
  await expect(deadline).toHaveText('');
});

test('a tour points at its elements and counts as seen once skipped', async ({ page }) => {
  await page.goto(PAGE);
  await page.getByRole('button', { name: 'Panduan' }).click();
  await expect(page.getByText('Langkah 1 dari 6')).toBeVisible();
  await page.keyboard.press('ArrowRight');
  await expect(page.getByText('Langkah 2 dari 6')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByText(/Langkah \d dari 6/)).toHaveCount(0);
  await expect(page.getByTestId('tour')).toHaveText('true');
});

test('a new letterhead stands on the next printed page, and on the PDF that a phone shares', async ({
  page,
  context,
  signIn,
}) => {
  await context.addInitScript(() => {
    window.print = () => document.documentElement.setAttribute('data-printed', '');
    window.close = () => {};
  });
  await signIn('kepsek');
  await page.goto(PAGE);
  const print = async () => {
    await page.getByRole('button', { name: 'Cetak Rekap' }).click();
    const sheet = page.frameLocator('iframe[title="Pratinjau dokumen"]');
    await expect(sheet.getByText('Yayasan Melati')).toBeVisible();
    await page.getByRole('button', { name: 'Cetak Sekarang' }).click();
  };

  await page.getByLabel('Baris 1 (Pemerintah / Yayasan)').fill('Yayasan Melati');
  await page.getByRole('button', { name: 'Simpan Kop' }).click();
  await expect(page.getByText('Master Kop Tersimpan!')).toBeVisible();
  const opened = page.waitForEvent('popup');
  await print();
  const paper = await opened;
  await expect(paper.locator('html[data-printed]')).toContainText('Yayasan Melati');
  const pdf = await paper.pdf({ preferCSSPageSize: true });
  expect(pdf.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(2);

  await page.addInitScript(() => {
    Object.assign(window, { CapacitorCustomPlatform: { name: 'android' } });
    navigator.share = async file => void Object.assign(window, { shared: file?.url });
  });
  await page.reload();
  await print();
  const file = await page.waitForFunction(() => (window as { shared?: string }).shared);
  expect(await file.jsonValue()).toMatch(/\/Rekap_X_1__Ganjil__\d+\.pdf$/);
});

test("a small module's places are tabs at a desk and a bar on phones", async ({ page }) => {
  await page.setViewportSize(DESKTOP);
  await page.goto(`${PAGE}?module`);
  const places = page.getByRole('navigation', { name: 'Menu utama' });
  await places.getByRole('button', { name: 'Pinjaman 3' }).click();
  await expect(page.getByTestId('place')).toHaveText('loans');
  await page.setViewportSize(PHONE);
  await expect(places.getByRole('button')).toHaveCount(3);
  await places.getByRole('button', { name: 'Ruangan' }).click();
  await expect(page.getByTestId('place')).toHaveText('rooms');
  await expect(places.locator('[aria-current]')).toHaveText('Ruangan');
});
