/*
 * Turns a student's grades and attendance rows into the term message that parents read. Graded
 * rows give the average and the entries below the pass mark, and they name the subjects too;
 * attendance rows give presence and lateness. The layout of the text is left to termReportMessage.
 */
import { type Sender, termReportMessage } from '@/core/lib/parentMessages';
import { subjectNamer } from '@/core/lib/subjects';
import { uniqueSorted } from '@/core/lib/text';
import type { KkmMap } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { showDecimals } from '@/ui/numbers';
import { type Attendance, averageOf, countDays, type Grade, isGraded, presentDays } from './record';

interface Report {
  student: { nama: string; nis: string; kelas: string | null };
  nilai: readonly Pick<Grade, 'mapel' | 'jenis' | 'skor'>[];
  absensi: readonly Pick<Attendance, 'mapel' | 'status' | 'tanggal'>[];
  /** The school's pass marks. */
  kkmMap: KkmMap;
}

/**
 * Matches "semua" and "umum" in either case, and a name without a letter, such as "", "-" or "12".
 */
const NO_SUBJECT = /^(semua|umum|\P{L}*)$/iu;

/** What parents read of a student's term. */
export function academicReport({ student, nilai, absensi, kkmMap }: Report, from: Sender): string {
  const graded = nilai.filter(isGraded);
  // Without a graded row the subjects come from attendance, so the list still has a source.
  const counted = graded.length > 0 ? graded : absensi;
  const mean = averageOf(graded);
  const named = subjectNamer();
  // A name's own comma would part it in the list.
  const subjects = counted.map(({ mapel }) => named(mapel).replaceAll(',', ''));
  // An entry below the pass mark stands for a row, not a subject: two low scores in one subject
  // give two entries.
  return termReportMessage(student, from, {
    nis: student.nis,
    subjects: uniqueSorted(subjects).filter(name => !NO_SUBJECT.test(name)),
    present: presentDays(absensi),
    late: countDays(absensi, 'Terlambat'),
    average: mean === null ? null : showDecimals(mean),
    belowPassMark: graded
      .filter(row => row.skor < kkmForClass(student.kelas, kkmMap, row.mapel))
      .map(row => [row.jenis, row.mapel].filter(Boolean).join(' ') || '-'),
  });
}
