/** How long a principal waits for the assistant's briefing, on an old phone and in a large school. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    await withPhone(backend.url, 'kepsek', async ({ page, quietAfter }) => {
      await quietAfter('/command-center');
      const start = Date.now();
      await page.getByRole('button', { name: 'Nelo AI' }).click();
      await page.getByText(/^Presensi Guru \d/).waitFor({ timeout: 120_000 });
      print('briefing of a whole school, 1,500 students', [(Date.now() - start) / 1000, 's']);
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
