import type { Database } from '@/core/backend/database.types';
import { MONTHS } from '@/core/lib/dates';
import { storedRoleWords } from '@/core/session/roles';

export type CalendarEvent = Database['public']['Tables']['kalender']['Row'];
type Span = Pick<CalendarEvent, 'tanggal' | 'tanggal_akhir'>;

/** A month as its first seven characters "2026-08", because days are compared as text. */
export type MonthKey = string;

const EDITORS = [
  'system_owner',
  'super_admin',
  'admin_akademik',
  'admin',
  'kepala_sekolah',
  'admin_tu',
  'kepala_tu',
];

export const isCalendarEditor = (roleText: string | null | undefined): boolean =>
  storedRoleWords(roleText).some(word => EDITORS.includes(word));

export const isHoliday = ({ jenis }: Pick<CalendarEvent, 'jenis'>): boolean =>
  jenis.toLowerCase().includes('libur');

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
