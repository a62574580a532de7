/** How long the timetables of a large school take on an old phone: one day of all classes, and the whole school's homework. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    for (const [path, name] of [
      ['/jadwal-master', 'a day of 45 classes quiet'],
      ['/penugasan', 'homework of all teachers quiet'],
    ] as const) {
      await withPhone(backend.url, 'kepsek', async ({ quietAfter }) => {
        const { seconds, requests } = await quietAfter(path);
        print(name, [seconds, 's'], [requests, 'requests']);
      });
    }
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
