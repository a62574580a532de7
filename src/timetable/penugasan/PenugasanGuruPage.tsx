/*
 * Runs the teacher's homework page: key figures, filters, one page of items, the form for a new
 * item, and the view in which a single item is checked. Filter, order and view are local state,
 * and the first two are passed to the queries, so changing them fetches other rows. Which item is
 * open is held in the address instead, and once that item is found its view takes the place of the
 * list. The list component stays mounted meanwhile, so filter, page and scroll position are still
 * there on the way back.
 */
import { useQuery } from '@tanstack/react-query';
import { BookOpenCheck, Plus } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import { useClock } from '@/core/lib/useClock';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { usePenugasanTour, useTourAtOnce } from '@/core/tours/useFeatureTour';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { figureOf } from '@/ui/figureOf';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Pager } from '@/ui/Pager';
import { SkeletonList } from '@/ui/Skeleton';
import { unreadChoices } from '@/ui/unreadChoices';
import type { HomeworkTask } from '../shared/homework';
import { HomeworkFilters, type HomeworkView } from './HomeworkFilters';
import { HomeworkList } from './HomeworkList';
import { NO_FILTER, percentOf } from './homeworkList';
import { countSignatures, deleteHomework } from './mutations';
import { PenugasanTourOverlay } from './PenugasanTourOverlay';
import {
  type HomeworkOrder,
  homeworkFigures,
  homeworkTask,
  homeworkTasks,
  PAGE_SIZE,
  signOffStats,
  teachingChoices,
} from './queries';
import { TerbitkanTugasModal } from './TerbitkanTugasModal';
import { NO_CHOICES } from './teachingChoices';
import { VerifikasiTugasView } from './VerifikasiTugasView';

/**
 * A null sort means that the user has not picked a column.
 */
const FIRST_PAGE: HomeworkOrder = { page: 1, sort: null };
/**
 * The localStorage key under which the chosen view is remembered. Another key would send users
 * back to the cards until they choose again.
 */
const VIEW_KEY = 'tavinelo_penugasan_view';

/**
 * Kept apart from HomeworkPage so that the hooks there can count on a user; without a session
 * nothing of the page is rendered.
 */
export function PenugasanGuruPage() {
  const user = useSession();
  return user && <HomeworkPage user={user} />;
}

/**
 * Counts the signatures, asks, then deletes. An error in any of these steps ends in tellFailure,
 * which is why the caller can drop the promise with `void`.
 */
async function confirmDelete(task: HomeworkTask): Promise<void> {
  try {
    // Read before the question, so that the teacher learns how many signatures would be lost. The
    // same number goes on to deleteHomework.
    const signatures = await countSignatures(task);
    const text = `Seluruh data konfirmasi untuk "${task.judul}" akan dihapus.`;
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      title: 'Hapus Tugas Ini?',
      text: signatures > 0 ? `${text} Saat ini ada ${signatures} paraf orang tua.` : text,
      danger: true,
      restsOn: [],
      confirmButtonText: 'Ya, Hapus',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Cancelling or dismissing the dialog leaves the item untouched.
    if (!isConfirmed) return;
    await deleteHomework(task, signatures);
    // Has no button and closes by itself after 1.5 seconds.
    void dialogService.fire({
      icon: 'success',
      title: 'Tugas Dihapus',
      showConfirmButton: false,
      timer: 1500,
    });
  } catch (error) {
    tellFailure(error, 'Gagal Menghapus');
  }
}

/** An item opens at its top; leaving it leads back to where the list was left. */
function useScrollOfList(isListOpen: boolean): void {
  // A ref, because remembering a position must not cause a render while the user scrolls.
  const left = useRef(0);
  // A layout effect runs before the browser paints, so the page is not seen at the wrong position
  // first. A list left at 1800 opens the item at 0 and returns to 1800.
  useLayoutEffect(() => {
    const page = document.getElementById('main-scroll-container');
    if (isListOpen) page?.scrollTo(0, left.current);
    else page?.scrollTo(0, 0);
    // Read while the list is still there: the item's page is shorter.
    const keep = () => {
      // While an item is open its own scrolling must not overwrite the place kept for the list.
      if (isListOpen) left.current = page?.scrollTop ?? 0;
    };
    page?.addEventListener('scroll', keep);
    return () => page?.removeEventListener('scroll', keep);
  }, [isListOpen]);
}

