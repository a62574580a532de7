/*
 * Shows a search field and three dropdowns over one filter that the caller holds. Each change
 * hands back a whole new filter with the other fields kept. Resetting clears the dropdowns but not
 * the search text, which isn't counted as active either. Until the options are read, each dropdown
 * offers only its "Semua" entry.
 */
import { CustomDropdown } from '@/ui/CustomDropdown';
import { FilterBar } from '@/ui/FilterBar';
import { SearchField } from '@/ui/SearchField';
import { ALL, type filterOptions, type JournalFilter, NO_FILTER } from './journalList';

interface JournalFiltersProps {
  /** Absent until they are read. */
  options: ReturnType<typeof filterOptions> | undefined;
  filter: JournalFilter;
  onChange: (filter: JournalFilter) => void;
}

/**
 * Each key names a field of both the filter and the options, so a row here gives a dropdown and
 * its share in the active count.
 */
const CHOICES = [
  ['kelas', 'Kelas'],
  ['bulan', 'Bulan'],
  ['mapel', 'Mapel'],
] as const;

export function JournalFilters({ options, filter, onChange }: JournalFiltersProps) {
  return (
    <FilterBar
      search={
        <SearchField
          value={filter.cari}
          onChange={cari => onChange({ ...filter, cari })}
          placeholder="Cari kelas, mapel, atau materi..."
        />
      }
      active={CHOICES.filter(([key]) => filter[key] !== ALL).length}
      onReset={() => onChange({ ...NO_FILTER, cari: filter.cari })}
    >
      {CHOICES.map(([key, name]) => (
        <CustomDropdown
          key={key}
          aria-label={`Filter ${name} Jurnal`}
          value={filter[key]}
          onChange={value => onChange({ ...filter, [key]: value })}
          options={[{ value: ALL, label: `Semua ${name}` }, ...(options?.[key] ?? [])]}
        />
      ))}
    </FilterBar>
  );
}
