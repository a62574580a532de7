/*
 * Two stores shared by the whole page. The lite mode is settled once, when its store is created,
 * from the user's stored choice or else from hints about the device. After that each change runs
 * through one setter, which keeps storage, the class on the root element and the state in step.
 */
import { create } from 'zustand';

interface OfflineState {
  isOnline: boolean;
  queueCount: number;
  setOnline(isOnline: boolean): void;
  setQueueCount(queueCount: number): void;
}

/**
 * Without a `navigator`, the device counts as online.
 */
export const useOfflineStore = create<OfflineState>()(set => ({
  isOnline: typeof navigator === 'undefined' || navigator.onLine,
  queueCount: 0,
  setOnline: isOnline => set({ isOnline }),
  setQueueCount: queueCount => set({ queueCount }),
}));

const LITE_MODE_KEY = 'tavinelo-lite-mode';

interface DeviceHints {
  deviceMemory?: number;
  connection?: { saveData?: boolean };
}

function storedLiteMode(): string | null {
  try {
    // Where the browser blocks storage, even reading throws; that counts as no choice made.
    return localStorage.getItem(LITE_MODE_KEY);
  } catch {
    return null;
  }
}

/** On for weak devices, unless the user has chosen: animation and blur cost them more than they give. */
function detectLiteMode(): boolean {
  const stored = storedLiteMode();
  if (stored === 'true' || stored === 'on') return true;
  if (stored === 'false' || stored === 'off') return false;
  try {
    const device = navigator as Navigator & DeviceHints;
    const memory = device.deviceMemory;
    // Phones that don't tell their memory are judged by the user agent. With 8 GB and 8 cores,
    // only data saving or reduced motion switches it on.
    return (
      (memory !== undefined && memory <= 4) ||
      (device.hardwareConcurrency !== undefined && device.hardwareConcurrency <= 4) ||
      (memory === undefined && /android|iphone|ipad/i.test(device.userAgent)) ||
      device.connection?.saveData === true ||
      matchMedia('(prefers-reduced-motion: reduce)').matches
    );
  } catch {
    return false;
  }
}

interface LiteModeState {
  liteMode: boolean;
  setLiteMode(liteMode: boolean): void;
  toggleLiteMode(): void;
}

const markRoot = (liteMode: boolean) => document.documentElement.classList.toggle('lite-mode', liteMode);

export const useLiteModeStore = create<LiteModeState>()((set, get) => {
  const liteMode = detectLiteMode();
  // Styles under `lite-mode` need the class from the start, before any setter has run.
  markRoot(liteMode);
  return {
    liteMode,
    setLiteMode: chosen => {
      try {
        localStorage.setItem(LITE_MODE_KEY, String(chosen));
      } catch {
        // The switch still holds until the page closes.
      }
      markRoot(chosen);
      set({ liteMode: chosen });
    },
    toggleLiteMode: () => get().setLiteMode(!get().liteMode),
  };
});
