/** How long the duty teacher of a large school waits for the board of the day, on an old phone. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    await withPhone(backend.url, 'piket', async ({ quietAfter }) => {
      const { seconds, requests } = await quietAfter('/piket');
      print('the duty desk of 45 classes quiet', [seconds, 's'], [requests, 'requests']);
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
