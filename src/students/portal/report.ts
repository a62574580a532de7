import { type Sender, termReportMessage } from '@/core/lib/parentMessages';
import { uniqueSorted } from '@/core/lib/text';
import { showDecimals } from '@/ui/numbers';
import {
  type Attendance,
  averageOf,
  countDays,
  type Grade,
  isGraded,
  PASS_MARK,
  presentDays,
} from './record';

interface Report {
  student: { nama: string; nis: string; kelas: string | null };
  nilai: readonly Pick<Grade, 'mapel' | 'jenis' | 'skor'>[];
  absensi: readonly Pick<Attendance, 'mapel' | 'status' | 'tanggal'>[];
}

const NO_SUBJECT = /^(semua|umum|\P{L}*)$/iu;

/** What parents read of a student's term. */
export function academicReport({ student, nilai, absensi }: Report, from: Sender): string {
  const graded = nilai.filter(isGraded);
  const counted = graded.length > 0 ? graded : absensi;
  const mean = averageOf(graded);
  return termReportMessage(student, from, {
    nis: student.nis,
    subjects: uniqueSorted(counted.map(row => row.mapel)).filter(name => !NO_SUBJECT.test(name)),
    present: presentDays(absensi),
    late: countDays(absensi, 'Terlambat'),
    average: mean === null ? null : showDecimals(mean),
    belowPassMark: graded
      .filter(({ skor }) => skor < PASS_MARK)
      .map(row => [row.jenis, row.mapel].filter(Boolean).join(' ') || '-'),
  });
}
