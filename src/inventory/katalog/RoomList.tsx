/*
 * Draws the catalogue as tiles grouped under room headings, in a virtual list with three columns
 * on desktop and one elsewhere. The place of an asset decides its group, and the heading takes its
 * totals from separately supplied sums. Assets must therefore arrive ordered by room, which the
 * parent's query asks for in this view. Ticks and actions pass through to the tiles, which keep no
 * state.
 */
import { Eye, HandHelping, Pencil, Trash2 } from 'lucide-react';
import { Checkbox } from '@/ui/Checkbox';
import { RowActions } from '@/ui/RowActions';
import { type Ticks, toggled } from '@/ui/ticks';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { VirtualList } from '@/ui/VirtualList';
import { damagedUnits, goodUnits } from '../assets/assetStock';
import { type CatalogueAsset, placeOf, showTitle } from '../assets/assets';
import { ConditionBadge } from './ConditionBadge';
import type { RoomSum } from './catalogue';
import type { AssetActions } from './KatalogAset';

interface RoomListProps {
  /** Room by room. */
  assets: readonly CatalogueAsset[];
  /** What each room holds, also on other pages. */
  sums: readonly RoomSum[];
  actions: AssetActions;
  /**
   * Present for managers only; without it the tiles have no checkbox.
   */
  ticks?: Ticks<CatalogueAsset>;
}

/** The catalogue as one walks through the school: room after room. */
export function RoomList({ assets, sums, actions, ticks }: RoomListProps) {
  // Sets the number of columns through the list itself and not through CSS alone.
  const isDesktop = useIsDesktop();
  return (
    <VirtualList
      label="Aset per ruangan"
      items={assets}
      itemKey={({ id }) => id}
      estimate={112}
      group={placeOf}
      groupHead={room => {
        // The heading can't be counted from assets, since a room may continue on another page:
        // with 10 of its 40 kinds loaded it must still say 40. The match is by text, so tempat has
        // to be written exactly as placeOf writes it. Without a match the heading shows the room
        // name alone.
        const sum = sums.find(({ tempat }) => tempat === room);
        return (
          <span className="flex items-baseline justify-between gap-3">
            <span className="truncate">{room}</span>
            <span className="shrink-0 font-normal text-muted text-xs tabular-nums">
              {sum && `${sum.jenis} jenis • ${sum.unit} unit`}
            </span>
          </span>
        );
      }}
      columns={isDesktop ? 3 : 1}
      covered={52}
      className="overflow-clip rounded-card border border-line bg-card"
    >
      {asset => <AssetTile asset={asset} actions={actions} ticks={ticks} />}
    </VirtualList>
  );
}

interface AssetTileProps {
  /**
   * Supplies the id for ticking as well as the unit counts, so the whole asset is passed and not a
   * selection of its fields.
   */
  asset: CatalogueAsset;
  actions: AssetActions;
  ticks?: Ticks<CatalogueAsset>;
}

/**
 * Shows one asset with its stock, condition and actions. Ticking hands a new set to
 * ticks.onChange, and the parent's state then brings the checkbox up to date. The name is a button
 * of its own that opens the same card as the detail action.
 */
function AssetTile({ asset, actions, ticks }: AssetTileProps) {
  const { isManager, onOpen, onBorrow, onEdit, onDelete } = actions;
  const { nama_barang, kode_inventaris, jumlah, satuan, kondisi, kategori, is_dapat_dipinjam } = asset;
  // Taken from the asset's unit counts, apart from the badge, which shows its condition as a
  // whole. The tile mentions damage only above 0, while the good units are always given.
  const damaged = damagedUnits(asset);
  return (
    <article className="flex h-full gap-2 border-line border-b bg-card px-4 pt-3 pb-1 shadow-[-1px_0_0_var(--color-line)]">
      {ticks && (
        <Checkbox
          aria-label={`Pilih ${nama_barang}`}
          checked={ticks.ticked.has(asset.id)}
          onChange={() => ticks.onChange(toggled(ticks.ticked, asset.id))}
          className="-my-2.5"
        />
      )}
      <div className="min-w-0 flex-1">
        <div className="flex items-start justify-between gap-2">
          <button
            type="button"
            onClick={() => onOpen(asset)}
            className="min-w-0 truncate text-left font-medium text-sm hover:text-accent-strong"
          >
            {nama_barang}
          </button>
          <ConditionBadge kondisi={kondisi} />
        </div>
        <p className="truncate font-mono text-muted text-xs">{kode_inventaris}</p>
        <p className="mt-1 text-sm tabular-nums">
          <b className="font-semibold">
            {jumlah} {satuan}
          </b>
          <span className="text-muted">
            {' · '}
            {goodUnits(asset)} baik
          </span>
          {damaged > 0 && <span className="text-attention"> • {damaged} rusak</span>}
        </p>
        <div className="flex min-h-11 items-center justify-between gap-2">
          <span className="truncate text-muted text-xs">
            {is_dapat_dipinjam ? 'Dapat dipinjam' : showTitle(kategori) || 'Aset'}
          </span>
          <RowActions
            className="-mr-2"
            actions={[
              { label: 'Detail', icon: Eye, onClick: () => onOpen(asset) },
              !isManager &&
                is_dapat_dipinjam && {
                  label: 'Ajukan Peminjaman',
                  icon: HandHelping,
                  // Offered here to users who are not managers, and only for assets that may be
                  // borrowed; both conditions have to hold.
                  onClick: () => onBorrow(asset),
                },
              isManager && { label: 'Edit', icon: Pencil, onClick: () => onEdit(asset) },
              isManager && { label: 'Hapus', icon: Trash2, danger: true, onClick: () => onDelete(asset) },
            ]}
          />
        </div>
      </div>
    </article>
  );
}
