/*
 * Shows the ranking as a paged table, with its rules, filters and summary figures above it.
 * Neither the order nor the filtering is worked out here: `list` and `summary` arrive finished,
 * and what the user changes goes up through callbacks. The view comes back down as props, and from
 * it the page is cut out of the list. Phones get two columns with a block of scores under the
 * name, other screens the full set of columns.
 */
import { Trophy } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { FilterBar } from '@/ui/FilterBar';
import { Notice } from '@/ui/Notice';
import { Pager } from '@/ui/Pager';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { useIsPhone } from '@/ui/useMediaQuery';
import { Slope, showMark } from './figures';
import { RankingRules } from './RankingRules';
import { type SnbpConfig, type SnbpRankedStudent, snbpQuotaPercent } from './ranking';
import { cutsOff, type RankingFilter, type RankingSummary } from './rankingList';
import type { Snbp } from './useSnbp';

/** How the ranking is looked at. */
export interface RankingView extends Omit<RankingFilter, 'search'> {
  /**
   * Counted from 1. It may point past the end once a filter shortens the list, so `RankingTab`
   * limits it before use.
   */
  page: number;
  pageSize: number;
}

/**
 * "Semua" stands for no narrowing, in the grade and in the major alike.
 */
export const FIRST_RANKING_VIEW: RankingView = { tingkat: 'Semua', jurusan: 'Semua', page: 1, pageSize: 50 };

interface RankingTabProps {
  snbp: Snbp;
  /**
   * The whole filtered list, not one page of it: the pager needs its length, and the cut-off line
   * needs the neighbour across a page break.
   */
  list: readonly SnbpRankedStudent[];
  summary: RankingSummary;
  search: string;
  onSearch: (search: string) => void;
  view: RankingView;
  onView: (changes: Partial<RankingView>) => void;
  openStudent: (nis: string) => void;
}

