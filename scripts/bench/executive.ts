/** How long a principal at the gate waits for the morning's figures, on an old phone and in a large school. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    await withPhone(backend.url, 'kepsek', async ({ page, quietAfter }) => {
      const start = Date.now();
      const morning = page.getByRole('button', { name: /^Menunggu\s*\d/ }).waitFor({ timeout: 120_000 });
      const answered = morning.then(() => (Date.now() - start) / 1000);
      const { seconds, requests } = await quietAfter('/command-center');
      print('command centre, the morning answered', [await answered, 's']);
      print('command centre quiet, 1,500 students', [seconds, 's'], [requests, 'requests']);
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
