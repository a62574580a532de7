import type { BarcodeDetector } from 'barcode-detector/ponyfill';
import { loadDetector } from './codeReader';

export interface ReaderOptions {
  facingMode: string;
  fps: number;
  box: { width: number; height: number };
  aspectRatio: number;
  /** The picture asked for; cameras give the nearest that they have. */
  resolution: { width: number; height: number };
  /** False: only the picture, for a screen that reads it itself. */
  decodes: boolean;
  onRead: (text: string) => void;
  onMiss: (error: unknown) => void;
  /** The camera was unplugged, or the system took it away. */
  onLost: () => void;
}

export interface CameraReader {
  video: HTMLVideoElement;
  pause(): void;
  resume(): void;
  /** Ends decoding, releases the camera and empties the element. */
  stop(): void;
}

export async function hasCamera(): Promise<boolean> {
  const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? [];
  return devices.some(({ kind }) => kind === 'videoinput');
}

/** The part of the camera's picture that lies under the scanning box of the view, which crops the picture to fill it. */
export function boxInPicture(
  picture: { width: number; height: number },
  view: { width: number; height: number },
  box: { width: number; height: number },
) {
  const scale = Math.min(picture.width / view.width, picture.height / view.height);
  const width = Math.min(box.width * scale, picture.width);
  const height = Math.min(box.height * scale, picture.height);
  return { x: (picture.width - width) / 2, y: (picture.height - height) / 2, width, height };
}

export async function openCameraReader(element: HTMLElement, options: ReaderOptions): Promise<CameraReader> {
  const { facingMode, fps, box, aspectRatio, resolution, decodes, onRead, onMiss, onLost } = options;
  const decoder = decodes ? await loadDetector() : null;
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode, width: { ideal: resolution.width }, height: { ideal: resolution.height } },
  });
  const video = document.createElement('video');
  video.playsInline = true;
  video.muted = true;
  video.srcObject = stream;
  video.className = 'size-full object-cover';
  video.style.aspectRatio = String(aspectRatio);
  element.append(video);
  for (const track of stream.getTracks()) track.addEventListener('ended', onLost, { once: true });

  let timer: ReturnType<typeof setTimeout> | undefined;
  let isPaused = false;
  let isStopped = false;
  const canvas = document.createElement('canvas');
  const surface = canvas.getContext('2d', { willReadFrequently: true })!;

  async function look(reader: BarcodeDetector) {
    const picture = { width: video.videoWidth, height: video.videoHeight };
    if (!isPaused && picture.width > 0 && video.clientWidth > 0) {
      const view = { width: video.clientWidth, height: video.clientHeight };
      const { x, y, width, height } = boxInPicture(picture, view, box);
      canvas.width = width;
      canvas.height = height;
      surface.drawImage(video, x, y, width, height, 0, 0, width, height);
      try {
        const [code] = await reader.detect(canvas);
        if (isStopped) return;
        if (code && !isPaused) onRead(code.rawValue);
        else if (!code) onMiss(new Error('No code in this frame'));
      } catch (error) {
        onMiss(error);
      }
    }
    if (!isStopped) timer = setTimeout(look, 1000 / fps, reader);
  }

  const stop = () => {
    isStopped = true;
    clearTimeout(timer);
    for (const track of stream.getTracks()) track.stop();
    video.srcObject = null;
    video.remove();
  };
  try {
    await video.play();
  } catch (error) {
    stop();
    throw error;
  }
  // Not at once: who gets the first code must already be able to pause.
  if (decoder) timer = setTimeout(look, 0, decoder);
  return {
    video,
    pause: () => {
      isPaused = true;
      video.pause();
    },
    resume: () => {
      isPaused = false;
      void video.play().catch(() => undefined);
    },
    stop,
  };
}
