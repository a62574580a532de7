/*
 * Lays out the staff view: the teachers' attendance counts, the leave requests, the week's
 * discipline trend and the students marked Alpha. StaffTab hands the shared data to its sections,
 * and each section picks the queries it needs, so one that fails or is slow does not hold up the
 * others. Choosing a day, a group or the recap is passed up to the parent. The only state here is
 * whether the full list of absent students is open.
 */
import { CalendarDays, PartyPopper } from 'lucide-react';
import { lazy, useState } from 'react';
import { ifRecorded } from '@/core/lib/coverage';
import type { DayRecord } from '@/core/lib/dayRoll';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChartFrame } from '@/ui/ChartFrame';
import { ErrorState } from '@/ui/ErrorState';
import { Figures } from '@/ui/Figures';
import { isUnread } from '@/ui/isUnread';
import { ListCard } from '@/ui/ListCard';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { SkeletonRows } from '@/ui/Skeleton';
import type { AbsensiGuruGroups, GuruGroup } from '../shared/teacherRadar';
import { DISCIPLINE_SERIES } from './disciplineSeries';
import { LeaveRequests } from './LeaveRequests';
import { PeopleList } from './PeopleList';
import type { CommandCenterData } from './queries';

/**
 * React's lazy needs a module with a default export, so the named chart is wrapped in one. The
 * import starts when the chart is first rendered, and a Suspense boundary above it has to cover
 * the wait.
 */
const DisiplinTrendChart = lazy(() =>
  import('./CommandCenterCharts').then(charts => ({ default: charts.DisiplinTrendChart })),
);

interface StaffTabProps {
  idSekolah: string;
  day: string;
  data: CommandCenterData;
  onDay: (day: string) => void;
  /**
   * Gets only the group's name; the teachers in it are looked up by whoever shows them.
   */
  onGroup: (group: GuruGroup) => void;
  onRecap: () => void;
}

/** Who is at school, who asks to stay away, and which students are missing. */
export function StaffTab({ idSekolah, day, data, onDay, onGroup, onRecap }: StaffTabProps) {
  return (
    <div className="grid items-start gap-4 lg:grid-cols-3 lg:gap-5">
      <div className="min-w-0 lg:col-span-2">
        <Radar data={data} onGroup={onGroup} onRecap={onRecap} />
      </div>
      {/* On phones what waits for a decision comes before what is only to be read. */}
      <div className="min-w-0 lg:sticky lg:top-14 lg:col-start-3 lg:row-span-2 lg:row-start-1">
        <LeaveRequests
          idSekolah={idSekolah}
          day={day}
          requests={data.izin}
          waiting={data.menunggu.data ?? []}
          onDay={onDay}
        />
      </div>
      <div className="min-w-0 space-y-4 lg:col-span-2 lg:space-y-5">
        <DisciplineTrend data={data} />
        <AbsentStudents data={data} />
      </div>
    </div>
  );
}

/**
 * The order here is the order on the screen. Each group is also the key under which its teachers
 * are found in AbsensiGuruGroups, so a tile needs nothing but its name and label.
 */
const TILES: { group: GuruGroup; label: string }[] = [
  { group: 'hadir', label: 'Hadir Tepat' },
  { group: 'terlambat', label: 'Terlambat' },
  { group: 'pulang', label: 'Sudah Pulang' },
  { group: 'sakit', label: 'Sakit/Izin' },
  { group: 'belumAbsen', label: 'Belum Absen' },
];

/**
 * On a holiday the notice appears above the tiles and the count of teachers not yet present loses
 * its trouble tone, since nobody is required to come. The counts themselves stay as they are.
 */
function Radar({
  data: { absensiGuruGroups, libur },
  onGroup,
  onRecap,
}: Pick<StaffTabProps, 'data' | 'onGroup' | 'onRecap'>) {
  // Used twice: called without groups it draws the loading state, and as the child of AsyncView it
  // gets the loaded groups. Both go through the same TILES, so the tiles keep their places when
  // the numbers arrive.
  const tiles = (groups?: AbsensiGuruGroups) => (
    <Figures
      label="Radar Presensi Guru"
      loading={!groups}
      figures={TILES.map(({ group, label }) => ({
        key: group,
        label,
        value: groups?.[group].length,
        note: 'Guru',
        tone: group === 'belumAbsen' && groups?.belumAbsen.length && !libur.data ? 'trouble' : undefined,
        onClick: () => onGroup(group),
      }))}
    />
  );
  return (
    <Card
      title="Radar Presensi Guru"
      note="Status kehadiran real-time hari ini"
      actions={
        <Button size="sm" icon={CalendarDays} onClick={onRecap}>
          Rekap Bulanan
        </Button>
      }
    >
      {libur.data && <Notice className="mb-3">Hari libur: {libur.data}. Guru tidak diwajibkan hadir.</Notice>}
      <AsyncView query={absensiGuruGroups} errorTitle="Presensi guru belum bisa dimuat" loading={tiles()}>
        {tiles}
      </AsyncView>
    </Card>
  );
}

