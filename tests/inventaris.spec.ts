/*
 * Takes one asset through the /inventaris page: imported from a workbook, labelled, moved, found
 * by camera, reported broken and repaired. The same laptop, three pieces under one code, runs
 * through the whole first test, so each step needs the one before it. The second test looks at the
 * page as a teacher, who may search and make requests but is offered no buttons for changes.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { buildWorkbook } from '../src/core/spreadsheet/buildWorkbook.ts';
import { cameraShowing } from './film.ts';
import { DESKTOP, expect, leaveMenu, PHONE, test } from './journey.ts';

const CODE = 'LAP-2026-0001';

// The browser starts with a camera that shows the label of the second piece. Scanning it must lead
// to the card of the asset LAP-2026-0001, without the -2. Granting the permission beforehand
// avoids a prompt that no step here would answer.
test.use({ launchOptions: cameraShowing(`${CODE}-2`), permissions: ['camera'] });

/**
 * Builds a real workbook in the form a file field accepts from a test. The headers are the keys of
 * the first row, so there must be at least one row, and later rows need the same keys.
 */
const sheet = async (rows: Record<string, string | number>[]) => ({
  name: 'aset.xlsx',
  mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  buffer: Buffer.from(
    await buildWorkbook({
      sheetName: 'Aset',
      columns: Object.keys(rows[0]!).map(header => ({ header, key: header })),
      rows,
    }),
  ),
});

test('an asset is imported, labelled, found by its label, moved and repaired, and its card tells it all', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('sarpras');
  await page.goto('/inventaris');
  await page.getByRole('button', { name: 'Tambah Aset' }).click();
  // Whoever types at once writes its name, though the choice of a photo comes first.
  await expect(page.getByLabel('Nama Barang')).toBeFocused();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Import' }).click();
  await page.getByLabel('File', { exact: true }).setInputFiles(
    await sheet([
      {
        Kode: CODE,
        'Nama Barang': 'Laptop ujian',
        Kategori: 'Elektronik',
        Harga: '6.500.000',
        Jumlah: 3,
        Lokasi: 'Gudang',
      },
    ]),
  );
  await page.getByRole('button', { name: 'Import ke Database' }).click();
  await expect(page.getByText('Data aset berhasil diimpor.')).toBeVisible();

  await page.getByRole('navigation').getByRole('button', { name: 'Cetak QR' }).click();
  await leaveMenu(page);
  await page.getByRole('checkbox', { name: 'Pilih Laptop ujian' }).check();
  const printed = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Cetak (3 stiker)' }).click();
  // Three pieces give three stickers, numbered from the code: the last one ends in -3.
  await expect((await printed).getByText(`${CODE}-3`)).toBeVisible();

  await page.getByRole('navigation').getByRole('button', { name: 'Katalog Aset' }).click();
  await leaveMenu(page);
  await page.getByRole('checkbox', { name: 'Pilih Laptop ujian' }).check();
  await page.getByRole('button', { name: 'Pindah Lokasi' }).click();
  await page.getByLabel('Lokasi Tujuan').fill('Ruang Ujian');
  await page.getByRole('button', { name: 'Pindahkan' }).click();
  await expect(page.getByRole('heading', { name: 'Ruang Ujian' })).toBeVisible();

  await page.setViewportSize(PHONE);
  await page.getByRole('button', { name: 'Scan QR Code Aset' }).click();
  const card = page.getByRole('dialog', { name: 'Detail Kartu Aset' });
  // The price was imported as text with dots, for one piece: 6,500,000 × 3 = 19,500,000. A price
  // misread on import would show here.
  await expect(card.getByText('Rp 19.500.000')).toBeVisible();
  // Records one event from the open card. It waits for the form to close, so that the stock is
  // read and the next event begun with nothing lying over the card.
  const note = async (event: string, remark: string) => {
    await card.getByRole('button', { name: 'Catat Perbaikan / Mutasi' }).click();
    const form = page.getByRole('dialog', { name: 'Catat Perbaikan' });
    await form.getByText(event, { exact: true }).click();
    await form.getByLabel('Keterangan Pekerjaan').fill(remark);
    await form.getByRole('button', { name: 'Simpan Catatan' }).click();
    await expect(form).toBeHidden();
  };
  const stock = card.getByRole('region', { name: 'Stok' });
  await note('Lapor Rusak', 'Layar retak');
  // One of three pieces moves on at each step: 2 good and 1 broken, then none broken and 1 in
  // repair, then 3 good again. `\s*` allows for label and figure being joined without a space.
  await expect(stock).toContainText(/Baik\s*2\s*Rusak\s*1/);
  await note('Mulai Servis', 'Dibawa ke bengkel');
  await expect(stock).toContainText(/Rusak\s*0\s*Diservis\s*1/);
  await note('Selesai', 'Layar diganti');
  // The `$` also demands that nothing follows the good ones: no line for broken pieces or repairs
  // is left.
  await expect(stock).toContainText(/Baik\s*3$/);
  // The newest entry comes first. A list of texts must be met in this order, but other entries may
  // stand between or after them.
  await expect(card.getByRole('list', { name: 'Riwayat Aset' }).getByRole('listitem')).toContainText([
    'Selesai proses perbaikan untuk 1 unit.',
    'Mulai proses servis/perbaikan untuk 1 unit.',
    'Melaporkan 1 unit mengalami kerusakan (Ringan).',
    'Aset dipindahkan secara massal',
  ]);
});

test('a teacher looks things up and borrows them, but changes nothing', async ({ page, signIn }) => {
  await page.setViewportSize(PHONE);
  await signIn('guru');
  // The list comes long after its figure: neither changes on the screen without the other.
  await page.route(/katalog_aset.*proyektor/, async route => {
    // Holds the request back for a second and then lets it through unchanged.
    await pause(1000);
    await route.continue();
  });
  await page.goto('/inventaris');
  await page.getByPlaceholder('Cari nama, kode, lokasi...').fill('proyektor');
  await expect(page.getByText('1 tampil')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Ajukan Peminjaman' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Lapor Kerusakan' })).toBeVisible();
  // An absent button also counts as missing on a page that isn't drawn yet. This check means
  // something because the buttons a teacher does get were seen first.
  for (const name of ['Edit', 'Hapus', 'Tambah Aset', 'Lainnya'])
    await expect(page.getByRole('button', { name, exact: true })).toHaveCount(0);
});
