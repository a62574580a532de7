/*
 * Builds the home page of the school's office: shortcuts, announcements, four figures, a chart of
 * boys and girls, and recent activity. The figures come from three independent queries, so a slow
 * or failed one leaves the other tiles alone. The student query serves two tiles and the chart,
 * which therefore agree with each other. Opening the page also starts the pruning of the audit
 * log.
 */
import { useQuery } from '@tanstack/react-query';
import {
  BookCopy,
  GraduationCap,
  IdCard,
  Mail,
  Presentation,
  Shuffle,
  UserRoundCog,
  UsersRound,
} from 'lucide-react';
import { useEffect } from 'react';
import { pruneAuditLogsMonthly } from '@/core/audit/logger';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { Badge } from '@/ui/Badge';
import { Page } from '@/ui/Page';
import { StatTile } from '@/ui/StatTile';
import { AnnouncementBoard } from '../AnnouncementBoard';
import { OfficeGreeting } from '../DashboardHeader';
import { GenderChart } from '../GenderChart';
import { type QuickLink, QuickLinks } from '../QuickLinks';
import { RecentActivity } from '../RecentActivity';
import { usePeriodDialog } from '../usePeriodDialog';
import { announcements, enrolledStudents, staffCount, transferCount } from './queries';

/**
 * Kept outside the component, so it isn't built anew on each render.
 */
const LINKS: QuickLink[] = [
  { label: 'Buku Induk Siswa', path: '/tu', icon: BookCopy },
  { label: 'Pusat Persuratan', path: '/surat', icon: Mail },
  { label: 'Mutasi & Alumni', path: '/mutasi', icon: Shuffle },
  { label: 'Data Pegawai', path: '/pegawai', icon: UserRoundCog },
  { label: 'Cetak ID Card', path: '/idcard', icon: IdCard },
];

function Dashboard({ record }: { record: SessionUser }) {
  // The empty list ties this to the opening of the page, not to its renders. `void` drops the
  // promise: an effect may return nothing but a cleanup function, and the page doesn't wait for
  // the result.
  useEffect(() => void pruneAuditLogsMonthly(), []);
  usePeriodDialog(record, {
    advice: 'Mohon hubungi Admin untuk mengatur agar sistem berjalan lancar.',
    button: 'Tutup',
  });
  const students = useQuery(enrolledStudents(record));
  const staff = useQuery(staffCount(record));
  const transfers = useQuery(transferCount(record));
  // Undefined until the students are loaded. The tiles use `??`, so a school without classes shows
  // 0 and the dash is kept for "not known". The chart gets the whole query with this as its data,
  // which keeps the loading and error state but leaves out the total.
  const classes = students.data?.classes;

  // The useQuery call inside the markup is a hook like those above and must not end up behind a
  // condition.
  return (
    <Page>
      <OfficeGreeting record={record} note="Staf Tata Usaha" />
      <QuickLinks links={LINKS} />
      <AnnouncementBoard query={useQuery(announcements(record))} note="Informasi terbaru untuk Guru & Staf" />
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4 lg:gap-4">
        <StatTile
          label="Siswa Aktif"
          icon={GraduationCap}
          value={students.data?.total ?? '—'}
          change={`Tersebar di ${classes?.length ?? '—'} rombongan belajar`}
          loading={students.isLoading}
        />
        <StatTile
          label="Total Pegawai"
          icon={UsersRound}
          value={staff.data ?? '—'}
          change="Guru & Staf TU Terdata"
          loading={staff.isLoading}
        />
        <StatTile
          label="Rombel / Kelas"
          icon={Presentation}
          value={classes?.length ?? '—'}
          change="Tahun Ajaran Berjalan"
          loading={students.isLoading}
        />
        <StatTile
          label="Mutasi Siswa"
          icon={Shuffle}
          value={transfers.data ?? '—'}
          change="Riwayat mutasi & pindah"
          loading={transfers.isLoading}
        />
      </div>
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <GenderChart
          title="Distribusi Demografi Siswa"
          tag="Buku Induk"
          query={{ ...students, data: classes }}
        />
        <RecentActivity
          record={record}
          title={
            <>
              Aktivitas Sistem Terbaru <Badge>Log Terakhir</Badge>
            </>
          }
        />
      </div>
    </Page>
  );
}

/** The home page of the school's office. */
export function DashboardTU() {
  const record = useSession();
  // Splitting off the inner component lets its hooks and the pruning wait for a session; without
  // one, nothing is drawn and nothing is requested.
  return record && <Dashboard record={record} />;
}
