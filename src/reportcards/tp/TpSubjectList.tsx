/*
 * Shows a search box, a subject count and a list of subject buttons. It keeps no state and filters
 * nothing: typed text leaves through onSearch, while the count and rows come straight from
 * subjects, so the parent has to narrow that array for a search to take effect.
 */
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { SearchField } from '@/ui/SearchField';
import type { TpSubjectChoice } from './tpScope';

interface TpSubjectListProps {
  search: string;
  onSearch: (text: string) => void;
  /**
   * The mapel value is the React key, so it must be unique here even between different groups.
   */
  subjects: readonly TpSubjectChoice[];
  /**
   * With null, or a name that is not in subjects, no row is highlighted.
   */
  chosen: string | null;
  /** Whether the school has written objectives of its own for a subject. */
  isCustom: (mapel: string) => boolean;
  /**
   * Also fires for the row already chosen, so the handler must accept a repeated value.
   */
  onChoose: (mapel: string) => void;
}

export function TpSubjectList({
  search,
  onSearch,
  subjects,
  chosen,
  isCustom,
  onChoose,
}: TpSubjectListProps) {
  return (
    <>
      <SearchField
        value={search}
        onChange={onSearch}
        delay={0}
        placeholder="Cari mata pelajaran..."
        className="mb-2"
      />
      <p className="mb-2 flex justify-between text-muted text-xs">
        <span>{subjects.length} Mata Pelajaran</span>
        <span>Gulir ke bawah ↓</span>
      </p>
      <ul className="max-h-[50dvh] divide-y divide-line overflow-y-auto rounded-card border border-line max-lg:max-h-none">
        {subjects.map(({ mapel, group }) => (
          <li key={mapel}>
            <button
              type="button"
              aria-pressed={mapel === chosen}
              onClick={() => onChoose(mapel)}
              className={cx(
                'flex min-h-control w-full items-center gap-2 px-3 py-2 text-left text-sm transition-colors focus-visible:-outline-offset-2',
                mapel === chosen ? 'bg-accent-soft' : 'hover:bg-sunken',
              )}
            >
              <span className="min-w-0 flex-1">
                <span className="block font-medium">{mapel}</span>
                <span className="block text-muted text-xs">{group}</span>
              </span>
              {isCustom(mapel) && <Badge tone="accent">Custom</Badge>}
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}
