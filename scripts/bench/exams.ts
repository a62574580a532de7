/**
 * How well and how fast answer sheets are read: `npx tsx scripts/bench/exams.ts 10` for ten pictures of each kind.
 * Speed is measured in Node, and in Chromium at full speed and slowed down to that of an old phone. Prints; judges
 * nothing.
 */
import { chromium, type Page } from '@playwright/test';
import { createServer } from 'vite';
import { scanAnswerSheet } from '../../src/exams/engine/scan.ts';
import { compareReading, DIFFICULTIES, specimen } from '../../src/exams/engine/testing/difficulties.ts';

const [pictures = 5] = process.argv.slice(2).map(Number);

function line(name: string, ...columns: (string | number)[]) {
  console.log(name.padEnd(28) + columns.map(column => String(column).padStart(11)).join(''));
}

line('', 'taken', 'questions', 'right', 'doubtful', 'wrong');
const total = { sheets: 0, taken: 0, right: 0, wrong: 0, doubtful: 0 };
for (const difficulty of DIFFICULTIES) {
  const sum = { taken: 0, right: 0, wrong: 0, doubtful: 0 };
  for (let number = 0; number < pictures; number++) {
    const { pixels, exam, templateMode, truth } = specimen(difficulty, number);
    const reading = scanAnswerSheet(pixels, exam, templateMode);
    // A refused sheet harms nobody: the teacher holds it better, or marks it by hand.
    if (!reading.detectedLayout.structureLocked) continue;
    const { right, wrong, doubtful } = compareReading(reading, truth, exam);
    sum.taken++;
    sum.right += right;
    sum.wrong += wrong;
    sum.doubtful += doubtful;
  }
  const questions = sum.right + sum.wrong + sum.doubtful;
  line(difficulty.name, `${sum.taken}/${pictures}`, questions, sum.right, sum.doubtful, sum.wrong);
  total.sheets += pictures;
  for (const key of ['taken', 'right', 'wrong', 'doubtful'] as const) total[key] += sum[key];
}
const questions = total.right + total.wrong + total.doubtful;
line('all', `${total.taken}/${total.sheets}`, questions, total.right, total.doubtful, total.wrong);

const SPEEDS = ['at a desk', 'other grid'];

/** Frames a second; runs in Node and, as text, in the page. */
async function frameRate(name: string, engine: string): Promise<number> {
  const [{ scanAnswerSheet }, { DIFFICULTIES, specimen }] = await Promise.all([
    import(/* @vite-ignore */ `${engine}/scan.ts`),
    import(/* @vite-ignore */ `${engine}/testing/difficulties.ts`),
  ]);
  const kind = DIFFICULTIES.find((difficulty: { name: string }) => difficulty.name === name);
  const frames = [0, 1, 2, 3, 4].map(number => specimen(kind, number));
  const read = (turn: number) => {
    const { pixels, exam, templateMode } = frames[turn % frames.length];
    scanAnswerSheet(pixels, exam, templateMode, null, null, { allowRelaxed: turn % 3 === 0 });
  };
  for (let turn = 0; turn < 20; turn++) read(turn);
  const start = performance.now();
  let turns = 0;
  while (performance.now() < start + 2000 || turns < 10) read(turns++);
  return (turns * 1000) / (performance.now() - start);
}

/** The whole way of a camera frame: from the page to the worker and back. */
async function workerRate(engine: string): Promise<number> {
  const [{ createSheetReader }, { DIFFICULTIES, specimen }] = await Promise.all([
    import(/* @vite-ignore */ `${engine}/reader.ts`),
    import(/* @vite-ignore */ `${engine}/testing/difficulties.ts`),
  ]);
  const { pixels, exam, templateMode } = specimen(DIFFICULTIES[1], 0);
  const reader = createSheetReader();
  let image = await createImageBitmap(new ImageData(pixels.data, pixels.width, pixels.height));
  let [turns, start] = [-10, 0];
  while (turns < 10 || performance.now() < start + 2000) {
    if (turns++ === 0) start = performance.now();
    image = (await reader.readFrame(image, { exam, templateMode })).image;
  }
  reader.close();
  return (turns * 1000) / (performance.now() - start);
}

const inPage = (page: Page, work: (...given: string[]) => Promise<number>, ...given: string[]) =>
  page.evaluate<number>(`(${work})(${given.map(value => JSON.stringify(value)).join()})`);

console.log('\nframes of 880 × 1173 a second');
line('', 'Node', 'Chromium', '4 × slower');
const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
const browser = await chromium.launch({ executablePath: '/usr/bin/chromium' });
try {
  await server.listen();
  const address = server.resolvedUrls!.local[0]!;
  const engine = `${address}src/exams/engine`;
  const page = await browser.newPage();
  await page.goto(`${address}robots.txt`);
  const processor = await page.context().newCDPSession(page);
  for (const name of SPEEDS) {
    const rates = [await frameRate(name, '../../src/exams/engine')];
    for (const rate of [1, 4]) {
      await processor.send('Emulation.setCPUThrottlingRate', { rate });
      rates.push(await inPage(page, frameRate, name, engine));
    }
    line(name, ...rates.map(rate => rate.toFixed(1)));
  }
  await processor.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  line('through the worker', '', (await inPage(page, workerRate, engine)).toFixed(1));
} finally {
  await browser.close();
  await server.close();
}
