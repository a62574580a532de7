/*
 * Shows a student's subjects with their mean, the single scores behind it and whether the pass
 * mark is met. A notice above the list names the subjects in anjlokMapels. For an archived
 * semester the scores are left out and the mean stands alone.
 */
import { BookOpen } from 'lucide-react';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { Badge } from '@/ui/Badge';
import { EmptyState } from '@/ui/EmptyState';
import { Notice } from '@/ui/Notice';
import { PagedList } from '../PagedList';
import type { RoomStudent } from '../queries';

interface AkademikTabProps {
  student: RoomStudent;
  /**
   * Used just in the message for a student without grades.
   */
  semester: string;
  /** The archive keeps each subject's mean alone. */
  isPurged: boolean;
}

/** Each subject with its scores. */
export function AkademikTab({ student, semester, isPurged }: AkademikTabProps) {
  // This kkm is the student's and appears in the notice. Each subject brings its own kkm, renamed
  // passMark below, and is judged by that one, so the two should not be swapped.
  const { nis, subjects, anjlokMapels, kkm } = student;
  // No subjects can mean two things: in an archived semester the data was purged, while otherwise
  // the grades have yet to be entered. Each gets its own message.
  if (subjects.length === 0)
    return isPurged ? (
      <PeriodPurgedNotice />
    ) : (
      <EmptyState
        icon={BookOpen}
        title="Belum Ada Data Nilai"
        text={`Data nilai untuk semester ${semester} belum diinput oleh bapak/ibu guru pengampu.`}
      />
    );
  return (
    <>
      {anjlokMapels.length > 0 && (
        <Notice tone="attention" title={`Perhatian: Nilai Anjlok Di Bawah KKM (${kkm})`} className="mb-2">
          Ananda memiliki rata-rata belum tuntas pada mata pelajaran: <b>{anjlokMapels.join(', ')}</b>. Perlu
          pembinaan khusus atau tugas remedial.
        </Notice>
      )}
      <PagedList items={subjects} pageSize={6} sizes={[4, 6, 10]} unit="mata pelajaran" of={nis}>
        {shown => (
          <ul className="grid gap-x-8 xl:grid-cols-2">
            {shown.map(({ mapel, items, mean, kkm: passMark }) => {
              const average = Math.round(mean);
              // Judged by the rounded mean, so the verdict agrees with the number on screen: with
              // a pass mark of 75, a mean of 74.5 becomes 75 and passes, and 74.4 becomes 74 and
              // does not.
              const isPassed = average >= passMark;
              // Single scores are cut off and not rounded before the comparison: a score of 74.9
              // counts as 74 and is marked under a pass mark of 75, though a mean of 74.9 would
              // pass. The badge still shows the score as recorded.
              return (
                <li key={mapel} className="border-line border-b py-3">
                  <p className="flex items-start justify-between gap-3">
                    <span className="font-medium">{mapel}</span>
                    <span className="shrink-0 text-muted text-sm">
                      Rata-rata: <b className={isPassed ? 'text-good' : 'text-trouble'}>{average}</b>
                    </span>
                  </p>
                  {!isPurged && (
                    <p className="mt-1.5 flex flex-wrap gap-1">
                      {items.map(({ jenis, skor }, at) => (
                        // biome-ignore lint/suspicious/noArrayIndexKey: scores keep their order
                        <Badge key={at}>
                          {jenis || 'Tugas'}:{' '}
                          <b className={Math.trunc(skor) < passMark ? 'text-trouble' : 'text-ink'}>{skor}</b>
                        </Badge>
                      ))}
                    </p>
                  )}
                  <p className="mt-1.5 flex justify-between text-muted text-xs">
                    <span>{isPurged ? 'Dari arsip' : `${items.length} Evaluasi Tercatat`}</span>
                    <span>{isPassed ? 'Memenuhi KKM' : 'Perlu Remedial'}</span>
                  </p>
                </li>
              );
            })}
          </ul>
        )}
      </PagedList>
    </>
  );
}
