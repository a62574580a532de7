/*
 * Lets the user tick assets, previews their labels and prints a sticker for each unit. The loaded
 * list is sorted into assets, narrowed to shown for the table, and matched against ticked to give
 * chosen; the preview, the count and the printed sheet are all made from chosen. The search
 * narrows only shown, so a ticked asset that it hides is still counted and printed. The chosen
 * size goes to labelSheet alone and does not alter the preview.
 */
import { useQuery } from '@tanstack/react-query';
import { Printer, QrCode as QrIcon } from 'lucide-react';
import { type Key, useMemo, useState } from 'react';
import { useNewest } from '@/core/backend/useNewest';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { compareNatural, plain } from '@/core/lib/text';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Page } from '@/ui/Page';
import { QrCode } from '@/ui/QrCode';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { type Column, Table } from '@/ui/Table';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { VirtualList } from '@/ui/VirtualList';
import { copiesOf } from '../assets/assetStock';
import { showTitle } from '../assets/assets';
import type { InventoryTabProps } from '../tabs';
import { type LabelSize, labelSheet } from './labelSheet';
import { type LabelledAsset, labelledAssets } from './queries';

/**
 * as const keeps the values literal, so that the control's choice fits LabelSize.
 */
const SIZES = [
  { value: 'kecil', label: 'Kecil' },
  { value: 'sedang', label: 'Sedang' },
  { value: 'besar', label: 'Besar' },
] as const;

/**
 * The second column tells how many stickers a tick adds, by the same copiesOf that the total and
 * the sheet use.
 */
const COLUMNS: Column<LabelledAsset>[] = [
  {
    key: 'aset',
    title: 'Aset',
    // The category is left out on narrow screens, and its bullet goes with it when an asset has
    // none.
    cell: ({ nama_barang, kode_inventaris, kategori }) => (
      <>
        {nama_barang}
        <span className="block font-normal text-muted text-xs">
          <span className="font-mono">{kode_inventaris}</span>
          {kategori && <span className="max-sm:hidden"> • {showTitle(kategori)}</span>}
        </span>
      </>
    ),
  },
  { key: 'label', title: 'Label', numeric: true, phone: 'side', cell: asset => `x${copiesOf(asset)}` },
];

