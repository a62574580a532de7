/*
 * Gathers what marking one class in one subject needs and passes it to `MarkingSheet`: the roll,
 * today's permits, recent departures and the state of the lesson. The roll and the permits hold
 * the sheet back; departures do not and start as an empty list. If the sheet opens without
 * permits, it carries a warning with a button to load them again.
 */
import { useQuery } from '@tanstack/react-query';
import { Users } from 'lucide-react';
import { useIfThere } from '@/core/backend/useIfThere';
import { parseDay, slashDate } from '@/core/lib/dates';
import { activePeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Notice } from '@/ui/Notice';
import { SkeletonRows } from '@/ui/Skeleton';
import { classRoll } from '../shared/taughtLessons';
import { MarkingSheet } from './MarkingSheet';
import { recentDepartures, todaysPermits, useLessonState } from './queries';
import { useStudentCalls } from './useStudentCalls';

interface LessonRollProps {
  teacher: SessionUser;
  mapel: string;
  kelas: string;
  today: string;
}

/** Everything that belongs to the chosen lesson: loads it and hands it to the sheet on which it is marked. */
export function LessonRoll({ teacher, mapel, kelas, today }: LessonRollProps) {
  const { id_sekolah } = teacher;
  // Names the lesson for both the state query and the sheet. The day is written with slashes here,
  // while the permits query takes `today` as it came.
  const lesson = {
    id_sekolah,
    kelas,
    mapel,
    tanggal: slashDate(parseDay(today)),
    ...activePeriod(teacher),
  };
  const roll = useQuery(classRoll(id_sekolah, kelas));
  // Used twice: for the marks the sheet begins with, and again through `readPermits`, which asks
  // anew when the device is online and otherwise settles for what is already loaded.
  const permits = useQuery(todaysPermits(id_sekolah, kelas, today));
  const departures = useQuery(recentDepartures(id_sekolah, kelas));
  const state = useLessonState(lesson);
  useStudentCalls(teacher, kelas);

  // Permits are judged through `useIfThere` here but by `permits.data` in the warning, which is
  // how the sheet can be open and still say that they are missing.
  const isLoading = useIfThere(permits).data === undefined || roll.isLoading;

  return (
    <section>
      <AsyncView
        // Without its permits the roll would begin with marks missing.
        query={{ ...roll, data: isLoading ? undefined : roll.data }}
        errorTitle="Daftar siswa belum bisa dimuat"
        loading={
          <Card flush>
            <SkeletonRows rows={8} />
          </Card>
        }
        empty={
          <Card>
            <EmptyState icon={Users} title="Kelas Masih Kosong" />
          </Card>
        }
      >
        {students => (
          <MarkingSheet
            teacher={teacher}
            lesson={lesson}
            roll={students}
            permits={permits.data ?? []}
            readPermits={async () => (navigator.onLine ? await permits.refetch() : permits).data ?? []}
            departures={departures.data ?? []}
            state={state}
            warning={
              !permits.data && (
                <Notice
                  tone="attention"
                  action={
                    <Button size="sm" busy={permits.isFetching} onClick={() => permits.refetch()}>
                      Coba lagi
                    </Button>
                  }
                >
                  Izin siswa hari ini belum bisa dimuat. Siswa yang berizin belum ditandai.
                </Notice>
              )
            }
          />
        )}
      </AsyncView>
    </section>
  );
}
