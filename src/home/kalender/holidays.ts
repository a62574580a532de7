import { dayKey } from '@/core/lib/dates';
import { isHariLiburEvent } from '@/teacher-attendance/shared/recapRules';
import { type CalendarEvent, eventsOfDay } from './agenda';

export type Holiday = Omit<CalendarEvent, 'id_sekolah'>;

/** Days off that fall on the same date in every year; the feasts that move are decreed anew each time. */
const FIXED_HOLIDAYS = [
  ['01-01', 'Tahun Baru Masehi'],
  ['05-01', 'Hari Buruh'],
  ['06-01', 'Hari Lahir Pancasila'],
  ['08-17', 'Kemerdekaan RI'],
  ['12-25', 'Natal'],
] as const;

const kindOf = (name: string) =>
  name.toLowerCase().includes('cuti bersama') ? 'Cuti Bersama' : 'Libur Nasional';

/** What is known of a year without a connection, as far as the calendar doesn't hold it yet. */
export const missingHolidays = (year: number, events: readonly CalendarEvent[]): Holiday[] =>
  FIXED_HOLIDAYS.map(([date, nama]) => ({
    id: `KAL_OFFLINE_${year}_${date.replace('-', '')}`,
    tanggal: `${year}-${date}`,
    tanggal_akhir: null,
    nama,
    jenis: kindOf(nama),
  })).filter(({ tanggal }) => !eventsOfDay(events, tanggal).some(isHariLiburEvent));

export interface DecreedHoliday {
  date?: string | null;
  description?: string | null;
}

/** The list in an answer that is either the bare list or an object with the list as its `data`. */
export function holidaysIn(answer: unknown): DecreedHoliday[] {
  const { data } = (answer ?? {}) as { data?: unknown };
  return [data, answer].find(Array.isArray) ?? [];
}

/** Days of another year are left out: replacing this year's holidays would never take them away again. */
export function nationalHolidays(year: number, decreed: readonly DecreedHoliday[]): Holiday[] {
  return decreed
    .map(({ date, description }) => ({ tanggal: dayKey(date) ?? '', nama: description || 'Libur Nasional' }))
    .filter(({ tanggal }) => tanggal.startsWith(`${year}-`))
    .map(({ tanggal, nama }, index) => ({
      id: `KAL_NAS_${year}_${tanggal.replaceAll('-', '')}_${index}`,
      tanggal,
      tanggal_akhir: null,
      nama,
      jenis: kindOf(nama),
    }));
}
