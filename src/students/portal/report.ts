import { parseAssignmentList } from '@/core/lib/assignments';
import { termReportMessage } from '@/core/lib/parentMessages';
import { uniqueSorted } from '@/core/lib/text';
import type { KkmMap } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { showDecimals } from '@/ui/numbers';
import { type Attendance, averageOf, countDays, type Grade, isGraded } from './record';

interface Report {
  student: { nama: string; nis: string; kelas: string | null };
  nilai: readonly Pick<Grade, 'mapel' | 'jenis' | 'skor'>[];
  absensi: readonly Pick<Attendance, 'status' | 'tanggal'>[];
  /** What the sender teaches, as the account holds it. */
  mapel: string | null | undefined;
  /** The school's pass marks. */
  kkmMap: KkmMap;
}

const NO_SUBJECT = /^(semua|umum|\P{L}*)$/iu;

/** What parents read of a student's term. */
export function academicReport({ student, nilai, absensi, mapel, kkmMap }: Report): string {
  const graded = nilai.filter(isGraded);
  const own = parseAssignmentList(mapel, 'mapel').filter(name => !NO_SUBJECT.test(name));
  const mean = averageOf(graded);
  const late = countDays(absensi, 'Terlambat');
  return termReportMessage(student, {
    nis: student.nis,
    subjects: own.length > 0 ? own : uniqueSorted(nilai.map(row => row.mapel)),
    present: countDays(absensi, 'Hadir') + late,
    late,
    average: mean === null ? null : showDecimals(mean),
    belowPassMark: graded
      .filter(row => row.skor < kkmForClass(student.kelas, kkmMap, row.mapel))
      .map(row => [row.jenis, row.mapel].filter(Boolean).join(' ') || '-'),
  });
}
