/** A queue of late students at the gate: a card a second before an old phone, in a school of 1,500. */
import type { Page } from '@playwright/test';
import { todayWib } from '../../src/core/lib/dates.ts';
import buildApp from '../../tests/buildApp.ts';
import { cameraShowing } from '../../tests/film.ts';
import { print, timed } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { SCHOOL, withSchool } from './tools/school.ts';

const CARDS = 20;

/** Late arrivals that the phone holds or has sent. */
async function takenBy(page: Page): Promise<number> {
  const kept = await page.evaluate(() =>
    ['tatib_scan_buffer', 'tatib_scan_sent'].map(key => JSON.parse(localStorage.getItem(key) ?? 'null')),
  );
  return (kept[0]?.length ?? 0) + (kept[1]?.nis.length ?? 0);
}

await buildApp();
await withSchool(
  'large',
  async ({ backend, db }) => {
    await db.pg.query('delete from keterlambatan where tanggal = $1', [todayWib()]);
    const { rows } = await db.pg.query<{ nis: string }>(
      'select nis from siswa where id_sekolah = $1 order by nis desc limit $2',
      [SCHOOL, CARDS],
    );
    const gate = async ({ page }: { page: Page }) => {
      await page.goto('/tatib');
      await page.getByRole('button', { name: 'Scan Gerbang' }).click();
      const first = page.getByRole('dialog').getByText('+5 Poin');
      await timed('from the tap to the first card', () => first.waitFor({ timeout: 120_000 }));
      // Each card has been held up once by then.
      await page.waitForTimeout(CARDS * 1000);
      print(`cards taken of ${CARDS} in as many seconds`, [await takenBy(page), 'cards']);
    };
    await withPhone(backend.url, 'tatib', gate, cameraShowing(...rows.map(({ nis }) => nis)));
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
