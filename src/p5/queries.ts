import { queryOptions, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { isSetAside, payloadRows } from '@/core/offline/flushRules';
import { useOfflineQueue } from '@/core/offline/queueStore';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { readPeriodRoll } from '@/lessons/shared/periodRoll';
import {
  changedMark,
  type MarksMap,
  markKey,
  NO_MARK,
  type P5Assessment,
  type P5Period,
  type P5Project,
} from './rules/capaian';
import { useUnsavedMarks } from './saveCapaian';
import { asMark, MARK_COLUMNS } from './storedMarks';

/** Leaders see every class, a homeroom teacher the own ones; other teachers may lead projects anywhere. */
export const classList = ({ id_sekolah, role, ...user }: SessionUser) => {
  const homeroom = isUserGlobalAdmin(role) ? null : homeroomClass(user);
  return queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['p5_kelas', id_sekolah, homeroom],
    queryFn: () =>
      homeroom
        ? homeroom
            .split(',')
            .map(name => name.trim())
            .filter(Boolean)
        : fetchGlobalClasses(id_sekolah),
    networkMode: 'always',
  });
};

const asProject = (row: Database['public']['Tables']['p5_projek']['Row']): P5Project => ({
  id: row.id,
  nama_projek: row.nama_projek,
  tema: row.tema ?? '',
  deskripsi: row.deskripsi ?? '',
  kelas_target: (row.kelas_target ?? []) as string[],
  target_elemen: (row.target_elemen ?? {}) as P5Project['target_elemen'],
  target_ppra: (row.target_ppra ?? []) as string[],
});

/**
 * The device stores answers a few seconds late: a page that was closed soon after a save finds what was there before it.
 * Marks built on that would undo others.
 */
const READ_ANEW = { ...NEEDED_OFFLINE, staleTime: 0 };

/** The projects of a period, oldest first. */
export const projects = ({ id_sekolah, tahun_ajaran, semester }: P5Period) =>
  queryOptions({
    ...READ_ANEW,
    queryKey: ['p5_projek', id_sekolah, tahun_ajaran, semester],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('p5_projek')
            .select('*')
            .match({ id_sekolah, tahun_ajaran, semester })
            .order('created_at')
            .order('id'),
        ),
      ).map(asProject),
  });

/** All marks of one project. */
export const projectMarks = ({ id_sekolah, tahun_ajaran, semester }: P5Period, projek_id: string) =>
  queryOptions({
    ...READ_ANEW,
    queryKey: ['p5_nilai', id_sekolah, tahun_ajaran, semester, projek_id],
    queryFn: async (): Promise<MarksMap> => {
      const rows = await supabaseFetchAll(
        supabase
          .from('p5_nilai')
          .select(MARK_COLUMNS)
          .match({ id_sekolah, tahun_ajaran, semester, projek_id })
          .order('nis')
          .order('dimensi'),
      );
      return Object.fromEntries(rowsOf(rows).map(row => [markKey(row.nis, row.dimensi), asMark(row)]));
    },
  });

/** The marks of a class in all projects of a period, for recaps and sheets: read anew each time one opens them. */
export const classMarks = (
  { id_sekolah, tahun_ajaran, semester }: P5Period,
  students: readonly { nis: string }[],
) => {
  const numbers = students.map(({ nis }) => nis);
  return queryOptions({
    queryKey: ['p5_rekap_nilai', id_sekolah, tahun_ajaran, semester, numbers],
    staleTime: 0,
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('p5_nilai')
            .select(MARK_COLUMNS)
            .match({ id_sekolah, tahun_ajaran, semester })
            .in('nis', numbers)
            .order('nis')
            .order('projek_id')
            .order('dimensi'),
        ),
      ).map(asMark),
  });
};

export type ClassMark = ReturnType<typeof asMark>;

/** The students of a class in the period, with what only the report sheets print of them. */
export const sheetStudents = (period: P5Period, kelas: string) =>
  queryOptions({
    queryKey: ['p5_siswa', period.id_sekolah, period.tahun_ajaran, period.semester, kelas],
    queryFn: async () => {
      const { id_sekolah, tahun_ajaran, semester } = period;
      const asked = { p_id_sekolah: id_sekolah, p_tahun_ajaran: tahun_ajaran, p_semester: semester };
      const [roll, joined] = await Promise.all([
        readPeriodRoll(id_sekolah, period, kelas),
        supabase.rpc('masuk_kelas', { ...asked, p_kelas: kelas }, READING),
      ]);
      const later = new Set(rowsOf(joined).map(({ nis }) => nis));
      return roll.map(student => ({ ...student, cameLater: later.has(student.nis) }));
    },
  });

/** Marks that are on this device alone, the newest last: those on their way, and those that wait for a connection. */
export function useDeviceMarks({ id_sekolah, tahun_ajaran, semester }: P5Period): P5Assessment[] {
  const queue = useOfflineQueue();
  const unsaved = useUnsavedMarks();
  return useMemo(() => {
    const queued = queue
      .filter(item => item.table === 'p5_nilai' && !isSetAside(item))
      .flatMap(payloadRows) as unknown as P5Assessment[];
    return [...queued, ...unsaved.values()].filter(
      row => row.id_sekolah === id_sekolah && row.tahun_ajaran === tahun_ajaran && row.semester === semester,
    );
  }, [queue, unsaved, id_sekolah, tahun_ajaran, semester]);
}

/** A class's marks with those of this device laid over them. */
export function useClassMarks(period: P5Period, students: readonly { nis: string }[] | undefined) {
  const query = useQuery({ ...classMarks(period, students ?? []), enabled: (students?.length ?? 0) > 0 });
  const own = useDeviceMarks(period);
  const data = useMemo(() => {
    if (!students || (students.length > 0 && !query.data)) return undefined;
    const members = new Set(students.map(({ nis }) => nis));
    const marks = new Map<string, ClassMark>();
    for (const row of query.data ?? []) marks.set(classMarkKey(row.nis, row.projek_id, row.dimensi), row);
    for (const row of own.filter(({ nis }) => members.has(nis))) {
      const { nis, projek_id, dimensi } = row;
      const key = classMarkKey(nis, projek_id, dimensi);
      marks.set(key, { nis, projek_id, dimensi, ...changedMark(marks.get(key) ?? NO_MARK, row) });
    }
    return marks;
  }, [students, query.data, own]);
  return { ...query, data };
}

export const classMarkKey = (nis: string, projek: string, dimensi: string) => `${nis}_${projek}_${dimensi}`;
