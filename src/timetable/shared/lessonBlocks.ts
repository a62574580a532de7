/*
 * Merges a day's slots into blocks and tells whether a block is running, by its own times or by
 * counted periods.
 */
import { clockWithColon } from '@/core/lib/dates';
import { subjectKey } from '@/core/lib/subjects';
import type { TimetableSlot } from '../slots';

/** What readers of a day's lessons need of a slot. */
export type LessonSlot = Pick<
  TimetableSlot,
  'jam_ke' | 'jam_mulai' | 'jam_selesai' | 'kelas' | 'mapel' | 'ruang'
>;

/** Consecutive periods of one class and subject. */
export interface TimetableBlock extends LessonSlot {
  jam_ke_end: number;
  jam_selesai_end: string | null;
}

export function mergeTimetableBlocks(slots: readonly LessonSlot[]): TimetableBlock[] {
  const blocks: TimetableBlock[] = [];
  for (const slot of slots.toSorted((a, b) => a.jam_ke - b.jam_ke)) {
    const last = blocks.at(-1);
    // Only the latest block can grow: a gap, a repeated period or another class sorted in between
    // starts a new one.
    const goesOn = last?.kelas === slot.kelas && last.jam_ke_end + 1 === slot.jam_ke;
    if (goesOn && subjectKey(last.mapel) === subjectKey(slot.mapel)) {
      last.jam_ke_end = slot.jam_ke;
      last.jam_selesai_end = slot.jam_selesai || last.jam_selesai_end;
    } else {
      // The copy matters, since later periods change the block and the caller's slots must stay as
      // they are.
      blocks.push({ ...slot, jam_ke_end: slot.jam_ke, jam_selesai_end: slot.jam_selesai });
    }
  }
  return blocks;
}

function minuteOf(time: string | null): number | null {
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})/.exec(time ?? '') ?? [];
  // `hours` is still text here, so "00:15" passes the test and gives 15; only an unreadable time
  // gives null.
  return hours ? Number(hours) * 60 + Number(minutes) : null;
}

const FIRST_MINUTE = 7 * 60;
const PERIOD = 45;

/** Whether a lesson is running. A timetable without times follows the usual day: 45-minute periods from seven. */
export function isCurrentBlock(
  { jam_ke, jam_ke_end, jam_mulai, jam_selesai_end }: TimetableBlock,
  now: Date,
): boolean {
  const minute = minuteOf(clockWithColon(now))!;
  let start = minuteOf(jam_mulai);
  let end = minuteOf(jam_selesai_end);
  // One missing time discards both. Periods 1 to 2 then run from 420 to 510, which is 07:00 to
  // 08:30.
  if (start === null || end === null) {
    start = FIRST_MINUTE + (jam_ke - 1) * PERIOD;
    end = FIRST_MINUTE + jam_ke_end * PERIOD;
  }
  return start <= minute && minute < end;
}
