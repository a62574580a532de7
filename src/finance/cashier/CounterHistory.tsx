/*
 * Lists the payments, deposits and withdrawals of a school page by page, with filters for
 * category, class and day. The query depends on the filter and on the start of the open page, so
 * changing either one loads other rows. After a payment the list returns to its first page and
 * waits for the row of that student, which then gets the keyboard focus. The waiting is held in a
 * ref that two effects share, and the one that sets it must stand before the one that reads it.
 */
import { useQuery } from '@tanstack/react-query';
import { ReceiptText, RotateCw } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { schoolClasses } from '@/core/lib/kelasUtils';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { DateField } from '@/ui/DateField';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { Pager } from '@/ui/Pager';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { unreadChoices } from '@/ui/unreadChoices';
import { billCategories } from '../bills/billCategories';
import { paidNames } from '../bills/billLevels';
import { ALL, counterHistory, type HistoryFilter, PAGE_SIZE, SAVINGS } from './counterQueries';
import { GivenBack } from './GivenBack';
import type { CounterHistoryRow, PageStart } from './history';
import { clockOf, shortDay, tinyDay } from './moments';

/**
 * Holds a position for each of the two tables that feed the list, both at their beginning.
 */
const FIRST: PageStart = { trx: 0, tab: 0 };
/**
 * Serves as the initial filter, as the value for a reset and as the measure of which filters are
 * active.
 */
const NO_FILTER: HistoryFilter = { kategori: ALL, kelas: ALL, tanggal: '' };

/**
 * Money going out decides: a row with nominal_keluar 50000 is shown as outgoing, and only at 0
 * does nominal_masuk appear.
 */
const Amount = ({ row }: { row: CounterHistoryRow }) =>
  row.nominal_keluar > 0 ? (
    <Money value={row.nominal_keluar} way="out" />
  ) : (
    <Money value={row.nominal_masuk} className="font-medium" />
  );

/**
 * A lone dash in the data means no detail, so it is treated like an empty value and leaves no
 * stray dash on the screen.
 */
const detailOf = ({ bulan_keterangan }: CounterHistoryRow) =>
  bulan_keterangan && bulan_keterangan !== '-' ? bulan_keterangan : null;

const COLUMNS: Column<CounterHistoryRow>[] = [
  {
    key: 'waktu',
    title: 'Waktu',
    className: 'w-28 py-1.5!',
    cell: ({ waktu }) => (
      <span className="whitespace-nowrap tabular-nums">
        {tinyDay(waktu)}
        <span className="block font-normal text-muted text-xs">{clockOf(waktu)}</span>
      </span>
    ),
  },
  {
    key: 'siswa',
    title: 'Siswa & Transaksi',
    phone: 'title',
    className: 'max-w-72 py-1.5!',
    // Empty parts are filtered out before joining, so a row without a detail does not end in a
    // loose dot. This second line is hidden on phones, where the card given to the table repeats
    // the class, the number and the detail.
    cell: row => (
      <>
        <span className="block truncate">{row.nama_siswa}</span>
        <span className="block truncate font-normal text-muted text-xs tabular-nums max-sm:hidden">
          {[row.kelas, row.nis, detailOf(row)].filter(Boolean).join(' • ')}
        </span>
        <GivenBack {...row} />
      </>
    ),
  },
  { key: 'kategori', title: 'Kategori', className: 'max-w-40 truncate', cell: ({ kategori }) => kategori },
  { key: 'nominal', title: 'Nominal', numeric: true, phone: 'side', cell: row => <Amount row={row} /> },
];

interface CounterHistoryProps {
  idSekolah: string;
  /** Who has just paid: the newest row then takes the focus, as soon as it is there. */
  paid: { nis: string } | null;
  onOpen: (row: CounterHistoryRow) => void;
  /** The refresh button also reads the day's figures anew. */
  onRefresh: () => void;
}

