/*
 * Lets the user narrow the cash book by wallet, category and date range. The filter belongs to the
 * caller: every control reads from it and hands back a whole new filter. Wallets are fetched here,
 * while categories and their error come in as props.
 */
import { useMemo } from 'react';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { FilterBar } from '@/ui/FilterBar';
import { type CashBookCategory, categoryNames } from './categories';
import { ALL, type LedgerFilter, NO_FILTER } from './queries';
import { useWallets, walletOptions } from './wallets';

interface LedgerFiltersProps {
  idSekolah: string;
  categories: readonly CashBookCategory[];
  /** Why there are none. */
  error?: string;
  filter: LedgerFilter;
  onFilter: (filter: LedgerFilter) => void;
}

/** Which part of the year's book is shown, summed, closed and printed. */
export function LedgerFilters({ idSekolah, categories, error, filter, onFilter }: LedgerFiltersProps) {
  const { dompet } = useWallets(idSekolah);
  // Keeps the same names between renders as long as the caller passes the same categories array.
  const names = useMemo(() => categoryNames(categories), [categories]);
  // Merges one change into the current filter: change({ dari }) leaves wallet, category and end
  // date as they were.
  const change = (part: Partial<LedgerFilter>) => onFilter({ ...filter, ...part });
  // The active count is the number of keys that differ from NO_FILTER: another wallet plus another
  // start date makes 2. The category box uses null for no choice, so ALL is turned into null on
  // the way in and back on the way out.
  return (
    <FilterBar
      active={Object.keys(NO_FILTER).filter(key => filter[key as 'dari'] !== NO_FILTER[key as 'dari']).length}
      onReset={() => onFilter(NO_FILTER)}
    >
      <CustomDropdown
        aria-label="Dompet"
        options={[{ value: ALL, label: '💳 Semua Dompet' }, ...walletOptions(dompet)]}
        value={filter.dompet}
        onChange={value => change({ dompet: value })}
      />
      <Combobox
        aria-label="Kategori"
        placeholder="📑 Semua Kategori"
        className="sm:w-52!"
        options={names}
        error={error}
        value={filter.kategori === ALL ? null : filter.kategori}
        onChange={value => change({ kategori: value ?? ALL })}
      />
      <DateField
        aria-label="Dari Tanggal"
        placeholder="Dari Tanggal"
        value={filter.dari}
        onChange={dari => change({ dari })}
      />
      <DateField
        aria-label="Sampai Tanggal"
        placeholder="Sampai Tanggal"
        value={filter.sampai}
        onChange={sampai => change({ sampai })}
      />
    </FilterBar>
  );
}
