/** As long as the second press of a double one takes. */
const DOUBLE_PRESS_MS = 500;
/** Nobody aims at what came into sight less than this ago. */
const SEEN_MS = 250;
/** No longer passes between two keys while somebody types. */
const TYPING_MS = 1000;
/** How far a hand moves between the two: a mouse no more than in a double click. */
const SAME_PLACE_PX = { mouse: 5, touch: 24 };

/** Where people type. */
export const WRITABLE =
  'input:not([type=radio], [type=checkbox], [type=button]), textarea, select, [contenteditable]';

/** In lists and menus blanks help to find an entry. */
const PRESSED_BY_BLANK = 'button:not([role="combobox"]), input';

interface Press {
  at: number;
  /** The dialog, panel or menu that it hit; null is the page below them, undefined what has given way since. */
  layer: Element | null | undefined;
  key?: string;
  place?: { x: number; y: number; isTouch: boolean };
  /** On an entry of a list or menu. */
  isChoice?: boolean;
  /** Into a field. */
  isTyped?: boolean;
}

let changedAt = Number.NEGATIVE_INFINITY;
/** The last press that was meant for what it hit. */
let last: Press | undefined;
let isSecondTap = false;

/** Something has opened above the page, or closed. Who chooses from a list goes on at once where it lay. */
export function layersChanged(isOpen: boolean): void {
  if (isOpen || !last?.isChoice) changedAt = performance.now();
}

/** For a press that puts another part of its own layer under the finger. */
export function partChanged(): void {
  changedAt = performance.now();
  if (last) last.layer = undefined;
}

/** Whether somebody is typing into a field: what opens now, he hasn't asked for. */
export const isTyping = (): boolean => last?.isTyped === true;

const elementOf = ({ target }: Event) => (target instanceof Element ? target : null);
const layerOf = (event: Event) => elementOf(event)?.closest('[data-base-ui-portal]') ?? null;

/** Whether another layer has come under the finger since the last press, too short a while ago to be answered. */
const isUnread = (event: Event, previous: Press) =>
  previous.layer !== layerOf(event) &&
  previous.at <= changedAt &&
  (event.timeStamp - previous.at < DOUBLE_PRESS_MS || event.timeStamp - changedAt < SEEN_MS);

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function hearPointer(event: PointerEvent): void {
  const { clientX: x, clientY: y, timeStamp: at } = event;
  const isTouch = event.pointerType !== 'mouse';
  const reach = SAME_PLACE_PX[isTouch ? 'touch' : 'mouse'];
  const place = last?.place;
  isSecondTap = !!place && Math.hypot(x - place.x, y - place.y) <= reach && isUnread(event, last!);
  const isChoice = !!elementOf(event)?.closest('[role="option"], [role^="menuitem"]');
  if (!isSecondTap) last = { at, layer: layerOf(event), place: { x, y, isTouch }, isChoice };
}

/** What follows from a pointer's press. Keys and screen readers click without one, and count no clicks. */
function hearMouse(event: MouseEvent): void {
  if (event.detail === 0) return;
  // A tap hits what lies there when the finger leaves, also what has opened under it.
  const hasSlipped = last?.place?.isTouch && last.layer !== layerOf(event);
  if (isSecondTap || hasSlipped) swallow(event);
}

function hearKey(event: KeyboardEvent): void {
  const { key, timeStamp: at } = event;
  const layer = layerOf(event);
  const isInField = !!elementOf(event)?.closest(WRITABLE);
  if (last) {
    const isAgain = last.key === key && (key === 'Enter' || key === ' ');
    const isHeld = isAgain && event.repeat && last.layer !== layer;
    // Whoever types on without looking up means the field below, until there is a pause.
    const typesOn = last.isTyped && !isInField && isUnread(event, last);
    if (typesOn) last.at = changedAt = at;
    // Letters do nothing on a button, and the blank behind them means it no more than they did.
    const isInText =
      key === ' ' &&
      /^\S$/.test(last.key ?? '') &&
      at - last.at < TYPING_MS &&
      !isInField &&
      elementOf(event)?.matches(PRESSED_BY_BLANK);
    if (isHeld || typesOn || isInText || (isAgain && isUnread(event, last))) {
      swallow(event);
      return;
    }
  }
  const isText = !/^(Enter|Escape|F\d+)$/.test(key) && !event.ctrlKey && !event.altKey && !event.metaKey;
  last = { at, layer, key, isTyped: isText && isInField };
}

/**
 * People press twice, and type on while something opens. Such a press was meant for what lay there before: it answers no
 * dialog that has just opened, and nothing below one that has just closed.
 */
globalThis.addEventListener?.('pointerdown', hearPointer, true);
for (const kind of ['mousedown', 'mouseup', 'click'] as const)
  globalThis.addEventListener?.(kind, hearMouse, true);
globalThis.addEventListener?.('keydown', hearKey, true);
