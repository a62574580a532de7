/*
 * Reads what the teacher recap of a month is built from, and offers it as query options. The
 * month's school period and the school's first day are found first; then the lists are asked for
 * together, and accounts, staff and logins are merged by recapTeachers. If the period has no
 * timetable, the last stored one is added beside it. The stored mode and closing time are a query
 * of their own.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf } from '@/core/backend/filters';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { readPeriodOfMonth } from '@/core/lib/schoolPeriods';
import { DEFAULT_ATTENDANCE_SETTINGS, readAttendanceSettings } from '../shared/attendanceSettings';
import { daysOf, type MonthRecords, type RecapMode } from '../shared/recapRules';
import { readFirstDay } from '../shared/staffDay';
import { recapTeachers } from './recapTeachers';

const SLOT = 'hari,username_guru,nama_guru';

/** In July the new timetable isn't made yet, and the school still keeps its Saturdays free. */
async function newestTimetable(id_sekolah: string) {
  // The slot with the highest id stands for the newest timetable: its year and semester then
  // select the whole week. A school without slots gets an empty list.
  const slots = supabase.from('jadwal_master').select('tahun_ajaran,semester').eq('id_sekolah', id_sekolah);
  const [period] = rowsOf(await slots.order('id', { ascending: false }).limit(1));
  if (!period) return [];
  const week = supabase
    .from('jadwal_master')
    .select(SLOT)
    .match({ id_sekolah, ...period });
  return rowsOf(await supabaseFetchAll(week.order('id')));
}

async function fetchRekapKehadiranGuru(id_sekolah: string, month: string): Promise<MonthRecords> {
  const days = daysOf(month);
  // An event belongs to the month if it starts by `last` and either ends or starts on or after
  // `first`. The second choice catches events without a tanggal_akhir. One from 30 October to 2
  // November is thus among the records of November.
  const [first, last] = [days[0]!, days.at(-1)!];
  // Both are needed before the batch below: period selects the timetable, and firstDay bounds the
  // search for the first record.
  const [period, firstDay] = await Promise.all([
    readPeriodOfMonth(id_sekolah, month),
    readFirstDay(id_sekolah),
  ]);
  // None of these requests uses another's answer, so they run side by side. firstRecord isn't
  // bound to the month: it finds the oldest check-in since the school began, which becomes
  // `since`, or null where there is none.
  const [accounts, timetable, calendar, attendance, firstRecord, staff, logins] = await Promise.all([
    supabaseFetchAll(
      supabase
        .from('akun')
        .select('username,nama,role')
        .eq('id_sekolah', id_sekolah)
        .ilike('role', '%guru%')
        .order('username'),
    ),
    supabaseFetchAll(
      supabase
        .from('jadwal_master')
        .select(SLOT)
        // Who had to be there stands in the timetable of that time.
        .match({ id_sekolah, ...period })
        .order('id'),
    ),
    supabase
      .from('kalender')
      .select('tanggal,tanggal_akhir,jenis,nama')
      .eq('id_sekolah', id_sekolah)
      .lte('tanggal', last)
      .or(
        anyOf([
          ['tanggal_akhir', 'gte', first],
          ['tanggal', 'gte', first],
        ]),
      )
      .order('tanggal')
      .order('id'),
    supabaseFetchAll(
      supabase
        .from('absensi_guru')
        .select('username,nama_guru,tanggal,status,jam_masuk,jam_pulang,created_at')
        .eq('id_sekolah', id_sekolah)
        .gte('tanggal', first)
        .lte('tanggal', last)
        .order('tanggal')
        .order('id'),
    ),
    supabase
      .from('absensi_guru')
      .select('tanggal')
      .eq('id_sekolah', id_sekolah)
      // Who tries the check-in before school begins makes nobody else absent.
      .gte('tanggal', firstDay ?? '')
      .order('tanggal')
      .limit(1),
    supabaseFetchAll(
      supabase
        .from('pegawai')
        .select('id,nama,jabatan_struktural,mata_pelajaran,status_aktif,tanggal_masuk')
        .eq('id_sekolah', id_sekolah)
        .order('id'),
    ),
    supabaseFetchAll(supabase.rpc('login_pegawai', { p_id_sekolah: id_sekolah }, READING)),
  ]);
  // One list missing would turn holidays into absences: then there is no recap at all.
  return {
    accounts: recapTeachers(rowsOf(accounts), rowsOf(staff), rowsOf(logins)),
    timetable: rowsOf(timetable),
    formerTimetable: rowsOf(timetable).length > 0 ? undefined : await newestTimetable(id_sekolah),
    calendar: rowsOf(calendar),
    attendance: rowsOf(attendance),
    since: rowsOf(firstRecord)[0]?.tanggal ?? null,
  };
}

/**
 * School and month are both in the key, so each pair has its own cache entry. Invalidating the
 * prefix 'absensi_guru' reaches this query and attendanceHours alike.
 */
export const monthRecords = (idSekolah: string, month: string) =>
  queryOptions({
    queryKey: ['absensi_guru', 'rekap', idSekolah, month],
    queryFn: () => fetchRekapKehadiranGuru(idSekolah, month),
  });

/** Whether the school's teachers keep fixed hours or those of their lessons, and when they may go home. */
export const attendanceHours = (idSekolah: string) =>
  queryOptions({
    queryKey: ['absensi_guru', 'jam', idSekolah],
    queryFn: async () => {
      const stored = await readAttendanceSettings(idSekolah);
      // Anything but 'dinamis', also having no stored settings, means fixed hours. An empty
      // jam_pulang becomes '14:00', since || takes an empty text for a missing one. A failed read
      // makes the query fail and assumes no mode.
      const mode: RecapMode = stored?.tipe_kehadiran === 'dinamis' ? 'dinamis' : 'tetap';
      return { mode, end: stored?.jam_pulang || DEFAULT_ATTENDANCE_SETTINGS.jam_pulang };
    },
  });
