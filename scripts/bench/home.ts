/** How long the leaders' dashboard takes on an old phone: in the sample school, and beside it in a large one. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

const TURNS = 3;

await buildApp();
const quiet: number[] = [];
for (const [size, name] of [
  ['full', 'dashboard quiet, 350 students'],
  ['large', 'dashboard quiet, 1,500 students'],
] as const) {
  await withSchool(
    size,
    async ({ backend }) => {
      // The best of several new phones: what else the machine does meanwhile says nothing about the screen.
      const turns: { seconds: number; requests: number }[] = [];
      for (let turn = 0; turn < TURNS; turn++) {
        await withPhone(backend.url, 'kepsek', async ({ quietAfter }) => {
          turns.push(await quietAfter('/e-office'));
        });
      }
      const { seconds, requests } = turns.sort((a, b) => a.seconds - b.seconds)[0]!;
      quiet.push(seconds);
      print(name, [seconds, 's'], [requests, 'requests']);
    },
    { port: 0, staticDir: '.cache/app' },
  );
}
console.log(`The large school takes ${(quiet[1]! / quiet[0]!).toFixed(1)} times as long.`);
process.exit(0);
