import { discMean, type GreyImage, quantile, ringBackground } from './image';
import type { OptionLetter } from './types';

/** An eraser leaves less than this, a hard pencil more. */
export const FAINTEST_MARK = 0.085;
/** From this share of the darkest mark on, another one in the same question is meant too. */
export const RIVAL = 0.55;

/** How dark a bubble is inside its ring, against the paper around it. */
export function measureInk(image: GreyImage, x: number, y: number, radius: number): number {
  const paper = ringBackground(image, x, y, 0.7 * radius);
  return (paper - discMean(image, x, y, Math.max(1.5, 0.47 * radius))) / Math.max(48, paper);
}

/**
 * How dark each letter is as printed. Who answers A throughout must not make a marked A the usual one, so no letter
 * counts as much darker than the lightest.
 */
export function printedInk(inks: ReadonlyMap<OptionLetter, readonly number[]>, share: number) {
  const usual = new Map([...inks].map(([option, values]) => [option, quantile(values, share)]));
  const lightest = Math.min(...usual.values());
  return new Map([...usual].map(([option, ink]) => [option, Math.min(ink, lightest + 0.15)]));
}
