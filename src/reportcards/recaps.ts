import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { changedRows } from '@/core/backend/paged';
import { askBeforeReplacing } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { groupBy } from '@/core/lib/groupBy';
import { type ReportScope, refreshReadiness } from './eraport/queries';
import { readAbsences, readGradeBook, readRecaps, type SchoolPeriod } from './periodReads';
import type { ListedStudent } from './rules/classStats';
import {
  detailsOf,
  KEEP_DECISION,
  otherAbsences,
  type RecapDetails,
  type RecapForm,
  recapDetails,
  reportAverage,
  syncedDetails,
} from './rules/recap';

const REFUSED = 'Rekap rapor kelas ini tidak dapat disimpan oleh akun Anda.';

interface RecapRow {
  student: Pick<ListedStudent, 'nis' | 'nama' | 'kelas'>;
  rataRata: number;
  details: Partial<Record<keyof RecapDetails, unknown>>;
}

/** Stores recaps over those that the students have for the semester: all of them, or none. */
export async function saveRecaps(
  { idSekolah, semester, tahunAjaran }: Pick<ReportScope, 'idSekolah' | 'semester' | 'tahunAjaran'>,
  savedBy: string,
  recaps: readonly RecapRow[],
): Promise<void> {
  const rows = recaps.map(({ student, rataRata, details }) => ({
    id_sekolah: idSekolah,
    nis: student.nis,
    nama_siswa: student.nama,
    kelas_saat_itu: student.kelas,
    semester,
    tahun_ajaran: tahunAjaran,
    rata_rata: rataRata,
    detail_mapel: details as unknown as Json,
    dicetak_oleh: savedBy || 'Sistem',
  }));
  const stored = supabase
    .from('rekap_rapor_semester')
    .upsert(rows, { onConflict: 'id_sekolah,nis,semester,tahun_ajaran' });
  changedRows(await stored.select('nis'), REFUSED);
  await refreshReadiness();
}

/**
 * Stores what was changed in a student's recap since its form was filled from `before`: what others have written there
 * meanwhile stays.
 */
export async function saveRecap(
  period: Parameters<typeof saveRecaps>[0],
  savedBy: string,
  { student, rataRata }: Omit<RecapRow, 'details'>,
  before: RecapForm,
  form: RecapForm,
): Promise<void> {
  const now = (await readRecaps(period, [student.nis])).get(student.nis);
  const change = changedFields(recapDetails(before), recapDetails(form));
  const stored = detailsOf(now);
  await askBeforeReplacing({ ...recapDetails(before), ...stored }, recapDetails(before), change, before);
  const details = { ...recapDetails(form), ...stored, ...change };
  await saveRecaps(period, savedBy, [{ student, rataRata, details }]);
}

/** Gives the recaps of these students the days of absence that the lessons know by now, and changes nothing else. */
export async function takeLessonAbsences(period: SchoolPeriod, nis: readonly string[]): Promise<void> {
  const [absences, recaps] = await Promise.all([readAbsences(period, nis), readRecaps(period, nis)]);
  const rows = [...recaps.values()].map(({ id_sekolah, semester, tahun_ajaran, ...recap }) => ({
    id_sekolah,
    semester,
    tahun_ajaran,
    nis: recap.nis,
    detail_mapel: syncedDetails(recap, absences.get(recap.nis), KEEP_DECISION) as Json,
  }));
  const stored = supabase
    .from('rekap_rapor_semester')
    .upsert(rows, { onConflict: 'id_sekolah,nis,semester,tahun_ajaran' });
  changedRows(await stored.select('nis'), REFUSED);
  await refreshReadiness();
}

/** What synchronising a class would replace in the recaps that it has: days of absence, and what was decided for whom. */
export async function storedEntries(scope: ReportScope, students: readonly ListedStudent[]) {
  const nis = students.map(student => student.nis);
  const [absences, recaps] = await Promise.all([readAbsences(scope, nis), readRecaps(scope, nis)]);
  const entries = students.map(student => ({
    nama: student.nama,
    days: otherAbsences(recaps.get(student.nis), absences.get(student.nis)),
    decision: detailsOf(recaps.get(student.nis)).keputusan_akhir,
  }));
  return {
    days: entries.flatMap(({ nama, days }) => (days ? [`${nama}: ${days}`] : [])),
    decided: groupBy(
      entries.filter(({ decision }) => decision),
      ({ decision }) => String(decision),
    ),
  };
}

/**
 * Brings the recaps of a class up to the lessons' attendance and the grade book; resolves to the number of students.
 * Nothing is written unless all of it could be read.
 */
export async function syncRecaps(
  scope: ReportScope,
  students: readonly ListedStudent[],
  decision: string,
  savedBy: string,
): Promise<number> {
  const graded = students.filter(({ nis }) => nis);
  const nis = graded.map(student => student.nis);
  const [{ scores }, absences, recaps] = await Promise.all([
    readGradeBook(scope, nis),
    readAbsences(scope, nis),
    readRecaps(scope, nis),
  ]);
  const rows = graded.map(student => ({
    student: { ...student, kelas: student.kelas || scope.kelas },
    rataRata: reportAverage(scores.get(student.nis), scope.kurikulum, scope.bobotConfig),
    details: syncedDetails(recaps.get(student.nis), absences.get(student.nis), decision),
  }));
  await saveRecaps(scope, savedBy, rows);
  return rows.length;
}
