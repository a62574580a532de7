/*
 * Checks how the sheet reader queues, drops and rejects frames, using hand-driven fakes in place
 * of a real worker. Nothing is answered until a test says so, which makes the order of requests
 * and replies exact. Frames are told apart by their width.
 */
import { expect, it } from 'vitest';
import { createSheetReader, type FrameJob, type FrameReply } from './reader';
import type { Pixels, SheetScanResult } from './types';

const options = { exam: { jumlah_soal: 10, opsi_jawaban: 4 }, templateMode: 'tavinelo_qr' } as const;
const frame = (width: number) => ({ width, height: 1, data: new Uint8ClampedArray(4 * width) });

/** A worker that answers when told to. */
function slowWorker() {
  const jobs: FrameJob[] = [];
  const worker = {
    onmessage: null as ((event: MessageEvent<FrameReply>) => void) | null,
    onerror: null,
    postMessage: (job: FrameJob) => jobs.push(job),
    terminate: () => {},
  };
  const answer = () => {
    const reading = {} as SheetScanResult;
    // Replies with the image posted last, so a test must answer one job before the next is posted.
    worker.onmessage?.({
      data: { answer: { reading, image: jobs.at(-1)!.image as Pixels } },
    } as MessageEvent<FrameReply>);
  };
  return { jobs, answer, reader: createSheetReader(() => worker as never) };
}

it('reads the newest frame next and drops those between', async () => {
  const { jobs, answer, reader } = slowWorker();
  // The first starts at once, the second waits, and the third takes the second's place.
  const [first, second, third] = [1, 2, 3].map(width => reader.readFrame(frame(width), options));
  expect(await second).toBeNull();
  // The reader posts the third frame while handling this reply, so the next answer carries it.
  answer();
  expect((await first)?.image.width).toBe(1);
  answer();
  expect((await third)?.image.width).toBe(3);
  expect(jobs.map(({ image }) => (image as Pixels).width)).toEqual([1, 3]);
});

it('forgets what is under way, and goes on reading', async () => {
  const { answer, reader } = slowWorker();
  const late = reader.readFrame(frame(1), options);
  reader.forget();
  expect(await late).toBeNull();
  const fresh = reader.readFrame(frame(2), options);
  // This reply belongs to the forgotten frame and reaches nobody, but it frees the worker for the
  // fresh one.
  answer();
  answer();
  expect((await fresh)?.image.width).toBe(2);
});

it('says that it could not be loaded, and starts again with the next picture', async () => {
  const started: { onerror?: () => void; onmessage?: (event: { data: FrameReply }) => void }[] = [];
  const reader = createSheetReader(() => {
    started.push({ postMessage: () => {}, terminate: () => {} } as never);
    return started.at(-1) as never;
  });
  // Before anybody asked for anything.
  started[0]!.onerror!();
  // The failed engine was discarded, so this request starts a second one.
  const refused = reader.readFrame(frame(1), options);
  started[1]!.onerror!();
  await expect(refused).rejects.toThrow('Periksa koneksi');
  const read = reader.readFrame(frame(2), options);
  started[2]!.onmessage!({ data: { answer: { reading: {} as SheetScanResult, image: frame(2) } } });
  expect((await read)?.image.width).toBe(2);
});