function HomeworkPage({ user }: { user: SessionUser }) {
  const now = useClock();
  const [filter, setFilter] = useState(NO_FILTER);
  // Read once, on the first render. Anything but 'table', a missing entry included, means cards.
  const [view, setView] = useState<HomeworkView>(() =>
    localStorage.getItem(VIEW_KEY) === 'table' ? 'table' : 'grid',
  );
  const [isCreating, setCreating] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  const taught = useQuery(teachingChoices(user));
  // Until the choices are read, the filters and the form work with NO_CHOICES.
  const choices = taught.data ?? NO_CHOICES;
  const [order, setOrder] = useState<HomeworkOrder>(FIRST_PAGE);
  const tasks = useQuery(homeworkTasks(user, filter, order));
  // These defaults hold until the first answer. The page number comes with the rows, so the pager
  // names the page that is shown and not merely the one asked for.
  const { rows: shown = [], total: found = 0, page = 1 } = tasks.data ?? {};
  const figures = useQuery(homeworkFigures(user, filter));
  // Sign-offs are asked for the rows on this page alone, so they follow after the list has been
  // read.
  const { data: stats } = useQuery(signOffStats(user, shown));

  // In the address, so that the dashboard can lead to one item and the phone's back button leads out of it.
  const [address, setAddress] = useSearchParams();
  // Without an id in the address, get returns null. The rows already shown are passed along with
  // it.
  const { data: opened } = useQuery(homeworkTask(user, address.get('id'), shown));
  // Depends on the item found and not on the address, so the list stays up while an item is being
  // read or if none is found.
  const isListOpen = !opened;
  useScrollOfList(isListOpen);
  const tour = usePenugasanTour();
  // The tour gets isListOpen because the elements with the tour ids are rendered only with the
  // list.
  useTourAtOnce(tour, isListOpen);

  // This return has to stay below the hooks, or opening an item would change how many of them run.
  // Emptying the address parameters leads back to the list.
  if (opened) return <VerifikasiTugasView tugas={opened} user={user} onBack={() => setAddress({})} />;

  // Walks the keys of NO_FILTER and compares with !==, so a search text or a status alone already
  // counts as filtered. A field holding an object or array would need another comparison.
  const isFiltered = Object.entries(NO_FILTER).some(
    ([key, usual]) => filter[key as keyof typeof filter] !== usual,
  );
  // Shared by the button in the header and the one in the empty state.
  const create = () => setCreating(true);

  // Two queries feed the count above the list, as in "12 dari 40 Tugas", so it is held back until
  // both have data. Sorting returns to page 1, since the old page number means nothing in a new
  // order, while turning a page keeps the sort.
  return (
    <Page>
      <div id="tour-hero-penugasan">
        <PageHeader
          title={
            <>
              <Badge tone="accent" icon={BookOpenCheck} className="mb-1 max-sm:hidden">
                Buku Penghubung PR Digital
              </Badge>
              <span className="block">Penugasan Guru & Buku Penghubung Ortu</span>
            </>
          }
          note={
            <span className="max-w-3xl max-sm:hidden sm:block">
              Terbitkan tugas buku cetak/tulis langsung ke ponsel wali murid. Pantau paraf pendampingan orang
              tua secara real-time dan verifikasi buku fisik siswa di kelas.
            </span>
          }
          actions={
            <Button id="tour-btn-buat-tugas" variant="primary" icon={Plus} onClick={create}>
              Terbitkan PR Baru
            </Button>
          }
        />
      </div>
      <Figures
        label="Ringkasan tugas"
        figures={[
          {
            key: 'total',
            label: 'Total Tugas',
            value: figureOf(figures, ({ total }) => total),
            note: figures.data && `(${figures.data.aktif} Aktif)`,
          },
          {
            key: 'paraf',
            id: 'tour-kpi-paraf',
            label: 'Paraf Ortu',
            value: figureOf(figures, ({ ditandatangani, paraf }) => `${percentOf(ditandatangani, paraf)}%`),
            note: 'Rata-rata',
          },
          {
            key: 'buku',
            label: 'Buku Fisik',
            value: figureOf(figures, ({ lengkap }) => lengkap),
            note: 'Lengkap',
          },
          {
            key: 'kelas',
            label: 'Kelas Diampu',
            value: figureOf(taught, ({ classes }) => classes.length),
            note: 'Kelas',
          },
        ]}
      />
      <div id="tour-filter-penugasan">
        <HomeworkFilters
          filter={filter}
          onChange={next => {
            // A narrower filter can have fewer pages: staying on page 5 when the matches fit on
            // one would ask for rows that do not exist. The sort is kept.
            setFilter(next);
            setOrder(current => ({ ...current, page: 1 }));
          }}
          choices={choices}
          error={unreadChoices(taught)}
          view={view}
          onView={next => {
            // Stored as well as set, so that the next visit starts with the same view.
            localStorage.setItem(VIEW_KEY, next);
            setView(next);
          }}
          count={tasks.data && figures.data && `${found} dari ${figures.data.total} Tugas`}
          isFiltered={isFiltered}
        />
      </div>
      <div id="tour-list-penugasan" ref={list} className="scroll-mt-4">
        <AsyncView
          query={tasks}
          errorTitle="Daftar tugas belum bisa dimuat"
          loading={
            <div role="status" aria-label="Memuat daftar tugas PR...">
              <SkeletonList rows={4} />
            </div>
          }
        >
          {() =>
            shown.length > 0 ? (
              <>
                <HomeworkList
                  tasks={shown}
                  stats={stats}
                  now={now}
                  view={view}
                  onOpen={({ id }) => setAddress({ id })}
                  onDelete={task => void confirmDelete(task)}
                  sort={order.sort}
                  onSort={sort => setOrder({ page: 1, sort })}
                />
                <Pager
                  page={page}
                  pageSize={PAGE_SIZE}
                  total={found}
                  onChange={next => setOrder(current => ({ ...current, page: next }))}
                  list={list}
                  className="mt-3"
                />
              </>
            ) : (
              <NoHomework isFiltered={isFiltered} onCreate={create} />
            )
          }
        </AsyncView>
      </div>
      <TerbitkanTugasModal
        open={isCreating}
        onClose={() => setCreating(false)}
        user={user}
        choices={choices}
        error={unreadChoices(taught)}
      />
      <PenugasanTourOverlay
        isOpen={tour.isOpen}
        onClose={() => tour.setIsOpen(false)}
        onComplete={tour.markCompleted}
      />
    </Page>
  );
}