/**
 * The chart's content is also given as text in the summary, one part for each day, such as "Sen:
 * 20 tepat, 2 terlambat, 1 tidak hadir", joined by semicolons. Without points the summary is an
 * empty text.
 */
function DisciplineTrend({ data: { trenDisiplin } }: { data: CommandCenterData }) {
  const { data: points, isFetching, refetch } = trenDisiplin;
  // Tells a failed read from one still under way: the frame counts as loading only while there are
  // no points and no failure. Without this a failed query would go on loading for good instead of
  // offering a retry.
  const isFailed = isUnread(trenDisiplin);
  return (
    <ChartFrame
      title={
        <span className="flex items-center gap-2">
          Tren Kedisiplinan Guru <Badge>7 Hari Terakhir</Badge>
        </span>
      }
      note="Komposisi kehadiran harian guru sepekan terakhir"
      summary={(points ?? [])
        .map(
          ({ name, hadir, terlambat, alpha }) =>
            `${name}: ${hadir} tepat, ${terlambat} terlambat, ${alpha} tidak hadir`,
        )
        .join('; ')}
      legend={DISCIPLINE_SERIES}
      loading={!points && !isFailed}
    >
      {isFailed && (
        <ErrorState
          title="Tren kedisiplinan belum bisa dimuat"
          busy={isFetching}
          onRetry={() => void refetch()}
        />
      )}
      {points && <DisiplinTrendChart data={points} />}
    </ChartFrame>
  );
}

/**
 * Sets both the length of the short list and the number of skeleton rows, so the card keeps about
 * the same height when the students arrive.
 */
const SHOWN_STUDENTS = 5;

/**
 * Numbers the students by their place in the list it is given. The short list is cut from the
 * start, so a student has the same number there as in the full one. The nis is the row key and
 * must not occur twice in one list.
 */
const listed = (students: readonly DayRecord[]) =>
  students.map(({ nis, nama, kelas }, index) => ({
    key: nis,
    lead: index + 1,
    name: nama,
    note: `Kelas ${kelas}`,
    side: <Badge tone="trouble">Alpha</Badge>,
  }));

/**
 * The praise for full attendance goes through ifRecorded along with the rolls, because an empty
 * Alpha list may also mean that nothing has been recorded. Without rolls a neutral sentence stands
 * in its place.
 */
function AbsentStudents({ data: { siswaAlpha, rolls } }: { data: CommandCenterData }) {
  const [isOpen, setOpen] = useState(false);
  // Counts as zero until the query has data, which also keeps the button for the full list away.
  // The comparison with zero matters there: a bare 0 would be printed by React.
  const total = siswaAlpha.data?.length ?? 0;
  return (
    <>
      <ListCard
        title="Siswa Mangkir (Alpha)"
        note="Daftar siswa tanpa keterangan"
        query={siswaAlpha}
        errorTitle="Daftar siswa Alpha belum bisa dimuat"
        loading={<SkeletonRows rows={SHOWN_STUDENTS} />}
        icon={PartyPopper}
        empty={
          rolls
            ? ifRecorded(
                rolls,
                'Disiplin Optimal: Tingkat kehadiran siswa sempurna. Tidak ada catatan Alpha hari ini.',
              )
            : 'Belum ada siswa yang tercatat Alpha.'
        }
        actions={
          total > 0 && (
            <Button size="sm" onClick={() => setOpen(true)}>
              Lihat Semua ({total})
            </Button>
          )
        }
      >
        {students => <PeopleList label="Siswa Alpha" people={listed(students.slice(0, SHOWN_STUDENTS))} />}
      </ListCard>
      <Panel open={isOpen} onClose={() => setOpen(false)} title="Detail Siswa Alpha" closesByButton flush>
        <PeopleList label="Detail Siswa Alpha" people={listed(siswaAlpha.data ?? [])} />
      </Panel>
    </>
  );
}
