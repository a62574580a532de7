/** How long a class's recap over a whole semester takes on an old phone, and how soon its matrix can be written in. */
import buildApp from '../../tests/buildApp.ts';
import { timed } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

await buildApp();
await withSchool(
  'large',
  ({ backend }) =>
    withPhone(backend.url, 'kepsek', async ({ page }) => {
      await page.goto('/rekap');
      await page.waitForLoadState('networkidle');
      // In the first days of a semester the one before is the one to look back on.
      await page.getByLabel('Semester').click();
      await page.getByRole('option', { name: 'Ganjil' }).click();
      await timed('class recap of a semester', async () => {
        await page.getByRole('button', { name: 'Tarik Data' }).click();
        await page.getByRole('list', { name: 'Rincian siswa' }).waitFor();
      });
      await timed('its grades, all evaluations', async () => {
        await page.getByRole('button', { name: 'Buka Matriks Nilai' }).click();
        await page.getByRole('table', { name: 'Matriks Nilai' }).getByRole('row').nth(20).waitFor();
      });
    }),
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
