/*
 * Shows the academic side of the command centre: the trend of average marks, the ranking of
 * classes, the best and weakest students, and today's journals. Everything comes from the queries
 * inside data, and each card handles its own loading, failure and emptiness, so one failed query
 * leaves the cards that do not use it standing. The trend and the student lists share the sorotan
 * query, while the ranking waits for two others. The only state kept here is the subject chosen
 * for the journals.
 */
import { BookOpen, LineChart, Trophy } from 'lucide-react';
import { lazy, useState } from 'react';
import { joined } from '@/core/backend/joined';
import { ifRecorded } from '@/core/lib/coverage';
import { clockWithColon, parseDay } from '@/core/lib/dates';
import { subjectKey, subjectNamer } from '@/core/lib/subjects';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { parseMateriKegiatan } from '@/lessons/shared/journalBody';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { ChartFrame } from '@/ui/ChartFrame';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { ErrorState } from '@/ui/ErrorState';
import { isUnread } from '@/ui/isUnread';
import { showDecimals, showNumber } from '@/ui/numbers';
import { Person } from '@/ui/Person';
import { ScrollBox } from '@/ui/ScrollBox';
import { type Column, Table } from '@/ui/Table';
import { VirtualList } from '@/ui/VirtualList';
import type { JournalRow } from './lessonsOfDay';
import type { CommandCenterData } from './queries';
import type { ClassStanding } from './students';

/**
 * lazy expects a default export, so the named chart is wrapped as one. Its module is fetched only
 * once a trend with marks is drawn.
 */
const AkademikTrendChart = lazy(() =>
  import('./CommandCenterCharts').then(charts => ({ default: charts.AkademikTrendChart })),
);

/** How the classes stand, and what is being taught today. */
export function AcademicTab({ data }: { data: CommandCenterData }) {
  // For a purged period the notice stands in for the trend and the ranking, and the student lists
  // go as well. The journals stay, as they are about today and not about the period's marks.
  return (
    <div className="grid items-start gap-4 lg:grid-cols-3 lg:gap-5">
      <div className="min-w-0 space-y-4 lg:col-span-2 lg:space-y-5">
        {data.isPurged ? (
          <Card>
            <PeriodPurgedNotice />
          </Card>
        ) : (
          <>
            <GradeTrend data={data} />
            <ClassRanking data={data} />
          </>
        )}
      </div>
      <div className="min-w-0 space-y-4 lg:space-y-5">
        <LiveJournal data={data} />
        {!data.isPurged && <Highlights data={data} />}
      </div>
    </div>
  );
}

const shortDay = new Intl.DateTimeFormat('id-ID', { weekday: 'short' });

function GradeTrend({ data: { sorotan } }: { data: CommandCenterData }) {
  // Stays undefined until data has arrived, which is what tells loading apart from a trend without
  // marks.
  const points = sorotan.data?.tren.map(({ tanggal, skor }) => ({
    name: shortDay.format(parseDay(tanggal)),
    skor,
  }));
  // A score of 0 counts as a day without marks. This list serves the summary and the test for
  // emptiness only; the chart still gets every day. With 0, 82 and 0 the summary names one day and
  // the chart is given three points.
  const graded = points?.filter(({ skor }) => skor > 0) ?? [];
  // Switches loading off as well, since a failed query has no points either and the frame would
  // otherwise go on waiting behind the error.
  const isFailed = isUnread(sorotan);
  return (
    <ChartFrame
      title="Tren Nilai Rata-rata Sekolah"
      summary={graded.map(({ name, skor }) => `${name} ${showNumber(skor)}`).join(', ') || 'Belum ada nilai'}
      height={200}
      loading={!points && !isFailed}
    >
      {isFailed && (
        <ErrorState
          title="Tren nilai belum bisa dimuat"
          busy={sorotan.isFetching}
          onRetry={() => void sorotan.refetch()}
          className="py-0!"
        />
      )}
      {points &&
        (graded.length > 0 ? (
          <AkademikTrendChart data={points} />
        ) : (
          <EmptyState icon={LineChart} title="Belum ada data historis akademik" />
        ))}
    </ChartFrame>
  );
}

