import { createSheetReader } from '../reader';
import { scanAnswerSheet } from '../scan';
import { DIFFICULTIES, specimen } from './difficulties';

const SECONDS = 2;

const picturesOf = (name: string, count: number) => {
  const difficulty = DIFFICULTIES.find(kind => kind.name === name)!;
  return Array.from({ length: count }, (_, number) => specimen(difficulty, number));
};

/** Frames read a second, one after the other on this very thread. */
export function frameRate(name: string): number {
  const pictures = picturesOf(name, 5);
  const read = (turn: number) => {
    const { pixels, exam, templateMode } = pictures[turn % pictures.length]!;
    scanAnswerSheet(pixels, exam, templateMode, null, null, { allowRelaxed: turn % 3 === 0 });
  };
  for (let turn = 0; turn < 20; turn++) read(turn);
  const start = performance.now();
  let turns = 0;
  while (turns < 10 || performance.now() < start + SECONDS * 1000) read(turns++);
  return (turns * 1000) / (performance.now() - start);
}

/** The whole way of a camera frame, from the page to the worker and back; the next one waits while one is read. */
export async function workerRate(name: string): Promise<number> {
  const { pixels, exam, templateMode } = picturesOf(name, 1)[0]!;
  const reader = createSheetReader();
  const shape = {
    format: 'RGBA',
    codedWidth: pixels.width,
    codedHeight: pixels.height,
    timestamp: 0,
  } as const;
  const readUntil = async (end: number) => {
    let turns = 0;
    for (; turns < 10 || performance.now() < end; turns++)
      await reader.readFrame(new VideoFrame(pixels.data, shape), { exam, templateMode });
    return turns;
  };
  await readUntil(0);
  const start = performance.now();
  const end = start + SECONDS * 1000;
  const [one, other] = await Promise.all([readUntil(end), readUntil(end)]);
  reader.close();
  return ((one + other) * 1000) / (performance.now() - start);
}
