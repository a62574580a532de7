import type { BarcodeDetector } from 'barcode-detector/ponyfill';

export interface ReaderOptions {
  facingMode: string;
  fps: number;
  box: { width: number; height: number };
  aspectRatio: number;
  onRead: (text: string) => void;
  onMiss: (error: unknown) => void;
}

export interface CameraReader {
  pause(): void;
  resume(): void;
  /** Ends decoding, releases the camera and empties the element. */
  stop(): void;
}

const FORMATS = ['qr_code', 'code_128', 'code_39', 'ean_13', 'ean_8', 'itf', 'data_matrix'] as const;

let detector: Promise<BarcodeDetector> | undefined;

/** The browser's own decoder where it reads our codes, else one compiled to WebAssembly from our own address. */
async function createDetector(): Promise<BarcodeDetector> {
  const native = (globalThis as { BarcodeDetector?: typeof BarcodeDetector }).BarcodeDetector;
  const supported: readonly string[] = (await native?.getSupportedFormats().catch(() => [])) ?? [];
  if (native && FORMATS.every(format => supported.includes(format)))
    return new native({ formats: [...FORMATS] });
  const [ponyfill, { default: wasmUrl }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  // Without its decoder the camera would run and never read anything.
  await ponyfill.prepareZXingModule({ overrides: { locateFile: () => wasmUrl }, fireImmediately: true });
  return new ponyfill.BarcodeDetector({ formats: [...FORMATS] });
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
  const { facingMode, fps, box, aspectRatio, onRead, onMiss } = options;
  detector ??= createDetector().catch(cause => {
    detector = undefined;
    throw new Error('Pembaca kode belum dapat dimuat. Periksa koneksi internet, lalu coba lagi.', { cause });
  });
  const decoder = await detector;
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode, width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  const video = document.createElement('video');
  video.playsInline = true;
  video.muted = true;
  video.srcObject = stream;
  video.className = 'size-full object-cover';
  video.style.aspectRatio = String(aspectRatio);
  element.append(video);

  let timer: ReturnType<typeof setTimeout> | undefined;
  let isPaused = false;
  let isStopped = false;
  const canvas = document.createElement('canvas');
  const surface = canvas.getContext('2d', { willReadFrequently: true })!;

  async function look() {
    const picture = { width: video.videoWidth, height: video.videoHeight };
    if (!isPaused && picture.width > 0 && video.clientWidth > 0) {
      const view = { width: video.clientWidth, height: video.clientHeight };
      const { x, y, width, height } = boxInPicture(picture, view, box);
      canvas.width = width;
      canvas.height = height;
      surface.drawImage(video, x, y, width, height, 0, 0, width, height);
      try {
        const [code] = await decoder.detect(canvas);
        if (isStopped) return;
        if (code && !isPaused) onRead(code.rawValue);
        else if (!code) onMiss(new Error('No code in this frame'));
      } catch (error) {
        onMiss(error);
      }
    }
    if (!isStopped) timer = setTimeout(look, 1000 / fps);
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
  timer = setTimeout(look);
  return {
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
