/*
 * Runs the catalogue page and owns the state its parts share: filter, view, sort order, page
 * number, ticks and the open dialog. Filter, view, sort and page together form the list query,
 * whose result is drawn either room by room or as a table. Child components change nothing
 * themselves; they call back, and a new state leads to a new query or dialog. Ticks are kept apart
 * from the loaded page, so a selection can span several pages and filters.
 */
import { useQuery } from '@tanstack/react-query';
import { MapPin, PackageOpen, PackageSearch, Plus, QrCode, Upload } from 'lucide-react';
import { type Key, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Page } from '@/ui/Page';
import { Pager } from '@/ui/Pager';
import { SelectionBar } from '@/ui/SelectionBar';
import type { Sort } from '@/ui/Table';
import { unreadChoices } from '@/ui/unreadChoices';
import { useIsPhone } from '@/ui/useMediaQuery';
import { isInventoryManager } from '../access';
import type { CatalogueAsset } from '../assets/assets';
import { assetCategories, readScannedAsset } from '../assets/queries';
import { QRScannerModal } from '../QRScannerModal';
import type { InventoryTabProps } from '../tabs';
import { AssetCardDialog } from './AssetCardDialog';
import { AssetFormDialog } from './AssetFormDialog';
import { AssetTable } from './AssetTable';
import { askAndDelete } from './askAndDelete';
import { BulkMoveDialog } from './BulkMoveDialog';
import { CatalogueFigures } from './CatalogueFigures';
import { CatalogueFilters, type CatalogueView } from './CatalogueFilters';
import { CatalogueTools } from './CatalogueTools';
import { type CatalogueFilter, cataloguePage, foundAssets, NO_FILTER, PAGE_SIZE } from './catalogue';
import { exportCatalogueExcel } from './exportCatalogueExcel';
import { ImportAsetModal } from './ImportAsetModal';
import { RoomList } from './RoomList';
import { StickerSheetPreview } from './StickerSheetPreview';

/**
 * One value describes the open dialog, so two can't be open at once. The card and the form carry
 * their asset with them; the other kinds work from the ticks, the filter or nothing.
 */
type Opened =
  | { kind: 'card' | 'form'; asset: CatalogueAsset }
  | { kind: 'new' | 'import' | 'scan' | 'move' | 'stickers' };

/** What a row offers; which of it depends on the user. */
export interface AssetActions {
  /**
   * Decides in the list components whether editing and deleting are offered.
   */
  isManager: boolean;
  onOpen: (asset: CatalogueAsset) => void;
  /**
   * Leaves the catalogue for the loan page, unlike opening and editing, which show a dialog here.
   */
  onBorrow: (asset: CatalogueAsset) => void;
  onEdit: (asset: CatalogueAsset) => void;
  onDelete: (asset: CatalogueAsset) => void;
}

