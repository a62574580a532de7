import { forWorker } from './pictures';
import { restartingWorker, type WorkerLike } from './restartingWorker';
import type {
  GridConfig,
  Pixels,
  ScanOptions,
  SheetExam,
  SheetQrPayload,
  SheetScanResult,
  TemplateMode,
} from './types';

export type FrameImage = ImageBitmap | Pixels;

export interface ReadOptions {
  exam: SheetExam;
  templateMode: TemplateMode;
  gridConfig?: Partial<GridConfig> | null;
  qrPayload?: SheetQrPayload | null;
  options?: ScanOptions;
  /** For still pictures: turn them until they can be read. */
  anyWayUp?: boolean;
}

export interface FrameAnswer<Image = FrameImage | VideoFrame> {
  reading: SheetScanResult;
  /** The picture that was read, handed back; for `anyWayUp` the way it was read. */
  image: Image;
  /** Quarter turns clockwise that made it readable. */
  turns?: number;
}

export interface FrameJob extends ReadOptions {
  image: FrameImage | VideoFrame;
}

export type FrameReply = { answer: FrameAnswer; error?: undefined } | { error: string; answer?: undefined };

export interface SheetReader {
  /**
   * Reads a picture, which belongs to the reader until it comes back with the answer. The newest one wins: null when
   * another came before this one's turn, or `forget` was called meanwhile.
   */
  readFrame<Image extends FrameImage | VideoFrame>(
    image: Image,
    options: ReadOptions,
  ): Promise<FrameAnswer<Image | Pixels> | null>;
  /** Drops everything under way: after a capture, or when the settings have changed. */
  forget(): void;
  close(): void;
}

export class ReaderMissing extends Error {
  constructor() {
    super('Pembaca LJK belum dapat dimuat. Periksa koneksi internet, lalu coba lagi.');
  }
}

interface Waiting {
  job: FrameJob;
  resolve(answer: FrameAnswer | null): void;
  reject(cause: Error): void;
}

const startWorker = (): WorkerLike => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });

const release = (image: FrameImage | VideoFrame) => {
  if ('close' in image) image.close();
};

/** Starts the engine in a worker of its own; close it with the screen that uses it. */
export function createSheetReader(startEngine = startWorker): SheetReader {
  let running: Waiting | null = null;
  let next: Waiting | null = null;

  const drop = (waiting: Waiting | null) => {
    if (!waiting) return;
    release(waiting.job.image);
    waiting.resolve(null);
  };

  const start = () => {
    running = next;
    next = null;
    if (!running) return;
    const image = forWorker(running.job.image);
    worker.send({ ...running.job, image }, ['close' in image ? image : image.data.buffer]);
  };

  const finish = (settle: (waiting: Waiting) => void) => {
    const done = running;
    start();
    if (done) settle(done);
  };

  const worker = restartingWorker<FrameReply>(startEngine, {
    onReply: reply =>
      finish(({ resolve, reject }) => {
        if (reply.answer) resolve(reply.answer);
        else reject(new Error(reply.error));
      }),
    onFailure: () => finish(({ reject }) => reject(new ReaderMissing())),
  });

  return {
    readFrame(image, options) {
      return new Promise((resolve, reject) => {
        drop(next);
        // The worker hands back what it was given.
        next = { job: { ...options, image }, resolve: resolve as Waiting['resolve'], reject };
        if (!running) start();
      });
    },
    forget() {
      drop(next);
      next = null;
      // The worker can't be interrupted; its answer comes too late for anybody.
      const late = running;
      late?.resolve(null);
      if (late) running = { ...late, resolve: answer => answer && release(answer.image), reject: () => {} };
    },
    close() {
      this.forget();
      worker.close();
    },
  };
}
