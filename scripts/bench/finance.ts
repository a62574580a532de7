/**
 * How long the cashier's queue waits in a school of 1,500 students, how many payments its books take, and whether a year of
 * 20,000 lines opens as quickly as an empty one.
 */
import { chromium, type Page } from '@playwright/test';
import buildApp from '../../tests/buildApp.ts';
import type { TestBackend } from '../../tests/harness.ts';
import { DESKTOP, signInOn } from '../../tests/journey.ts';
import { findBrowser } from '../prepare.mjs';
import { rate, timed } from './tools/lines.ts';
import { SCHOOL, withSchool } from './tools/school.ts';

/**
 * One page signs in as cashier and walks from the counter through a student's bills to the
 * arrears. The payment function and bare inserts are then timed against the same database, and a
 * second page compares a full cash book with an empty one. All stages share one school, so their
 * order counts: compareYears comes last because it empties the ledger tables for good.
 */
const NAME = 'Aditya';

async function walk(page: Page) {
  await signInOn(page, 'kasir');
  await page.waitForLoadState('networkidle');
  await timed('open the counter', async () => {
    await page.goto('/keuangan');
    await page.getByRole('table', { name: 'Riwayat Transaksi' }).waitFor();
  });
  // Requests the counter still has running must end here, or the search would be charged for them.
  await page.waitForLoadState('networkidle');
  await timed('search a student', async () => {
    // Nothing is clicked first, so the keys go to whatever field the page itself has focused.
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

const FULL_YEAR = 20_000;

/** From the tap on the year's book to its newest lines. */
async function openCashBook(page: Page, seen: string) {
  await page.getByRole('button', { name: 'Buku Kas Umum', exact: true }).click();
  await page.getByText(seen).waitFor();
}

async function compareYears(page: Page, { db }: TestBackend) {
  await signInOn(page, 'bendahara');
  // Tops the active year up to exactly 20,000 approved lines: with 1,200 already in the view, the
  // series runs from 1 to 18,800, each line ten minutes older than the one before. The exact total
  // matters, because the wait below looks for that very number. A year already past 20,000 gets no
  // new lines.
  await db.pg.query(
    `insert into log_pemasukan_luar (id_sekolah, tahun_ajaran, waktu, kategori, sumber_dana, nominal)
     select $1, layanan.kode_tahun_aktif(), now() - line * interval '10 minutes', 'Hibah', 'Dana BOS', 1000
     from generate_series(1, $2 - (
       select count(*) from v_bku
       where id_sekolah = $1 and tahun_ajaran = layanan.kode_tahun_aktif() and status_approval = 'CAIR'
     )) as line`,
    [SCHOOL, FULL_YEAR],
  );
  // Loading the address anew leaves the book closed again, and the wait for a quiet network keeps
  // the page's own start out of the timing.
  const reopen = async () => {
    await page.goto('/keuangan');
    await page.waitForLoadState('networkidle');
  };
  const full = 'Total 20.000 transaksi';
  // The first look fetches the screen itself.
  await reopen();
  await openCashBook(page, full);
  await reopen();
  await timed('open a year of 20,000 lines', () => openCashBook(page, full));
  // Must follow the timing of the full year, as nothing brings these lines back.
  await db.pg.exec('truncate log_transaksi, log_pemasukan_luar, log_pengeluaran');
  await reopen();
  await timed('open an empty year', () => openCashBook(page, 'Tidak ada transaksi yang cocok.'));
}

await buildApp();
await withSchool(
  'large',
  async school => {
    const browser = await chromium.launch({ executablePath: findBrowser() });
    // Each call gets a browser context of its own, so the cashier's session does not reach the
    // page on which the treasurer signs in.
    const visitor = () =>
      browser.newPage({
        baseURL: school.backend.url,
        viewport: DESKTOP,
        serviceWorkers: 'block',
        locale: 'id-ID',
        timezoneId: 'Asia/Jakarta',
      });
    await walk(await visitor());

    // Only cards whose June is still null, in a fixed order. The turns below go round this list,
    // so it must not be empty.
    const { rows: cards } = await school.db.pg.query<{ nis: string; tahun_ajaran: string }>(
      `select nis, tahun_ajaran from kartu_tagihan
       where id_sekolah = $1 and tahun_ajaran = layanan.kode_tahun_aktif() and jun is null order by nis`,
      [SCHOOL],
    );
    // Adding the turn in milliseconds keeps the times of two lines apart even when both are made
    // within the same millisecond.
    const line = (turn: number) => ({
      ...cards[turn % cards.length]!,
      waktu: new Date(Date.now() + turn).toISOString(),
      kategori: 'SPP',
      bulan_keterangan: 'Bulan: Juni',
      nominal_masuk: 1000,
      asal: 'Tunai',
    });
    const cashier = await school.as('kasir');
    // The card carries the sum paid so far, not the single payment. With 600 cards, turn 1,250
    // falls on card 50 for the third time, so its June becomes 3000 while the line itself stays at
    // 1000.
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
      // A failed insert rejects before this point, so there is no error left to report.
      return { error: null };
    });
    await compareYears(await visitor(), school);
    await browser.close();
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
