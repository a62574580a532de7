import { dayKey } from '@/core/lib/dates';
import type { CalendarEvent } from './agenda';

export type Holiday = Omit<CalendarEvent, 'id_sekolah'>;

/** The year's days off as they are known without a connection, for a school that must plan now. */
const OFFLINE_HOLIDAYS = `01-01 Tahun Baru Masehi
01-16 Isra Mi'raj
02-17 Tahun Baru Imlek
03-18 Cuti Bersama Nyepi
03-19 Hari Suci Nyepi
03-20 Cuti Bersama Idul Fitri
03-21 Idul Fitri
03-22 Idul Fitri
03-23 Cuti Bersama Idul Fitri
03-24 Cuti Bersama Idul Fitri
04-03 Wafat Yesus Kristus
04-05 Paskah
05-01 Hari Buruh
05-14 Kenaikan Yesus Kristus
05-15 Cuti Bersama Kenaikan
05-27 Idul Adha
05-28 Cuti Bersama Idul Adha
05-31 Waisak
06-01 Hari Lahir Pancasila
06-16 Tahun Baru Islam
08-17 Kemerdekaan RI
08-25 Maulid Nabi
12-24 Cuti Bersama Natal
12-25 Natal`.split('\n');

const kindOf = (name: string) =>
  name.toLowerCase().includes('cuti bersama') ? 'Cuti Bersama' : 'Libur Nasional';

export function offlineHolidays(year: number, now = Date.now()): Holiday[] {
  return OFFLINE_HOLIDAYS.map((line, index) => {
    const nama = line.slice(6);
    return {
      id: `KAL_OFFLINE_${now}_${index}`,
      tanggal: `${year}-${line.slice(0, 5)}`,
      tanggal_akhir: null,
      nama,
      jenis: kindOf(nama),
    };
  });
}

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
