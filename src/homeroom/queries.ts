import { queryOptions, useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { listenToChanges } from '@/core/backend/realtime';
import { classMembers } from '@/core/lib/schoolPeriods';
import type { KkmMap } from '@/core/session/sessionRecord';
import { readConduct, readLate } from '@/discipline/shared/records';
import { archivedClass } from './archive';
import { aggregateHomeroomClass, type ClassRows, type HomeroomStudentAggregate } from './classData';
import { PERMITS, WAITING } from './shared/unledClasses';

/** One class, or the classes of a teacher who leads several, in one semester. */
export interface RoomScope {
  idSekolah: string;
  /** As the account names it: "X-1", or "X-1, X-2". */
  kelas: string;
  tahunAjaran: string;
  semester: string;
}

const classesIn = (kelas: string) => kelas.split(',').map(name => name.trim());

const STUDENT =
  'nis,nama,jk,kelas,tempat_lahir,tanggal_lahir,alamat,wa_ortu,no_telp,no_hp,nama_ayah,nama_ibu,pekerjaan_ayah,pekerjaan_ibu,status,nisn,foto,arsip_akademik';

async function readStudents({ idSekolah, kelas, tahunAjaran, semester }: RoomScope) {
  const period = { tahun_ajaran: tahunAjaran, semester };
  const asked = { p_id_sekolah: idSekolah, p_tahun_ajaran: tahunAjaran, p_semester: semester };
  const classes = await Promise.all(
    classesIn(kelas).map(async name => {
      const [members, joined] = await Promise.all([
        supabaseFetchAll(classMembers(idSekolah, period, name).select(STUDENT).order('nis')),
        supabase.rpc('masuk_kelas', { ...asked, p_kelas: name }, READING),
      ]);
      const days = new Map(rowsOf(joined).map(({ nis, sejak }) => [nis, sejak]));
      return rowsOf(members).map(student => ({ ...student, masukKelas: days.get(student.nis) }));
    }),
  );
  return classes.flat();
}

type Student = Awaited<ReturnType<typeof readStudents>>[number] & { masa?: string[] };
export type RoomStudent = HomeroomStudentAggregate<Student>;

/** Lists of lists, as the database packs a semester's lessons: a phone reads and keeps them in a fraction of the room. */
function activityReads({ idSekolah, tahunAjaran, semester }: RoomScope, nis: string[]) {
  const period = { tahun_ajaran: tahunAjaran, semester };
  const scope = { id_sekolah: idSekolah, ...period, nis };
  const asked = {
    p_id_sekolah: idSekolah,
    p_tahun_ajaran: tahunAjaran,
    p_semester: semester,
    p_nis: nis,
  };
  const notes = supabase
    .from('catatan_siswa')
    .select('id,nis,jenis,catatan,poin,pelapor,tanggal,created_at')
    .match({ id_sekolah: idSekolah, ...period })
    .in('nis', nis)
    .order('created_at')
    .order('id');
  return {
    stays: async () =>
      rowsOf(await supabase.rpc('masa_siswa', { p_id_sekolah: idSekolah }, READING).in('nis', nis)),
    grades: async () => rowsOf(await supabase.rpc('nilai_siswa', asked, READING)),
    attendance: async () => rowsOf(await supabase.rpc('presensi_siswa', asked, READING)),
    notes: async () => rowsOf(await supabaseFetchAll(notes)),
    late: () => readLate(scope),
    conduct: () => readConduct(scope),
  };
}

type Reads = ReturnType<typeof activityReads>;
type Part = keyof Reads;
type Activity = { [Name in Part]: Awaited<ReturnType<Reads[Name]>> };

export interface StoredClass extends Activity {
  students: Student[];
  /** What could not be read just now; its rows are those of the last time, or none. */
  missing: Part[];
}

/**
 * The class with all that happened in the semester. One table that can't be read doesn't close the room: the rest
 * stands, and the answer names what is missing.
 */
export async function loadHomeroomClassData(scope: RoomScope, before?: StoredClass): Promise<StoredClass> {
  const students = await readStudents(scope);
  const found: StoredClass = {
    students,
    stays: [],
    grades: [],
    attendance: [],
    notes: [],
    late: [],
    conduct: [],
    missing: [],
  };
  if (students.length === 0) return found;
  const reads = activityReads(
    scope,
    students.map(({ nis }) => nis),
  );
  async function read<Name extends Part>(name: Name) {
    try {
      found[name] = (await reads[name]()) as StoredClass[Name];
    } catch (error) {
      console.warn(`Gagal memuat data wali kelas (${name}):`, error);
      if (before) found[name] = before[name];
      found.missing.push(name);
    }
  }
  await Promise.all((Object.keys(reads) as Part[]).map(read));
  return found;
}

type StoredScores = { mapel: Record<string, [jenis: string | null, skor: number | null, hari: string][]> }[];
type StoredLessons = [
  tanggal: string | null,
  status: string | null,
  mapel: string | null,
  jam: string | null,
][];

const unpacked = ({ students, stays, grades, attendance, ...rest }: StoredClass): ClassRows<Student> => ({
  ...rest,
  students: students.map(student => ({
    ...student,
    masa: stays.find(({ nis }) => nis === student.nis)?.masa,
  })),
  grades: grades.flatMap(({ nis, periode }) =>
    (periode as StoredScores).flatMap(({ mapel: subjects }) =>
      Object.entries(subjects).flatMap(([mapel, scores]) =>
        scores.map(([jenis, skor, hari]) => ({ nis, mapel, jenis, skor, hari })),
      ),
    ),
  ),
  attendance: attendance.flatMap(({ nis, pelajaran }) =>
    (pelajaran as StoredLessons).map(([tanggal, status, mapel, jam]) => ({
      nis,
      tanggal,
      status,
      mapel,
      jam,
    })),
  ),
});

const roomData = (kkmMap: KkmMap) => (stored: StoredClass) => ({
  ...aggregateHomeroomClass(unpacked(stored), kkmMap),
  missing: stored.missing,
  /** Nothing is known of these, not even from the last time: their zeros are none. */
  unread: stored.missing.filter(part => stored[part].length === 0),
});

const archivedRoom =
  ({ tahunAjaran, semester }: RoomScope, kkmMap: KkmMap) =>
  ({ students, missing }: StoredClass): RoomData => ({
    ...archivedClass(students, { tahun_ajaran: tahunAjaran, semester }, kkmMap),
    missing,
    unread: [],
  });

export type RoomData = ReturnType<ReturnType<typeof roomData>>;

const FRESH_MS = 5 * 60_000;

/** `isPurged`: the archive alone knows the semester. Each call makes the figures anew: keep the options. */
export function homeroomClassData(scope: RoomScope, kkmMap: KkmMap, isPurged = false) {
  const { idSekolah, kelas, tahunAjaran, semester } = scope;
  const queryKey = ['ruang_wali_kelas_v2026', idSekolah, kelas, tahunAjaran, semester];
  return queryOptions({
    queryKey,
    queryFn: () => loadHomeroomClassData(scope, queryClient.getQueryData<StoredClass>(queryKey)),
    select: isPurged ? archivedRoom(scope, kkmMap) : roomData(kkmMap),
    // Whoever comes here from the gate or the discipline book expects to find what was written there a minute ago.
    refetchOnMount: 'always',
    // What was read in part only is read again at the next occasion.
    staleTime: ({ state }) => (state.data?.missing.length ? 0 : FRESH_MS),
  });
}

export type StudentPermit = Database['public']['Tables']['izin_siswa']['Row'];

export const isWaiting = ({ status }: StudentPermit): boolean => status === WAITING;

const NEWEST = 50;

/** Every request that waits, however old: the menu counts it, and nobody else answers it. Of the others the newest. */
const classPermits = (idSekolah: string, kelas: string) =>
  queryOptions({
    queryKey: [PERMITS, idSekolah, kelas],
    // Parents write at any hour: a list from five minutes ago is old.
    staleTime: 0,
    queryFn: async () => {
      const newestFirst = () =>
        supabase
          .from('izin_siswa')
          .select('*')
          .eq('id_sekolah', idSekolah)
          .in('kelas', classesIn(kelas))
          .order('created_at', { ascending: false })
          .order('id');
      const [waiting, others] = await Promise.all([
        supabaseFetchAll(newestFirst().eq('status', WAITING)),
        newestFirst().neq('status', WAITING).limit(NEWEST),
      ]);
      return [...rowsOf(waiting), ...rowsOf(others)];
    },
  });

/** Reads the list again and fails when that does. */
export const reloadPermits = () =>
  queryClient.refetchQueries({ queryKey: [PERMITS] }, { throwOnError: true });

/** After a decision: the class's list, and the number that the menu shows. */
export function refreshPermits(): void {
  for (const name of [PERMITS, 'izin-wali-pending-count'])
    void queryClient.invalidateQueries({ queryKey: [name] });
}

/** The permits of the class, in step with what parents and other devices do. */
export function useClassPermits(idSekolah: string, kelas: string) {
  useEffect(() => {
    const classes = classesIn(kelas);
    return listenToChanges('wali_izin_', idSekolah, [{ table: 'izin_siswa' }], changes => {
      const changed = changes.map(change => change.new.kelas ?? change.old.kelas);
      if (changed.every(name => typeof name === 'string' && !classes.includes(name))) return;
      void queryClient.invalidateQueries({ queryKey: [PERMITS] });
    });
  }, [idSekolah, kelas]);
  return useQuery(classPermits(idSekolah, kelas));
}

/** How a child's family is reached by now. */
export const readFamily = async (idSekolah: string, nis: string) =>
  rowsOf(
    await supabase.from('siswa').select('nama,wa_ortu,no_telp,no_hp').match({ id_sekolah: idSekolah, nis }),
  )[0];
