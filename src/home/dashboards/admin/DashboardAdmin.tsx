/*
 * Puts together the dashboard for administrators: attendance of today, counts, shortcuts, two
 * charts, recent activity and the list of absent students. DashboardAdmin waits for a session
 * record and hands it to Dashboard, which starts the queries side by side and gives each card its
 * own share of the results. Some answers serve several places: the class list feeds two tiles, the
 * chart and the sentence about unmarked classes. Each part copes with figures that have not
 * arrived, so that one slow query doesn't hold back the page.
 */
import { useQuery } from '@tanstack/react-query';
import {
  CalendarRange,
  GraduationCap,
  KeyRound,
  Presentation,
  Settings,
  UserPlus,
  UsersRound,
} from 'lucide-react';
import { lazy, Suspense, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { pruneAuditLogsMonthly } from '@/core/audit/logger';
import { parseDay } from '@/core/lib/dates';
import { studentCount } from '@/core/lib/kelasUtils';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { useToday } from '@/core/lib/useToday';
import { normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { unledClasses } from '@/homeroom/shared/unledClasses';
import { freeDay } from '@/timetable/shared/freeDay';
import { useIsUnplanned } from '@/timetable/shared/hasTimetable';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button, ButtonLink } from '@/ui/Button';
import { ChartFrame } from '@/ui/ChartFrame';
import { EmptyState } from '@/ui/EmptyState';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { Skeleton } from '@/ui/Skeleton';
import { StatTile } from '@/ui/StatTile';
import { OfficeGreeting } from '../DashboardHeader';
import { GenderChart } from '../GenderChart';
import { type QuickLink, QuickLinks } from '../QuickLinks';
import { RecentActivity } from '../RecentActivity';
import { usePeriodDialog } from '../usePeriodDialog';
import { PresenceToday } from './PresenceToday';
import { missingClasses, PRESENCE_COLORS } from './presence';
import { absentToday, classGenders, presenceOfToday, teacherCount, usePresenceTrend } from './queries';
import { settingsReminder } from './reminder';
import { SiswaAbsenModal } from './SiswaAbsenModal';

/**
 * React's lazy wants a module with a default export, and this one exports by name, so the import
 * is wrapped. The code is fetched at the first render of the component, which here means only when
 * some class turns up in the unled list.
 */
const UnledPermits = lazy(async () => ({
  default: (await import('@/homeroom/shared/UnledPermits')).UnledPermits,
}));
/**
 * Kept out of the page's own code because the charts module brings in the whole chart library.
 */
const PresenceTrend = lazy(async () => ({ default: (await import('../charts')).PresenceTrend }));

const OWNERS = ['system_owner', 'super_admin'];
/**
 * Includes the owners, so a role added to OWNERS also gets the links meant for leaders.
 */
const LEADERS = [...OWNERS, 'admin_akademik', 'kepala_sekolah'];

/**
 * A link is shown to whoever holds at least one of its roles. A "guru" without another role sees
 * only Kelola Siswa, an "admin_tu" only Jadwal Master. Two entries lead to the same path, which is
 * why they are told apart by label.
 */
const LINKS: (QuickLink & { roles: readonly string[] })[] = [
  { label: 'Tambah Akun', path: '/akun', icon: UserPlus, roles: OWNERS },
  { label: 'Reset Sandi', path: '/akun', icon: KeyRound, roles: OWNERS },
  { label: 'Kelola Siswa', path: '/siswa', icon: GraduationCap, roles: [...LEADERS, 'guru'] },
  {
    label: 'Jadwal Master',
    path: '/jadwal-master',
    icon: CalendarRange,
    roles: [...LEADERS, 'admin_tu', 'staf_tu'],
  },
  { label: 'Pengaturan', path: '/pengaturan', icon: Settings, roles: OWNERS },
];

/** Three tiles side by side on a phone: most labels need two lines there, and the figures stay level. */
const NARROW = 'max-sm:p-3 max-sm:*:first:h-10 max-sm:*:first:items-start';

/**
 * Needs a record that is there: nearly every hook below builds its query from it.
 */
function Dashboard({ record }: { record: SessionUser }) {
  const navigate = useNavigate();
  const today = useToday();
  const [isListOpen, setListOpen] = useState(false);
  // Runs once the page has been mounted, not at each render. The void drops the call's result,
  // because React would take a returned value for a cleanup function.
  useEffect(() => void pruneAuditLogsMonthly(), []);
  usePeriodDialog(record, {
    advice:
      'Mohon atur terlebih dahulu untuk memastikan seluruh alur data berjalan pada rentang waktu yang benar.',
    button: 'Atur Sekarang ➔',
    // navigate may return a promise; nothing here waits for it.
    mend: () => void navigate('/pengaturan'),
  });

  const total = useQuery(studentCount(record.id_sekolah));
  // Besides the chart, the names in this answer supply the number of classes and the list that
  // attendance is checked against.
  const genders = useQuery(classGenders(record));
  const teachers = useQuery(teacherCount(record));
  const marked = useQuery(presenceOfToday(record, today));
  // The list of names is only asked for while the panel is open. The spread has to come first, so
  // that this enabled wins over one in the options.
  const absent = useQuery({ ...absentToday(record, today), enabled: isListOpen });
  // Asks for today with the same options as the query above, so the ring and the last point of the
  // trend draw on one cached answer.
  const trend = usePresenceTrend(record, today);
  const free = useQuery(freeDay(record, today));
  const unled = useQuery(unledClasses(record.id_sekolah));

  // Stays undefined until the classes are there. An empty array would instead read as a school
  // with no classes, and the tiles would show 0 in place of a dash.
  const classes = genders.data?.map(({ name }) => name);
  const students = total.data;
  const presence = marked.data;
  const isPurged = useIsPurged(record.id_sekolah, record);
  const isUnplanned = useIsUnplanned(record, presence?.kelas);
  // The first reason that holds is the one shown: a closed semester goes before a holiday, and a
  // holiday before an unplanned timetable. On a holiday in a closed semester only the closing is
  // told. With no reason the value is falsy, and the classes are compared below.
  const reason =
    (isPurged && 'Semester ini sudah ditutup dan diarsipkan.') ||
    (free.data && `Hari libur: ${free.data}.`) ||
    (isUnplanned && 'Jadwal pelajaran semester ini belum disusun.');
  // Where a class has been marked there is school, whatever calendar and timetable say.
  const missing =
    reason && presence?.kelas.length === 0
      ? reason
      : classes && presence && missingClasses(classes, presence.kelas);
  // The reminder reads month and year from a Date, while today is kept as a day string for the
  // query keys.
  const reminder = settingsReminder(record, parseDay(today));
  // The roles in LINKS are compared with this normalized form, not with the role as the record
  // stores it.
  const roles = normalizeRoles(record.role);

  // A dash stands for a figure that isn't known, whether its query is still out or has failed;
  // because of ?? a real 0 is shown as 0. The trend counts as empty only when each of its days has
  // neither present nor absent students, so one marked day is enough to draw it.
  return (
    <Page>
      <OfficeGreeting record={record} note="Administrator System" />
      {reminder && (
        <Notice tone={reminder.type === 'danger' ? 'trouble' : 'attention'} title={reminder.title}>
          <p>{reminder.message}</p>
          <ButtonLink to="/pengaturan" size="sm" className="my-1.5">
            Perbaiki →
          </ButtonLink>
        </Notice>
      )}
      <div className="max-lg:whole-words gap-3 [--share:30%] lg:grid lg:grid-cols-5 lg:gap-4">
        <PresenceToday
          className="max-lg:basis-full! lg:col-span-2"
          presence={presence}
          students={students}
          missing={missing}
          loading={marked.isLoading || total.isLoading}
        />
        <StatTile
          className={NARROW}
          label="Total Siswa"
          icon={GraduationCap}
          value={students ?? '—'}
          change={`${classes?.length ?? '—'} rombongan belajar`}
          loading={total.isLoading}
        />
        <StatTile
          className={NARROW}
          label="Tenaga Pendidik"
          icon={UsersRound}
          value={teachers.data ?? '—'}
          change="Guru & Staf Terdaftar"
          loading={teachers.isLoading}
        />
        <StatTile
          className={NARROW}
          label="Rombel Aktif"
          icon={Presentation}
          value={classes?.length ?? '—'}
          change="Kelas yang beroperasi"
          loading={genders.isLoading}
        />
      </div>
      <QuickLinks links={LINKS.filter(link => link.roles.some(role => roles.includes(role)))} />
      {unled.data && unled.data.length > 0 && (
        <Suspense>
          <UnledPermits user={record} classes={unled.data} />
        </Suspense>
      )}
      <div className="grid gap-4 lg:grid-cols-2">
        <ChartFrame
          title={
            <>
              Tren Kehadiran{' '}
              <Badge tone="good" className="ml-1">
                <span className="size-1.5 animate-pulse rounded-full bg-good" />
                Live
              </Badge>
            </>
          }
          note="7 hari terakhir — Hadir vs Tidak Hadir"
          summary={presence ? `Hari ini ${presence.hadir} siswa hadir dan ${presence.absen} tidak hadir` : ''}
          legend={[
            { label: 'Hadir', color: PRESENCE_COLORS.hadir },
            { label: 'Tidak Hadir', color: PRESENCE_COLORS.absen },
          ]}
          actions={
            <Button size="sm" onClick={() => setListOpen(true)}>
              Detail Siswa Absen
            </Button>
          }
        >
          <AsyncView
            query={trend}
            errorTitle="Tren kehadiran belum bisa dimuat"
            loading={<Skeleton className="size-full" />}
            isEmpty={days => days.every(({ hadir, absen }) => hadir + absen === 0)}
            empty={<EmptyState title="Belum ada data presensi." />}
          >
            {days => <PresenceTrend days={days} />}
          </AsyncView>
        </ChartFrame>
        <GenderChart title="Distribusi Siswa" tag="Demografi" query={genders} />
      </div>
      <RecentActivity
        record={record}
        title="Aktivitas Terbaru"
        actions={
          <ButtonLink to="/pengaturan" variant="ghost" size="sm">
            Lihat Semua
          </ButtonLink>
        }
      />
      <SiswaAbsenModal isOpen={isListOpen} onClose={() => setListOpen(false)} query={absent} />
    </Page>
  );
}

/** The home page of school leaders and administrators. */
export function DashboardAdmin() {
  // The check stands out here because Dashboard calls hooks, and hooks must not come after an
  // early return. Without a session nothing is drawn and no query starts.
  const record = useSession();
  return record && <Dashboard record={record} />;
}