/** Every asset of the school: searched, scanned, looked at, and for its managers counted and moved. */
export function KatalogAset({ user }: InventoryTabProps) {
  const { id_sekolah } = user;
  const navigate = useNavigate();
  const isPhone = useIsPhone();
  const isManager = isInventoryManager(user);
  const categories = useQuery(assetCategories(id_sekolah));
  const [filter, setFilter] = useState(NO_FILTER);
  const [view, setView] = useState<CatalogueView>('room');
  const [sort, setSort] = useState<Sort | null>(null);
  const [page, setPage] = useState(1);
  // Holds ids, not assets, because ticked assets may lie on pages that are not loaded.
  const [ticked, setTicked] = useState<ReadonlySet<Key>>(new Set());
  const [opened, setOpened] = useState<Opened | null>(null);
  // Shared by the scan lookup and by selecting all, so the button for selecting all also shows as
  // busy during a lookup.
  const [isReading, reading] = useSaving();
  const top = useRef<HTMLDivElement>(null);
  const close = () => setOpened(null);

  // The room view asks for the order by room, so assets of one room follow each other and can be
  // grouped. The table's sort order stays in state meanwhile and applies again on return to the
  // table.
  const list = useQuery(cataloguePage(id_sekolah, filter, { page, by: view === 'room' ? 'room' : sort }));
  // The defaults stand in until data has arrived, so the code below can count and compare without
  // checking for undefined.
  const { assets: shown = [], rooms = [], total = 0 } = list.data ?? {};
  // Ticks the user can't see on this page: with 30 ticked and 12 of them shown, 18 are hidden.
  const hidden = ticked.size - shown.filter(({ id }) => ticked.has(id)).length;
  // Looks at every filter field, the search text included, to tell an empty result from an empty
  // catalogue.
  const isFiltered = Object.values(filter).some(Boolean);
  const reset = () => narrow(NO_FILTER);
  // Reads all assets that match the filter, not just the current page. Selecting all and the
  // export both rely on it.
  const readAll = () => queryClient.fetchQuery(foundAssets(id_sekolah, filter));

  // Merges a partial change into the filter, so a new search keeps the chosen category. The page
  // goes back to 1 because a narrower result may have fewer pages than the one in view.
  function narrow(change: Partial<CatalogueFilter>) {
    setFilter(current => ({ ...current, ...change }));
    setPage(1);
  }

  const lookUp = (text: string) =>
    reading(async () => {
      // When nothing is found, or the asset has no code, the scanned text itself becomes the
      // search and the list shows what matches it.
      const found = await readScannedAsset(id_sekolah, text);
      // A sticker holds more than the code: the list below the card shows the asset, not a text that nothing matches.
      narrow({ search: found?.kode_inventaris || text });
      if (found) setOpened({ kind: 'card', asset: found });
    });

  const tickAll = () =>
    reading(async () => {
      const all = await readAll();
      // Adds to the ticks instead of replacing them: 3 assets ticked under another filter plus 40
      // found now make 43. The set drops ids that occur twice.
      setTicked(current => new Set([...current, ...all.map(({ id }) => id)]));
    });

  function keepList() {
    // Stops at a known total of 0 only. Before the list has loaded the total is undefined, and the
    // export goes ahead with its own reading.
    if (list.data?.total === 0) void dialogService.fire('Info', 'Tidak ada data untuk diekspor', 'info');
    else void exportCatalogueExcel(readAll);
  }

  async function remove(asset: CatalogueAsset) {
    // A refused deletion ends here with the ticks untouched, as does the deletion of an asset that
    // was not ticked.
    if (!(await askAndDelete(id_sekolah, asset)) || !ticked.has(asset.id)) return;
    // Without this the deleted id would still count as selected and be passed on to a bulk move.
    setTicked(new Set([...ticked].filter(id => id !== asset.id)));
  }

  const actions: AssetActions = {
    isManager,
    onOpen: asset => setOpened({ kind: 'card', asset }),
    // An asset without a code is passed by its id. Encoding keeps signs such as & or / in a code
    // from breaking the address: "A/01" becomes "A%2F01".
    onBorrow: ({ id, kode_inventaris }) =>
      navigate(
        `/public/peminjaman/${encodeURIComponent(id_sekolah)}?aset=${encodeURIComponent(kode_inventaris || id)}`,
      ),
    onEdit: asset => setOpened({ kind: 'form', asset }),
    onDelete: remove,
  };
  // Built once and placed below, inside the selection bar for managers and bare for others. The
  // query is passed on with its data reduced to the assets, so the content function gets the plain
  // array.
  const rows = (
    <AsyncView
      query={{ ...list, data: list.data?.assets }}
      errorTitle="Katalog aset belum bisa dimuat"
      empty={
        isFiltered ? (
          <EmptyState
            icon={PackageSearch}
            title="Aset Tidak Ditemukan"
            text="Tidak ada aset yang cocok dengan kata kunci atau filter aktif. Ubah atau reset filter untuk melihat semua data."
            action={<Button onClick={reset}>Reset Filter</Button>}
          />
        ) : (
          <EmptyState
            icon={PackageOpen}
            title="Belum Ada Data Aset"
            text="Mulai catat inventaris sekolah secara manual atau impor cepat dari template Excel."
            action={
              isManager && (
                <div className="flex flex-wrap justify-center gap-2">
                  <Button icon={Upload} onClick={() => setOpened({ kind: 'import' })}>
                    Import Excel
                  </Button>
                  <Button variant="primary" icon={Plus} onClick={() => setOpened({ kind: 'new' })}>
                    Tambah Aset Pertama
                  </Button>
                </div>
              )
            }
          />
        )
      }
    >
      {found =>
        view === 'room' ? (
          <RoomList
            assets={found}
            sums={rooms}
            actions={actions}
            ticks={isManager ? { ticked, onChange: setTicked } : undefined}
          />
        ) : (
          <AssetTable
            assets={found}
            actions={actions}
            ticks={isManager ? { ticked, onChange: setTicked } : undefined}
            sort={sort}
            onSort={next => {
              // A new order puts other assets on every page, so reading starts again at the first
              // one.
              setSort(next);
              setPage(1);
            }}
          />
        )
      }
    </AsyncView>
  );
  // Stays undefined until data is there, so no total of 0 appears during the first load. Managers
  // on wider screens see it in the idle selection bar; everyone else sees it beside the filters.
  const count = list.data && `${total} tampil`;

  return (
    <Page>
      <CatalogueFigures idSekolah={id_sekolah} />
      <CatalogueTools
        search={filter.search}
        onSearch={search => narrow({ search })}
        isManager={isManager}
        onOpen={kind => setOpened({ kind })}
        onExport={keepList}
      />
      <CatalogueFilters
        categories={categories.data ?? []}
        error={unreadChoices(categories)}
        filter={filter}
        onChange={narrow}
        onReset={reset}
        view={view}
        onView={next => {
          // The two views order the assets differently, so the old page number would point to an
          // unrelated part of the list.
          setView(next);
          setPage(1);
        }}
        count={isPhone || !isManager ? count : undefined}
      />
      <div
        ref={top}
        className="scroll-mt-12 [--list-top:var(--spacing-control)] sm:-mt-3 md:[--list-top:calc(var(--spacing-control)-0.5rem)]"
      >
        {isManager ? (
          <SelectionBar
            count={ticked.size}
            unit="aset"
            hidden={hidden}
            onClear={() => setTicked(new Set())}
            idle={!isPhone && <p className="text-muted text-sm tabular-nums">{count}</p>}
            actions={
              <>
                {total > shown.length && ticked.size < total && (
                  <Button size="sm" variant="ghost" busy={isReading} onClick={tickAll}>
                    Pilih semua {total}
                  </Button>
                )}
                <Button size="sm" icon={MapPin} onClick={() => setOpened({ kind: 'move' })}>
                  Pindah Lokasi
                </Button>
                <Button size="sm" icon={QrCode} onClick={() => setOpened({ kind: 'stickers' })}>
                  Cetak QR
                </Button>
              </>
            }
          >
            {rows}
          </SelectionBar>
        ) : (
          rows
        )}
        <Pager
          page={page}
          pageSize={PAGE_SIZE}
          total={total}
          onChange={setPage}
          list={top}
          className="mt-3"
        />
      </div>

      <QRScannerModal
        isOpen={opened?.kind === 'scan'}
        // It closes after every code, when the card of what it found is open already.
        onClose={() => setOpened(current => (current?.kind === 'scan' ? null : current))}
        onScanSuccess={lookUp}
      />
      {opened?.kind === 'card' && <AssetCardDialog aset={opened.asset} user={user} onClose={close} />}
      {(opened?.kind === 'new' || opened?.kind === 'form') && (
        <AssetFormDialog
          initialData={opened.kind === 'form' ? opened.asset : null}
          user={user}
          onClose={close}
        />
      )}
      {opened?.kind === 'move' && (
        <BulkMoveDialog
          selectedIds={[...ticked].map(String)}
          user={user}
          onClose={close}
          onSuccess={() => {
            // The move is done by now, so the selection is dropped along with the dialog; closing
            // by hand keeps it.
            setTicked(new Set());
            close();
          }}
        />
      )}
      {opened?.kind === 'stickers' && (
        <StickerSheetPreview filter={filter} ticked={ticked} user={user} onClose={close} />
      )}
      {opened?.kind === 'import' && <ImportAsetModal user={user} onClose={close} />}
    </Page>
  );
}
