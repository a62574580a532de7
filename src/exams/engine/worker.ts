/** Reads pictures beside the page, so that the camera's picture never waits for a reading. */
import { FRAME_WIDTH } from './frameLoop';
import { analyzeWithRotation } from './orientation';
import { isFrame, readPixels } from './pictures';
import type { FrameAnswer, FrameJob, FrameReply } from './reader';
import { scanAnswerSheet } from './scan';

async function read({
  image,
  anyWayUp,
  exam,
  templateMode,
  gridConfig,
  qrPayload,
  options,
}: FrameJob): Promise<FrameAnswer> {
  // Bitmaps and video frames have a `close` method, plain pixels don't and are used as they are.
  // Only video frames are read at a set width.
  const pixels = 'close' in image ? await readPixels(image, isFrame(image) ? FRAME_WIDTH : undefined) : image;
  if (anyWayUp) return analyzeWithRotation(pixels, exam, templateMode, gridConfig, qrPayload);
  return { reading: scanAnswerSheet(pixels, exam, templateMode, gridConfig, qrPayload, options), image };
}

// A failure is answered as well, so that the page isn't left waiting for this job.
self.addEventListener('message', async ({ data: job }: MessageEvent<FrameJob>) => {
  let reply: FrameReply;
  try {
    reply = { answer: await read(job) };
  } catch (cause) {
    reply = { error: cause instanceof Error ? cause.message : String(cause) };
  }
  const image = reply.answer?.image;
  // The picture is handed back by transfer instead of being copied: a closable one itself, plain
  // pixels through their buffer.
  const transfer = !image ? [] : 'close' in image ? [image] : [image.data.buffer];
  self.postMessage(reply, { transfer });
});
