export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Size {
  width: number;
  height: number;
}

const EDGE = 4;
const SMALLEST = 24;
const CARD_HEIGHT = 235;
const GAP = 14;
const MARGIN = 16;

/** The bright hole around an element, inside the window's edges. */
export function spotlightBox(element: Box, padding: number, window: Size): Box {
  const x = Math.max(EDGE, element.x - padding);
  const y = Math.max(EDGE, element.y - padding);
  return {
    x,
    y,
    width: Math.max(SMALLEST, Math.min(window.width - x - EDGE, element.width + 2 * padding)),
    height: Math.max(SMALLEST, Math.min(window.height - y - EDGE, element.height + 2 * padding)),
  };
}

const between = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high));

export type CardPlace = { left: number; width: number } & ({ top: number } | { bottom: number });

/** Where the card stands: beside the element, never over it while there is room. */
export function cardPlace(element: Box | null, window: Size): CardPlace {
  if (window.width < 768) {
    const isLow = element !== null && element.y + element.height / 2 > window.height / 2;
    return { left: GAP, width: window.width - 2 * GAP, ...(isLow ? { top: 68 } : { bottom: 96 }) };
  }
  const width = Math.min(440, window.width - 2 * GAP);
  if (!element) return { left: (window.width - width) / 2, width, top: 110 };
  const bottom = element.y + element.height;
  const room = CARD_HEIGHT + 20;
  let top: number;
  if (window.height - bottom >= room) top = bottom + GAP;
  else if (element.y >= room) top = Math.max(MARGIN, element.y - CARD_HEIGHT - GAP);
  else top = between(MARGIN, (window.height - CARD_HEIGHT) / 2, window.height - CARD_HEIGHT - MARGIN);
  const left = between(MARGIN, element.x + element.width / 2 - width / 2, window.width - width - MARGIN);
  return { left, width, top };
}
