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

/** Puts a layer on top and returns what takes it away again, whatever has opened or closed since. */
export function openLayer(close: () => void): () => void {
  const layer = { close };
  if (layers.length === 0) globalThis.addEventListener?.('keydown', closeOnEscape);
  layers.push(layer);
  return () => {
    const at = layers.indexOf(layer);
    if (at !== -1) layers.splice(at, 1);
    if (layers.length === 0) globalThis.removeEventListener?.('keydown', closeOnEscape);
  };
}

/** While `open`, Escape and the phone's back button call `onClose`, the newest layer first. */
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
