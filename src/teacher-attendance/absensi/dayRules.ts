import type { AttendanceSettings } from '../shared/attendanceSettings';

interface DayRow {
  status?: string | null;
  jam_pulang?: string | null;
}

/** How far the day of a member of staff has come. */
export type DayState = 'none' | 'in' | 'out' | 'pending' | 'decided';

const ATTENDED = ['Hadir', 'Telat', 'Tepat', 'Belum Absen'];

export function dayState(row: DayRow | null | undefined): DayState {
  if (!row) return 'none';
  if (row.jam_pulang) return 'out';
  if (row.status?.startsWith('Pending')) return 'pending';
  return !row.status || ATTENDED.includes(row.status) ? 'in' : 'decided';
}

export const isLeave = (state: DayState): boolean => state === 'pending' || state === 'decided';

interface Slot {
  jam_mulai: string | null;
  jam_selesai: string | null;
}

type Rules = Pick<AttendanceSettings, 'tipe_kehadiran' | 'jam_masuk' | 'jam_pulang' | 'toleransi_menit'>;

/** The day's lessons by their beginning; one without a time comes first. */
const byStart = (slots: readonly Slot[]): readonly Slot[] =>
  slots.toSorted((a, b) => {
    const [x, y] = [a.jam_mulai ?? '', b.jam_mulai ?? ''];
    return x < y ? -1 : Number(x > y);
  });

function timeOn(day: Date, time: string, minutesLater = 0): Date {
  const [hours = 0, minutes = 0] = time.split(/[:.]/).map(Number);
  const moment = new Date(day);
  moment.setHours(hours, minutes + minutesLater, 0, 0);
  return moment;
}

/** Whether somebody who comes now is on time. */
export function checkInStatus(now: Date, rules: Rules, slots: readonly Slot[]): 'Tepat' | 'Telat' {
  const first = rules.tipe_kehadiran === 'dinamis' ? byStart(slots)[0] : undefined;
  const start = first ? first.jam_mulai || '07:00' : rules.jam_masuk || '07:15';
  // Older forms stored the minutes as text; they never counted.
  const tolerance = typeof rules.toleransi_menit === 'number' ? rules.toleransi_menit : 0;
  return now > timeOn(now, start, tolerance) ? 'Telat' : 'Tepat';
}

/** From when on one may check out, in words; null when it is time, or no time is set. */
export function tooEarlyToLeave(now: Date, rules: Rules, slots: readonly Slot[]): string | null {
  if (rules.tipe_kehadiran === 'dinamis') {
    const end = byStart(slots).at(-1)?.jam_selesai;
    return end && now < timeOn(now, end) ? `${end} (selesai jadwal terakhir)` : null;
  }
  if (rules.tipe_kehadiran !== 'tetap') return null;
  const end = rules.jam_pulang || '14:00';
  return now < timeOn(now, end) ? end : null;
}