/** Labels for every single unit of the chosen assets. */
export function QRMaker({ user }: InventoryTabProps) {
  const isDesktop = useIsDesktop();
  const list = useQuery(labelledAssets(user.id_sekolah));
  const [search, setSearch] = useState('');
  const [size, setSize] = useState<LabelSize>('sedang');
  // Holds ids and not assets, so a choice survives a reload of the list. It is replaced by a new
  // Set and not changed in place, since React compares by reference.
  const [ticked, setTicked] = useState<ReadonlySet<Key>>(new Set());

  // toSorted makes a copy; sorting in place would reorder the array in the query cache. Until the
  // list is there the result stays undefined, which is not the same as an empty list.
  const assets = useMemo(
    () => list.data?.toSorted((a, b) => compareNatural(a.nama_barang, b.nama_barang)),
    [list.data],
  );
  // The line break keeps a match from running over from name to code: for "Meja" with code "A1",
  // the search "jaa1" finds nothing.
  const shown = useMemo(() => {
    const text = plain(search);
    return assets?.filter(({ nama_barang, kode_inventaris }) =>
      `${nama_barang}\n${kode_inventaris}`.toLowerCase().includes(text),
    );
  }, [assets, search]);
  // Taken from assets and not from shown, so a search drops nothing. Labels come in the order of
  // names, not of ticks, and an id that has left the list falls out.
  const chosen = useMemo(() => (assets ?? []).filter(({ id }) => ticked.has(id)), [assets, ticked]);
  const newest = useNewest(chosen);
  // Assets with 2, 1 and 30 copies make 33 stickers, the number of labels that labelSheet will
  // produce.
  const total = chosen.reduce((sum, asset) => sum + copiesOf(asset), 0);

  // Built once and placed by isDesktop, either in the top row or in the bar below, never in both.
  // The sheet is put together only on the click, and a total of zero disables the button.
  const print = (
    <Button
      variant="primary"
      icon={Printer}
      size={isDesktop ? 'md' : 'lg'}
      wide={!isDesktop}
      disabled={total === 0}
      onClick={() =>
        void hybridPrintHtml(labelSheet(chosen, size), 'Cetak Label QR', false, false, {
          footer: false,
          restsOn: newest,
        })
      }
    >
      {total > 0 ? `Cetak (${total} stiker)` : 'Cetak'}
    </Button>
  );

  // AsyncView gets the query with its data swapped for shown, so the empty state serves both a
  // school without assets and a search without hits. The preview is a virtual list because
  // hundreds of assets may be ticked at once.
  return (
    <Page>
      <div className="flex flex-wrap items-center gap-3">
        <span className="text-muted text-sm">Ukuran Label:</span>
        <SegmentedControl label="Ukuran Label" options={SIZES} value={size} onChange={setSize} />
        <span className="flex-1" />
        {ticked.size > 0 && (
          <Button variant="ghost" onClick={() => setTicked(new Set())}>
            Bersihkan ({ticked.size})
          </Button>
        )}
        {isDesktop && print}
      </div>
      <div className="grid items-start gap-4 lg:grid-cols-12 lg:gap-5">
        <Card flush className="lg:col-span-7">
          <div className="flex items-center gap-3 border-line border-b p-3 lg:px-5">
            <SearchField
              value={search}
              onChange={setSearch}
              placeholder="Cari nama barang atau kode inventaris..."
              className="flex-1"
            />
            <span role="status" className="shrink-0 text-muted text-sm tabular-nums">
              {shown && `${shown.length} item`}
            </span>
          </div>
          <AsyncView
            query={{ ...list, data: shown }}
            errorTitle="Daftar aset belum bisa dimuat"
            empty={
              <EmptyState
                icon={QrIcon}
                title="Aset tidak ditemukan"
                text="Tambahkan aset di Katalog atau ubah kata kunci."
              />
            }
          >
            {rows => (
              <Table
                label="Aset untuk dilabeli"
                columns={COLUMNS}
                rows={rows}
                rowKey={({ id }) => id}
                rowName={({ nama_barang }) => nama_barang}
                ticks={{ ticked, onChange: setTicked }}
              />
            )}
          </AsyncView>
        </Card>
        <Card
          title="Pratinjau Label"
          note={`${chosen.length} jenis • ${total} stiker`}
          className="lg:sticky lg:top-0 lg:col-span-5 lg:max-h-[calc(100dvh-70px-3rem)] lg:overflow-y-auto"
        >
          {chosen.length === 0 ? (
            <p className="py-6 text-center text-muted text-sm">
              Pilih aset untuk melihat pratinjau label QR.
            </p>
          ) : (
            <VirtualList
              label="Pratinjau Label"
              items={chosen}
              itemKey={({ id }) => id}
              estimate={170}
              columns={2}
              gap={12}
            >
              {asset => <LabelPreview asset={asset} />}
            </VirtualList>
          )}
        </Card>
      </div>
      {!isDesktop && <ActionBar>{print}</ActionBar>}
    </Page>
  );
}

/**
 * One card stands for all units of an asset, with their number in the badge. Its code therefore
 * holds the inventory code alone, or the id where there is none, while each printed label gets a
 * payload for its own unit.
 */
function LabelPreview({ asset }: { asset: LabelledAsset }) {
  return (
    <figure className="relative overflow-hidden rounded-card border-2 border-ink bg-white pb-2 text-center">
      <p className="bg-ink py-1 font-semibold text-[10px] text-white tracking-wider">INVENTARIS</p>
      <Badge className="absolute top-8 right-1.5">x{copiesOf(asset)}</Badge>
      <QrCode
        text={asset.kode_inventaris || asset.id}
        label={`Kode QR ${asset.nama_barang}`}
        margin={1}
        className="mx-auto mt-3 mb-1.5 size-[58px]"
      />
      <figcaption className="px-2">
        <span className="block truncate font-semibold text-xs">{asset.nama_barang}</span>
        <span className="block truncate font-mono text-[11px] text-muted">{asset.kode_inventaris}</span>
      </figcaption>
    </figure>
  );
}
