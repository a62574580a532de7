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

const SMALLEST = 24;

/** Where light and card may stand, in pixels. */
export interface TourLayout {
  /** Between the light and the window's edges. */
  edge: number;
  /** Between the card and its element, and beside the card on phones. */
  gap: number;
  /** Between the card and the window's edges. */
  margin: number;
  cardWidth: number;
  cardHeight: number;
  /** What has to be free beside an element for the card to stand there. */
  room: number;
  phoneTop: number;
  phoneBottom: number;
  /** Without an element. */
  loneTop: number;
}

export const USUAL_LAYOUT: TourLayout = {
  edge: 4,
  gap: 14,
  margin: 16,
  cardWidth: 440,
  cardHeight: 235,
  room: 255,
  phoneTop: 68,
  phoneBottom: 96,
  loneTop: 110,
};

/** The bright hole around an element, inside the window's edges. */
export function spotlightBox(element: Box, padding: number, window: Size, { edge } = USUAL_LAYOUT): Box {
  const x = Math.max(edge, element.x - padding);
  const y = Math.max(edge, element.y - padding);
  return {
    x,
    y,
    width: Math.max(SMALLEST, Math.min(window.width - x - edge, element.width + 2 * padding)),
    height: Math.max(SMALLEST, Math.min(window.height - y - edge, element.height + 2 * padding)),
  };
}

const between = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high));

export type CardPlace = { left: number; width: number } & ({ top: number } | { bottom: number });

/** Where the card stands: beside the element, never over it while there is room. */
export function cardPlace(element: Box | null, window: Size, layout = USUAL_LAYOUT): CardPlace {
  const { gap, margin, cardWidth, cardHeight, room, phoneTop, phoneBottom, loneTop } = layout;
  if (window.width < 768) {
    const isLow = element !== null && element.y + element.height / 2 > window.height / 2;
    return {
      left: gap,
      width: window.width - 2 * gap,
      ...(isLow ? { top: phoneTop } : { bottom: phoneBottom }),
    };
  }
  const width = Math.min(cardWidth, window.width - 2 * gap);
  if (!element) return { left: (window.width - width) / 2, width, top: loneTop };
  const bottom = element.y + element.height;
  let top: number;
  if (window.height - bottom >= room) top = bottom + gap;
  else if (element.y >= room) top = Math.max(margin, element.y - cardHeight - gap);
  else top = between(margin, (window.height - cardHeight) / 2, window.height - cardHeight - margin);
  const left = between(margin, element.x + element.width / 2 - width / 2, window.width - width - margin);
  return { left, width, top };
}
