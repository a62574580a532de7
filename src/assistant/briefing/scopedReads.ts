/*
 * Reads from the database what one lens has to know of one day and returns it as a complete
 * `NeloScopedData`. `readScopedData` looks up the role in `READS`, whose entry starts its queries
 * at once and hands back promises under the names of the fields they fill. The calendar is read
 * beside them for whichever role asks, and `scopedData` supplies empty values for the fields that
 * the lens leaves out. All readers take the same `Scope`, but the class limit counts only for
 * those that go through `within` and for `attendance`.
 */
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern, quoted } from '@/core/backend/filters';
import { chunked, countOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { parseDay, todayWib, WEEKDAYS } from '@/core/lib/dates';
import { readDay, readRolls } from '@/core/lib/dayRoll';
import { activePeriod, type PeriodSource } from '@/core/lib/period';
import { readPeriodOfDay } from '@/core/lib/schoolPeriods';
import { ENROLLED_FILTER, SISWA_LEAVING_STATUSES } from '@/core/lib/students';
import { messageOf } from '@/core/lib/text';
import { kindOf } from '@/discipline/shared/points';
import { statusesIn } from '@/duty-desk/shared/permits';
import { loadPiketDay } from '@/duty-desk/shared/useDutyDay';
import { parseMateriKegiatan } from '@/lessons/shared/journalBody';
import { readAttendanceSettings } from '@/teacher-attendance/shared/attendanceSettings';
import { freeDay, WEEKEND } from '@/timetable/shared/freeDay';
import { hasTimetable } from '@/timetable/shared/hasTimetable';
import type { LensUser, NeloRole } from '../shared/neloRoleAccess';
import { cleanedName } from '../shared/neloText';
import { type FinanceData, type NeloScopedData, scopedData } from './scopedData';

/**
 * The login and name find a teacher's own rows. The user also serves as the source of the school
 * period, for the timetable, the duty desk and the calendar, so the fields of `PeriodSource` must
 * be filled for these too.
 */
export interface NeloUser extends LensUser, PeriodSource {
  username?: string | null;
  nama?: string | null;
}

/**
 * A list in PostgREST's own notation for `not in`, brackets and quotes included. The comparison
 * minds upper and lower case, which is why one status stands here in two spellings.
 */
const GRADUATES = '("Lulus","lulus","Alumni")';

/**
 * The frame of one reading. `day` and `days` must mean the same date: some tables are matched with
 * the one form, others with the list.
 */
export interface Scope {
  id_sekolah: string;
  /**
   * YYYY-MM-DD. `finance` cuts the year from its first four characters, and `teaching` compares it
   * with today as text, which is right only in this form.
   */
  day: string;
  /** The day in all its stored forms. */
  days: string[];
  /** Null for the whole school. */
  classes: string[] | null;
  user: NeloUser;
}

/** A filter that all tables of a class and day take; the whole school's lenses leave out the class. */
function within<Query extends { in(column: 'kelas', values: string[]): Query }>(
  query: Query,
  { classes }: Scope,
): Query {
  // An empty list is not null and still filters: a lens with no class finds no rows, not those of
  // the whole school.
  return classes ? query.in('kelas', classes) : query;
}

const students = async (scope: Scope) => {
  // With `head` the server sends only the count and no rows, so no paging is needed however large
  // the school is.
  const enrolled = supabase
    .from('siswa')
    .select('nis', { count: 'exact', head: true })
    .eq('id_sekolah', scope.id_sekolah)
    .not('status', 'in', ENROLLED_FILTER);
  return countOf(await within(enrolled, scope));
};

/**
 * `teacher` is a ready-made PostgREST condition such as `isOwn` builds. Without it the journals of
 * all teachers in scope are read.
 */
const lessons = async (scope: Scope, teacher?: string) => {
  let entries = supabase
    .from('jurnal_akademik')
    .select('kelas,mata_pelajaran,nama_guru,materi_kegiatan')
    .eq('id_sekolah', scope.id_sekolah)
    .in('tanggal', scope.days);
  if (teacher) entries = entries.or(teacher);
  // The second sort key makes the order complete. Rows with the same `created_at` could otherwise
  // change places between two pages and be read twice or not at all.
  const rows = rowsOf(await supabaseFetchAll(within(entries, scope).order('created_at').order('id_jurnal')));
  return rows.map(entry => {
    // The stored text is taken apart and joined again for reading: topic "Vektor" with body
    // "Latihan" gives "Vektor - Latihan". If either is empty, the other stands without a dash.
    const { topik, uraian } = parseMateriKegiatan(entry.materi_kegiatan);
    return { ...entry, materi_kegiatan: [topik, uraian].filter(Boolean).join(' - ') };
  });
};

const conduct = async (scope: Scope) => {
  const rows = supabase
    .from('pelanggaran')
    .select('nis,nama_siswa,kelas,kategori,bentuk_pelanggaran,tipe')
    .eq('id_sekolah', scope.id_sekolah)
    .in('tanggal', scope.days);
  const found = rowsOf(await supabaseFetchAll(within(rows, scope).order('created_at').order('id')));
  // `tipe` is selected just for this test. It is made here and not in the query, because `kindOf`
  // decides what a stored type counts as.
  return found.filter(({ tipe }) => kindOf(tipe) === 'pelanggaran');
};

const lateness = async (scope: Scope) => {
  const rows = supabase
    .from('keterlambatan')
    .select('nis,nama_siswa,kelas,alasan')
    .eq('id_sekolah', scope.id_sekolah)
    .in('tanggal', scope.days);
  return rowsOf(await supabaseFetchAll(within(rows, scope).order('created_at').order('id')));
};

/** Both prayers of a school day; the second is written in several ways. */
const prayers = async ({ id_sekolah, days }: Scope) => {
  // Names are looked for anywhere in `sesi`, in upper or lower case. The patterns overlap, as
  // '%zuhur%' also meets "Dzuhur", but they are joined by OR in one count, so a row is counted
  // once. Separate counts added up would count it twice.
  const praying = (...names: string[]) =>
    supabase
      .from('log_sholat')
      .select('nis', { count: 'exact', head: true })
      .eq('id_sekolah', id_sekolah)
      .in('tanggal', days)
      .ilike('status', '%hadir%')
      .or(anyOf(names.map(name => ['sesi', 'ilike', `%${name}%`])));
  const [dhuha, dzuhur] = await Promise.all([praying('dhuha'), praying('dhuhur', 'dzuhur', 'zuhur')]);
  return { dhuha: countOf(dhuha), dzuhur: countOf(dzuhur) };
};

/** Who may leave or has left and should come back: neither parents' requests nor those who went home. */
const permits = async ({ id_sekolah, day }: Scope) =>
  countOf(
    await supabase
      .from('izin_siswa')
      .select('id', { count: 'exact', head: true })
      .match({ id_sekolah, tanggal: day })
      .in('status', statusesIn('waiting', 'out')),
  );

const accounts = async ({ id_sekolah }: Scope) =>
  rowsOf(
    await supabaseFetchAll(
      supabase
        .from('akun')
        .select('username,nama,role')
        .eq('id_sekolah', id_sekolah)
        .neq('role', 'siswa')
        .order('nama')
        .order('username'),
    ),
  );

/**
 * Found by login alone, not by name as in `ownWeek`. The oldest row comes first, and `ownPresence`
 * takes the first that matches, so this order decides which row speaks for the day if there are
 * several.
 */
const ownDay = async ({ id_sekolah, day, user }: Scope) => {
  const rows = supabase
    .from('absensi_guru')
    .select('username,nama_guru,status,keterangan,jam_masuk,jam_pulang,created_at')
    .match({ id_sekolah, tanggal: day, username: user.username ?? '' });
  return rowsOf(await supabaseFetchAll(rows.order('created_at').order('id')));
};

/**
 * `getDay` counts from Sunday as 0, so `WEEKDAYS` has to start there as well. The fallback is for
 * an index outside the list.
 */
const weekdayOf = (day: string) => WEEKDAYS[parseDay(day).getDay()] ?? 'Senin';

/**
 * The same columns that `NeloScopedData` names for `jadwalMaster`; change both together.
 */
const SLOT = 'hari,jam_ke,jam_mulai,jam_selesai,kelas,mapel,nama_guru,username_guru';

/** Imported rows may hold a name in place of a login; a colleague's login is never taken for a similar name. */
function isOwn({ username, nama }: NeloUser): string {
  // Builds the inside of an `or`. For login "guru7" and name "Sari" it says: `username_guru` is
  // "guru7", or `username_guru` is null and `nama_guru` contains "Sari".
  const byLogin = `username_guru.eq.${quoted(username ?? '')}`;
  const name = cleanedName(nama);
  const byName = `nama_guru.ilike.${quoted(`%${escapePattern(name)}%`)}`;
  // Without a name the pattern would be just "%%" and would match the rows of whichever teacher
  // lacks a login, so the second half is dropped.
  return name ? `${byLogin},and(username_guru.is.null,${byName})` : byLogin;
}

/**
 * The whole week and not just the day: `teachingBriefing` counts these rows for the weekly load
 * and takes the teaching days from them.
 */
const ownWeek = async ({ id_sekolah, user }: Scope) => {
  const slots = supabase
    .from('jadwal_master')
    .select(SLOT)
    .match({ id_sekolah, ...activePeriod(user) });
  return rowsOf(await supabaseFetchAll(slots.or(isOwn(user)).order('jam_ke').order('id')));
};

/**
 * By default the query client pauses a fetch while the browser is offline, and the briefing would
 * wait without an end. 'always' lets it run and fail instead. `calendarOf` does the same.
 */
const isPlanned = ({ id_sekolah, user }: Scope) =>
  queryClient.fetchQuery({ ...hasTimetable({ ...user, id_sekolah }), networkMode: 'always' });

/** Also those who have moved away, but no graduates. */
const register = async ({ id_sekolah }: Scope) =>
  rowsOf(
    await supabaseFetchAll(
      supabase
        .from('siswa')
        .select('nis,nama,kelas,status')
        .eq('id_sekolah', id_sekolah)
        .not('status', 'in', GRADUATES)
        .order('nis'),
    ),
  );

const staff = async ({ id_sekolah }: Scope) =>
  rowsOf(
    await supabaseFetchAll(
      supabase.from('pegawai').select('status_aktif').eq('id_sekolah', id_sekolah).order('id'),
    ),
  );

const letters = async ({ id_sekolah }: Scope) => {
  // The direction is looked for anywhere in `jenis`. No date is asked for, so these are counts of
  // all the school's letters and not of the day.
  const going = (way: string) =>
    supabase
      .from('surat')
      .select('id', { count: 'exact', head: true })
      .eq('id_sekolah', id_sekolah)
      .ilike('jenis', `%${way}%`);
  const [keluar, masuk] = await Promise.all([going('keluar'), going('masuk')]);
  return { keluar: countOf(keluar), masuk: countOf(masuk) };
};

/** Open cases. Those of students who have left are nobody's task for today. */
const cases = async ({ id_sekolah }: Scope) => {
  const open = rowsOf(
    await supabaseFetchAll(
      supabase
        .from('bk_kasus')
        .select('siswa_id,status,tingkat_urgensi,kategori,tanggal_lapor')
        .eq('id_sekolah', id_sekolah)
        .neq('status', 'selesai')
        .order('updated_at', { ascending: false })
        .order('id'),
    ),
  );
  const left = new Set<string | null>();
  // The numbers go out in portions, because they travel in the address of the request, which can't
  // grow without limit.
  for (const nis of chunked(open.map(({ siswa_id }) => siswa_id))) {
    const leavers = supabase
      .from('v_siswa_ringkas')
      .select('nis')
      .eq('id_sekolah', id_sekolah)
      .in('nis', nis);
    for (const student of rowsOf(await leavers.in('status', [...SISWA_LEAVING_STATUSES])))
      left.add(student.nis);
  }
  // Only students found among the leavers are taken out. A case whose student the view doesn't
  // know, or that names none, stays in, and the order by last change is kept.
  return open.filter(({ siswa_id }) => !left.has(siswa_id));
};

const finance = async ({ id_sekolah, day }: Scope): Promise<FinanceData> => {
  const p_id_sekolah = id_sekolah;
  const year = day.slice(0, 4);
  const cashBook = async (from: string, until: string) => {
    // The offset is written out so that a day means a day in Jakarta, whatever zone the database
    // runs in: 2025-03-14 begins at 17:00 UTC on the 13th.
    const span = { p_dari: `${from}T00:00:00+07:00`, p_sampai: `${until}T23:59:59.999+07:00` };
    return rowsOf(await supabaseFetchAll(supabase.rpc('rekap_bku', { p_id_sekolah, ...span }, READING)));
  };
  const savings = async () => {
    const { data, error } = await supabase.rpc('ringkas_tabungan', { p_id_sekolah }, READING);
    if (error) throw new Error(error.message);
    return data.saldo;
  };
  // A Supabase query is sent only when it is awaited or given a `then`. This one and `waiting`
  // therefore start in the `Promise.all` below, together with the others.
  const arrears = supabase.rpc('tunggakan_spp', { p_id_sekolah }, READING);
  const waiting = supabase
    .from('log_pengeluaran')
    .select('id', { count: 'exact', head: true })
    .match({ id_sekolah, status_approval: 'PENDING' });
  const [tahun, hari, tunggakan, tabungan, menunggu] = await Promise.all([
    cashBook(`${year}-01-01`, `${year}-12-31`),
    cashBook(day, day),
    supabaseFetchAll(arrears).then(rowsOf),
    savings(),
    waiting.then(countOf),
  ]);
  return { tahun, hari, tunggakan, tabungan, menunggu };
};

/**
 * Missing settings, or a value other than 'dinamis', count as 'tetap', the model in which teachers
 * are expected daily.
 */
const attendanceModel = async ({ id_sekolah }: Scope) =>
  (await readAttendanceSettings(id_sekolah))?.tipe_kehadiran === 'dinamis' ? 'dinamis' : 'tetap';

/**
 * Used with `satisfies`, it checks that each key is a field of `NeloScopedData` and its promise
 * has that field's type. The exact keys survive, and `DataOf` needs them.
 */
type Reads = { [Part in keyof NeloScopedData]?: Promise<NeloScopedData[Part]> };

const attendance = ({ id_sekolah, day, classes }: Scope) =>
  ({
    absensiSiswa: readDay(id_sekolah, day, { classes }),
    presensiKelas: readRolls(id_sekolah, day, classes),
  }) satisfies Reads;

/** Who teaches and which class has nobody, from what the duty desk reads itself: both name the same classes. */
const teaching = (scope: Scope) => {
  const { id_sekolah, day, user } = scope;
  const desk = async () => {
    // A past day may lie in an earlier period than the user's, so its own period is looked up. For
    // today and later the active one is taken without a query.
    const period = day < todayWib() ? await readPeriodOfDay(id_sekolah, day) : activePeriod(user);
    return loadPiketDay({ id_sekolah, ...period }, day);
  };
  // One promise for two fields: the desk is loaded once, and teachers and lessons come from the
  // same reading. If it fails, both fail.
  const known = desk();
  return {
    akunGuru: accounts(scope),
    absensiGuru: known.then(({ staff }) => staff),
    pelajaran: known.then(({ lessons }) => lessons),
    jurnalKbm: lessons(scope),
    adaJadwal: isPlanned(scope),
  } satisfies Reads;
};

/**
 * Also what `readScopedData` falls back on for a role without an entry in `READS`.
 */
const wholeSchool = (scope: Scope) => ({
  ...attendance(scope),
  ...teaching(scope),
  jumlahSiswa: students(scope),
  pelanggaran: conduct(scope),
  keterlambatan: lateness(scope),
  ibadah: prayers(scope),
  kasusBK: cases(scope),
});

const studentAffairs = (scope: Scope) => ({
  ...attendance(scope),
  jumlahSiswa: students(scope),
  pelanggaran: conduct(scope),
  keterlambatan: lateness(scope),
});

/** What each lens looks at: all at once, and nothing that its briefing doesn't say. */
const READS = {
  kepala_sekolah: wholeSchool,
  admin_keuangan: scope => ({ keuangan: finance(scope) }),
  waka_kurikulum: teaching,
  waka_kesiswaan: scope => ({
    ...studentAffairs(scope),
    ibadah: prayers(scope),
    izinKeluarPiket: permits(scope),
  }),
  guru_bk: scope => ({ ...studentAffairs(scope), kasusBK: cases(scope) }),
  wali_kelas: scope => ({ ...studentAffairs(scope), jurnalKbm: lessons(scope) }),
  staf_tu: scope => ({
    siswa: register(scope),
    pegawai: staff(scope),
    surat: letters(scope),
    absensiGuru: ownDay(scope),
  }),
  pegawai: scope => ({ absensiGuru: ownDay(scope) }),
  // Timetable and journals are filtered with the same `isOwn` condition, so that lessons and their
  // journals are matched for the same teacher.
  guru_mapel: scope => ({
    jadwalMaster: ownWeek(scope),
    adaJadwal: isPlanned(scope),
    jurnalKbm: lessons(scope, isOwn(scope.user)),
    absensiGuru: ownDay(scope),
    tipeKehadiran: attendanceModel(scope),
  }),
} satisfies Record<NeloRole, (scope: Scope) => Reads>;

async function calendarOf({ id_sekolah, day, user }: Scope) {
  const free = freeDay({ ...user, id_sekolah }, day);
  const reason = await queryClient.fetchQuery({ ...free, networkMode: 'always' });
  const hariIni = weekdayOf(day);
  const isWeekend = hariIni === 'Minggu';
  // On a Sunday, the plain weekend reason becomes 'Akhir Pekan (Minggu)'. A holiday with a name of
  // its own keeps it even then, and a free Saturday keeps the reason as it came. Null, a school
  // day, gives an empty name.
  return {
    hariIni,
    isWeekend,
    isHoliday: reason !== null,
    holidayName: reason === WEEKEND && isWeekend ? 'Akhir Pekan (Minggu)' : (reason ?? ''),
  };
}

/** The parts of a day that a lens reads. In `NeloScopedData` all others are empty, as if there were nothing to tell. */
export type DataOf<Lens extends NeloRole> = Pick<
  NeloScopedData,
  keyof NeloScopedData &
    (keyof Awaited<ReturnType<typeof calendarOf>> | keyof ReturnType<(typeof READS)[Lens]>)
>;

/** One part that can't be read fails the whole: a briefing must not call good what nobody has seen. */
export async function readScopedData(role: NeloRole, scope: Scope): Promise<NeloScopedData> {
  // Calling the entry has already started its reads; the `map` only waits for them, so they run
  // side by side.
  const parts = Object.entries((READS[role] ?? wholeSchool)(scope)).map(async ([part, rows]) => {
    try {
      return [part, await rows];
    } catch (error) {
      // Puts the name of the field in front, as in "surat: …", since the bare message wouldn't
      // tell which of the parallel reads failed. The first error is kept as the cause.
      throw new Error(`${part}: ${messageOf(error)}`, { cause: error });
    }
  });
  const [calendar, ...found] = await Promise.all([calendarOf(scope), ...parts]);
  return scopedData({ ...calendar, ...Object.fromEntries(found) });
}
