/*
 * Turns a day's lessons into blocks, each a run in one class and subject, and words their periods
 * for display. Lessons are sorted first, and each is then compared with the newest block only, so
 * the sorting decides what can join.
 */
import type { TeachingSlot } from './queries';

type Slot = Pick<TeachingSlot, 'kelas' | 'mapel' | 'jam_mulai' | 'jam_selesai'> & {
  id?: number;
  jam_ke: number | null;
};

/** A run of today's lessons in one class and subject: one task for whoever stands in. */
export interface TeachingBlock {
  id: string;
  jam_ke_start: number;
  jam_ke_end: number;
  kelas: string;
  mapel: string;
  /** When its last lesson ends. */
  jam_selesai: string;
}

/**
 * Zero stands for a lesson without a usable period number.
 */
const periodOf = ({ jam_ke }: Slot) => Number(jam_ke) || 0;
const isSame = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

/**
 * Lessons without a period come first; equal periods are ordered by their starting time, compared
 * as text.
 */
function inOrder(a: Slot, b: Slot): number {
  const [x, y] = [a.jam_mulai ?? '', b.jam_mulai ?? ''];
  return periodOf(a) - periodOf(b) || (x < y ? -1 : Number(x > y));
}

function follows(block: TeachingBlock, slot: Slot): boolean {
  const period = periodOf(slot);
  // Both numbers must be above zero, or a lesson in period 1 would seem to follow a block that
  // ends at 0.
  const isNext = period > 0 && block.jam_ke_end > 0 && period === block.jam_ke_end + 1;
  const start = slot.jam_mulai?.trim();
  return isNext || (!!start && start === block.jam_selesai);
}

/** Joins lessons that follow each other by their period, or without a break by their times. */
export function buildTeachingBlocks(slots: readonly Slot[]): TeachingBlock[] {
  const blocks: TeachingBlock[] = [];
  for (const slot of slots.toSorted(inOrder)) {
    const period = periodOf(slot);
    const kelas = slot.kelas.trim();
    const mapel = slot.mapel?.trim() ?? '';
    const jam_selesai = slot.jam_selesai?.trim() ?? '';
    const last = blocks.at(-1);
    // Another class in between parts a run: X-1, X-2, X-1 in periods 3, 4, 5 gives three blocks.
    if (last && isSame(last.kelas, kelas) && isSame(last.mapel, mapel) && follows(last, slot)) {
      if (period > 0) last.jam_ke_end = period;
      last.jam_selesai = jam_selesai;
      continue;
    }
    // A lesson without a period takes its block's place in the list: the second block gets 2.
    const jam_ke = period || blocks.length + 1;
    const id = slot.id === undefined ? [period, kelas, mapel].join('_') : String(slot.id);
    blocks.push({ id, jam_ke_start: jam_ke, jam_ke_end: jam_ke, kelas, mapel, jam_selesai });
  }
  return blocks;
}

/** "3", or "3 - 4". */
export const periodsOf = ({ jam_ke_start, jam_ke_end }: TeachingBlock): string =>
  jam_ke_start === jam_ke_end ? `${jam_ke_start}` : `${jam_ke_start} - ${jam_ke_end}`;
