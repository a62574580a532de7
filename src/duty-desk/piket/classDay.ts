/*
 * Joins the lesson slots of one class into blocks, each carrying the fields of its first slot and
 * the number of its last period.
 */
import type { DaySlot } from '@/timetable/shared/daySlots';
import { isSameLesson } from '../shared/dutyDay';

export interface ClassBlock extends DaySlot {
  lastJamKe: number;
  /** "3", or "3 - 4". */
  jamLabel: string;
}

/** A class's day, periods that follow each other in one lesson together. */
export function classBlocks(slots: readonly DaySlot[], kelas: string): ClassBlock[] {
  const blocks: ClassBlock[] = [];
  const own = slots.filter(slot => slot.kelas === kelas).sort((a, b) => a.jam_ke - b.jam_ke);
  for (const slot of own) {
    const last = blocks.at(-1);
    // Periods 3, 4 and 6 of one lesson give '3 - 4' and '6': a gap starts a new block.
    if (last && isSameLesson(last, slot) && slot.jam_ke === last.lastJamKe + 1) {
      last.lastJamKe = slot.jam_ke;
      last.jamLabel = `${last.jam_ke} - ${slot.jam_ke}`;
    } else blocks.push({ ...slot, lastJamKe: slot.jam_ke, jamLabel: String(slot.jam_ke) });
  }
  return blocks;
}
