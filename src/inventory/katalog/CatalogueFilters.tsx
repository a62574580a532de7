/*
 * Offers three dropdowns that narrow the catalogue and a switch between the room view and the
 * table. The parent owns both filter and view; a choice here goes up as a new value and comes back
 * through the props. An empty string stands for no restriction throughout, which is also how the
 * number of active filters is found.
 */
import { DoorOpen, Rows3 } from 'lucide-react';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { FilterBar } from '@/ui/FilterBar';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { type AssetCategory, CONDITIONS, FUNDS, showTitle } from '../assets/assets';
import type { CatalogueFilter } from './catalogue';

export type CatalogueView = 'room' | 'list';

interface CatalogueFiltersProps {
  /**
   * Their stored names serve as filter values, while the labels are made readable for display.
   */
  categories: readonly AssetCategory[];
  /** Why there are no categories. */
  error?: string;
  filter: CatalogueFilter;
  /**
   * Gets the whole filter with one field replaced, so a search text already in it survives a
   * change of dropdown.
   */
  onChange: (filter: CatalogueFilter) => void;
  onReset: () => void;
  view: CatalogueView;
  onView: (view: CatalogueView) => void;
  count?: string;
}

/**
 * With as const the values keep their literal types, which lets onView take them as a
 * CatalogueView.
 */
const VIEWS = [
  { value: 'room', label: 'Ruangan', icon: DoorOpen },
  { value: 'list', label: 'Tabel', icon: Rows3 },
] as const;

/** What narrows the catalogue, and whether it stands room by room. */
export function CatalogueFilters(props: CatalogueFiltersProps) {
  const { categories, error, filter, onChange, onReset, view, onView, count } = props;
  // Each key must also be a field of CatalogueFilter, since it both reads the current value and
  // names the field to replace. With a category and a condition chosen and the fund left at '',
  // two filters count as active; the search text is not among these keys and so is not counted.
  const choices = [
    {
      key: 'kategori',
      label: 'Filter Kategori',
      options: [
        { value: '', label: 'Semua Kategori' },
        ...categories.map(({ nama_kategori }) => ({ value: nama_kategori, label: showTitle(nama_kategori) })),
      ],
    },
    {
      key: 'kondisi',
      label: 'Filter Kondisi',
      options: [{ value: '', label: 'Semua Kondisi' }, ...CONDITIONS],
    },
    {
      key: 'sumber_dana',
      label: 'Filter Sumber Dana',
      options: [{ value: '', label: 'Semua Dana' }, ...FUNDS],
    },
  ] as const;
  return (
    <div className="flex flex-wrap items-start gap-2">
      <FilterBar
        className="flex-1"
        active={choices.filter(({ key }) => filter[key]).length}
        onReset={onReset}
        count={count}
      >
        {choices.map(({ key, label, options }) => (
          <CustomDropdown
            key={key}
            aria-label={label}
            options={options}
            error={key === 'kategori' && error}
            value={filter[key]}
            onChange={value => onChange({ ...filter, [key]: value })}
          />
        ))}
      </FilterBar>
      <SegmentedControl label="Tampilan" options={VIEWS} value={view} onChange={onView} />
    </div>
  );
}
