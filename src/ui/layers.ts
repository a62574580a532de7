import { useEffect, useEffectEvent, useState } from 'react';

/** What lies open above the page, the newest last. */
const layers: { close: () => void }[] = [];

/** Closes the newest open layer; false when there is none. The phone's back button asks here first. */
export function closeTopLayer(): boolean {
  const top = layers.at(-1);
  top?.close();
  return top !== undefined;
}

function closeOnEscape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  if (closeTopLayer()) event.preventDefault();
}

/**
 * Lets the back button of a phone's browser close a layer, where it would leave the page; returns what ends this.
 * At a desk the same watcher answers Escape, past the lists and menus inside a panel.
 */
function catchBack(close: () => void): () => void {
  if (!('CloseWatcher' in globalThis) || !matchMedia('(pointer: coarse)').matches) return () => undefined;
  let watcher: CloseWatcher;
  const watch = () => {
    watcher = new CloseWatcher();
    watcher.onclose = () => {
      // A watcher closes once; what stays open, to ask or to finish something, needs the next one.
      watch();
      close();
    };
  };
  watch();
  return () => watcher.destroy();
}

/** Puts a layer on top and returns what takes it away again, whatever has opened or closed since. */
export function openLayer(close: () => void): () => void {
  const layer = { close };
  if (layers.length === 0) globalThis.addEventListener?.('keydown', closeOnEscape);
  layers.push(layer);
  const leaveBack = catchBack(close);
  return () => {
    leaveBack();
    const at = layers.indexOf(layer);
    if (at !== -1) layers.splice(at, 1);
    if (layers.length === 0) globalThis.removeEventListener?.('keydown', closeOnEscape);
  };
}

/** While `open`, Escape and the back button call `onClose`, the newest layer first. */
export function useClosableLayer(open: boolean, onClose: () => void) {
  const close = useEffectEvent(onClose);
  useEffect(() => (open ? openLayer(() => close()) : undefined), [open]);
}

/** Open state of a list or menu that the back button closes too. */
export function usePopup() {
  const [open, setOpen] = useState(false);
  useClosableLayer(open, () => setOpen(false));
  return { open, onOpenChange: (next: boolean) => setOpen(next) };
}
