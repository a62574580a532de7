import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { messageOf } from '../lib/text';
import { type CameraReader, hasCamera as findCamera, openCameraReader } from './cameraReader';
import { createCooldown } from './cooldown';

export const CAMERA_DENIED = 'Izin kamera ditolak atau tidak dapat diakses.';
const AUTO_START_MS = 300;

export interface ScannerOptions {
  /** "single" pauses at each read; "continuous" drops repeats of a text within the cooldown. */
  mode?: 'continuous' | 'single';
  cooldownMs?: number;
  /** A code held up longer than the cooldown stays one read: it counts again only after it was taken away. */
  renewsCooldown?: boolean;
  /** The picture asked for, in pixels. */
  resolution?: { width: number; height: number };
  /** False: no code is looked for; the screen reads the pictures of `video` itself. */
  decodes?: boolean;
  onScan?: (text: string) => void;
  /** The camera starts by itself in the element with this id. */
  autoStartElementId?: string;
}

export interface ScannerControls {
  hasCamera: boolean;
  isScanning: boolean;
  isStarting: boolean;
  errorMessage: string | null;
  /** The running picture. */
  video: HTMLVideoElement | null;
  /** Takes a code from elsewhere, such as a hand scanner, as if the camera had read it. */
  takeCode: (text: string) => void;
  startScanner: (elementId?: string) => Promise<boolean>;
  resetCooldown: (text?: string) => void;
}

interface CameraState {
  hasCamera: boolean;
  isScanning: boolean;
  isStarting: boolean;
  errorMessage: string | null;
  video: HTMLVideoElement | null;
}

const IDLE: CameraState = {
  hasCamera: true,
  isScanning: false,
  isStarting: false,
  errorMessage: null,
  video: null,
};
const HD = { width: 1280, height: 720 };

/** Reads QR codes and barcodes with the phone's camera inside an element of the page. */
export function useTaviScanner(options: ScannerOptions = {}): ScannerControls {
  const { mode = 'continuous', resolution = HD, decodes = true, autoStartElementId } = options;
  const { width, height } = resolution;

  const [state, setState] = useState(IDLE);
  const latest = useRef(options);
  latest.current = options;
  const reader = useRef<CameraReader | null>(null);
  const elementId = useRef(autoStartElementId);
  // Starting a camera takes time: only the newest start may finish, and a stop calls off every start under way.
  const attempt = useRef(0);
  const cooldown = useMemo(() => createCooldown(), []);

  const release = useCallback(() => {
    reader.current?.stop();
    reader.current = null;
  }, []);

  const stopScanner = useCallback(() => {
    attempt.current += 1;
    release();
    setState(current => ({ ...current, isScanning: false, isStarting: false, video: null }));
  }, [release]);

  const takeCode = useCallback(
    (text: string) => {
      const { cooldownMs = 2500, renewsCooldown, onScan } = latest.current;
      if (mode === 'single') reader.current?.pause();
      else if (!cooldown.admits(text, cooldownMs, renewsCooldown)) return;
      onScan?.(text);
    },
    [mode, cooldown],
  );

  const startScanner = useCallback(
    async (id?: string) => {
      elementId.current = id ?? elementId.current;
      if (!elementId.current) {
        console.warn('[useTaviScanner] Element ID tidak ditentukan');
        return false;
      }
      attempt.current += 1;
      const own = attempt.current;
      const isOutdated = () => own !== attempt.current;
      const fail = (errorMessage: string) => {
        setState({ ...IDLE, hasCamera: false, errorMessage });
        return false;
      };
      setState(current => ({ ...current, isStarting: true, errorMessage: null }));
      try {
        const isThere = await findCamera();
        if (isOutdated()) return false;
        if (!isThere) return fail('Kamera tidak ditemukan di perangkat ini.');
        release();
        // A screen may have put its report of the last failure in place of the view.
        flushSync(() => setState(current => ({ ...current, hasCamera: true })));
        const element = document.getElementById(elementId.current);
        if (!element) throw new Error(`Elemen "${elementId.current}" tidak ditemukan.`);
        const opened = await openCameraReader(element, {
          resolution: { width, height },
          decodes,
          onRead: takeCode,
          onLost: () => {
            if (isOutdated()) return;
            release();
            fail('Kamera terputus. Nyalakan lagi kameranya.');
          },
        });
        if (isOutdated()) {
          opened.stop();
          return false;
        }
        reader.current = opened;
        setState({ ...IDLE, isScanning: true, video: opened.video });
        return true;
      } catch (error) {
        if (isOutdated()) return false;
        console.error('[useTaviScanner] Gagal memulai scanner:', error);
        const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
        const message = isRefused ? '' : messageOf(error);
        return fail(message || CAMERA_DENIED);
      }
    },
    [takeCode, width, height, decodes, release],
  );

  useEffect(() => {
    const timer = autoStartElementId
      ? setTimeout(() => void startScanner(autoStartElementId), AUTO_START_MS)
      : undefined;
    return () => {
      clearTimeout(timer);
      stopScanner();
      setState(IDLE);
    };
  }, [autoStartElementId, startScanner, stopScanner]);

  return {
    ...state,
    takeCode,
    startScanner,
    resetCooldown: cooldown.reset,
  };
}
