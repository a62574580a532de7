import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { compareKelasOrder } from '@/core/lib/classNames';
import { classMembers, type PeriodColumns } from '@/core/lib/schoolPeriods';
import { learnNumbers } from '@/core/lib/studentNumbers';
import { compareNatural } from '@/core/lib/text';
import { isDemoSession } from '@/core/session/sessionRecord';
import { readScores } from '@/grades/shared/gradeRows';
import { FROM_MARKS } from '@/grades/shared/marksChanged';
import type { SheetStudent } from '../engine/attribution';
import { examCopies, resultCopies } from './deviceCopies';
import { type AnswerSheetExam, type AnswerSheetResult, scoredAnew, withChange } from './exam';
import { mustQueue, waitingRows, withWaiting } from './waiting';

/** The backend's rows, or this device's copy of them where the backend can't be asked. */
async function readOr<Row>(copy: { read(): Row[] | null }, ask: () => Promise<Row[]>): Promise<Row[]> {
  try {
    if (!navigator.onLine) throw new Error('Data ini belum pernah dibuka di perangkat ini.');
    return await ask();
  } catch (error) {
    const kept = copy.read();
    if (kept) return kept;
    throw error;
  }
}

/** The exams that a teacher has made, the newest first. */
export async function fetchLjkUjianList(idSekolah: string, username: string): Promise<AnswerSheetExam[]> {
  if (!idSekolah || !username) return [];
  const copy = examCopies(idSekolah, username);
  if (isDemoSession()) return copy.read() ?? [];
  // What arrives between the two reads counts twice rather than not at all.
  const waiting = (await waitingRows('ljk_ujian')).filter(exam => exam.id_sekolah === idSekolah);
  const stored = await readOr(copy, async () => {
    const exams = supabase
      .from('ljk_ujian')
      .select('*')
      .eq('id_sekolah', idSekolah)
      .eq('pembuat_username', username)
      .order('created_at', { ascending: false })
      .order('id');
    return rowsOf(await supabaseFetchAll(exams));
  });
  const exams = withWaiting(stored, waiting, ({ id }) => id, withChange).sort(
    (a, b) => Date.parse(b.created_at) - Date.parse(a.created_at),
  );
  copy.write(exams);
  return exams;
}

export async function fetchLjkHasilList(
  ujianId: string,
  idSekolah: string,
  username: string,
): Promise<AnswerSheetResult[]> {
  if (!ujianId || !idSekolah) return [];
  const copy = resultCopies(username, ujianId);
  if (isDemoSession()) return copy.read() ?? [];
  const waiting = (await waitingRows('ljk_hasil')).filter(result => result.ujian_id === ujianId);
  const stored = await readOr(copy, async () => {
    const results = supabase
      .from('ljk_hasil')
      .select('*')
      .eq('ujian_id', ujianId)
      .eq('id_sekolah', idSekolah)
      .order('nama_siswa')
      .order('id');
    return rowsOf(await supabaseFetchAll(results));
  });
  const results = withWaiting(stored, waiting, ({ nis }) => nis);
  copy.write(results);
  return results;
}

/** Every student of these classes as they were in a semester, in the order of the classes and then of the roll. */
export async function fetchStudentsOfClasses(
  idSekolah: string,
  classes: readonly string[],
  period: PeriodColumns,
): Promise<SheetStudent[]> {
  if (!idSekolah || classes.length === 0) return [];
  const students = classMembers(idSekolah, period)
    .select('nis,nama,kelas')
    .in('kelas', classes)
    .order('nama')
    .order('nis');
  const [reply] = await Promise.all([supabaseFetchAll(students), learnNumbers(idSekolah)]);
  return rowsOf(reply)
    .map(({ nis, nama, kelas }) => ({ nis, nama: nama ?? '', kelas: kelas ?? '' }))
    .sort((a, b) => compareKelasOrder(a.kelas, b.kelas) || compareNatural(a.nama, b.nama));
}

