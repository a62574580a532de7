/*
 * Shows homework items with their deadline and the progress of parents' and teacher's sign-offs,
 * either as a virtual list of cards or as a sortable table. The parent supplies the items, the
 * sign-off counts, the current time and the sort, and receives clicks back as onOpen, onDelete and
 * onSort. The counts arrive separately from the items, so both layouts tell "not read yet" apart
 * from "none so far".
 */
import { BookOpenCheck, Trash2 } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { Progress } from '@/ui/Progress';
import { type Column, type Sort, Table } from '@/ui/Table';
import { useMediaQuery } from '@/ui/useMediaQuery';
import { VirtualList } from '@/ui/VirtualList';
import type { HomeworkTask } from '../shared/homework';
import type { HomeworkView } from './HomeworkFilters';
import { deadlineBadge, NO_SIGN_OFFS, percentOf, type SignOffStats } from './homeworkList';

interface HomeworkListProps {
  tasks: readonly HomeworkTask[];
  /**
   * Keyed by task id. Undefined means the counts are still unread; a task missing from a record
   * that has been read counts as NO_SIGN_OFFS.
   */
  stats: Record<string, SignOffStats> | undefined;
  /**
   * Handed in rather than read here, so that the badges of one render measure against the same
   * moment.
   */
  now: Date;
  view: HomeworkView;
  onOpen: (task: HomeworkTask) => void;
  onDelete: (task: HomeworkTask) => void;
  /**
   * Used by the table alone; the cards keep the order in which the tasks come.
   */
  sort: Sort | null;
  onSort: (sort: Sort) => void;
}

/**
 * Without a deadline this gives a dash. Extra options are merged over day and month, which is how
 * the table adds hour and minute.
 */
const shortDay = (deadline: string | null, options: Intl.DateTimeFormatOptions = {}) =>
  deadline ? new Date(deadline).toLocaleString('id-ID', { day: 'numeric', month: 'short', ...options }) : '-';

/**
 * The wording comes from deadlineBadge, but its tones are narrowed to two: whatever is not trouble
 * turns neutral.
 */
function DeadlineBadge({ task, now }: { task: HomeworkTask; now: Date }) {
  const { text, tone } = deadlineBadge(task.deadline, now);
  // What is due soon is the only loud thing on the page.
  return <Badge tone={tone === 'trouble' ? 'trouble' : 'neutral'}>{text}</Badge>;
}

/** The items as cards, or as a table on wider screens. */
export function HomeworkList(props: HomeworkListProps) {
  // Both queries run before the early return, because hooks must be called in the same order on
  // every render. A screen of 60rem gets two columns of cards and one of 80rem three; below 48rem
  // there is one column, even if the chosen view is the table.
  const isWide = useMediaQuery('(width >= 48rem)');
  const isDesk = useMediaQuery('(width >= 70rem)');
  if (props.view === 'table' && isWide) return <HomeworkTable {...props} />;
  const { tasks, stats, now, onOpen, onDelete } = props;
  return (
    <VirtualList
      label="Daftar tugas"
      items={tasks}
      itemKey={({ id }) => id}
      estimate={290}
      columns={isDesk ? 3 : isWide ? 2 : 1}
      gap={12}
    >
      {task => (
        <HomeworkCard
          task={task}
          stats={stats && (stats[task.id] ?? NO_SIGN_OFFS)}
          now={now}
          onOpen={onOpen}
          onDelete={onDelete}
        />
      )}
    </VirtualList>
  );
}

interface HomeworkCardProps extends Pick<HomeworkListProps, 'now' | 'onOpen' | 'onDelete'> {
  task: HomeworkTask;
  /** Undefined until they have been read. */
  stats: SignOffStats | undefined;
}

/**
 * Stands in for the figures while the counts are unread, so that a missing answer is not taken for
 * zero signatures.
 */
const UNREAD = 'Belum terbaca';

function HomeworkCard({ task, stats, now, onOpen, onDelete }: HomeworkCardProps) {
  // The fallback only gives the bars numbers to draw. The text beside them tests stats itself: 12
  // of 30 reads "12/30 Siswa" with its percentage, and undefined reads as unread.
  const { total, confirmed, verified } = stats ?? NO_SIGN_OFFS;
  return (
    <Card className="flex h-full flex-col">
      <p className="flex flex-wrap items-center gap-1.5">
        <Badge tone="accent">Kelas {task.kelas_id}</Badge>
        <span className="min-w-0 flex-1 truncate text-muted text-sm">{task.mapel}</span>
        <DeadlineBadge task={task} now={now} />
      </p>
      <h2 className="mt-2 line-clamp-2 text-base">{task.judul}</h2>
      {task.guru_nama && <p className="truncate text-muted text-sm">Oleh: {task.guru_nama}</p>}
      <p className="mt-2 mb-3 line-clamp-3 text-sm">
        <span className="text-muted">📖 Petunjuk Buku:</span> {task.instruksi_buku}
      </p>
      <div className="mt-auto space-y-2.5">
        <Progress
          label="Paraf Ortu"
          value={confirmed}
          max={total}
          figure={stats ? `${confirmed}/${total} Siswa (${percentOf(confirmed, total)}%)` : UNREAD}
        />
        <Progress
          label="Periksa Guru"
          tone="good"
          value={verified}
          max={total}
          figure={stats ? `${verified}/${total} Selesai (${percentOf(verified, total)}%)` : UNREAD}
        />
      </div>
      <footer className="mt-3 flex items-center gap-1 border-line border-t pt-2.5">
        <span className="mr-auto text-muted text-sm">Batas: {shortDay(task.deadline)}</span>
        <IconButton icon={Trash2} label="Hapus Tugas" variant="danger" onClick={() => onDelete(task)} />
        <Button size="sm" icon={BookOpenCheck} onClick={() => onOpen(task)}>
          Periksa Buku
        </Button>
      </footer>
    </Card>
  );
}

