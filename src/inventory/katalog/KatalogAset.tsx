import { useQuery } from '@tanstack/react-query';
import { MapPin, PackageOpen, PackageSearch, Plus, QrCode, Upload } from 'lucide-react';
import { type Key, useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { QRScannerModal } from '@/core/scanner/QRScannerModal';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { Page } from '@/ui/Page';
import { SelectionBar } from '@/ui/SelectionBar';
import { useIsPhone } from '@/ui/useMediaQuery';
import { isInventoryManager } from '../shared/access';
import { findScannedAsset } from '../shared/assetCode';
import { catalogueUnits } from '../shared/assetStock';
import type { CatalogueAsset } from '../shared/assets';
import { allAssets, assetCategories } from '../shared/queries';
import type { InventoryTabProps } from '../tabs';
import { AssetCardDialog } from './AssetCardDialog';
import { AssetFormDialog } from './AssetFormDialog';
import { AssetTable } from './AssetTable';
import { askAndDelete } from './askAndDelete';
import { BulkMoveDialog } from './BulkMoveDialog';
import { CatalogueFilters, type CatalogueView } from './CatalogueFilters';
import { CatalogueTools } from './CatalogueTools';
import { findAssets, indexAssets, NO_FILTER } from './catalogue';
import { exportCatalogueExcel } from './exportCatalogueExcel';
import { ImportAsetModal } from './ImportAsetModal';
import { RoomList } from './RoomList';
import { StickerSheetPreview } from './StickerSheetPreview';

type Opened =
  | { kind: 'card' | 'form'; asset: CatalogueAsset }
  | { kind: 'new' | 'import' | 'scan' | 'move' | 'stickers' };

/** What a row offers; which of it depends on the user. */
export interface AssetActions {
  isManager: boolean;
  onOpen: (asset: CatalogueAsset) => void;
  onBorrow: (asset: CatalogueAsset) => void;
  onEdit: (asset: CatalogueAsset) => void;
  onDelete: (asset: CatalogueAsset) => void;
}

const NONE: readonly CatalogueAsset[] = [];

/** Every asset of the school: searched, scanned, looked at, and for its managers counted and moved. */
export function KatalogAset({ user }: InventoryTabProps) {
  const { id_sekolah } = user;
  const navigate = useNavigate();
  const isPhone = useIsPhone();
  const isManager = isInventoryManager(user);
  const list = useQuery(allAssets(id_sekolah));
  const { data: categories = [] } = useQuery(assetCategories(id_sekolah));
  const [filter, setFilter] = useState(NO_FILTER);
  const [view, setView] = useState<CatalogueView>('room');
  const [ticked, setTicked] = useState<ReadonlySet<Key>>(new Set());
  const [opened, setOpened] = useState<Opened | null>(null);
  const close = () => setOpened(null);

  const assets = list.data ?? NONE;
  const index = useMemo(() => indexAssets(assets), [assets]);
  const shown = useMemo(() => findAssets(index, filter), [index, filter]);
  const units = useMemo(() => catalogueUnits(assets), [assets]);
  const chosen = useMemo(() => assets.filter(({ id }) => ticked.has(id)), [assets, ticked]);
  const hidden = useMemo(() => {
    const inSight = new Set(shown.map(({ id }) => id));
    return chosen.filter(({ id }) => !inSight.has(id)).length;
  }, [chosen, shown]);
  const isFiltered = Object.values(filter).some(Boolean);
  const reset = () => setFilter(NO_FILTER);

  function lookUp(text: string) {
    const found = findScannedAsset(text, assets);
    // A sticker holds more than the code: the list below the card shows the asset, not a text that nothing matches.
    setFilter({ ...filter, search: found?.kode_inventaris || text });
    if (found) setOpened({ kind: 'card', asset: found });
  }

  async function remove(asset: CatalogueAsset) {
    if (!(await askAndDelete(id_sekolah, asset)) || !ticked.has(asset.id)) return;
    setTicked(new Set([...ticked].filter(id => id !== asset.id)));
  }

  const actions: AssetActions = {
    isManager,
    onOpen: asset => setOpened({ kind: 'card', asset }),
    onBorrow: ({ id, kode_inventaris }) =>
      navigate(
        `/public/peminjaman/${encodeURIComponent(id_sekolah)}?aset=${encodeURIComponent(kode_inventaris || id)}`,
      ),
    onEdit: asset => setOpened({ kind: 'form', asset }),
    onDelete: remove,
  };
  const rows = (
    <AsyncView
      query={{ ...list, data: list.data && shown }}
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
            actions={actions}
            ticks={isManager ? { ticked, onChange: setTicked } : undefined}
          />
        ) : (
          <AssetTable
            assets={found}
            actions={actions}
            ticks={isManager ? { ticked, onChange: setTicked } : undefined}
          />
        )
      }
    </AsyncView>
  );
  const count = list.data && `${shown.length} tampil`;

  return (
    <Page>
      <Figures
        label="Ringkasan aset"
        loading={!list.data}
        figures={[
          { key: 'jenis', label: 'Jenis Aset', value: assets.length.toLocaleString('id'), note: 'item' },
          { key: 'unit', label: 'Total Unit', value: units.total.toLocaleString('id'), note: 'unit' },
          { key: 'baik', label: 'Kondisi Baik', value: units.good.toLocaleString('id'), note: 'unit' },
          {
            key: 'rusak',
            label: 'Perlu Perhatian',
            value: (units.light + units.heavy).toLocaleString('id'),
            note: 'rusak',
            tone: units.light + units.heavy > 0 ? 'attention' : undefined,
          },
        ]}
      />
      <CatalogueTools
        search={filter.search}
        onSearch={search => setFilter(current => ({ ...current, search }))}
        isManager={isManager}
        onOpen={kind => setOpened({ kind })}
        onExport={() => void exportCatalogueExcel(shown)}
      />
      <CatalogueFilters
        categories={categories}
        filter={filter}
        onChange={setFilter}
        onReset={reset}
        view={view}
        onView={setView}
        count={isPhone || !isManager ? count : undefined}
      />
      <div className="[--list-top:var(--spacing-control)] sm:-mt-3 md:[--list-top:calc(var(--spacing-control)-0.5rem)]">
        {isManager ? (
          <SelectionBar
            count={chosen.length}
            unit="aset"
            hidden={hidden}
            onClear={() => setTicked(new Set())}
            idle={!isPhone && <p className="text-muted text-sm tabular-nums">{count}</p>}
            actions={
              <>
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
      </div>

      <QRScannerModal
        isOpen={opened?.kind === 'scan'}
        // It closes after every code, when the card of what it found is open already.
        onClose={() => setOpened(current => (current?.kind === 'scan' ? null : current))}
        onScanSuccess={lookUp}
      />
      {opened?.kind === 'card' && (
        <AssetCardDialog
          // The list's own row, which is read again after every repair.
          aset={assets.find(({ id }) => id === opened.asset.id) ?? opened.asset}
          user={user}
          onClose={close}
        />
      )}
      {(opened?.kind === 'new' || opened?.kind === 'form') && (
        <AssetFormDialog
          initialData={opened.kind === 'form' ? opened.asset : null}
          user={user}
          onClose={close}
        />
      )}
      {opened?.kind === 'move' && (
        <BulkMoveDialog
          selectedIds={chosen.map(({ id }) => id)}
          user={user}
          onClose={close}
          onSuccess={() => {
            setTicked(new Set());
            close();
          }}
        />
      )}
      {opened?.kind === 'stickers' && (
        <StickerSheetPreview
          selectedAssets={chosen.length > 0 ? chosen : shown}
          user={user}
          onClose={close}
        />
      )}
      {opened?.kind === 'import' && <ImportAsetModal user={user} onClose={close} />}
    </Page>
  );
}
