import { compareNatural } from '@/core/lib/text';

const LEVELS = [
  ['XII', 12],
  ['XI', 11],
  ['IX', 9],
  ['X', 10],
  ['VIII', 8],
  ['VII', 7],
  ['VI', 6],
  ['IV', 4],
  ['V', 5],
  ['III', 3],
  ['II', 2],
  ['I', 1],
] as const;

const NO_LEVEL = 999;

/** The level that a class's name begins with, in Roman or plain figures. */
export function getKelasOrderRank(kelas: string | null | undefined): number {
  const name = kelas?.trim().toUpperCase() ?? '';
  const level = LEVELS.find(([numeral]) => name.startsWith(numeral))?.[1];
  return level ?? Number(/^\d+/.exec(name)?.[0] ?? NO_LEVEL);
}

/** From the lowest level upwards. */
export const compareKelasOrder = (a: string, b: string): number =>
  getKelasOrderRank(a) - getKelasOrderRank(b) || compareNatural(a, b);
