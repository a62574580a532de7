/*
 * Lists the classes as buttons and hands the tapped one to the shared eraport state through
 * setKelas. Level and search text are local state, and the visible list is worked out from both on
 * each render. The filters appear only when there is enough to filter, while AsyncView deals with
 * loading, errors and an empty result.
 */
import { School } from 'lucide-react';
import { useState } from 'react';
import { getKelasLevel, levelsOfClasses } from '@/core/lib/classNames';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { PageHeader } from '@/ui/PageHeader';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { SearchField } from '@/ui/SearchField';
import { SkeletonList } from '@/ui/Skeleton';
import type { Eraport } from './useEraport';

/**
 * The search field needs more than this: 8 classes show none, 9 do.
 */
const FEW_CLASSES = 8;

/** For those who look after the whole school: which class to go into. */
export function ClassPicker({ eraport }: { eraport: Eraport }) {
  const { classes } = eraport;
  // null stands for all levels, which is what the first chip sets.
  const [level, setLevel] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  // Empty until the classes are read, so neither the search field nor the level chips show before
  // then.
  const names = classes.data ?? [];
  const levels = levelsOfClasses(names);
  // Counts in all classes, not in the shown ones, so the numbers on the chips stay put while
  // somebody types.
  const countOf = (wanted: string) => names.filter(name => getKelasLevel(name) === wanted).length;
  // Both conditions must hold. An untouched search lets every name through, since each string
  // includes the empty one; case is ignored on both sides.
  const shown = names.filter(
    name =>
      (level === null || getKelasLevel(name) === level) && name.toLowerCase().includes(search.toLowerCase()),
  );
  // One button for a level or, with null, for all. Tapping the chosen chip again leaves it chosen;
  // only the null chip lifts the filter.
  const chip = (value: string | null, text: string) => (
    <button
      key={text}
      type="button"
      aria-pressed={value === level}
      onClick={() => setLevel(value)}
      className={cx(
        'min-h-control rounded-full border px-4 font-medium text-sm transition-colors',
        value === level ? 'border-accent bg-accent text-white' : 'border-edge/70 bg-card hover:bg-sunken',
      )}
    >
      {text}
    </button>
  );
  // isEmpty below asks the filtered list, not the query's data, so a search without a hit also
  // lands in the empty view. There names.length tells the two cases apart: classes that the filter
  // hides, or a school that has none yet.
  return (
    <>
      <PageHeader
        title="Pilih Ruang Kelas"
        note="Pilih rombel untuk memuat data siswa, input nilai harian/ujian, dan cetak rapor."
      />
      {(levels.length > 1 || names.length > FEW_CLASSES) && (
        <div className="flex flex-wrap items-center gap-3">
          {names.length > FEW_CLASSES && (
            <SearchField
              value={search}
              onChange={setSearch}
              delay={0}
              placeholder="Cari kelas..."
              className="w-full sm:w-64"
            />
          )}
          {levels.length > 1 && (
            <ScrollStrip label="Tingkat" className="max-sm:w-[calc(100%+2rem)]">
              {chip(null, `Semua (${names.length})`)}
              {levels.map(name => chip(name, `Tingkat ${name} (${countOf(name)})`))}
            </ScrollStrip>
          )}
        </div>
      )}
      <AsyncView
        query={classes}
        isEmpty={() => shown.length === 0}
        loading={<SkeletonList rows={4} />}
        errorTitle="Daftar kelas belum bisa dimuat"
        empty={
          <Card>
            {names.length > 0 ? (
              <EmptyState title="Tidak ada kelas yang cocok dengan filter atau kata kunci." />
            ) : (
              <EmptyState
                icon={School}
                title="Belum ada kelas."
                text="Kelas muncul di sini begitu siswanya terdaftar di Buku Induk Siswa."
              />
            )}
          </Card>
        }
      >
        {() => (
          <ul className="grid grid-cols-2 gap-2 sm:grid-cols-4 lg:grid-cols-6 lg:gap-3">
            {shown.map(kelas => (
              <li key={kelas}>
                <button
                  type="button"
                  title="Buka Kelas"
                  aria-label={`Buka Kelas ${kelas}`}
                  onClick={() => eraport.setKelas(kelas)}
                  className="min-h-16 w-full rounded-card border border-line bg-card px-3 py-2.5 text-left transition-colors hover:border-accent"
                >
                  <span className="block truncate font-semibold text-lg leading-tight">{kelas}</span>
                  <span className="block text-muted text-xs">Rombel Siswa</span>
                </button>
              </li>
            ))}
          </ul>
        )}
      </AsyncView>
    </>
  );
}