/**
 * Pairs of title and text. The number shown comes from the position, and the title is the React
 * key, so titles must differ.
 */
const STEPS = [
  ['Catat Halaman Buku', 'Tulis instruksi nomor soal dari buku cetak/paket siswa.'],
  ['Paraf Pendampingan', 'Wali murid memeriksa & memberikan tanda tangan digital.'],
  ['Verifikasi di Kelas', 'Guru memeriksa buku fisik saat jam tatap muka.'],
];

/**
 * Stands in for the list once the query has answered with no rows. With a filter set it says that
 * nothing matches and leaves out the three steps; the button to create an item is there in both
 * cases.
 */
function NoHomework({ isFiltered, onCreate }: { isFiltered: boolean; onCreate: () => void }) {
  return (
    <Card>
      <EmptyState
        icon={BookOpenCheck}
        title="Belum Ada Tugas PR Terbit"
        text={
          isFiltered
            ? 'Tidak ada tugas yang cocok dengan filter atau kata kunci pencarian Anda.'
            : 'Mulai buat tugas mandiri buku fisik pertama untuk siswa Anda. Orang tua akan menerima agenda di ponsel dan memberikan paraf pendampingan langsung.'
        }
        action={
          <>
            {!isFiltered && (
              <ol className="mb-5 grid gap-4 text-left sm:grid-cols-3">
                {STEPS.map(([title, text], at) => (
                  <li key={title} className="flex gap-2.5">
                    <span className="grid size-6 shrink-0 place-items-center rounded-full bg-accent-soft font-semibold text-accent-strong text-xs">
                      {at + 1}
                    </span>
                    <span className="text-sm">
                      <b className="font-semibold">{title}</b>
                      <span className="block text-muted">{text}</span>
                    </span>
                  </li>
                ))}
              </ol>
            )}
            <Button icon={Plus} onClick={onCreate}>
              Terbitkan Tugas Pertama
            </Button>
          </>
        }
      />
    </Card>
  );
}
