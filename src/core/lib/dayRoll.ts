import { queryOptions } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { READING, rowsOf, supabaseFetchAll } from '../backend/paged';
import type { AttendanceStatus } from './attendance';
import { spokenName } from './classNames';
import { coverageOf } from './coverage';
import { fetchGlobalClasses } from './kelasUtils';

/** A student who was marked on a day, with the one status that the day counts as over all its lessons. */
export interface DayRecord {
  nis: string;
  nama: string;
  kelas: string | null;
  status: AttendanceStatus;
  /** The lessons that he wasn't in. */
  mapel: string[];
}

/** Everybody with one of these statuses; `day` is YYYY-MM-DD. */
export async function readDay(
  idSekolah: string,
  day: string,
  { classes, statuses }: { classes?: readonly string[] | null; statuses?: readonly AttendanceStatus[] } = {},
): Promise<DayRecord[]> {
  let rows = supabase.rpc('presensi_sehari', { p_id_sekolah: idSekolah, p_tanggal: day }, READING);
  if (classes) rows = rows.in('kelas', classes);
  if (statuses) rows = rows.in('status', statuses);
  return rowsOf(await supabaseFetchAll(rows)) as DayRecord[];
}

/** How many classes have had a lesson's attendance taken. Each counts once, in however many ways it is written. */
export async function readRolls(idSekolah: string, day: string, classes?: readonly string[] | null) {
  const [expected, reply] = await Promise.all([
    classes ?? fetchGlobalClasses(idSekolah),
    supabase.rpc('ringkas_presensi', { p_id_sekolah: idSekolah, p_tanggal: [day] }, READING),
  ]);
  const classesOfDay = new Set(expected.map(spokenName));
  const taken = new Set(rowsOf(reply)[0]?.kelas.map(spokenName));
  return {
    recorded: [...classesOfDay].filter(kelas => taken.has(kelas)).length,
    expected: classesOfDay.size,
  };
}

export type Rolls = Awaited<ReturnType<typeof readRolls>>;

export const rollsPart = (rolls: Rolls) => ({
  ...rolls,
  gap: (missing: number) => `${missing} kelas belum mengisi presensi`,
});

/** Whether each class has its attendance: only then does an empty list of absences or offences say something. */
export const rollCoverage = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: ['presensi', 'kelas', idSekolah, day],
    staleTime: 0,
    queryFn: async () => coverageOf(rollsPart(await readRolls(idSekolah, day))),
  });
