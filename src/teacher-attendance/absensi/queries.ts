import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { rowsOf } from '@/core/backend/paged';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { parseDay, weekdayName } from '@/core/lib/dates';
import { ownRows } from '@/core/lib/ownRows';
import { activePeriod } from '@/core/lib/period';
import { plain } from '@/core/lib/text';
import { isSetAside, payloadRows } from '@/core/offline/flushRules';
import { useOfflineQueue } from '@/core/offline/queueStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import {
  type AttendanceSettings,
  DEFAULT_ATTENDANCE_SETTINGS,
  keepLocalSettings,
  readAttendanceSettings,
  readLocalSettings,
} from '../shared/attendanceSettings';
import { deviceId } from './deviceId';

type StoredRow = Database['public']['Tables']['absensi_guru']['Row'];

export type AttendanceDay = Pick<StoredRow, 'tanggal' | 'status' | 'jam_masuk' | 'jam_pulang'> & {
  /** Missing while the row waits on this device. */
  id?: string;
};

const PATIENCE_MS = 6000;

export const DAY_COLUMNS = 'id,tanggal,status,jam_masuk,jam_pulang';

/** The teacher's whole week: the next morning without signal has its lessons too. */
const weekLessons = (user: SessionUser) => {
  const period = activePeriod(user);
  return queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['absensi_guru', 'jadwal', user.id_sekolah, user.username, period],
    staleTime: 0,
    networkMode: 'always',
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('jadwal_master')
          .select('id,hari,jam_ke,jam_mulai,jam_selesai,kelas,mapel')
          .match({ id_sekolah: user.id_sekolah, ...period })
          .or(ownRows(user))
          .order('jam_ke')
          .order('id')
          .abortSignal(AbortSignal.timeout(PATIENCE_MS)),
      ),
  });
};

async function readSlots(user: SessionUser, today: string) {
  const lessons = weekLessons(user);
  const week = await queryClient.fetchQuery(lessons).catch(error => {
    const known = queryClient.getQueryData(lessons.queryKey);
    if (!known) throw error;
    return known;
  });
  const weekday = weekdayName(parseDay(today));
  return week.filter(({ hari }) => plain(hari) === weekday.toLowerCase());
}

export type TeachingSlot = Awaited<ReturnType<typeof readSlots>>[number];

export interface TeacherDayData {
  config: AttendanceSettings;
  /** Whether the school has set its point on the map; unread where nobody can know. */
  schoolPoint: 'set' | 'unset' | 'unread';
  validDevice: boolean;
  absenData: AttendanceDay | null;
  /** This month's days, the newest first; null when they could not be read. */
  riwayatData: AttendanceDay[] | null;
  /** Today's lessons; null when they could not be read. */
  jadwalData: TeachingSlot[] | null;
}

/** Today's row as the school has it. */
export async function readToday(
  { id_sekolah, username }: SessionUser,
  today: string,
  signal: AbortSignal,
): Promise<AttendanceDay | null> {
  const stored = supabase
    .from('absensi_guru')
    .select(DAY_COLUMNS)
    .match({ id_sekolah, username, tanggal: today });
  return rowsOf(await stored.abortSignal(signal))[0] ?? null;
}

const readMonth = async ({ username }: SessionUser, today: string, signal: AbortSignal) =>
  rowsOf(
    await supabase
      .from('absensi_guru')
      .select(DAY_COLUMNS)
      .eq('username', username)
      .gte('tanggal', `${today.slice(0, 7)}-01`)
      .lte('tanggal', `${today.slice(0, 7)}-31`)
      .order('tanggal', { ascending: false })
      .abortSignal(signal),
  );

/** Whether the account may be used on this device: it is bound to it, or to none yet. */
async function isOwnDevice({ username }: SessionUser, signal: AbortSignal): Promise<boolean> {
  const bindings = supabase.from('absensi_devices').select('device_fingerprint').eq('username', username);
  const [binding] = rowsOf(await bindings.abortSignal(signal));
  return !binding || binding.device_fingerprint === deviceId();
}

/**
 * All that the page needs. It never fails: at a gate without signal the teacher checks in by what this device knows,
 * and what has never been read is told as missing.
 */
async function loadTeacherDay(
  user: SessionUser,
  today: string,
  known: TeacherDayData | undefined,
): Promise<TeacherDayData> {
  const patience = AbortSignal.timeout(PATIENCE_MS);
  const orElse = <T, E>(read: Promise<T>, fallback: E) =>
    read.catch((error): E => {
      console.error('Data absensi belum terbaca:', error);
      return fallback;
    });
  const [stored, isBound, month, jadwalData] = await Promise.all([
    orElse(readAttendanceSettings(user.id_sekolah, patience), undefined),
    orElse(isOwnDevice(user, patience), true),
    orElse(readMonth(user, today, patience), known?.riwayatData ?? null),
    orElse(readSlots(user, today), null),
  ]);
  const own = stored ?? readLocalSettings(user.id_sekolah);
  const config = {
    ...DEFAULT_ATTENDANCE_SETTINGS,
    // A school that has never saved its rules gives no grace.
    toleransi_menit: 0,
    ...own,
  };
  if (stored) keepLocalSettings(user.id_sekolah, config);
  return {
    config,
    schoolPoint: own?.lat ? 'set' : stored === undefined ? 'unread' : 'unset',
    validDevice: isBound || config.anti_titip_absen === false,
    absenData: month?.find(({ tanggal }) => tanggal === today) ?? null,
    riwayatData: month,
    jadwalData,
  };
}

export const teacherDay = (user: SessionUser, today: string) => {
  const queryKey = ['absensi_guru', user.username, user.id_sekolah, today];
  return queryOptions({
    ...NEEDED_OFFLINE,
    queryKey,
    queryFn: () => loadTeacherDay(user, today, queryClient.getQueryData<TeacherDayData>(queryKey)),
    staleTime: 0,
    refetchOnMount: 'always',
    networkMode: 'always',
  });
};

/** Shows a row that has just been written, before the school's own answer is read again. */
export function showDay(user: SessionUser, row: AttendanceDay): void {
  queryClient.setQueryData(
    teacherDay(user, row.tanggal).queryKey,
    day =>
      day && {
        ...day,
        absenData: row,
        riwayatData: [row, ...(day.riwayatData ?? []).filter(({ tanggal }) => tanggal !== row.tanggal)],
      },
  );
  void queryClient.invalidateQueries({ queryKey: ['absensi_guru'] });
}

/** Today's check-in or leave request that still waits on this device. */
export function useQueuedDay({ username }: SessionUser, today: string): AttendanceDay | null {
  const rows = useOfflineQueue()
    .filter(item => item.table === 'absensi_guru' && item.action === 'insert' && !isSetAside(item))
    .flatMap(payloadRows);
  const row = rows.find(({ tanggal, username: owner }) => tanggal === today && owner === username);
  return (row as AttendanceDay | undefined) ?? null;
}
