/*
 * Lists, class by class, which student leads in each kind of absence and how often. The counting
 * is done before the data gets here; this card only lays it out. ListCard takes the query and
 * calls the function below with the classes it found.
 */
import { CircleCheck } from 'lucide-react';
import { ATTENDANCE_TONES } from '@/core/lib/attendance';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { ListCard } from '@/ui/ListCard';
import { SkeletonRows } from '@/ui/Skeleton';
import { ABSENCES, type ClassAbsenceSummary } from './teaching';

/** In each class the students who are missing most often. */
export function AbsenceCard({
  query,
  nothing,
}: {
  /**
   * One entry for each class: its name is the React key, so it must not occur twice.
   */
  query: Loadable<ClassAbsenceSummary[]>;
  /** What there is to say when it finds none. */
  nothing: string;
}) {
  return (
    <ListCard
      title="Absensi Kritis"
      count={classes => `${classes} kelas`}
      query={query}
      errorTitle="Absensi belum bisa dimuat"
      loading={<SkeletonRows rows={2} picture={false} />}
      icon={CircleCheck}
      empty={nothing}
    >
      {classes => (
        <ul className="grid sm:max-lg:grid-cols-2">
          {classes.map(({ kelas, most }) => (
            <li
              key={kelas}
              className="min-w-0 border-line border-t px-4 py-3 lg:px-5 sm:max-lg:last:odd:col-span-2"
            >
              <p className="font-medium">Kelas {kelas}</p>
              <ul className="mt-1 space-y-1">
                {ABSENCES.map(kind => {
                  // A class may have nobody for a kind, and then no row is drawn for it. ABSENCES
                  // sets the order of the rows, the same in each class.
                  const student = most[kind];
                  // Keyed by kind, not by student, so one student can lead in two kinds without a
                  // clash.
                  return (
                    student && (
                      <li key={kind} className="flex items-center justify-between gap-3 text-sm">
                        <span className="min-w-0 truncate text-muted">{student.nama}</span>
                        <Badge tone={ATTENDANCE_TONES[kind]}>
                          {student.count}× {kind}
                        </Badge>
                      </li>
                    )
                  );
                })}
              </ul>
            </li>
          ))}
        </ul>
      )}
    </ListCard>
  );
}
