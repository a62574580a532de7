import { useLiteModeStore } from '../app/stores';

/** A short tremble under the finger, where the device has one and isn't in lite mode. */
export function buzz(): void {
  if (!useLiteModeStore.getState().liteMode) navigator.vibrate?.(50);
}