/** What was paid, saved and withdrawn, newest first. */
export function CounterHistory({ idSekolah, paid, onOpen, onRefresh }: CounterHistoryProps) {
  // Any change of the filter has to go through change(), as the page starts belong to the filter
  // they were read with.
  const [filter, setFilter] = useState(NO_FILTER);
  // Each page begins where the one before it has ended in both tables.
  const [starts, setStarts] = useState([FIRST]);
  // The starts work as a stack: the last entry is the open page and the length is its number. It
  // always holds at least FIRST, which is why the last entry can be taken as present.
  const history = useQuery(counterHistory(idSekolah, filter, starts.at(-1)!));
  // The page that was open went with its only row.
  if (starts.length > 1 && !history.isFetching && history.data?.rows.length === 0)
    setStarts(starts.slice(0, -1));
  const categories = useQuery(billCategories(idSekolah));
  const classes = useQuery(schoolClasses(idSekolah));

  const list = useRef<HTMLDivElement>(null);
  // A ref and not state, so that clearing it after use causes no further render.
  const awaited = useRef(paid);
  useEffect(() => {
    awaited.current = paid;
    // The new row stands at the top of the first page, so a cashier who has paged back is brought
    // there.
    if (paid) setStarts([FIRST]);
  }, [paid]);
  // Rows that are still being refreshed are not trusted as the newest. Passing through undefined
  // also makes the value change when fetching ends, so the effect runs even if the same row comes
  // back.
  const newest = history.isFetching ? undefined : history.data?.rows[0];
  useEffect(() => {
    // A top row of another student leaves the wait in place, and the next fetch is tested again.
    if (!awaited.current || newest?.nis !== awaited.current.nis) return;
    // Cleared before the checks below, so a focus that was skipped once is not taken later while
    // the cashier works elsewhere.
    awaited.current = null;
    // Enter opens its receipt, a letter begins the next parent; unless the cashier is somewhere else already.
    if (document.querySelector('[role="dialog"]') || document.activeElement?.matches('input, textarea'))
      return;
    list.current?.querySelector('button')?.focus();
  }, [newest]);

  // Starts over at the first page, because the positions collected so far count rows of the former
  // filter.
  const change = (part: Partial<HistoryFilter>) => {
    setFilter({ ...filter, ...part });
    setStarts([FIRST]);
  };
  // Moves by one page whatever number is asked for, since a start is known only from the page
  // before it. With two starts, turn(1) drops the last and turn(3) appends the next one from the
  // loaded data. Going forward therefore needs data to be there.
  const turn = (page: number) =>
    setStarts(page < starts.length ? starts.slice(0, -1) : [...starts, history.data!.next]);
  const names = [...paidNames(categories.data ?? []), SAVINGS];
  // Holds a count, not a yes or no: with a class and a day chosen it is 2, and with nothing chosen
  // 0.
  const isFiltered = Object.entries(filter).filter(
    ([key, value]) => value !== NO_FILTER[key as 'kelas'],
  ).length;

  // The fields and the filter name emptiness differently, so values are translated both ways: the
  // class box uses null for ALL, and a cleared date becomes an empty string. The page number is
  // the number of starts, and the total is 0 until the first data arrives.
  return (
    <Card
      flush
      title="Riwayat Transaksi"
      actions={
        <IconButton
          icon={RotateCw}
          label="Muat ulang"
          className={cx(history.isFetching && '[&>svg]:animate-spin')}
          onClick={() => {
            void history.refetch();
            onRefresh();
          }}
        />
      }
    >
      <FilterBar active={isFiltered} onReset={() => change(NO_FILTER)} className="px-4 pb-3 lg:px-5">
        <CustomDropdown
          aria-label="Kategori"
          options={[{ value: ALL, label: 'Semua Kategori' }, ...names]}
          error={unreadChoices(categories)}
          value={filter.kategori}
          onChange={kategori => change({ kategori })}
        />
        <Combobox
          aria-label="Kelas"
          placeholder="Semua Kelas"
          options={classes.data ?? []}
          error={unreadChoices(classes)}
          value={filter.kelas === ALL ? null : filter.kelas}
          onChange={kelas => change({ kelas: kelas ?? ALL })}
        />
        <DateField
          aria-label="Tanggal"
          value={filter.tanggal}
          onChange={tanggal => change({ tanggal: tanggal ?? '' })}
        />
      </FilterBar>
      <div ref={list} className="min-h-105 border-line border-t">
        <AsyncView
          query={history}
          errorTitle="Riwayat belum bisa dimuat"
          loading={<SkeletonRows rows={5} />}
          isEmpty={({ rows }) => rows.length === 0}
          empty={
            <EmptyState
              icon={ReceiptText}
              title={`Belum ada transaksi${filter.tanggal ? ' pada tanggal ini' : ''}.`}
            />
          }
        >
          {({ rows }) => (
            <Table
              label="Riwayat Transaksi"
              columns={COLUMNS}
              rows={rows}
              rowKey={({ id }) => id}
              onRowClick={onOpen}
              card={row => (
                <p className="text-muted text-sm tabular-nums">
                  {row.kategori} • {row.kelas} • {row.nis}
                  <span className="block text-xs">
                    {shortDay(row.waktu)}, {clockOf(row.waktu)}
                    {detailOf(row) && ` • ${detailOf(row)}`}
                  </span>
                </p>
              )}
            />
          )}
        </AsyncView>
      </div>
      <Pager
        page={starts.length}
        pageSize={PAGE_SIZE}
        total={history.data?.total ?? 0}
        onChange={turn}
        className="border-line border-t px-4 py-2 lg:px-5"
      />
    </Card>
  );
}
