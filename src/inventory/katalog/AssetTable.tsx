/*
 * Shows one page of assets as a table, handing Table both a column layout and a card layout for
 * the same rows. It holds no state of its own: rows, ticks and sort order come from the parent,
 * and a new order goes back through onSort, where the parent uses it for its next query. What a
 * user may do with an asset comes in through actions, and one builder turns these into the row
 * buttons for both layouts.
 */
import { Eye, HandHelping, Pencil, Trash2 } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { RowActions } from '@/ui/RowActions';
import { type Column, type Sort, Table } from '@/ui/Table';
import type { Ticks } from '@/ui/ticks';
import { type CatalogueAsset, placeOf, showTitle } from '../assets/assets';
import { ConditionBadge } from './ConditionBadge';
import type { AssetActions } from './KatalogAset';

interface AssetTableProps {
  assets: readonly CatalogueAsset[];
  actions: AssetActions;
  /**
   * Left out for users who may not select; the table is then given no ticks.
   */
  ticks?: Ticks<CatalogueAsset>;
  sort: Sort | null;
  onSort: (sort: Sort) => void;
}

/** The catalogue as one list. */
export function AssetTable({ assets, actions, ticks, sort, onSort }: AssetTableProps) {
  const { isManager, onOpen, onBorrow, onEdit, onDelete } = actions;
  // Builds the buttons for one asset. A condition that fails leaves false in the array instead of
  // an action, so the order of the rest stays the same. Borrowing depends here on the asset alone,
  // while editing and deleting depend on the user. Both the last column and the card call this, so
  // a change reaches both.
  const rowActions = (asset: CatalogueAsset) => (
    <RowActions
      actions={[
        { label: 'Lihat Detail', icon: Eye, onClick: () => onOpen(asset) },
        asset.is_dapat_dipinjam && {
          label: 'Ajukan Peminjaman',
          icon: HandHelping,
          onClick: () => onBorrow(asset),
        },
        isManager && { label: 'Edit Aset', icon: Pencil, onClick: () => onEdit(asset) },
        isManager && { label: 'Hapus Aset', icon: Trash2, danger: true, onClick: () => onDelete(asset) },
      ]}
    />
  );
  const columns: Column<CatalogueAsset>[] = [
    {
      key: 'nama_barang',
      title: 'Aset',
      sortBy: ({ nama_barang }) => nama_barang,
      cell: ({ nama_barang, kode_inventaris, is_dapat_dipinjam }) => (
        <>
          {nama_barang} {is_dapat_dipinjam && <Badge tone="accent">Pinjam</Badge>}
          <span className="block font-mono font-normal text-muted text-xs">{kode_inventaris}</span>
        </>
      ),
    },
    {
      key: 'tempat',
      title: 'Kategori & Lokasi',
      // The fallback dash keeps the first line filled when there is no category, so the place
      // stays on the second line.
      cell: asset => (
        <>
          {showTitle(asset.kategori) || '-'}
          <span className="block text-muted text-xs">{placeOf(asset)}</span>
        </>
      ),
    },
    {
      key: 'jumlah',
      title: 'Stok',
      numeric: true,
      sortBy: ({ jumlah }) => jumlah,
      // A stock of 0 is shown as 0, because ?? replaces null and undefined alone. With jumlah 12
      // and satuan 'unit' the cell reads "12 unit"; without a number it starts with a dash.
      cell: ({ jumlah, satuan }) => `${jumlah ?? '-'} ${satuan ?? ''}`,
    },
    {
      key: 'kondisi',
      title: 'Kondisi',
      phone: 'side',
      cell: ({ kondisi }) => <ConditionBadge kondisi={kondisi} />,
    },
    {
      key: 'aksi',
      title: 'Aksi',
      className: 'py-0! text-right',
      cell: rowActions,
    },
  ];
  return (
    <Card flush>
      <Table
        label="Katalog aset"
        columns={columns}
        rows={assets}
        rowKey={({ id }) => id}
        rowName={({ nama_barang }) => nama_barang}
        onRowClick={onOpen}
        ticks={ticks}
        sort={sort}
        onSort={onSort}
        card={asset => (
          <div className="mt-1 flex items-end justify-between gap-2 text-sm">
            <p className="min-w-0">
              <b className="font-semibold tabular-nums">
                {asset.jumlah} {asset.satuan}
              </b>
              <span className="block truncate text-muted text-xs">
                {[showTitle(asset.kategori), placeOf(asset)].filter(Boolean).join(' • ')}
              </span>
            </p>
            <div className="relative -mr-2 -mb-2 shrink-0">{rowActions(asset)}</div>
          </div>
        )}
      />
    </Card>
  );
}
