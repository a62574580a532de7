import { WEEKDAYS, type Weekday } from '@/core/lib/dates';

/** The days as timetables name and order them, Monday first. */
export const HARI_LIST: readonly Weekday[] = [...WEEKDAYS.slice(1), 'Minggu'];

/** The day that a typed name means: schools also write "SENIN", "Jum'at" and "Ahad". */
export function readDay(text: string): Weekday | undefined {
  const name = text.toLowerCase().replace(/[^a-z]/g, '');
  return HARI_LIST.find(hari => hari.toLowerCase() === (name === 'ahad' ? 'minggu' : name));
}

export type PeriodBreak = {
  id: string;
  sesudahJamKe: number;
  durasi: number;
};

/** How one kind of school day runs. */
export type DayProfile = {
  maxJam: number;
  /** HH:MM; without it the day's periods have no times. */
  jamMulai: string;
  durasiJam: number;
  istirahat: PeriodBreak[];
  /** Minutes of single periods that are longer or shorter than the others. */
  durasiKhusus: Record<string, number>;
};

export type ProfileName = 'default' | 'jumat' | 'sabtu';

export type PeriodSettings = Record<ProfileName, DayProfile> & { hariAktif: string[] };

const pause = (id: string, sesudahJamKe: number, durasi: number): PeriodBreak => ({
  id,
  sesudahJamKe,
  durasi,
});

export const DEFAULT_JADWAL_SETTINGS: PeriodSettings = {
  hariAktif: ['Senin', 'Selasa', 'Rabu', 'Kamis', 'Jumat'],
  default: {
    maxJam: 10,
    jamMulai: '07:15',
    durasiJam: 45,
    istirahat: [pause('ist-1', 4, 30), pause('ist-2', 8, 15)],
    durasiKhusus: {},
  },
  jumat: {
    maxJam: 6,
    jamMulai: '07:15',
    durasiJam: 35,
    istirahat: [pause('ist-3', 3, 15)],
    durasiKhusus: {},
  },
  sabtu: {
    maxJam: 8,
    jamMulai: '07:15',
    durasiJam: 45,
    istirahat: [pause('ist-4', 4, 30)],
    durasiKhusus: {},
  },
};

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Stored settings over the defaults. The oldest ones have a single profile, at their top level. */
export function readPeriodSettings(stored: unknown): PeriodSettings {
  if (!isRecord(stored)) return DEFAULT_JADWAL_SETTINGS;
  if ('default' in stored) return { ...DEFAULT_JADWAL_SETTINGS, ...stored };
  const flat = stored as Partial<DayProfile & PeriodSettings>;
  if (!('jamMulai' in flat || 'durasiJam' in flat || 'maxJam' in flat || 'istirahat' in flat)) {
    return { ...DEFAULT_JADWAL_SETTINGS, ...stored };
  }
  return {
    ...DEFAULT_JADWAL_SETTINGS,
    hariAktif: flat.hariAktif ?? DEFAULT_JADWAL_SETTINGS.hariAktif,
    default: {
      maxJam: flat.maxJam || 10,
      jamMulai: flat.jamMulai || '07:15',
      durasiJam: flat.durasiJam || 45,
      istirahat: flat.istirahat ?? [],
      durasiKhusus: {},
    },
  };
}

export function getDayProfile(hari: string, settings: PeriodSettings): DayProfile {
  const name = hari.toLowerCase();
  return settings[name === 'jumat' || name === 'sabtu' ? name : 'default'];
}

const clock = (minutes: number) =>
  [Math.floor(minutes / 60) % 24, minutes % 60].map(part => String(part).padStart(2, '0')).join(':');

/** "07:15 - 08:00"; empty on a day whose periods have no times. */
export function computePeriodTime(jamKe: number, hari: string, settings: PeriodSettings): string {
  const { jamMulai, durasiJam, istirahat, durasiKhusus } = getDayProfile(hari, settings);
  if (!jamMulai || !Number(durasiJam)) return '';
  const lengthOf = (period: number) => Number(durasiKhusus?.[period]) || Number(durasiJam);
  const [hours = 0, minutes = 0] = jamMulai.split(':').map(Number);
  let start = hours * 60 + minutes;
  for (let period = 1; period < jamKe; period++) start += lengthOf(period);
  for (const { sesudahJamKe, durasi } of istirahat ?? []) if (jamKe > sesudahJamKe) start += Number(durasi);
  return `${clock(start)} - ${clock(start + lengthOf(jamKe))}`;
}

/** The same as a slot stores it. Whoever writes slots takes their times from here; readers take the stored ones. */
export function slotTimes(jamKe: number, hari: string, settings: PeriodSettings) {
  const [start, end] = computePeriodTime(jamKe, hari, settings).split(' - ');
  return { jam_mulai: start || null, jam_selesai: end || null };
}
