/** How long the leaders' dashboard takes on an old phone: in the sample school, and beside it in a large one. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

await buildApp();
const quiet: number[] = [];
for (const [size, name] of [
  ['full', 'dashboard quiet, 350 students'],
  ['large', 'dashboard quiet, 1,500 students'],
] as const) {
  await withSchool(
    size,
    ({ backend }) =>
      withPhone(backend.url, 'kepsek', async ({ quietAfter }) => {
        const { seconds, requests } = await quietAfter('/e-office');
        quiet.push(seconds);
        print(name, [seconds, 's'], [requests, 'requests']);
      }),
    { port: 0, staticDir: '.cache/app' },
  );
}
console.log(
  `${'the large school takes'.padEnd(44)}${(quiet[1]! / quiet[0]!).toFixed(1).padStart(8)} times as long`,
);
process.exit(0);
