/*
 * Runs the attendance page: loads the lessons the teacher gives, lets one subject and class be
 * chosen, and shows the roll for them. The choice is kept as raw state and checked against the
 * loaded lessons on each drawing, so what is shown follows the lessons and not just the last tap.
 * A purged period takes the place of the roll, whatever is chosen. The roll is keyed by class and
 * day: a change of either starts it afresh, while a change of subject keeps it mounted.
 */
import { useQuery } from '@tanstack/react-query';
import { ClipboardCheck } from 'lucide-react';
import { useState } from 'react';
import { useLocation } from 'react-router';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonList } from '@/ui/Skeleton';
import { classesIn } from '../shared/lessonChoice';
import { taughtLessons, useRollsAhead } from '../shared/taughtLessons';
import { LessonPicker } from './LessonPicker';
import { LessonRoll } from './LessonRoll';

export function Presensi() {
  const teacher = useSession();
  // Without a session nothing is drawn, so the hooks below can count on a teacher.
  return teacher && <TeacherPresensi teacher={teacher} />;
}

/** What the timetable sends along when a lesson is opened from there. */
type Arrival = { selectedClass?: string; selectedMapel?: string } | null;

function TeacherPresensi({ teacher }: { teacher: SessionUser }) {
  const today = useToday();
  const arrival = useLocation().state as Arrival;
  const options = useQuery(taughtLessons(teacher));
  useRollsAhead(teacher.id_sekolah, options.data);
  // The arrival only gives the first value; later taps replace it.
  const [chosenMapel, setMapel] = useState(arrival?.selectedMapel);
  const [chosenKelas, setKelas] = useState(arrival?.selectedClass);

  const isPurged = useIsPurged(teacher.id_sekolah, teacher);
  const lessons = options.data ?? [];
  // Until a subject is chosen, the first lesson counts as chosen. With no lessons it stays
  // undefined and the page asks for a choice.
  const mapel = chosenMapel ?? lessons[0]?.mapel;
  // A class counts only if it is taught in the current subject. One sent along by the timetable
  // that is not in the list becomes undefined instead of opening a roll.
  const kelas = classesIn(lessons, mapel).find(name => name === chosenKelas);

  return (
    <Page width="text">
      <PageHeader title="Presensi Kehadiran" note="Catat kehadiran siswa di kelas yang Anda ampu." />
      <AsyncView
        query={options}
        loading={<SkeletonList rows={2} />}
        errorTitle="Daftar kelas belum bisa dimuat"
      >
        {() => (
          <>
            <LessonPicker
              lessons={lessons}
              mapel={mapel}
              kelas={kelas}
              onMapel={next => {
                setMapel(next);
                // Keeps the class if the new subject has it too. With 7A and 7B in the old subject
                // and only 7B in the new one, 7B stays and 7A is cleared, so that 7A does not
                // return by itself when the teacher switches back.
                setKelas(classesIn(lessons, next).find(name => name === kelas));
              }}
              onKelas={setKelas}
            />
            {isPurged ? (
              <Card>
                <PeriodPurgedNotice
                  action={
                    <p className="max-w-sm text-balance text-sm">
                      Presensi hari ini dapat dicatat begitu pimpinan sekolah memilih semester baru di
                      Pengaturan.
                    </p>
                  }
                />
              </Card>
            ) : mapel && kelas ? (
              <LessonRoll
                key={`${kelas} ${today}`}
                teacher={teacher}
                mapel={mapel}
                kelas={kelas}
                today={today}
              />
            ) : (
              <Card>
                <EmptyState
                  icon={ClipboardCheck}
                  title="Pilih Mata Pelajaran & Kelas"
                  text={
                    classesIn(lessons, mapel).length > 0
                      ? 'Silakan pilih mata pelajaran dan kelas target di atas untuk mulai mengisi presensi.'
                      : 'Anda belum punya kelas. Minta administrator mengisi mata pelajaran dan kelas pada akun Anda.'
                  }
                />
              </Card>
            )}
          </>
        )}
      </AsyncView>
    </Page>
  );
}
