/**
 * What each module's main screen asks of an old phone in a school of 1,500 students: how long until it is quiet, and how
 * long the slowest of its first buttons takes from the tap to the next picture.
 */
import type { Page } from '@playwright/test';
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { longestWait, watchWaits, withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

const SCREENS: Record<string, string[]> = {
  walikelas: [
    '/presensi',
    '/jurnal',
    '/nilai',
    '/penugasan',
    '/rekap',
    '/evaluasi',
    '/walikelas',
    '/eraport',
  ],
  kepsek: ['/e-office', '/command-center', '/jadwal-master', '/ibadah', '/p5', '/ljk', '/absensi'],
  tu: ['/siswa', '/tu', '/pegawai', '/surat', '/idcard'],
  bendahara: ['/keuangan'],
  piket: ['/piket', '/tatib'],
  bk: ['/bk', '/bk/sesi'],
  sarpras: ['/inventaris'],
};

const TAPS = 6;
/** They leave the page, open the system's own dialogs, or wait for an answer. */
const LEFT_OUT = /keluar|kembali|cetak|unduh|ekspor|bagikan|hapus|simpan|muat|segarkan|pindai|kamera|menu/i;

async function slowestTap(page: Page): Promise<{ duration: number; label: string }> {
  let slowest = { duration: 0, label: '' };
  const path = new URL(page.url()).pathname;
  const buttons = page.locator('[role="tab"]:visible, button:visible:enabled');
  for (let at = 0, tapped = 0; tapped < TAPS && at < (await buttons.count()); at++) {
    const button = buttons.nth(at);
    const label = ((await button.getAttribute('aria-label')) ?? (await button.innerText())).trim();
    if (!label || LEFT_OUT.test(label)) continue;
    tapped += 1;
    const duration = await longestWait(page, () => button.tap({ timeout: 3000 }).catch(() => undefined));
    if (duration > slowest.duration) slowest = { duration, label: label.replace(/\s+/g, ' ').slice(0, 30) };
    await page.keyboard.press('Escape');
    await page.waitForTimeout(300);
    if (new URL(page.url()).pathname !== path) await page.goto(path);
  }
  return slowest;
}

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    for (const [username, paths] of Object.entries(SCREENS)) {
      await withPhone(backend.url, username, async ({ page, quietAfter }) => {
        await page.addInitScript(watchWaits);
        for (const path of paths) {
          const { seconds, requests } = await quietAfter(path);
          const { duration, label } = await slowestTap(page);
          print(`${path} (${label})`, [seconds, 's'], [requests, 'requests'], [duration, 'ms a tap']);
        }
      });
    }
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
