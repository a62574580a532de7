/*
 * Draws the controls above the homework list: search, subject, class, status, and the switch
 * between cards and table. It holds no state of its own; a change goes up through onChange as a
 * whole new filter, or through onView, and comes back as props. The subject and class dropdowns
 * narrow each other, so what is picked in one decides what the other offers.
 */
import { RotateCcw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { FilterBar } from '@/ui/FilterBar';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { ALL, type HomeworkFilter, type HomeworkStatus, NO_FILTER } from './homeworkList';
import { classesFor, mapelsFor, type TeachingChoices } from './teachingChoices';

export type HomeworkView = 'grid' | 'table';

/**
 * The values go straight into filter.status, so they must stay those of HomeworkStatus; the labels
 * are free to change.
 */
const STATUSES: { value: HomeworkStatus; label: string }[] = [
  { value: 'semua', label: 'Semua' },
  { value: 'aktif', label: 'Sedang Berjalan' },
  { value: 'selesai', label: 'Selesai' },
];
const VIEWS: { value: HomeworkView; label: string }[] = [
  { value: 'grid', label: 'Grid' },
  { value: 'table', label: 'Tabel' },
];

interface HomeworkFiltersProps {
  /**
   * Treated as read-only: each control sends a copy with its own field replaced, which leaves the
   * other choices as they were.
   */
  filter: HomeworkFilter;
  onChange: (filter: HomeworkFilter) => void;
  choices: TeachingChoices;
  /** Why there are none. */
  error?: string;
  view: HomeworkView;
  /**
   * The switch is hidden on narrow screens, where HomeworkList shows cards whatever the view says.
   */
  onView: (view: HomeworkView) => void;
  /** How many items are shown; absent until they are read. */
  count: ReactNode;
  /**
   * Worked out by the parent over the whole filter, search and status included. It brings up the
   * badge and the reset button, which puts NO_FILTER in place of every field.
   */
  isFiltered: boolean;
}

/**
 * The lookups in teachingChoices take null for "no restriction", while the dropdowns need a real
 * value for that option, so ALL is translated on the way.
 */
const chosen = (value: string) => (value === ALL ? null : value);

export function HomeworkFilters({
  filter,
  onChange,
  choices,
  error,
  view,
  onView,
  count,
  isFiltered,
}: HomeworkFiltersProps) {
  // The number given to FilterBar counts class and subject alone, so it runs from 0 to 2: a chosen
  // class with ALL subjects gives 1. Both dropdowns put ALL in front of their narrowed options, so
  // a choice can be undone even when the other one leaves little to pick from.
  const { kelas, mapel, status, cari } = filter;
  return (
    <div className="space-y-3">
      <FilterBar
        search={
          <SearchField
            value={cari}
            onChange={next => onChange({ ...filter, cari: next })}
            placeholder="Cari judul PR, materi, kelas, atau mapel..."
          />
        }
        active={[kelas, mapel].filter(value => value !== ALL).length}
      >
        <CustomDropdown
          aria-label="Mata Pelajaran"
          placeholder="Pilih Mapel"
          value={mapel}
          onChange={next => onChange({ ...filter, mapel: next })}
          options={[{ value: ALL, label: 'Semua Mata Pelajaran' }, ...mapelsFor(choices, chosen(kelas))]}
          error={error}
        />
        <CustomDropdown
          aria-label="Kelas Sasaran"
          placeholder="Pilih Kelas"
          value={kelas}
          onChange={next => onChange({ ...filter, kelas: next })}
          options={[
            { value: ALL, label: 'Semua Kelas' },
            ...classesFor(choices, chosen(mapel)).map(name => ({ value: name, label: `Kelas ${name}` })),
          ]}
          error={error}
        />
      </FilterBar>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <SegmentedControl
          label="Status tugas"
          options={STATUSES}
          value={status}
          onChange={next => onChange({ ...filter, status: next })}
        />
        {count && (
          <span role="status" className="text-muted text-sm tabular-nums">
            Menampilkan: <b className="font-semibold text-ink">{count}</b>
          </span>
        )}
        {isFiltered && (
          <>
            <Badge tone="accent" className="max-sm:hidden">
              Filter Aktif
            </Badge>
            <Button size="sm" variant="ghost" icon={RotateCcw} onClick={() => onChange(NO_FILTER)}>
              Reset Filter
            </Button>
          </>
        )}
        <SegmentedControl
          label="Tampilan"
          options={VIEWS}
          value={view}
          onChange={onView}
          className="ml-auto max-md:hidden"
        />
      </div>
    </div>
  );
}
