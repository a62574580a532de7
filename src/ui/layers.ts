import { useEffect, useEffectEvent, useState } from 'react';
import { isTyping, layersChanged } from './hurriedPress';

/** What lies open above the page, the newest last. */
const layers: { close: () => void }[] = [];

/** Closes the newest open layer; false when there is none. The phone's back button asks here first. */
export function closeTopLayer(): boolean {
  const top = layers.at(-1);
  top?.close();
  return top !== undefined;
}

const LOOK_AGAIN_MS = 300;

/**
 * Does something once nothing lies open above the page and nobody is typing there: what opens unasked, such as a tour,
 * comes one after the other. Returns what calls it off.
 */
export function onceClear(act: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    if (layers.length === 0 && !isTyping()) act();
    else timer = setTimeout(look, LOOK_AGAIN_MS);
  };
  look();
  return () => clearTimeout(timer);
}

function closeOnEscape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  if (closeTopLayer()) event.preventDefault();
}

/** The mark of the entry that an open panel puts on top of its page in the history. */
const ABOVE = 'above';
let panels = 0;
/** The place in the history of the page whose panel entry is shown, perhaps since before the page was loaded anew. */
let below: number | null = globalThis.history?.state?.[ABOVE] ? history.state.idx : null;
let isGoingOn = false;

const goBack = () => {
  isGoingOn = true;
  history.back();
};

/** A panel's entry stays when the panel is closed, for the next one; whoever goes back passes over it. */
function stepBack({ state }: PopStateEvent) {
  const from = below;
  below = state?.[ABOVE] ? state.idx : null;
  if (isGoingOn) isGoingOn = false;
  else if (below !== null) {
    if (panels === 0) goBack();
  } else if (from !== null && from === state?.idx) {
    if (panels === 0) return goBack();
    putAbove();
    closeTopLayer();
  }
}

globalThis.addEventListener?.('popstate', stepBack);

function putAbove() {
  if (!history.state?.[ABOVE]) history.pushState({ ...history.state, [ABOVE]: true }, '');
  below = history.state.idx;
  isGoingOn = false;
}

/** An open panel is an entry of the history: a browser's "back" would leave the page with all that was typed. */
function keepPage(): () => void {
  panels += 1;
  putAbove();
  return () => {
    panels -= 1;
  };
}

/**
 * Lets the back button of a phone's browser close a layer, where it would leave the page; returns what ends this.
 * At a desk the same watcher answers Escape, past the lists and menus inside a panel.
 */
function catchBack(close: () => void, isPanel: boolean): () => void {
  if (!('CloseWatcher' in globalThis) || !matchMedia('(pointer: coarse)').matches)
    return isPanel && globalThis.history ? keepPage() : () => undefined;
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
export function openLayer(close: () => void, isPanel = false): () => void {
  const layer = { close };
  if (layers.length === 0) globalThis.addEventListener?.('keydown', closeOnEscape);
  layers.push(layer);
  layersChanged(true);
  const leaveBack = catchBack(close, isPanel);
  return () => {
    leaveBack();
    const at = layers.indexOf(layer);
    if (at !== -1) layers.splice(at, 1);
    layersChanged(false);
    if (layers.length === 0) globalThis.removeEventListener?.('keydown', closeOnEscape);
  };
}

/** While `open`, Escape and the back button call `onClose`, the newest layer first. */
export function useClosableLayer(open: boolean, onClose: () => void, isPanel = false) {
  const close = useEffectEvent(onClose);
  useEffect(() => (open ? openLayer(() => close(), isPanel) : undefined), [open, isPanel]);
}

/** Open state of a list or menu that the back button closes too. */
export function usePopup() {
  const [open, setOpen] = useState(false);
  useClosableLayer(open, () => setOpen(false));
  return { open, onOpenChange: (next: boolean) => setOpen(next) };
}