// The device answers where the backend can't: these reads don't wait for a connection. A phone may have sent sheets, and a
// desk corrected the key, a minute ago.
const ALSO_OFFLINE = { ...NEEDED_OFFLINE, networkMode: 'always', staleTime: 0 } as const;

export const ljkExams = (idSekolah: string, username: string) =>
  queryOptions({
    ...ALSO_OFFLINE,
    queryKey: ['ljk_ujian', idSekolah, username],
    queryFn: () => fetchLjkUjianList(idSekolah, username),
  });

export const ljkResults = (ujianId: string, idSekolah: string, username: string) =>
  queryOptions({
    ...ALSO_OFFLINE,
    queryKey: ['ljk_hasil', ujianId, idSekolah, username],
    queryFn: () => fetchLjkHasilList(ujianId, idSekolah, username),
  });

export const ljkStudents = (idSekolah: string, classes: readonly string[], period: PeriodColumns) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['ljk_students', idSekolah, classes.join(), period.tahun_ajaran, period.semester],
    queryFn: () => fetchStudentsOfClasses(idSekolah, classes, period),
  });

/** What the book of grades says under an exam's evaluation, by student. */
export const examMarks = (exam: AnswerSheetExam, students: readonly string[]) => {
  const { id, id_sekolah, mapel, jenis_evaluasi, tahun_ajaran, semester } = exam;
  return queryOptions({
    ...FROM_MARKS,
    queryKey: ['ljk_nilai', id, mapel, jenis_evaluasi, tahun_ajaran, semester, students],
    staleTime: 0,
    queryFn: () => readScores({ id_sekolah, mapel, jenis: jenis_evaluasi, tahun_ajaran, semester }, students),
  });
};

/** In a pile both lists are read again after each sheet. */
const JUST_READ = { staleTime: 5000, retry: false };

/**
 * What a student has at this moment, before a sheet takes its place: another device may have scanned the same exam, and
 * somebody changed the mark, since the lists on the screen were read. `marks` are the exam's, or null if none is to be
 * written. Unless the answer is known, nobody can say whether there is a result.
 */
export async function storedBefore(
  exam: AnswerSheetExam,
  username: string,
  nis: string,
  marks: ReturnType<typeof examMarks> | null,
): Promise<{ isKnown: boolean; result: AnswerSheetResult | undefined; mark: number | undefined }> {
  // On a line that has failed before, each sheet would wait for the answer in vain.
  const isCut = await mustQueue('ljk_hasil', exam.id);
  const list = ljkResults(exam.id, exam.id_sekolah, username);
  const readResults = async () =>
    isCut
      ? (resultCopies(username, exam.id).read() ?? queryClient.getQueryData(list.queryKey))
      : queryClient.fetchQuery({ ...list, ...JUST_READ }).catch(() => undefined);
  const readMarks = async () => {
    if (!marks) return undefined;
    if (isCut) return queryClient.getQueryData(marks.queryKey);
    return queryClient.fetchQuery({ ...marks, ...JUST_READ }).catch(error => {
      if (isNetworkError(error)) return undefined;
      throw error;
    });
  };
  const [results, known] = await Promise.all([readResults(), readMarks()]);
  const result = results?.find(row => row.nis === nis);
  return {
    isKnown: results !== undefined,
    result: result && scoredAnew(exam, [result])[0],
    mark: known?.[nis],
  };
}

/** The teacher's newest question packages, whose answers can serve as an exam's key. */
export const fetchBankSoalKeySources = (idSekolah: string, username: string) =>
  queryOptions({
    queryKey: ['ljk_bank_soal', idSekolah, username],
    // A package may have been written a minute ago, in the editor next door.
    staleTime: 0,
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('game_bank_soal')
          .select('id,id_guru,title,game_type,content')
          .eq('id_sekolah', idSekolah)
          .eq('id_guru', username)
          .order('updated_at', { ascending: false })
          .order('id')
          .limit(30),
      ),
  });
