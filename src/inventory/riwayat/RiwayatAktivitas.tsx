/*
 * Shows the latest log entries of a school's inventory, with a text search and a filter by kind of
 * action. One query fetches a limited number of entries, and `findActivity` narrows them in the
 * browser, so searching sends no new request. The narrowed rows feed both the count and the table,
 * which shares its badge and time helpers with the rest of the inventory.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { History } from 'lucide-react';
import { useMemo, useState } from 'react';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { Page } from '@/ui/Page';
import { SearchField } from '@/ui/SearchField';
import { type Column, Table } from '@/ui/Table';
import { actionTone, showAction } from '../assets/logLook';
import type { InventoryTabProps } from '../tabs';
import { type ActivityRow, findActivity, showMoment } from './activity';

/**
 * Limits the query and is also named in the count, as in "12 log (maks 200)". Search and filter
 * look through these entries alone, so an older one is not found.
 */
const NEWEST = 200;

const recentActivity = (idSekolah: string) =>
  queryOptions({
    queryKey: ['inventaris_log_global', idSekolah],
    // Ordering by id after the time settles ties, so entries of the same moment keep their order
    // and the cut at the limit falls in the same place each time. The asset's name and code come
    // along through the relation, sparing a second query.
    queryFn: async (): Promise<ActivityRow[]> =>
      rowsOf(
        await supabase
          .from('inventaris_log')
          .select('id,aksi,catatan,nama_petugas,created_at,inventaris_aset(nama_barang,kode_inventaris)')
          .eq('id_sekolah', idSekolah)
          .order('created_at', { ascending: false })
          .order('id')
          .limit(NEWEST),
      ),
  });

/**
 * Apart from "semua", which lets everything through, each value is searched for as a part of the
 * lower-cased `aksi`. A new value therefore has to be in lower case: "hapus" finds "Hapus Aset",
 * while "Hapus" would find nothing.
 */
const ACTIONS = [
  { value: 'semua', label: 'Semua Aktivitas' },
  { value: 'pendaftaran', label: 'Pendaftaran Aset' },
  { value: 'perbaikan', label: 'Update / Perbaikan' },
  { value: 'peminjaman', label: 'Peminjaman' },
  { value: 'pengembalian', label: 'Pengembalian' },
  { value: 'hapus', label: 'Penghapusan' },
];

/**
 * Kept outside the component because the cells depend on the row alone, so the table gets the same
 * array on each render.
 */
const COLUMNS: Column<ActivityRow>[] = [
  {
    key: 'waktu',
    title: 'Waktu & Petugas',
    // An entry without an officer's name is shown as the system's, and `showMoment` gives a dash
    // where the time is missing.
    cell: row => (
      <>
        {showMoment(row.created_at)}
        <span className="block font-normal text-muted text-xs">{row.nama_petugas || 'Sistem'}</span>
      </>
    ),
  },
  {
    key: 'aktivitas',
    title: 'Aktivitas',
    cell: row => (
      <>
        <Badge tone={actionTone(row.aksi)}>{showAction(row.aksi)}</Badge>
        <span className="mt-1 block max-w-prose">{row.catatan || '-'}</span>
      </>
    ),
  },
  {
    key: 'aset',
    title: 'Aset Terkait',
    // The log outlives the asset, so the relation can be null and the cell then shows a dash.
    cell: ({ inventaris_aset: asset }) =>
      asset ? (
        <>
          {asset.nama_barang}
          <span className="block font-mono text-muted text-xs">{asset.kode_inventaris}</span>
        </>
      ) : (
        '-'
      ),
  },
];

/** What has happened to the school's things lately. */
export function RiwayatAktivitas({ user }: InventoryTabProps) {
  const activity = useQuery(recentActivity(user.id_sekolah));
  const [search, setSearch] = useState('');
  const [action, setAction] = useState('semua');
  // Filters again when the entries, the text or the action change, not on other renders. Before
  // the first load it works on an empty list.
  const shown = useMemo(
    () => findActivity(activity.data ?? [], search, action),
    [activity.data, search, action],
  );
  // Tells an empty result of a search or filter from a log with no entries yet, which get
  // different texts below.
  const isNarrowed = Boolean(search) || action !== 'semua';
  // The view receives the filtered rows once data exists; until then `data` stays undefined, so
  // loading is not mistaken for an empty log. `active` counts the dropdown as 1 or 0 and leaves
  // the search text out.
  return (
    <Page>
      <Card flush>
        <FilterBar
          className="px-4 py-3 lg:px-5"
          search={
            <SearchField
              value={search}
              onChange={setSearch}
              placeholder="Cari aktivitas, barang, atau petugas..."
            />
          }
          active={Number(action !== 'semua')}
          count={activity.data && `${shown.length} log (maks ${NEWEST})`}
        >
          <CustomDropdown
            aria-label="Filter jenis aktivitas"
            options={ACTIONS}
            value={action}
            onChange={setAction}
          />
        </FilterBar>
        <AsyncView
          query={{ ...activity, data: activity.data && shown }}
          errorTitle="Riwayat belum bisa dimuat"
          empty={
            <EmptyState
              icon={History}
              title="Belum Ada Riwayat Aktivitas"
              text={
                isNarrowed
                  ? 'Tidak ada log yang cocok dengan filter aktif.'
                  : 'Aktivitas pendaftaran aset, mutasi, peminjaman, dan perbaikan akan tercatat di sini.'
              }
            />
          }
        >
          {rows => (
            <Table
              label="Riwayat aktivitas"
              rows={rows}
              rowKey={({ id }) => id}
              columns={COLUMNS}
              card={row => (
                <div className="mt-1 text-sm">
                  <Badge tone={actionTone(row.aksi)}>{showAction(row.aksi)}</Badge>
                  <p className="mt-1.5">{row.catatan || '-'}</p>
                  <p className="mt-1 truncate text-muted text-xs">{row.inventaris_aset?.nama_barang}</p>
                </div>
              )}
            />
          )}
        </AsyncView>
      </Card>
    </Page>
  );
}
