import { type Random, random } from './random.ts';

/** Roughly bell-shaped between -1 and 1. */
const bell = (next: Random) => (next.draw() + next.draw() + next.draw() + next.draw()) / 2 - 1;

/** The mark that a student tends to reach in a subject: some are good at everything, some at one thing. */
function usualMark(nis: string, mapel: string): number {
  return 81 + 11 * bell(random('kemampuan', nis)) + 8 * bell(random('bakat', nis, mapel));
}

export function mark(nis: string, mapel: string, jenis: string): number {
  const draw = random('nilai', nis, mapel, jenis);
  return Math.round(Math.min(100, Math.max(38, usualMark(nis, mapel) + 10 * bell(draw))));
}
