/*
 * Shows a school's savings: the totals on top, a searchable and paged list of balances, and the
 * largest savers beside it. The main component holds the state for search, page, opened student,
 * chosen kind and date span, and its parts report clicks upwards through callbacks. A student
 * picked in either list opens SavingsHistory, and a clicked total opens SavingsByDay. Both the
 * reload button and a correction in the history run the same refresh on the shared query client.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Crown, PiggyBank, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { isUnread } from '@/ui/isUnread';
import { Money } from '@/ui/Money';
import { showAmount } from '@/ui/numbers';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Pager } from '@/ui/Pager';
import { SearchField } from '@/ui/SearchField';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { MenuInfoButton } from '../../MenuInfoButton';
import type { FinanceTabProps } from '../../tabs';
import { useAnimatedNumber } from '../../useAnimatedNumber';
import { refreshAfterPayment } from '../../useKeuanganQueries';
import { loadSaldoList, loadTabunganStats, PAGE_SIZE, type SavingsBalance } from './queries';
import { SavingsByDay, type SavingsKind, type Span } from './SavingsByDay';
import { SavingsHistory } from './SavingsHistory';

const COLUMNS: Column<SavingsBalance>[] = [
  {
    key: 'nama',
    title: 'Nama Siswa',
    // Names can repeat, so the nis stands below to tell students apart; it's the row key as well.
    cell: ({ nama, nis }) => (
      <>
        {nama}
        <span className="block font-normal text-muted text-xs tabular-nums">{nis}</span>
      </>
    ),
  },
  { key: 'kelas', title: 'Kelas', cell: ({ kelas }) => kelas },
  {
    key: 'saldo',
    title: 'Saldo Tabungan',
    numeric: true,
    phone: 'side',
    cell: ({ saldo }) => <Money value={saldo} className="font-semibold" />,
  },
];

/** The book of what students have saved: money that the school holds for them. */
export function TabunganSiswa({ idSekolah, namaPetugas }: FinanceTabProps) {
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(1);
  // Search and page are part of the query key, so each combination is cached on its own. While a
  // new one loads, the query keeps handing out the previous rows, and the list doesn't fall back
  // to its skeleton.
  const list = useQuery(loadSaldoList(idSekolah, search, page));
  // A copy of the clicked row, from the table or from TopSavers; null means closed. It isn't
  // updated when the list is read again, which is why SavingsHistory reads the balance itself.
  const [student, setStudent] = useState<SavingsBalance | null>(null);
  // One value both opens the day panel and says what it shows; null closes it.
  const [kind, setKind] = useState<SavingsKind | null>(null);
  // Kept here and not in the panel, so the chosen dates survive closing it and opening another
  // kind. At first both ends are open and all days are shown.
  const [span, setSpan] = useState<Span>({ from: '', to: '' });
  const client = useQueryClient();
  const refresh = () => refreshAfterPayment(client);

  return (
    <Page>
      <PageHeader
        title={
          <>
            Tabungan Siswa <MenuInfoButton menuId="tabungan" />
          </>
        }
        note="Kelola Simpanan & Rekening Titipan Siswa"
      />
      <Summary idSekolah={idSekolah} onKind={setKind} />
      <div className="grid gap-4 lg:grid-cols-[minmax(0,1fr)_18rem] lg:items-start lg:gap-5">
        <Card
          flush
          title={
            <>
              Daftar Pemilik Saldo{' '}
              {list.data && (
                <span className="font-normal text-muted text-sm tabular-nums">({list.data.total} siswa)</span>
              )}
            </>
          }
          actions={
            <IconButton
              icon={RotateCw}
              label="Muat ulang"
              className={cx(list.isFetching && '[&>svg]:animate-spin')}
              onClick={refresh}
            />
          }
        >
          <div className="px-4 pb-3 lg:max-w-80 lg:px-5">
            <SearchField
              value={search}
              onChange={text => {
                setSearch(text);
                // A narrower search may have fewer pages: someone on page 5 who types a name with
                // 8 hits has only 2 pages of 7. Set together with the text, the page changes in
                // the same render, so the new text isn't queried with the old page.
                setPage(1);
              }}
              placeholder="Cari nama atau NIS..."
              delay={300}
            />
          </div>
          <div className="min-h-100 border-line border-t">
            <AsyncView
              query={list}
              errorTitle="Daftar tabungan belum bisa dimuat"
              loading={<SkeletonRows rows={PAGE_SIZE} />}
              isEmpty={({ rows }) => rows.length === 0}
              empty={
                <EmptyState
                  icon={PiggyBank}
                  title={search.trim() ? 'Pencarian Tidak Ditemukan' : 'Belum ada data tabungan.'}
                  text="Coba gunakan kata kunci lain."
                />
              }
            >
              {({ rows }) => (
                <Table
                  label="Daftar Pemilik Saldo"
                  columns={COLUMNS}
                  rows={rows}
                  rowKey={({ nis }) => nis}
                  onRowClick={setStudent}
                  card={({ kelas }) => <p className="text-muted text-xs">{kelas}</p>}
                />
              )}
            </AsyncView>
          </div>
          <Pager
            page={page}
            pageSize={PAGE_SIZE}
            total={list.data?.total ?? 0}
            onChange={setPage}
            className="border-line border-t px-4 py-2 lg:px-5"
          />
        </Card>
        <TopSavers idSekolah={idSekolah} onOpen={setStudent} />
      </div>
      {student && (
        <SavingsHistory
          idSekolah={idSekolah}
          namaPetugas={namaPetugas}
          student={student}
          onClose={() => setStudent(null)}
          onChange={refresh}
        />
      )}
      {kind && (
        <SavingsByDay
          idSekolah={idSekolah}
          kind={kind}
          span={span}
          onSpan={setSpan}
          onClose={() => setKind(null)}
        />
      )}
    </Page>
  );
}