/**
 * The cut is made before ranks are given, so the table ends at #8 however many classes there are.
 */
const SHOWN_CLASSES = 8;

/**
 * A standing with what the table adds to it: the place in the list and the homeroom teacher's
 * name.
 */
interface RankedClass extends ClassStanding {
  rank: number;
  guru: string;
}

/**
 * Anomalies come first, whatever else is known of the class. Without any, the word Aman still
 * passes through ifRecorded with graded, so that having no anomalies is not by itself enough to be
 * called Aman. Both the table's column and the card use this.
 */
const standingBadge = ({ bermasalah, graded }: RankedClass) =>
  bermasalah > 0 ? (
    <Badge tone="attention">{bermasalah} Anomali</Badge>
  ) : (
    <Badge>{ifRecorded(graded, 'Aman')}</Badge>
  );

const RANKING: Column<RankedClass>[] = [
  {
    key: 'kelas',
    title: 'Kelas',
    cell: ({ rank, kelas }) => (
      <span className="font-medium">
        <span className="mr-3 inline-block w-5 text-muted tabular-nums">#{rank}</span>
        {kelas}
      </span>
    ),
  },
  { key: 'guru', title: 'Wali Kelas', cell: ({ guru }) => guru },
  { key: 'rata', title: 'Rata-rata Skor', numeric: true, phone: 'side', cell: ({ rata }) => <b>{rata}</b> },
  { key: 'status', title: 'Status', cell: standingBadge },
];

/**
 * Joins the standings with the lookup of homeroom teachers. The order is taken over from
 * peringkatKelas and not sorted here, and the rank is simply the position plus one: two classes
 * with the same average in second and third place show #2 and #3. A class without a known teacher
 * gets a dash.
 */
function ClassRanking({ data: { standing, homerooms } }: { data: CommandCenterData }) {
  const ranking = joined([standing, homerooms], ({ peringkatKelas }, teacherOf) =>
    peringkatKelas
      .slice(0, SHOWN_CLASSES)
      .map((entry, index) => ({ ...entry, rank: index + 1, guru: teacherOf(entry.kelas)?.nama ?? '-' })),
  );
  return (
    <Card title="Kinerja Akademik" note="Peringkat rata-rata semua nilai per kelas" flush>
      <AsyncView
        query={ranking}
        errorTitle="Peringkat kelas belum bisa dimuat"
        empty={<EmptyState icon={Trophy} title="Belum ada data nilai yang diproses pada semester ini." />}
      >
        {classes => (
          <Table
            label="Kinerja Akademik"
            columns={RANKING}
            rows={classes}
            rowKey={({ kelas }) => kelas}
            card={entry => (
              <p className="mt-1 flex items-center justify-between gap-3 text-muted text-sm">
                {entry.guru}
                {standingBadge(entry)}
              </p>
            )}
          />
        )}
      </AsyncView>
    </Card>
  );
}

function Highlights({ data: { sorotan } }: { data: CommandCenterData }) {
  // The literal types from as const let key pick a list out of the query's data with its type
  // intact.
  const lists = [
    { title: 'Top 3 Siswa', key: 'teratas', unit: '' },
    { title: 'Bottom 3 Siswa', key: 'terbawah', unit: 'Skor ' },
  ] as const;
  // Each card gets the same query with data narrowed to its own list, so both load, fail and retry
  // together. The optional access leaves data undefined until there is some, and an empty list
  // then shows the empty text. The number before a name is its position in the list as delivered,
  // and a student without a name appears under the NIS.
  return lists.map(({ title, key, unit }) => (
    <Card key={key} title={title}>
      <AsyncView
        query={{ ...sorotan, data: sorotan.data?.[key] }}
        errorTitle="Peringkat siswa belum bisa dimuat"
        // Whoever has a mark stands in both, so nobody is known to be safe here either.
        empty={<p className="text-muted text-sm">Belum ada data peringkat siswa</p>}
      >
        {students => (
          <ol className="space-y-2">
            {students.map(({ nis, nama, kelas, nilai }, index) => (
              <li key={nis}>
                <Person
                  lead={index + 1}
                  name={nama || `Siswa ${nis}`}
                  note={`Kelas ${kelas}`}
                  side={
                    <>
                      {unit}
                      <b className="font-semibold">{showDecimals(Number(nilai))}</b>
                    </>
                  }
                />
              </li>
            ))}
          </ol>
        )}
      </AsyncView>
    </Card>
  ));
}

