/** Reads pictures beside the page, so that the camera's picture never waits for a reading. */
import { analyzeWithRotation } from './orientation';
import type { FrameAnswer, FrameJob, FrameReply } from './reader';
import { scanAnswerSheet } from './scan';
import type { Pixels } from './types';

let canvas: OffscreenCanvas | undefined;

function pixelsOf(image: ImageBitmap): Pixels {
  canvas ??= new OffscreenCanvas(image.width, image.height);
  if (canvas.width !== image.width) canvas.width = image.width;
  if (canvas.height !== image.height) canvas.height = image.height;
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  pen.drawImage(image, 0, 0);
  return pen.getImageData(0, 0, image.width, image.height) as Pixels;
}

function read({
  image,
  anyWayUp,
  exam,
  templateMode,
  gridConfig,
  qrPayload,
  options,
}: FrameJob): FrameAnswer {
  const pixels = image instanceof ImageBitmap ? pixelsOf(image) : image;
  if (anyWayUp) return analyzeWithRotation(pixels, exam, templateMode, gridConfig, qrPayload);
  return { reading: scanAnswerSheet(pixels, exam, templateMode, gridConfig, qrPayload, options), image };
}

self.addEventListener('message', ({ data: job }: MessageEvent<FrameJob>) => {
  let reply: FrameReply;
  try {
    reply = { answer: read(job) };
  } catch (cause) {
    reply = { error: cause instanceof Error ? cause.message : String(cause) };
  }
  const image = reply.answer?.image;
  const transfer = !image ? [] : image instanceof ImageBitmap ? [image] : [image.data.buffer];
  self.postMessage(reply, { transfer });
});
