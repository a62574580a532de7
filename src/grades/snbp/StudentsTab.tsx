/*
 * Shows a searchable, paged list of ranked students beside the analysis of the selected one.
 * Search text, view settings and selection all come in as props, and changes go back through
 * callbacks, so the tab keeps no state of its own. The list is filtered, given a trend for the
 * chosen subject and sorted before one page of it is cut out. The selected student is looked up in
 * the full ranking, apart from that list. The subject picked in the canvas comes back through the
 * same view and changes the trends in the list too.
 */
import { ArrowDownWideNarrow, CalendarDays, Star, TrendingDown, TrendingUp, UserRound } from 'lucide-react';
import { useMemo } from 'react';
import { compareNatural } from '@/core/lib/text';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { ListDetail } from '@/ui/ListDetail';
import { Pager } from '@/ui/Pager';
import { SearchField } from '@/ui/SearchField';
import { SkeletonRows } from '@/ui/Skeleton';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { snbpKelasKey } from './classNames';
import { ALL_CLASSES } from './cohort';
import { showMark } from './figures';
import { type SnbpRankedStudent, trendForMapel } from './ranking';
import { matchesSearch } from './rankingList';
import { StudentCanvas } from './StudentCanvas';
import type { Snbp } from './useSnbp';

/**
 * Used both to cut the page out of the list and by the pager, which must agree on it.
 */
const PAGE_SIZE = 30;

/** How the students are looked at, one by one. */
export interface StudentsView {
  /**
   * ALL_CLASSES switches the filter off; other names are compared by their snbpKelasKey, so case
   * and a leading "Kelas" make no difference.
   */
  kelas: string;
  /**
   * By composite score, or by the slope of the chosen subject's trend.
   */
  sort: 'rank' | 'slope';
  mapel: string;
  /**
   * Counted from 1. It may lie beyond a list that has since become shorter, so the tab limits it
   * before use.
   */
  page: number;
}

interface StudentsTabProps {
  snbp: Snbp;
  search: string;
  /** The same, a moment later: typing doesn't wait for the list. */
  typed: string;
  onSearch: (search: string) => void;
  view: StudentsView;
  /**
   * Takes only the fields that change. A new class or sort order also sends page 1, since the old
   * page number would point at other students.
   */
  onView: (changes: Partial<StudentsView>) => void;
  selected: string | null;
  openStudent: (nis: string) => void;
  isDetailOpen: boolean;
  onCloseDetail: () => void;
}

/**
 * The filter runs first, so trends are worked out only for students who stay in the list. It also
 * makes a new array, which keeps the sort from reordering the shared ranking. Each comparison
 * falls through to the next on a tie: equal slopes are settled by the higher score, and equal
 * scores by name.
 */
function useStudentList(ranked: readonly SnbpRankedStudent[], typed: string, view: StudentsView) {
  const { kelas, sort, mapel } = view;
  return useMemo(() => {
    // Null stands for no filter, which keeps it apart from the key of a class without a name.
    const rombel = kelas === ALL_CLASSES ? null : snbpKelasKey(kelas);
    return ranked
      .filter(
        student =>
          (rombel === null || snbpKelasKey(student.kelasEfektif) === rombel) && matchesSearch(student, typed),
      )
      .map(student => ({ student, trend: trendForMapel(student.semesters, mapel) }))
      .sort(
        (a, b) =>
          (sort === 'slope' && b.trend.slope - a.trend.slope) ||
          b.student.skorKomposit - a.student.skorKomposit ||
          compareNatural(a.student.nama, b.student.nama),
      );
  }, [ranked, typed, kelas, sort, mapel]);
}

/**
 * Derived from the hook, so the props of a row follow whatever the list entries hold.
 */
type ListedStudent = ReturnType<typeof useStudentList>[number];

