/*
 * Builds the teacher's home page, starting from one query for timetable, classes and subjects. Its
 * answer feeds the queries for weak grades and absences, and these wait until it is there. If
 * either comes back empty, a further query finds out how much was recorded at all, which decides
 * whether the page may praise. The cards get their data as props, while the tiles show counts
 * derived here. A purged period hides the grade and absence figures but leaves the timetable in
 * place.
 */
import { useQuery } from '@tanstack/react-query';
import { CalendarDays, CalendarRange, ClipboardX, Clock, Presentation, UserRoundX } from 'lucide-react';
import { DigestPlace } from '@/assistant/shared/DigestPlace';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { ifRecorded } from '@/core/lib/coverage';
import { clockWithColon, weekdayName } from '@/core/lib/dates';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { useClock } from '@/core/lib/useClock';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { useIsUnplanned } from '@/timetable/shared/hasTimetable';
import { Card } from '@/ui/Card';
import { Page } from '@/ui/Page';
import { StatTile } from '@/ui/StatTile';
import { AnnouncementBoard } from '../AnnouncementBoard';
import { Chip, DashboardHeader } from '../DashboardHeader';
import { AbsenceCard } from './AbsenceCard';
import { AgendaCard } from './AgendaCard';
import { GradeCard } from './GradeCard';
import { HomeworkReminder } from './HomeworkReminder';
import {
  agendaMendatang,
  recordsOf,
  seringAbsen,
  staffAnnouncements,
  teaching,
  tugasKosong,
} from './queries';
import { TodaysLessons } from './TodaysLessons';
import { salutation } from './teaching';

/**
 * Built once for the module, because creating a formatter costs far more than using it. No time
 * zone is given, so the date follows the device.
 */
const fullDate = new Intl.DateTimeFormat('id-ID', {
  weekday: 'long',
  day: 'numeric',
  month: 'long',
  year: 'numeric',
});

/**
 * Keeps "not known" apart from zero: undefined gives no text, 3 gives `some`, 0 gives `none`.
 */
const caption = (count: number | undefined, some: string, none: string) =>
  count === undefined ? '' : count > 0 ? some : none;

/**
 * Stands in for praise while the coverage of the records is unknown, since an empty list alone
 * doesn't show that anything was entered.
 */
const NOTHING_FOUND = 'Belum ada temuan';

