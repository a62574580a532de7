/*
 * Shows one asset's photo, stock, facts and history, and lets inventory managers open the repair
 * form from there. Two queries feed it: the stored asset, which starts from the row the catalogue
 * already had, and the history. The number of units in service is kept in no column here but
 * counted from the notes of the history, so the stock figures combine both queries. The same asset
 * and the same count are handed on to the repair form.
 */
import { useQuery } from '@tanstack/react-query';
import { Package, Wrench } from 'lucide-react';
import { useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { type Figure, Figures } from '@/ui/Figures';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { PhotoViewer } from '@/ui/PhotoViewer';
import { Timeline } from '@/ui/Timeline';
import { isInventoryManager } from '../access';
import { countUnitsInService } from '../assets/assetHistory';
import { damagedUnits, goodUnits, withDamageCounted } from '../assets/assetStock';
import { type CatalogueAsset, placeOf, showWord } from '../assets/assets';
import { actionTone, showAction } from '../assets/logLook';
import { assetAsStored, assetHistory } from '../assets/queries';
import { momentText } from '../moments';
import { AssetRepairDialog } from './AssetRepairDialog';
import { ConditionBadge } from './ConditionBadge';

/**
 * The asset is the row as the catalogue held it when the card was opened. It fills the card at
 * once and gives way to the stored row when that arrives.
 */
interface AssetCardDialogProps {
  aset: CatalogueAsset;
  user: SessionUser;
  onClose: () => void;
}

/** All that is known of one asset, and what has happened to it. */
export function AssetCardDialog({ aset: opened, user, onClose }: AssetCardDialogProps) {
  // All that follows uses this version, with its damage counts settled, and not the row that was
  // passed in. Figures and repair form therefore start from the same numbers.
  const aset = withDamageCounted(useQuery(assetAsStored(user.id_sekolah, opened)).data);
  // Loaded on its own, so the card is readable while the history is still coming or has failed.
  const history = useQuery(assetHistory(user.id_sekolah, aset.id));
  // The repair form is mounted only while this is true, so each opening starts it with fresh
  // fields, a fresh entry id and the latest numbers.
  const [isRepairing, setRepairing] = useState(false);
  // The position in the viewer's list of photos, or null while none is enlarged. The list holds at
  // most one photo, so opening it sets 0.
  const [photo, setPhoto] = useState<number | null>(null);
  const damaged = damagedUnits(aset);
  // Without a history this is 0, which may simply mean that it is not known yet. That is why the
  // repair button stays disabled until the history is there: the form would otherwise start from a
  // wrong count.
  const inService = countUnitsInService(history.data ?? []);
  // Units in service still count as damaged in the stock, so they are taken off the damaged figure
  // to avoid showing them twice: with 3 damaged and 1 in service, the card shows 2 and 1. The
  // damage comes from the asset and the service count from notes, so they can disagree; 1 damaged
  // and 2 in service shows 0 instead of -1. Figures that do not apply become false and are
  // filtered out before they are drawn.
  const stock: (Figure | false)[] = [
    {
      key: 'total',
      label: 'Total Kuantitas',
      value: aset.jumlah ?? 0,
      note: aset.satuan?.toUpperCase(),
    },
    { key: 'baik', label: 'Baik', value: goodUnits(aset) },
    damaged > 0 && {
      key: 'rusak',
      label: 'Rusak',
      value: Math.max(0, damaged - inService),
      tone: 'attention',
    },
    inService > 0 && { key: 'servis', label: 'Diservis', value: inService, tone: 'info' },
  ];

  // Only managers get a footer. Empty facts fall back on a dash or a default word, and the price
  // per unit appears only above zero. An entry without an action takes its title and its colour
  // from the log type instead, so the two always agree. The repair form sits inside the panel,
  // which leaves the card open beneath it.
  return (
    <Panel
      open
      onClose={onClose}
      size="lg"
      title="Detail Kartu Aset"
      note={aset.kode_inventaris}
      footer={
        isInventoryManager(user) && (
          <Button variant="primary" icon={Wrench} disabled={!history.data} onClick={() => setRepairing(true)}>
            Catat Perbaikan / Mutasi
          </Button>
        )
      }
    >
      <div className="space-y-5">
        <div className="flex items-center gap-4">
          {aset.foto ? (
            <button
              type="button"
              aria-label="Perbesar foto"
              onClick={() => setPhoto(0)}
              className="size-20 shrink-0 overflow-hidden rounded-card border border-line"
            >
              <img src={aset.foto} alt="" className="size-full object-cover" />
            </button>
          ) : (
            <span className="grid size-20 shrink-0 place-items-center rounded-card bg-sunken text-faint">
              <Package className="size-8" strokeWidth={1.5} />
            </span>
          )}
          <div className="min-w-0">
            <h3 className="text-lg leading-snug">{aset.nama_barang}</h3>
            <div className="mt-1.5 flex flex-wrap gap-1.5">
              <Badge className="capitalize">{showWord(aset.kategori) || '-'}</Badge>
              <ConditionBadge kondisi={aset.kondisi} />
              {aset.is_dapat_dipinjam && <Badge tone="accent">Bisa Dipinjam</Badge>}
            </div>
          </div>
        </div>
        <Figures label="Stok" figures={stock.filter(figure => !!figure)} />
        <Facts
          layout="grid"
          facts={[
            ['Merk / Tipe', `${aset.merk || '-'}${aset.tipe ? ` (${aset.tipe})` : ''}`],
            ['Lokasi', placeOf(aset)],
            ['Tahun', aset.tahun_pengadaan],
            ['Sumber Dana', aset.sumber_dana?.toUpperCase()],
            [
              'Total Nilai Aset',
              <>
                <Money value={aset.nilai_total ?? 0} strong />
                {(aset.harga_satuan ?? 0) > 0 && (
                  <span className="block text-muted text-xs">
                    <Money value={aset.harga_satuan} /> / {aset.satuan || 'unit'}
                  </span>
                )}
              </>,
            ],
          ]}
        />
        <section>
          <h3 className="mb-3 text-base">Riwayat Aset {history.data && `(${history.data.length})`}</h3>
          <AsyncView
            query={history}
            errorTitle="Riwayat aset belum bisa dimuat"
            empty={<p className="text-muted text-sm">Belum ada riwayat tercatat.</p>}
          >
            {entries => (
              <Timeline
                label="Riwayat Aset"
                entries={entries.map(entry => ({
                  key: entry.id,
                  time: `${momentText(entry.created_at)} • ${entry.nama_petugas || 'Sistem'}`,
                  title: showAction(entry.aksi || entry.tipe_log),
                  detail: entry.catatan || 'Tidak ada catatan',
                  tone: actionTone(entry.aksi || entry.tipe_log),
                }))}
              />
            )}
          </AsyncView>
        </section>
      </div>
      <PhotoViewer
        photos={aset.foto ? [{ src: aset.foto, title: aset.nama_barang }] : []}
        at={photo}
        onMove={setPhoto}
      />
      {isRepairing && (
        <AssetRepairDialog aset={aset} inService={inService} onClose={() => setRepairing(false)} />
      )}
    </Panel>
  );
}
