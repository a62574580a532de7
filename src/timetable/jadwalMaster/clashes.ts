import { isSamePlace, type SlotPlace, type TimetableSlot } from '../slots';
import { isTaughtBy, teacherOf } from './gridPlan';

export interface WantedLesson {
  /** Of the slot being edited, which cannot clash with itself. */
  id?: number;
  hari: string;
  kelas: string;
  username_guru: string;
  from: number;
  to: number;
}

/** What stands in the way of a lesson, one line each: its teacher or its class is taken at that time. */
export function findSlotClashes(
  slots: readonly TimetableSlot[],
  { id, hari, kelas, username_guru, from, to }: WantedLesson,
  teacherName = username_guru,
): string[] {
  const clashes: string[] = [];
  for (let jamKe = from; jamKe <= to; jamKe++) {
    const others = slots.filter(slot => slot.hari === hari && slot.jam_ke === jamKe && slot.id !== id);
    const ofTeacher = username_guru && others.find(slot => isTaughtBy(slot, username_guru, teacherName));
    if (ofTeacher) {
      clashes.push(
        `• Guru ${teacherName} sudah mengajar di kelas ${ofTeacher.kelas} pada Hari ${hari} Jam ke-${jamKe}.`,
      );
    }
    const ofClass = others.find(slot => slot.kelas === kelas);
    if (ofClass) {
      clashes.push(
        `• Kelas ${kelas} sudah ada jadwal ${ofClass.mapel ?? ''} (Guru: ${teacherOf(ofClass)}) pada Hari ${hari} Jam ke-${jamKe}.`,
      );
    }
  }
  return clashes;
}

/** Every teacher who stands in two classes at one time. */
function doubleBookings(slots: readonly TimetableSlot[], hari: string, jamKe: number): string[] {
  const classOf = new Map<string, string>();
  const clashes: string[] = [];
  for (const slot of slots) {
    if (slot.hari !== hari || slot.jam_ke !== jamKe || !slot.username_guru) continue;
    const other = classOf.get(slot.username_guru);
    if (other !== undefined) {
      clashes.push(
        `• Guru ${teacherOf(slot)} bentrok mengajar di kelas ${other} dan ${slot.kelas} pada Hari ${hari} Jam ke-${jamKe}.`,
      );
    }
    classOf.set(slot.username_guru, slot.kelas);
  }
  return clashes;
}

/** Where moved slots lie until the moves are saved, by the slot's id. */
export type Moves = ReadonlyMap<number, SlotPlace>;

/** The timetable as it will be once the moves are saved. */
export const withMoves = (slots: readonly TimetableSlot[], moves: Moves): readonly TimetableSlot[] =>
  moves.size === 0 ? slots : slots.map(slot => ({ ...slot, ...moves.get(slot.id) }));

/** What stands in the way of moved lessons, where somebody else has changed the timetable meanwhile. */
export function findMoveClashes(slots: readonly TimetableSlot[], moves: Moves): string[] {
  const moved = withMoves(slots, moves);
  return moved
    .filter(({ id }) => moves.has(id))
    .flatMap(slot => {
      const { id, hari, kelas, jam_ke } = slot;
      const wanted = { id, hari, kelas, username_guru: slot.username_guru ?? '', from: jam_ke, to: jam_ke };
      return findSlotClashes(moved, wanted, teacherOf(slot));
    });
}

export interface MoveVerdict {
  /** What changes place: the slot, and the one that it swaps with. Empty on the slot's own cell. */
  moves: Moves;
  clashes: string[];
}

/** Puts a slot into another cell; the lesson that lies there takes its former place. */
export function judgeMove(
  slots: readonly TimetableSlot[],
  slot: TimetableSlot,
  { hari, jam_ke, kelas }: SlotPlace,
): MoveVerdict {
  const target: SlotPlace = { hari, jam_ke, kelas };
  if (isSamePlace(slot, target)) return { moves: new Map(), clashes: [] };
  const former: SlotPlace = { hari: slot.hari, jam_ke: slot.jam_ke, kelas: slot.kelas };
  const occupant = slots.find(other => isSamePlace(other, target));
  const moves = new Map([[slot.id, target]]);
  if (occupant) moves.set(occupant.id, former);
  const trial = withMoves(slots, moves);
  const clashes = doubleBookings(trial, hari, jam_ke);
  const isOtherTime = former.hari !== hari || former.jam_ke !== jam_ke;
  if (occupant && isOtherTime) clashes.push(...doubleBookings(trial, former.hari, former.jam_ke));
  return { moves, clashes };
}
