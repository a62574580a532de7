import { type DayProfile, getDayProfile, type PeriodBreak, type PeriodSettings } from '../shared/periods';
import type { TimetableSlot } from '../slots';

/** Which periods a grid or a printed table shows, and what stands between them. */

const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, at) => first + at);

const lastPeriod = (slots: readonly TimetableSlot[]) =>
  slots.reduce((last, { jam_ke }) => Math.max(last, jam_ke), 1);

/** The rows of one day: as many as its profile has, more when lessons lie beyond it. */
export const dayPeriods = (profile: DayProfile, daySlots: readonly TimetableSlot[]): number[] =>
  range(1, Math.max(profile.maxJam, lastPeriod(daySlots)));

/** The columns of a week. Period 0 is only there when something lies in it. */
export function weekPeriods(
  days: readonly string[],
  settings: PeriodSettings,
  slots: readonly TimetableSlot[],
): number[] {
  const longest = Math.max(0, ...days.map(hari => getDayProfile(hari, settings).maxJam));
  const first = slots.some(({ jam_ke }) => jam_ke <= 0) ? 0 : 1;
  return range(first, Math.max(longest, lastPeriod(slots)));
}

/** Where lessons lie that the weeks, on the screen and on paper, leave out: on a free day or after a day's last period. */
export const hiddenPlaces = (slots: readonly TimetableSlot[], settings: PeriodSettings): string[] => [
  ...new Set(
    slots.flatMap(({ hari, jam_ke }) => {
      if (!settings.hariAktif.includes(hari)) return [hari];
      return jam_ke > getDayProfile(hari, settings).maxJam ? [`${hari} jam ke-${jam_ke}`] : [];
    }),
  ),
];

export const breakAfter = (profile: DayProfile, jamKe: number): PeriodBreak | undefined =>
  profile.istirahat.find(pause => pause.sesudahJamKe === jamKe);

const cellKey = (hari: string, jamKe: number, kelas: string) => `${hari}|${jamKe}|${kelas}`;

export type SlotIndex = (hari: string, jamKe: number, kelas: string) => readonly TimetableSlot[];

const NONE: readonly TimetableSlot[] = [];

/** Finds the slots of a cell without walking through the whole timetable for each. */
export function indexSlots(slots: readonly TimetableSlot[]): SlotIndex {
  const cells = new Map<string, TimetableSlot[]>();
  for (const slot of slots) {
    const key = cellKey(slot.hari, slot.jam_ke, slot.kelas);
    const cell = cells.get(key);
    if (cell) cell.push(slot);
    else cells.set(key, [slot]);
  }
  return (hari, jamKe, kelas) => cells.get(cellKey(hari, jamKe, kelas)) ?? NONE;
}

/** The lesson of a cell that holds just one: only then can the next period go on with it. */
export const loneSlot = (slots: readonly TimetableSlot[]): TimetableSlot | undefined =>
  slots.length === 1 ? slots[0] : undefined;

export function slotsByDay(slots: readonly TimetableSlot[]): ReadonlyMap<string, readonly TimetableSlot[]> {
  const days = new Map<string, TimetableSlot[]>();
  for (const slot of slots) {
    const day = days.get(slot.hari);
    if (day) day.push(slot);
    else days.set(slot.hari, [slot]);
  }
  return days;
}

/** Old rows may name their teacher by login alone. */
export const teacherOf = ({ nama_guru, username_guru }: TimetableSlot): string =>
  nama_guru || username_guru || '';

/** Imports write a name that was typed into the login's column, too: only then does the name tell whose lesson it is. */
export const isTaughtBy = (slot: TimetableSlot, username: string, nama: string): boolean =>
  slot.username_guru === username ||
  (slot.nama_guru === nama && [username, slot.username_guru].includes(nama));