/** A list of students beside the marks of one of them. */
export function StudentsTab({ snbp, view, onView, selected, ...props }: StudentsTabProps) {
  const list = useStudentList(snbp.ranked, props.typed, view);
  // Searched in the whole ranking rather than in the list, so an opened student stays open when
  // the search or class filter hides their row.
  const student = snbp.ranked.find(({ nis }) => nis === selected);
  const isDesktop = useIsDesktop();
  // With 95 students there are 4 pages, so a stored page 6 is shown as page 4. An empty list has 0
  // pages, and the inner maximum still gives page 1.
  const page = Math.min(view.page, Math.max(1, Math.ceil(list.length / PAGE_SIZE)));
  // Undefined when nobody is selected or the selected number is not in the ranking; the detail
  // then becomes null.
  const canvas = student && (
    <StudentCanvas
      snbp={snbp}
      student={student}
      mapel={view.mapel}
      onMapel={mapel => onView({ mapel })}
      onClose={props.onCloseDetail}
    />
  );
  // On a desktop a selected student is enough to fill the detail. On smaller screens isDetailOpen
  // must be set as well, so that a selection alone does not cover the list.
  return (
    <ListDetail
      title="Kanvas Analisis Siswa"
      onClose={props.onCloseDetail}
      detail={canvas && (isDesktop || props.isDetailOpen) ? canvas : null}
      placeholder={
        <Card>
          <EmptyState
            icon={UserRound}
            title="Pilih Siswa di Samping"
            text="Klik salah satu nama siswa untuk memuat grafik tren & rincian skor SNBP."
          />
        </Card>
      }
      list={
        <Card flush>
          <div className="space-y-2 border-line border-b p-3">
            <SearchField value={props.search} onChange={props.onSearch} placeholder="Cari Nama / NIS..." />
            <div className="flex gap-2">
              <CustomDropdown
                aria-label="Filter Kelas"
                className="min-w-0 flex-1"
                options={snbp.classes}
                value={view.kelas}
                onChange={kelas => onView({ kelas, page: 1 })}
              />
              <Button
                icon={ArrowDownWideNarrow}
                title="Ubah urutan daftar siswa"
                onClick={() => onView({ sort: view.sort === 'rank' ? 'slope' : 'rank', page: 1 })}
              >
                {view.sort === 'rank' ? 'Skor' : 'Tren'}
              </Button>
            </div>
          </div>
          {list.length === 0 ? (
            <Nobody snbp={snbp} />
          ) : (
            <ul aria-label="Siswa" className="divide-y divide-line">
              {list.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map(listed => (
                <li key={listed.student.nis}>
                  <StudentRow
                    {...listed}
                    isChosen={listed.student.nis === selected}
                    onClick={() => props.openStudent(listed.student.nis)}
                  />
                </li>
              ))}
            </ul>
          )}
          {list.length > 0 && (
            <Pager
              className="border-line border-t px-4 py-2"
              page={page}
              pageSize={PAGE_SIZE}
              total={list.length}
              range={(first, last, total) => `${first}–${last} / ${total}`}
              onChange={next => onView({ page: next })}
            />
          )}
        </Card>
      }
    />
  );
}

/**
 * Stands in for the list while it has no entries. Loading is checked first, so the advice on
 * getting marks does not appear before the data has arrived; base.isLoading only decides which
 * waiting text is read.
 */
function Nobody({ snbp: { base, isLoading } }: { snbp: Snbp }) {
  if (isLoading)
    return (
      <>
        <p role="status" className="px-4 pt-4 text-muted text-sm">
          {base.isLoading ? 'Memuat Siswa...' : 'Mengambil ringkasan nilai aktif...'}
        </p>
        <SkeletonRows />
      </>
    );
  return (
    <EmptyState
      title="Belum ada data nilai semester"
      text={
        <>
          Aktifkan <b>Live</b>, jalankan <b>E-Raport (Tutup Semester)</b>, atau gunakan <b>Import Rapor</b>.
        </>
      }
    />
  );
}

interface StudentRowProps extends ListedStudent {
  isChosen: boolean;
  onClick: () => void;
}

/**
 * Two separate judgements meet in a row: trend.isEligible, for the chosen subject, sets the star,
 * arrow and colour, while student.isKuotaEligible sets the badge. One can hold without the other.
 */
function StudentRow({ student, trend, isChosen, onClick }: StudentRowProps) {
  // A direction needs at least two semesters. With fewer, the row gives their number instead, and
  // "Aktif" if liveCount is above zero.
  const { semesters } = student;
  const Arrow = trend.isEligible ? TrendingUp : TrendingDown;
  return (
    <button
      type="button"
      aria-current={isChosen}
      onClick={onClick}
      className={cx(
        'block w-full px-4 py-2.5 text-left transition-colors focus-visible:-outline-offset-2',
        isChosen ? 'bg-accent-soft' : 'hover:bg-sunken',
      )}
    >
      <span className="flex items-start justify-between gap-3">
        <span className="min-w-0">
          <span className="block truncate font-medium text-sm">{student.nama}</span>
          <span className="block truncate text-muted text-xs tabular-nums">
            {student.kelasEfektif} • {student.nis}
          </span>
        </span>
        <span className="shrink-0 text-right tabular-nums">
          <span className="flex items-center justify-end gap-1 font-semibold text-sm">
            {trend.isEligible && (
              <span title="Tren Nilai Kuat">
                <Star className="size-3.5 fill-current text-attention" aria-label="Tren Nilai Kuat" />
              </span>
            )}
            {showMark(student.skorKomposit)}
          </span>
          <span className="block text-muted text-xs">
            #{student.rankParalel}/{student.totalKelompok}
          </span>
        </span>
      </span>
      <span className="mt-1 flex min-h-5 items-center justify-between gap-2 text-xs">
        {semesters.length > 1 ? (
          <span className={cx('flex items-center gap-1', trend.isEligible ? 'text-good' : 'text-trouble')}>
            <Arrow className="size-3.5" aria-hidden />
            {trend.trendStatus}
          </span>
        ) : (
          <span className="flex items-center gap-1 text-muted">
            <CalendarDays className="size-3.5" aria-hidden />
            {semesters.length} Sem ({student.liveCount > 0 ? 'Aktif' : 'Arsip'})
          </span>
        )}
        {student.isKuotaEligible && <Badge tone="good">Eligible</Badge>}
      </span>
    </button>
  );
}