/** Who is in, and by how much. */
export function RankingTab({ snbp, list, summary, view, onView, ...props }: RankingTabProps) {
  // Two sets of rules are in play: `snbp.config` feeds the controls being edited, while `rules`
  // decides the quota label, the cut-off line and the column titles of the list below.
  const { scope, rules, isLoading } = snbp;
  const { tingkat, jurusan, pageSize } = view;
  const isPhone = useIsPhone();
  // Keeps the page within the list: 120 students at 50 a page make 3 pages, so a stored page 5
  // becomes 3. An empty list would give 0 pages; the inner maximum makes that 1, so `start` can't
  // go below 0.
  const page = Math.min(view.page, Math.max(1, Math.ceil(list.length / pageSize)));
  // Index of the page's first student in `list`: page 3 at 50 a page starts at 100.
  const start = (page - 1) * pageSize;
  // The search is kept apart from the view, so it is joined to the grade and major here before
  // asking whether a cut-off line makes sense for this filter and grouping.
  const hasCutOff = cutsOff({ tingkat, jurusan, search: props.search }, rules.groupMode);
  /** The last one who is in, where the next of the group is out. */
  const isLastIn = (at: number) => {
    // Takes an index into the whole list, so callers add `start` to a row's place on the page. If
    // places 1 and 2 of a group are in and 3 is out, index 1 gets the line. A neighbour from
    // another group doesn't count, and the last student of the list has no neighbour and gets no
    // line.
    const [student, next] = [list[at], list[at + 1]];
    return (
      hasCutOff && student?.isKuotaEligible && next?.groupKey === student.groupKey && !next.isKuotaEligible
    );
  };
  return (
    <div className="space-y-4">
      <RankingRules
        config={snbp.config}
        mapels={snbp.mapels}
        onChange={changes => {
          snbp.change(changes);
          // An empty array is truthy, so clearing the supporting subjects also returns to page 1.
          // Changes to accreditation, bonus or semester range leave the page alone.
          if (changes.groupMode || changes.mapelPendukung) onView({ page: 1 });
        }}
      />
      <div className="flex flex-wrap items-center gap-2">
        <SegmentedControl
          label="Tingkat"
          options={[
            { value: 'Semua', label: 'Semua' },
            ...(['XII', 'XI', 'X'] as const).map(value => ({
              value,
              label: isPhone ? value : `Kelas ${value}`,
            })),
          ]}
          value={tingkat}
          onChange={next => onView({ tingkat: next, page: 1 })}
          wide={isPhone}
        />
        <FilterBar
          className="flex-1 sm:justify-end"
          active={jurusan === 'Semua' ? 0 : 1}
          search={
            <SearchField value={props.search} onChange={props.onSearch} placeholder="Cari nama / NIS..." />
          }
        >
          {snbp.majors.length > 1 && (
            <CustomDropdown
              aria-label="Filter Jurusan"
              options={[{ value: 'Semua', label: 'Semua Jurusan' }, ...snbp.majors]}
              value={jurusan}
              onChange={next => onView({ jurusan: next, page: 1 })}
            />
          )}
        </FilterBar>
      </div>
      {!scope.isLeader && (
        <Notice>
          Peringkat & kuota di bawah khusus rombel binaan Anda ({scope.classes.join(', ')}). Peringkat paralel
          resmi seluruh angkatan diakses Admin / Kepala Sekolah.
        </Notice>
      )}
      <Figures
        label="Ringkasan peringkat"
        loading={isLoading && list.length === 0}
        figures={[
          { key: 'total', label: 'Total Siswa', value: summary.total, note: `${summary.scored} ada nilai` },
          {
            key: 'kuota',
            label: `Kuota (${snbpQuotaPercent(rules.akreditasi, rules.bonusErapor)}%)`,
            value: `${summary.eligible} / ${summary.quota}`,
            note: 'Bulat atas SNPMB',
          },
          {
            key: 'batas',
            label: 'Batas (Cutoff)',
            value: showMark(summary.cutoff),
            note: 'Terendah eligible',
          },
          {
            key: 'rata',
            label: 'Rata² Eligible',
            value: showMark(summary.average),
            note: 'Tie-break: pendukung',
          },
        ]}
      />
      <Card flush>
        {list.length === 0 ? (
          <Nobody isLoading={isLoading} />
        ) : (
          <Table
            label="Peringkat paralel"
            columns={isPhone ? CARD : columnsOf(rules)}
            card={isPhone ? Scores : undefined}
            rows={list.slice(start, start + pageSize)}
            rowKey={student => student.nis}
            onRowClick={student => props.openStudent(student.nis)}
            rowClass={(student, at) =>
              cx(
                student.isKuotaEligible && (isPhone ? 'bg-good-soft' : '*:bg-good-soft'),
                isLastIn(start + at) && (isPhone ? 'border-good border-b-2' : '*:border-b-2 *:border-b-good'),
              )
            }
          />
        )}
      </Card>
      {list.length > 0 && (
        <Pager
          numbered
          page={page}
          pageSize={pageSize}
          total={list.length}
          sizes={[25, 50, 100]}
          onPageSize={size => onView({ pageSize: size })}
          onChange={next => onView({ page: next })}
          range={(first, last, total) => (
            <>
              Menampilkan{' '}
              <b>
                {first}–{last}
              </b>{' '}
              dari <b>{total}</b> siswa
            </>
          )}
        />
      )}
    </div>
  );
}

/**
 * An empty list alone doesn't tell whether there is nobody or the data is still on its way, hence
 * the flag.
 */
function Nobody({ isLoading }: { isLoading: boolean }) {
  if (!isLoading)
    return <EmptyState icon={Trophy} title="Belum ada siswa dengan data nilai pada filter ini." />;
  return (
    <>
      <p role="status" className="px-4 pt-4 text-muted text-sm">
        Memuat data peringkat...
      </p>
      <SkeletonRows />
    </>
  );
}

/**
 * A single semester has no trend, so null is passed on in place of a slope that would look like a
 * real value.
 */
const slopeOf = ({ semesters, slopeSemua }: SnbpRankedStudent) => (semesters.length > 1 ? slopeSemua : null);

/**
 * Shared by the table's status column and the phone card, so both name a student's standing alike.
 */
