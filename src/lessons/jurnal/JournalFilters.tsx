import { FilterBar } from '@/ui/FilterBar';
import { SearchField } from '@/ui/SearchField';
import { Select } from '@/ui/Select';
import { ALL, filterOptions, type JournalFilter, NO_FILTER } from './journalList';
import type { Journal } from './queries';

interface JournalFiltersProps {
  entries: readonly Journal[];
  filter: JournalFilter;
  onChange: (filter: JournalFilter) => void;
}

const CHOICES = [
  ['kelas', 'Kelas'],
  ['bulan', 'Bulan'],
  ['mapel', 'Mapel'],
] as const;

export function JournalFilters({ entries, filter, onChange }: JournalFiltersProps) {
  const options = filterOptions(entries);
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
        <Select
          key={key}
          aria-label={`Filter ${name} Jurnal`}
          value={filter[key]}
          onChange={value => onChange({ ...filter, [key]: value })}
          options={[{ value: ALL, label: `Semua ${name}` }, ...options[key]]}
        />
      ))}
    </FilterBar>
  );
}
