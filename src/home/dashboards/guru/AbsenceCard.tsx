import { CircleCheck } from 'lucide-react';
import { ATTENDANCE_TONES } from '@/core/lib/attendance';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { SkeletonRows } from '@/ui/Skeleton';
import { QuietLine } from '../QuietLine';
import { ABSENCES, type ClassAbsence } from './teaching';

interface AbsenceCardProps {
  query: { data: ClassAbsence[] | undefined; isError: boolean; isFetching: boolean; refetch: () => unknown };
}

/** In each class the students who are missing most often. */
export function AbsenceCard({ query }: AbsenceCardProps) {
  return (
    <Card
      flush
      title={<>Absensi Kritis {query.data && <Badge className="ml-1">{query.data.length} kelas</Badge>}</>}
    >
      <AsyncView
        query={query}
        errorTitle="Absensi belum bisa dimuat"
        loading={<SkeletonRows rows={2} picture={false} />}
        empty={<QuietLine icon={CircleCheck}>Kehadiran baik di semua kelas</QuietLine>}
      >
        {classes => (
          <ul className="divide-y divide-line border-line border-t">
            {classes.map(({ kelas, most }) => (
              <li key={kelas} className="px-4 py-3 lg:px-5">
                <p className="font-medium">Kelas {kelas}</p>
                <ul className="mt-1 space-y-1">
                  {ABSENCES.map(kind => {
                    const student = most[kind];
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
      </AsyncView>
    </Card>
  );
}