/**
 * The numbers are written here above a bare bar, percentage on the left and part/total on the
 * right. The label is passed to the bar and not written out as text.
 */
function Share({ label, part, total }: { label: string; part: number; total: number }) {
  return (
    <div className="w-24">
      <p className="flex justify-between text-xs tabular-nums">
        <b>{percentOf(part, total)}%</b>
        <span className="text-muted">
          {part}/{total}
        </span>
      </p>
      <Progress bare label={label} value={part} max={total} className="mt-1" />
    </div>
  );
}

function HomeworkTable({ tasks, stats, now, onOpen, onDelete, sort, onSort }: HomeworkListProps) {
  // Serves both progress columns; `part` picks the count to set against the total. Unread counts
  // give a dash with an explanation as its title, whereas a task without sign-offs gives a share
  // of zero.
  const share = (label: string, { id }: HomeworkTask, part: 'confirmed' | 'verified') => {
    if (!stats) return <span title={UNREAD}>—</span>;
    const own = stats[id] ?? NO_SIGN_OFFS;
    return <Share label={label} part={own[part]} total={own.total} />;
  };
  // Columns with a sortBy can be sorted by it. The two progress columns have none, as their counts
  // are not part of the task rows. The array is rebuilt on each render because its cells close
  // over stats, now and the handlers.
  const columns: Column<HomeworkTask>[] = [
    {
      key: 'judul',
      title: 'Tugas & Petunjuk Buku Fisik',
      width: 300,
      cell: ({ judul, instruksi_buku, guru_nama }) => (
        <div className="w-72 whitespace-normal">
          <span className="font-semibold">{judul}</span>
          <span className="block truncate font-normal text-muted text-sm">{instruksi_buku}</span>
          {guru_nama && (
            <span className="block truncate font-normal text-muted text-xs">Oleh: {guru_nama}</span>
          )}
        </div>
      ),
      // The cell also shows the instruction and the teacher, but the title alone decides the
      // order.
      sortBy: ({ judul }) => judul,
    },
    {
      key: 'kelas_id',
      title: 'Kelas & Mapel',
      cell: ({ kelas_id, mapel }) => (
        <>
          <Badge tone="accent">Kelas {kelas_id}</Badge>
          <span className="block max-w-40 truncate text-sm">{mapel}</span>
        </>
      ),
      sortBy: ({ kelas_id }) => kelas_id,
    },
    {
      key: 'deadline',
      title: 'Batas Waktu',
      // The table adds the time of day, which the cards leave out.
      cell: task => (
        <>
          <DeadlineBadge task={task} now={now} />
          <span className="block text-muted text-xs">
            {shortDay(task.deadline, { hour: '2-digit', minute: '2-digit' })}
          </span>
        </>
      ),
      // Sorts by the stored deadline, not by the shown text, which begins with the day number and
      // would mix the months.
      sortBy: ({ deadline }) => deadline,
    },
    {
      key: 'paraf',
      title: 'Paraf Ortu',
      cell: task => share('Paraf Ortu', task, 'confirmed'),
    },
    {
      key: 'periksa',
      title: 'Periksa Guru',
      cell: task => share('Periksa Guru', task, 'verified'),
    },
    {
      key: 'aksi',
      title: 'Aksi',
      // The handlers get the whole task, not just its id, because the parent's delete question
      // needs the title as well.
      cell: task => (
        <span className="flex items-center gap-1">
          <Button size="sm" onClick={() => onOpen(task)}>
            Periksa Buku
          </Button>
          <IconButton icon={Trash2} label="Hapus Tugas" variant="danger" onClick={() => onDelete(task)} />
        </span>
      ),
    },
  ];
  return (
    <Card flush>
      <Table
        label="Daftar tugas"
        columns={columns}
        rows={tasks}
        rowKey={({ id }) => id}
        sort={sort}
        onSort={onSort}
      />
    </Card>
  );
}
