import type { Database } from '@/core/backend/database.types';

type SlotRow = Database['public']['Tables']['jadwal_master']['Row'];

/** The school year and semester of a school that a timetable belongs to. */
export type TimetableScope = Pick<SlotRow, 'id_sekolah' | 'tahun_ajaran' | 'semester'>;

/** One lesson period of one class on one weekday. */
export type TimetableSlot = Omit<SlotRow, keyof TimetableScope | 'kunci_mapel'>;

/** Where a slot lies in the week. */
export type SlotPlace = Pick<TimetableSlot, 'hari' | 'jam_ke' | 'kelas'>;

export const isSamePlace = (a: SlotPlace, b: SlotPlace): boolean =>
  a.hari === b.hari && a.jam_ke === b.jam_ke && a.kelas === b.kelas;