const status = (student: SnbpRankedStudent) =>
  student.isKuotaEligible ? <Badge tone="good">Eligible</Badge> : <Badge>Cadangan</Badge>;

/**
 * Depends on the rules because the weight in a title does: the average of all subjects counts 100%
 * alone and 50% beside supporting subjects.
 */
const columnsOf = ({ mapelPendukung }: SnbpConfig): Column<SnbpRankedStudent>[] => [
  {
    key: 'rank',
    title: 'Rank',
    width: 64,
    // The name is there for screen readers only, so that the rank isn't read out as a bare number.
    cell: student => (
      <>
        #{student.rankParalel}
        <span className="sr-only"> {student.nama}</span>
      </>
    ),
  },
  {
    key: 'kelompok',
    title: 'Kelompok',
    // The group's quota over its size: 40/100 means 40 places for 100 students.
    cell: student => (
      <span className="whitespace-nowrap">
        {student.groupKey}{' '}
        <span className="text-muted text-xs">
          ({student.kuotaKelompok}/{student.totalKelompok})
        </span>
      </span>
    ),
  },
  { key: 'nis', title: 'NIS', cell: student => <span className="tabular-nums">{student.nis}</span> },
  { key: 'nama', title: 'Nama Siswa', cell: student => <span className="font-medium">{student.nama}</span> },
  {
    key: 'kelas',
    title: 'Kelas',
    cell: student => <span className="whitespace-nowrap">{student.kelasEfektif}</span>,
  },
  {
    key: 'sem',
    title: 'Sem',
    numeric: true,
    // An "L" follows the number when marks still in progress are among those used, so 5 semesters
    // with such marks read "5L".
    cell: student => (
      <>
        {student.usedSemCount}
        {student.liveCount > 0 && (
          <abbr title="Termasuk nilai aktif" className="ml-0.5 text-good text-xs no-underline">
            L
          </abbr>
        )}
      </>
    ),
  },
  {
    key: 'semua',
    title: `Semua (${mapelPendukung.length > 0 ? 50 : 100}%)`,
    numeric: true,
    // The average as it is, not multiplied by the percentage in the title.
    cell: student => showMark(student.avgSemuaMapel),
  },
  {
    key: 'pendukung',
    title: 'Pendukung (50%)',
    numeric: true,
    cell: student => showMark(student.avgPendukung),
  },
  {
    key: 'skor',
    title: 'Skor Akhir',
    numeric: true,
    cell: student => <b>{showMark(student.skorKomposit)}</b>,
  },
  { key: 'tren', title: 'Tren', numeric: true, cell: student => <Slope value={slopeOf(student)} /> },
  { key: 'status', title: 'Status Kuota', cell: status },
];

/**
 * The phone columns need nothing from the rules and so are a constant. What doesn't fit here is
 * shown by `Scores`.
 */
const CARD: Column<SnbpRankedStudent>[] = [
  {
    key: 'nama',
    title: 'Nama Siswa',
    cell: student => (
      <>
        <span className="mr-1.5 text-muted tabular-nums">#{student.rankParalel}</span>
        {student.nama}
      </>
    ),
  },
  {
    key: 'skor',
    title: 'Skor Akhir',
    phone: 'side',
    // Score and standing share one cell, since the card has no status column of its own.
    cell: student => (
      <span className="flex items-center gap-2 pr-2">
        <b className="tabular-nums">{showMark(student.skorKomposit)}</b>
        {status(student)}
      </span>
    ),
  },
];

/** What stands under the name on phones. */
const Scores = (student: SnbpRankedStudent) => (
  <div className="text-muted text-xs tabular-nums">
    <p>{[student.kelasEfektif, student.nis, student.groupKey].join(' • ')}</p>
    <p className="mt-0.5 flex flex-wrap gap-x-3">
      <span>Semua {showMark(student.avgSemuaMapel)}</span>
      <span>Pendukung {showMark(student.avgPendukung)}</span>
      <span>
        {student.usedSemCount}s • <Slope value={slopeOf(student)} decimals={1} />
      </span>
    </p>
  </div>
);
