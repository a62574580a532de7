import type { Database } from '@/core/backend/database.types';
import { localDate, MONTHS, parseDay } from '@/core/lib/dates';
import { normalizeRoles, OWNER_ROLES } from '@/core/session/roles';

export type CalendarEvent = Database['public']['Tables']['kalender']['Row'];
type Span = Pick<CalendarEvent, 'tanggal' | 'tanggal_akhir'>;

/** A month as its first seven characters "2026-08", because days are compared as text. */
export type MonthKey = string;

export const EMPTY_AGENDA = { tgl_mulai: '', tgl_akhir: '', nama_agenda: '', kategori: '' };
export type AgendaForm = typeof EMPTY_AGENDA;

const EDITORS = [...OWNER_ROLES, 'admin_akademik', 'kepala_sekolah', 'admin_tu'];

export const isCalendarEditor = (roleText: string | null | undefined): boolean =>
  normalizeRoles(roleText).some(word => EDITORS.includes(word));

/** Pulled holidays come and go with their whole year. */
export const isTyped = ({ id }: Pick<CalendarEvent, 'id'>): boolean => !/^KAL_(NAS|OFFLINE)_/.test(id);

/** The kind that is stored. Who writes "Libur Semester" and no kind means a day off, on which nobody is missed. */
export function kindOf({ nama_agenda, kategori }: Pick<AgendaForm, 'nama_agenda' | 'kategori'>): string {
  const isFree = /^\s*(libur|cuti\s+bersama)\b/i.test(nama_agenda);
  return kategori.trim() || (isFree ? 'Libur Sekolah' : 'Kegiatan');
}

const dayInWords = (key: string): string[] => {
  const [year = '', month, day] = key.split('-');
  return [String(Number(day)), MONTHS[Number(month) - 1] ?? '', year];
};

/** "5 Agustus 2026", "5 - 7 Agustus 2026", "30 Agustus - 2 September 2026": nothing is said twice. */
export function formatAgendaRange({ tanggal, tanggal_akhir }: Span): string {
  const start = dayInWords(tanggal);
  if (!tanggal_akhir || tanggal_akhir === tanggal) return start.join(' ');
  const end = dayInWords(tanggal_akhir);
  const shared = start[2] !== end[2] ? 0 : start[1] !== end[1] ? 1 : 2;
  return `${start.slice(0, 3 - shared).join(' ')} - ${end.join(' ')}`;
}

export function eventsOfDay<Event extends Span>(events: readonly Event[], day: string): Event[] {
  return events.filter(({ tanggal, tanggal_akhir }) =>
    tanggal_akhir ? tanggal <= day && day <= tanggal_akhir : tanggal === day,
  );
}

export function eventsOfMonth<Event extends Span>(events: readonly Event[], month: MonthKey): Event[] {
  return events.filter(({ tanggal, tanggal_akhir }) =>
    tanggal_akhir
      ? tanggal.slice(0, 7) <= month && month <= tanggal_akhir.slice(0, 7)
      : tanggal.startsWith(month),
  );
}

export const monthLabel = (month: MonthKey): string => dayInWords(`${month}-01`).slice(1).join(' ');

/** The month that lies `count` months after the given one. */
export function shiftMonth(month: MonthKey, count: number): MonthKey {
  const date = parseDay(`${month}-01`);
  date.setMonth(date.getMonth() + count);
  return localDate(date).slice(0, 7);
}

/** All days of a month, and the weekday (Sunday is 0) on which it begins. */
export function monthDays(month: MonthKey): { firstWeekday: number; days: string[] } {
  const first = parseDay(`${month}-01`);
  const length = new Date(first.getFullYear(), first.getMonth() + 1, 0).getDate();
  return {
    firstWeekday: first.getDay(),
    days: Array.from({ length }, (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`),
  };
}