/**
 * Serves as the option's value and as the mark for no filter, so the comparisons below must use it
 * and not the label.
 */
const ALL = 'Semua';

function LiveJournal({ data: { jurnalHariIni } }: { data: CommandCenterData }) {
  const [mapel, setMapel] = useState(ALL);
  // Entries without a subject are gathered under a dash, which can then be chosen like any other.
  // One namer is made per render and used for all entries, and the Set leaves each resulting name
  // in the list once.
  const subjects = new Set(
    (jurnalHariIni.data ?? []).map(({ mata_pelajaran }) => mata_pelajaran || '-').map(subjectNamer()),
  );
  // A choice that the day lacks stays in sight.
  if (mapel !== ALL) subjects.add(mapel);
  // The filter compares subjectKey on both sides, not the name shown, and puts in the same dash
  // for a missing subject; without that dash, choosing it would find nothing. While the journals
  // are loading, data stays undefined, so the view is not told that the day is empty.
  return (
    <Card title="Live Jurnal" note="Aktivitas KBM Hari Ini" flush>
      <CustomDropdown
        aria-label="Mata Pelajaran"
        options={[{ value: ALL, label: 'Semua Mata Pelajaran' }, ...subjects]}
        value={mapel}
        onChange={setMapel}
        className="px-4 pb-3 lg:px-5"
      />
      <AsyncView
        query={{
          ...jurnalHariIni,
          data: jurnalHariIni.data?.filter(
            entry => mapel === ALL || subjectKey(entry.mata_pelajaran || '-') === subjectKey(mapel),
          ),
        }}
        errorTitle="Jurnal belum bisa dimuat"
        empty={<EmptyState icon={BookOpen} title="Belum ada jurnal" />}
      >
        {entries => (
          <ScrollBox label="Live Jurnal" className="h-96">
            <VirtualList
              label="Live Jurnal"
              items={entries}
              itemKey={({ id_jurnal }) => id_jurnal}
              estimate={104}
            >
              {entry => <JournalEntry entry={entry} />}
            </VirtualList>
          </ScrollBox>
        )}
      </AsyncView>
    </Card>
  );
}

/**
 * One entry of the virtual list, which reckons with a height of 104 before measuring. Cutting the
 * text at two lines keeps long journals from growing far beyond that.
 */
function JournalEntry({ entry }: { entry: JournalRow }) {
  // Topic and description are joined only where both exist: "Pecahan" and "Latihan" give "Pecahan:
  // Latihan", one alone stands without the colon, and neither gives a dash.
  const { topik, uraian } = parseMateriKegiatan(entry.materi_kegiatan);
  return (
    <article className="border-line border-t px-4 py-3 text-sm lg:px-5">
      <p className="flex items-start justify-between gap-3">
        <span className="font-medium">
          Kelas {entry.kelas} · {entry.mata_pelajaran || '-'}
        </span>
        <Badge>{clockWithColon(new Date(entry.created_at))}</Badge>
      </p>
      <p className="mt-0.5 line-clamp-2">{[topik, uraian].filter(Boolean).join(': ') || '-'}</p>
      <p className="mt-0.5 text-muted text-xs">{entry.nama_guru}</p>
    </article>
  );
}
