import { serverTime } from '@/core/backend/clock';
import { clockWithPoint, localDate } from '@/core/lib/dates';
import { comparePlain } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Tone } from '@/ui/Badge';
import { type PRAYER_STATUSES, ROLL_STATUSES, type SESSIONS } from './shared/words';

export type PrayerSession = (typeof SESSIONS)[number];

/** The prayer that a teacher who opens the book at this moment has come for. */
export function sessionAt(time: Date): PrayerSession {
  const hour = time.getHours();
  if (hour < 11) return 'Dhuha';
  return hour < 14 ? 'Dhuhur' : 'Ashar';
}

export type RollStatus = (typeof ROLL_STATUSES)[number];

/** Students who aren't at school today, in the words of the prayers. */
export type Away = Readonly<Partial<Record<string, RollStatus>>>;
export type PrayerStatus = (typeof PRAYER_STATUSES)[number];

const TONES: Record<PrayerStatus, Tone> = {
  Hadir: 'good',
  Terlambat: 'attention',
  Sakit: 'info',
  Udzur: 'care',
  "Udzur Syar'i": 'care',
  Alpha: 'trouble',
};

export const toneOf = (status: string | null): Tone => TONES[status as PrayerStatus] ?? 'trouble';

export const countsAsPresent = (status: string | null): boolean =>
  status === 'Hadir' || status === 'Terlambat';

export interface WorshipStudent {
  nis: string;
  nama: string;
  /** Empty for a student without a class. */
  kelas: string;
}

export interface PrayerAttendance {
  id_sekolah: string;
  tanggal: string;
  nis: string;
  nama_siswa: string;
  kelas: string;
  sesi: string;
  status: string;
  jam_scan: string;
  petugas: string;
  /** When a card was read that isn't sent at once: a record that is deleted meanwhile stays deleted. */
  updated_at?: string;
}

export const recorderName = (user: SessionUser): string => user.nama || user.username || 'Petugas';

export function prayerRow(
  user: SessionUser,
  student: WorshipStudent,
  sesi: PrayerSession,
  status: PrayerStatus,
  now = serverTime(),
): PrayerAttendance {
  return {
    id_sekolah: user.id_sekolah,
    tanggal: localDate(now),
    nis: student.nis,
    nama_siswa: student.nama,
    kelas: student.kelas,
    sesi,
    status,
    jam_scan: clockWithPoint(now),
    petugas: recorderName(user),
  };
}

/** A student has one record for each prayer of a day. */
export const prayerKey = ({ id_sekolah, nis, tanggal, sesi }: PrayerAttendance): string =>
  JSON.stringify([id_sekolah, nis, tanggal, sesi]);

/** One row a record, the last one given; the database refuses a request that writes a record twice. */
export const latestRows = (rows: readonly PrayerAttendance[]): PrayerAttendance[] => [
  ...new Map(rows.map(row => [prayerKey(row), row])).values(),
];

/** What is noted of each student, by the prayers of a day. */
export type Noted = Readonly<Partial<Record<string, ReadonlyMap<string, string | null>>>>;

/** The newest record of a prayer counts, whether the school has it already or only this device. */
export function notedOf(
  rows: readonly { nis: string; sesi: string; status: string | null; jam_scan: string | null }[],
): Noted {
  const noted: Record<string, Map<string, string | null>> = {};
  const inOrder = rows.toSorted((a, b) => comparePlain(a.jam_scan ?? '', b.jam_scan ?? ''));
  for (const { nis, sesi, status } of inOrder) {
    noted[sesi] ??= new Map();
    noted[sesi].set(nis, status);
  }
  return noted;
}

export const isExcuse = (status: string | null | undefined) => /^(Sakit|Udzur)/.test(status ?? '');

/** Who has an excuse for this prayer, or for the whole day. */
export function excusedIn(
  noted: ReadonlyMap<string, string | null> = new Map(),
  away: Away,
): ReadonlySet<string> {
  const known = new Map([...Object.entries(away), ...noted]);
  return new Set([...known].flatMap(([nis, status]) => (isExcuse(status) ? nis : [])));
}

/** Who has come. */
export const presentIn = (noted: ReadonlyMap<string, string | null> = new Map()): ReadonlySet<string> =>
  new Set([...noted].flatMap(([nis, status]) => (countsAsPresent(status) ? nis : [])));

/** A stored status as a word of the class roll. */
export const rollStatus = (status: string | null | undefined): RollStatus | undefined =>
  status === "Udzur Syar'i" ? 'Udzur' : ROLL_STATUSES.find(known => known === status);

const SHORTEST_SEARCH = 3;

/** The first few students whose name or number holds the text; null while it is too short to search for. */
export function findByText(text: string, students: readonly WorshipStudent[]): WorshipStudent[] | null {
  if (text.length < SHORTEST_SEARCH) return null;
  const name = text.toLowerCase();
  return students
    .filter(({ nama, nis }) => nama.toLowerCase().includes(name) || nis.includes(text))
    .slice(0, 5);
}
