/** How long the cashier's queue waits in a school of 1,500 students, and how many payments its books take. */
import { chromium, type Page } from '@playwright/test';
import buildApp from '../../tests/buildApp.ts';
import { DESKTOP, signInOn } from '../../tests/journey.ts';
import { findBrowser } from '../prepare.mjs';
import { rate, timed } from './tools/lines.ts';
import { SCHOOL, withSchool } from './tools/school.ts';

const NAME = 'Aditya';

async function walk(page: Page) {
  await signInOn(page, 'kasir');
  await page.waitForLoadState('networkidle');
  await timed('open the counter', async () => {
    await page.goto('/keuangan');
    await page.getByRole('table', { name: 'Riwayat Transaksi' }).waitFor();
  });
  await page.waitForLoadState('networkidle');
  await timed('search a student', async () => {
    await page.keyboard.type(NAME);
    await page.getByRole('option').first().waitFor();
  });
  await timed('load the student’s bills', async () => {
    await page.keyboard.press('Enter');
    await page.getByRole('checkbox', { name: /^Juli/ }).waitFor();
  });
  await page.keyboard.press('Escape');
  await timed('scan the school’s arrears', async () => {
    await page.getByRole('button', { name: 'Radar Tunggakan' }).first().click();
    await page.getByText('Total Tunggakan').waitFor();
  });
}

await buildApp();
await withSchool(
  'large',
  async school => {
    const browser = await chromium.launch({ executablePath: findBrowser() });
    const context = await browser.newContext({
      ...{ baseURL: school.backend.url, viewport: DESKTOP, serviceWorkers: 'block' },
      ...{ locale: 'id-ID', timezoneId: 'Asia/Jakarta' },
    });
    await walk(await context.newPage());
    await browser.close();

    const { rows: cards } = await school.db.pg.query<{ nis: string; tahun_ajaran: string }>(
      `select nis, tahun_ajaran from kartu_tagihan
       where id_sekolah = $1 and tahun_ajaran = layanan.kode_tahun_aktif() and jun is null order by nis`,
      [SCHOOL],
    );
    const line = (turn: number) => ({
      ...cards[turn % cards.length]!,
      waktu: new Date(Date.now() + turn).toISOString(),
      kategori: 'SPP',
      bulan_keterangan: 'Bulan: Juni',
      nominal_masuk: 1000,
      asal: 'Tunai',
    });
    const cashier = await school.as('kasir');
    await rate('post a payment', 3, turn => {
      const { nis, tahun_ajaran } = cards[turn % cards.length]!;
      return cashier.rpc('proses_pembayaran_kasir_atomik', {
        p_id_sekolah: SCHOOL,
        p_transaksi_list: [line(turn)],
        p_tagihan_updates: [{ nis, tahun_ajaran, jun: 1000 * (Math.floor(turn / cards.length) + 1) }],
        p_tabungan_list: [],
      });
    });
    // What the database itself takes: one line, without rights, rules or a request around it.
    await rate('write a bare line', 3, async turn => {
      await school.db.pg.query(
        'insert into log_transaksi (id_sekolah, nis, tahun_ajaran, waktu, kategori, nominal_masuk) values ($1, $2, $3, now(), $4, 1000)',
        [SCHOOL, cards[turn % cards.length]!.nis, '0001', 'Uji'],
      );
      return { error: null };
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
