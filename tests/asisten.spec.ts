/*
 * Walks through the assistant's briefing on a phone screen, from a failed load to a report in the
 * clipboard. The figures shown are compared with a count taken from the database, and each dialog
 * is closed before the page beneath is used again.
 */
import { expect, PHONE, test } from './journey.ts';

test.use({ viewport: PHONE, permissions: ['clipboard-read', 'clipboard-write'] });

test('a principal at the gate learns what matters, looks behind a figure, and passes the report on', async ({
  page,
  signIn,
  school,
}) => {
  await signIn('kepsek');
  await page.goto('/command-center');
  // One of many reads fails: nothing is told of a day that is only half known.
  await page.route(/\/rest\/v1\/keterlambatan/, route =>
    route.fulfill({ status: 500, json: { message: 'x' } }),
  );
  await page.getByRole('button', { name: 'Nelo AI' }).click();
  const briefing = page.getByRole('dialog', { name: 'Nelo AI Executive Briefing' });
  await expect(briefing).toContainText('Briefing belum bisa dimuat');
  // A reassuring word beside the error would pass off missing data as a quiet day.
  await expect(briefing.getByText(/Kondusif|tertib/)).toHaveCount(0);
  // The block has to go before the retry, or that would fail as well.
  await page.unroute(/\/rest\/v1\/keterlambatan/);
  await briefing.getByRole('button', { name: 'Coba lagi' }).click();

  const figures = briefing.getByRole('region', { name: 'Angka hari ini' });
  const client = await school.as('kepsek');
  // With `head` the database sends only the number of active students and no rows.
  const { count } = await client
    .from('siswa')
    .select('nis', { count: 'exact', head: true })
    .match({ id_sekolah: 'SMA_NUSANTARA', status: 'Aktif' });
  await expect(figures).toContainText(`/${count} Siswa`);
  await figures.getByRole('button', { name: /^Siswa Hadir/ }).click();
  const detail = page.getByRole('dialog', { name: 'Rekapitulasi Presensi Peserta Didik' });
  await expect(detail).toContainText(`dari ${count} siswa hadir di sekolah`);
  await page.keyboard.press('Escape');
  await expect(detail).toBeHidden();

  await briefing.getByRole('tab', { name: 'Tindak Lanjut' }).click();
  const [first] = await briefing.getByRole('checkbox').all();
  await first!.check();
  await expect(briefing).toContainText(/1\/\d+ Selesai/);

  await briefing.getByRole('button', { name: 'Akuntan Keuangan' }).click();
  const accountant = page.getByRole('dialog', { name: 'Akuntan Pribadi Nelo AI' });
  // The accountant keeps a list of its own: the task ticked in the briefing doesn't count here.
  await expect(accountant).toContainText(/0\/\d+ Selesai/);
  await accountant.getByRole('tab', { name: 'Narasi' }).click();
  await expect(accountant).toContainText('Saldo Total Bersih:');
  await accountant.getByRole('button', { name: 'Salin Laporan WA' }).click();
  await expect(accountant.getByRole('button', { name: 'Tersalin!' })).toBeVisible();
  // Reading the clipboard works only with the permissions granted at the top.
  const report = await page.evaluate(() => navigator.clipboard.readText());
  expect(report).toContain('💰 *LAPORAN KAS & KEUANGAN SEKOLAH (Akuntan Nelo AI)*');
  expect(report).toContain('• Saldo Total Bersih: Rp ');

  await page.keyboard.press('Escape');
  await expect(accountant).toBeHidden();
  await expect(page).toHaveURL(/\/command-center$/);
});
