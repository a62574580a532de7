/**
 * How well and how fast answer sheets are read: `npx tsx scripts/bench/exams.ts 10` for ten pictures of each kind.
 * Speed is measured in Node, and in Chromium at full speed and slowed down to that of an old phone. Prints; judges
 * nothing.
 */
import { chromium } from '@playwright/test';
import { createServer } from 'vite';
import { scanAnswerSheet } from '../../src/exams/engine/scan.ts';
import { compareReading, DIFFICULTIES, specimen } from '../../src/exams/engine/testing/difficulties.ts';
import { frameRate } from '../../src/exams/engine/testing/speed.ts';
import { findBrowser } from '../prepare.mjs';

const [pictures = 5] = process.argv.slice(2).map(Number);

function line(name: string, ...columns: (string | number)[]) {
  console.log(name.padEnd(28) + columns.map(column => String(column).padStart(11)).join(''));
}

line('', 'accepted', 'refused', 'questions', 'right', 'doubtful', 'wrong');
const total = { accepted: 0, refused: 0, right: 0, wrong: 0, doubtful: 0 };
for (const difficulty of DIFFICULTIES) {
  const sum = { accepted: 0, refused: 0, right: 0, wrong: 0, doubtful: 0 };
  for (let number = 0; number < pictures; number++) {
    const { pixels, exam, templateMode, truth } = specimen(difficulty, number);
    const reading = scanAnswerSheet(pixels, exam, templateMode);
    // A refused sheet harms nobody: the teacher holds it better, or marks it by hand. The camera waits for hands and shadows to leave.
    const unread = reading.hiddenQuestions.length + reading.shadedQuestions.length;
    if (!reading.detectedLayout.structureLocked || unread > 0) {
      sum.refused++;
      continue;
    }
    const { right, wrong, doubtful } = compareReading(reading, truth, exam);
    sum.accepted++;
    sum.right += right;
    sum.wrong += wrong;
    sum.doubtful += doubtful;
  }
  const questions = sum.right + sum.wrong + sum.doubtful;
  line(difficulty.name, sum.accepted, sum.refused, questions, sum.right, sum.doubtful, sum.wrong);
  for (const key of ['accepted', 'refused', 'right', 'wrong', 'doubtful'] as const) total[key] += sum[key];
}
const questions = total.right + total.wrong + total.doubtful;
line('all', total.accepted, total.refused, questions, total.right, total.doubtful, total.wrong);

console.log('\nframes of 880 × 1173 a second');
line('', 'Node', 'Chromium', '4 × slower');
const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  await server.listen();
  const address = server.resolvedUrls!.local[0]!;
  const page = await browser.newPage();
  await page.goto(`${address}manifest.json`);
  const processor = await page.context().newCDPSession(page);
  const inPage = async (work: string, slowdown: number) => {
    await processor.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
    const rate = await page.evaluate<number>(
      `import('/src/exams/engine/testing/speed.ts').then(speed => speed.${work})`,
    );
    return rate.toFixed(1);
  };
  for (const name of ['at a desk', 'other grid'])
    line(
      name,
      frameRate(name).toFixed(1),
      await inPage(`frameRate('${name}')`, 1),
      await inPage(`frameRate('${name}')`, 4),
    );
  line('through the worker', '', await inPage(`workerRate('at a desk')`, 1));
} finally {
  await browser.close();
  await server.close();
}