function Dashboard({ record }: { record: SessionUser }) {
  const now = useClock();
  const today = useToday();
  const taught = useQuery(teaching(record));
  // What follows from the teacher's classes waits for them, and fails with them.
  const before = taught.data ? null : { ...taught, data: undefined };
  // Both hooks run on every render, as React requires. Without taught.data they get a skipToken
  // and send nothing.
  const gradesOfClasses = useQuery(tugasKosong(record, taught.data));
  const absencesOfClasses = useQuery(seringAbsen(record, taught.data));
  // A skipped query is neither loading nor failed, so its card would have nothing to show.
  // `before` lends it the state of the first query instead, with the data taken out because that
  // has another shape.
  const grades = before ?? gradesOfClasses;
  const absence = before ?? absencesOfClasses;

  // Compared as text with `hari` of the timetable rows, so both must spell the days alike.
  const weekday = weekdayName(now);
  // Has three states. While it is undefined, TodaysLessons gets no data, so it can't say "no
  // lessons today" before it is known whether a timetable exists.
  const isUnplanned = useIsUnplanned(record, taught.data?.timetable);
  const none = isUnplanned ? 'Jadwal belum disusun' : 'Tidak ada jadwal';
  // One row is one period: two periods in a row with the same class count as "2 jam" in the tile.
  const lessons = taught.data?.timetable.filter(({ hari }) => hari === weekday);
  const classes = taught.data?.classes.length;
  // From a semester that hasn't begun, records in the archive or no classes at all, nobody concludes that all is well.
  const isPurged = useIsPurged(record.id_sekolah, record);
  // One empty list is enough, as a single request answers for marks and attendance alike. Lists
  // that are loading or failed are undefined and don't count as empty.
  const isFaultless = grades.data?.length === 0 || absence.data?.length === 0;
  // `enabled` has to follow the spread to take effect. isFaultless can't be true before
  // taught.data exists, because `before` carries no data.
  const { data: records } = useQuery({ ...recordsOf(record, taught.data), enabled: isFaultless });
  const ofMarks = (praise: string) => (records ? ifRecorded(records.marks, praise) : NOTHING_FOUND);
  const ofRolls = (praise: string) => (records ? ifRecorded(records.rolls, praise) : NOTHING_FOUND);
  // Undefined, not 0, in a purged period: the tile then shows a dash and no caption, where 0 would
  // lead to praise.
  const weak = isPurged ? undefined : grades.data?.length;
  // Adds up the totals of whole classes, not of the worst students: 8 in one class and 2 in
  // another give 10.
  const alphas = isPurged ? undefined : absence.data?.reduce((sum, { alpha }) => sum + alpha, 0);

  return (
    <Page>
      <DashboardHeader
        title={`Assalamu'alaikum, ${salutation(taught.data?.gender || record.jk || record.gender)} ${record.nama}!`}
        note="Pantau perkembangan siswa di kelas Anda hari ini."
        period={record}
        now={now}
      >
        <Chip icon={CalendarDays}>{fullDate.format(now)}</Chip>
        <Chip icon={Clock}>Waktu Live {clockWithColon(now)} WIB</Chip>
      </DashboardHeader>
      <DigestPlace user={record} />
      <div className="grid gap-4 lg:grid-cols-3">
        <div className="flex flex-col gap-4 lg:col-span-2">
          <TodaysLessons
            record={record}
            query={{ ...taught, data: isUnplanned === undefined ? undefined : lessons }}
            isUnplanned={isUnplanned === true}
            now={now}
            subjects={taught.data?.subjects.filter(subject => subject !== 'Umum').length}
          />
          <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
            <StatTile
              label="Jadwal Hari Ini"
              icon={CalendarRange}
              value={lessons ? `${lessons.length} jam` : '—'}
              change={caption(lessons?.length, weekday, none)}
              loading={taught.isLoading}
            />
            <StatTile
              label="Kelas Diampu"
              icon={Presentation}
              value={classes ?? '—'}
              change={caption(classes, 'Aktif mengajar', 'Tidak mengajar')}
              loading={taught.isLoading}
            />
            <StatTile
              label="Perlu Atensi"
              icon={ClipboardX}
              value={weak ?? '—'}
              change={caption(weak, 'Kosong / di bawah KKM', ofMarks('Semua aman'))}
              tone={weak ? 'attention' : 'neutral'}
              loading={grades.isLoading}
            />
            <StatTile
              label="Total Alpha"
              icon={UserRoundX}
              value={alphas ?? '—'}
              change={caption(alphas, 'Di kelas Anda', ofRolls('Tidak ada alpha'))}
              loading={absence.isLoading}
            />
          </div>
        </div>
        <AgendaCard query={useQuery(agendaMendatang(record, today))} />
      </div>
      {mayOpenPath(record, '/penugasan') && <HomeworkReminder />}
      <AnnouncementBoard query={useQuery(staffAnnouncements(record))} />
      {isPurged ? (
        <Card>
          <PeriodPurgedNotice />
        </Card>
      ) : (
        <div className="grid items-start gap-4 lg:grid-cols-3">
          <GradeCard
            record={record}
            query={grades}
            nothing={ofMarks('Semua nilai lengkap')}
            className="lg:col-span-2"
          />
          <AbsenceCard query={absence} nothing={ofRolls('Kehadiran baik di semua kelas')} />
        </div>
      )}
    </Page>
  );
}

/** A teacher's day at a glance. */
export function DashboardGuru() {
  const record = useSession();
  // The dashboard is a component of its own so that its hooks run with a record at hand; without a
  // session nothing is drawn.
  return record && <Dashboard record={record} />;
}
