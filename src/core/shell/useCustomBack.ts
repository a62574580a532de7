import { useClosableLayer } from '@/ui/layers';

/**
 * While mounted and enabled, the phone's back button (and Escape) calls the handler, the newest claim first.
 * Panels of the kit claim it themselves; this is for a screen's own full-page layers.
 */
export function useCustomBack(handler: () => void, enabled = true): void {
  useClosableLayer(enabled, handler);
}
