import { MonthField } from '@/ui/MonthField';
import { SearchField } from '@/ui/SearchField';

interface SlipToolsProps {
  periode: string;
  onPeriode: (periode: string) => void;
  search: string;
  onSearch: (search: string) => void;
}

/** Whose slips, and of which month. */
export const SlipTools = ({ periode, onPeriode, search, onSearch }: SlipToolsProps) => (
  <div className="flex gap-2 px-4 pb-3 lg:px-5">
    <MonthField aria-label="Periode" value={periode} onChange={onPeriode} className="w-38 shrink-0 sm:w-44" />
    <SearchField
      value={search}
      onChange={onSearch}
      // "Setujui Seluruh Draft" approves what is listed: the list never lags behind the field.
      delay={0}
      placeholder="Cari nama..."
      className="min-w-0 flex-1 sm:max-w-72"
    />
  </div>
);
