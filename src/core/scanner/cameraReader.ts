import type { BarcodeDetector } from 'barcode-detector/ponyfill';
import { loadDetector } from './codeReader';

const LOOKS_PER_SECOND = 12;
const BOX = { width: 250, height: 250 };

export interface ReaderOptions {
  /** The picture asked for; cameras give the nearest that they have. */
  resolution: { width: number; height: number };
  /** False: only the picture, for a screen that reads it itself. */
  decodes: boolean;
  onRead: (text: string) => void;
  /** The camera was unplugged, or the system took it away. */
  onLost: () => void;
}

export interface CameraReader {
  video: HTMLVideoElement;
  pause(): void;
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
  const { resolution, decodes, onRead, onLost } = options;
  const decoder = decodes ? await loadDetector() : null;
  const stream = await navigator.mediaDevices.getUserMedia({
    video: {
      facingMode: 'environment',
      width: { ideal: resolution.width },
      height: { ideal: resolution.height },
    },
  });
  const video = document.createElement('video');
  video.playsInline = true;
  video.muted = true;
  video.srcObject = stream;
  video.className = 'size-full object-cover';
  video.style.aspectRatio = '1';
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
      const { x, y, width, height } = boxInPicture(picture, view, BOX);
      canvas.width = width;
      canvas.height = height;
      surface.drawImage(video, x, y, width, height, 0, 0, width, height);
      try {
        const [code] = await reader.detect(canvas);
        if (isStopped) return;
        if (code && !isPaused) onRead(code.rawValue);
      } catch {
        // The next picture may be readable.
      }
    }
    if (!isStopped) timer = setTimeout(look, 1000 / LOOKS_PER_SECOND, reader);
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
    stop,
  };
}