/**
 * Two groups of figures from one query: what is held now, and what has moved over all time. Only
 * the second group can be clicked, and it hands the matching kind to the parent.
 */
function Summary({ idSekolah, onKind }: { idSekolah: string; onKind: (kind: SavingsKind) => void }) {
  // TopSavers uses the same options with the same key, so both read one cache entry and the
  // request is shared.
  const stats = useQuery(loadTabunganStats(idSekolah));
  const { data } = stats;
  // Hooks must run in each render, so the animation starts from 0 before there is data; the dash
  // from or hides that 0 meanwhile.
  const saldo = useAnimatedNumber(data?.saldo ?? 0);
  const savers = useAnimatedNumber(data?.penabung ?? 0);
  // Taken from the data and not from the animated numbers, so it doesn't waver while they count
  // up. A balance of 1.000.000 over 3 savers gives 333.333. Without savers it's 0, where the
  // division 0 / 0 would give NaN.
  const average = data && data.penabung > 0 ? Math.round(data.saldo / data.penabung) : 0;
  // Depends on missing data, not on fetching, so a refresh leaves the known figures in place.
  const loading = !data && !isUnread(stats);
  // Shows a dash while nothing has been read, so that an unknown amount isn't taken for a balance
  // of zero.
  const or = (value: React.ReactNode) => (data ? value : '-');
  return (
    <div className="grid gap-3">
      <Figures
        label="Tabungan"
        amounts
        loading={loading}
        figures={[
          { key: 'saldo', label: 'Total Tabungan (Liability)', value: or(<Money value={saldo} />) },
          { key: 'penabung', label: 'Total Penabung', value: or(savers) },
          { key: 'rata', label: 'Rata-rata Saldo', value: or(<Money value={average} />) },
        ]}
      />
      <Figures
        label="Mutasi tabungan"
        amounts
        loading={loading}
        figures={[
          {
            key: 'masuk',
            label: 'Total Uang Masuk',
            value: or(<Money value={data?.setor} />),
            // The figure covers all time, but the panel opens with the span last chosen, so its
            // days add up to this amount only while both dates are empty.
            onClick: () => onKind('SETOR'),
          },
          {
            key: 'keluar',
            label: 'Total Penarikan',
            value: or(<Money value={data?.tarik} />),
            onClick: () => onKind('TARIK'),
          },
          {
            key: 'semua',
            label: 'Total Transaksi',
            value: or(`${showAmount(data?.transaksi ?? 0)} Data`),
            // Counts entries, not money: it corresponds to the Jumlah Transaksi column of the
            // panel, summed over all days.
            onClick: () => onKind('SEMUA'),
          },
        ]}
      />
    </div>
  );
}

function TopSavers({ idSekolah, onOpen }: { idSekolah: string; onOpen: (student: SavingsBalance) => void }) {
  const { data } = useQuery(loadTabunganStats(idSekolah));
  // The card is left out while loading, after a failed read and when nobody has a balance; Summary
  // is the one that shows the loading state of this query.
  if (!data || data.top.length === 0) return null;
  return (
    <Card flush title="Top Penabung">
      <ol className="divide-y divide-line border-line border-t">
        {data.top.map((student, index) => (
          <li key={student.nis}>
            <button
              type="button"
              onClick={() => onOpen(student)}
              className="flex w-full items-center gap-3 px-4 py-3 text-left text-sm transition-colors hover:bg-sunken lg:px-5"
            >
              <span className="w-5 shrink-0 text-center font-semibold text-muted tabular-nums">
                {index === 0 ? <Crown className="size-5 text-attention" aria-label="1" /> : index + 1}
              </span>
              <span className="min-w-0 flex-1">
                <span className="block break-words font-medium">{student.nama}</span>
                <span className="block text-muted text-xs">{student.kelas}</span>
              </span>
              <span title="Total Saldo">
                <Money value={student.saldo} className="font-semibold" />
              </span>
            </button>
          </li>
        ))}
      </ol>
    </Card>
  );
}
