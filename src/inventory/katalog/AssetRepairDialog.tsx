/*
 * Records one event in the repair of an asset: units going to service, coming back or breaking.
 * The asset and its service count are frozen on opening, and the available units, the refusal and
 * the saved entry are all worked out from that one state. On each render the input becomes a
 * repair, which refusalOf judges; only a repair without refusal and with a remark reaches
 * recordRepair.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { randomUuid } from '@/core/lib/uuid';
import { cx } from '@/ui/cx';
import { NumberField } from '@/ui/NumberField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { TextArea } from '@/ui/TextArea';
import type { CatalogueAsset } from '../assets/assets';
import { recordRepair } from './mutations';
import { type DamageKind, type RepairEvent, refusalOf, unitsFor } from './repairs';

/**
 * Both the asset and the service count are read only on opening; later changes to these props have
 * no effect on an open form.
 */
interface AssetRepairDialogProps {
  aset: CatalogueAsset;
  /** Units that are away for repair. */
  inService: number;
  onClose: () => void;
}

/**
 * Their order is that of the buttons, and the values are the events by which the explanations and
 * the available units are looked up.
 */
const EVENTS = [
  { value: 'mulai', label: 'Mulai Servis' },
  { value: 'selesai', label: 'Selesai' },
  { value: 'rusak', label: 'Lapor Rusak' },
] as const;

/**
 * The first text says what is noted, the second, shown in bold, what it does to the stock. The
 * Record type makes the compiler demand an entry for each event.
 */
const EXPLAINED: Record<RepairEvent, [text: string, effect: string]> = {
  mulai: ['Mencatat barang yang sedang diservis.', 'Stok fisik tidak berubah.'],
  selesai: ['Selesai diservis.', 'Stok otomatis dipindah dari Rusak ke Baik.'],
  rusak: ['Kerusakan baru.', 'Stok otomatis dipindah dari Baik ke Rusak.'],
};

/**
 * The conditions an asset can have, without the good one.
 */
const KINDS = [
  { value: 'rusak_ringan', label: 'Rusak Ringan' },
  { value: 'rusak_berat', label: 'Rusak Berat' },
] as const;

/** Notes that units went to repair, came back from it or broke, and counts them where they now belong. */
export function AssetRepairDialog({ onClose, ...shown }: AssetRepairDialogProps) {
  // As they were when the form opened: after a lost answer the newest ones hold this very entry already.
  const [{ aset, inService }] = useState(shown);
  const [event, setEvent] = useState<RepairEvent>('mulai');
  // Null while the field is empty, which is kept apart from a typed number so that the field can
  // be cleared.
  const [units, setUnits] = useState<number | null>(1);
  // Kept when the event changes, also while its control is hidden for the start of a service, and
  // passed on with each event.
  const [kind, setKind] = useState<DamageKind>('rusak_ringan');
  const [remark, setRemark] = useState('');
  const [isChecked, setChecked] = useState(false);
  // One id for each opening, so repeated attempts to save are the same entry and not a second one.
  const [id] = useState(randomUuid);
  const [text, effect] = EXPLAINED[event];
  // An empty field counts as 0 units and a fraction is cut off, so 2.7 becomes 2. The check and
  // the saving use this same object, so what was judged is what is stored.
  const repair = { event, units: Math.trunc(units ?? 0) };
  // Known on each render, but shown only after an attempt to save.
  const refusal = refusalOf(aset, inService, repair);

  async function save() {
    setChecked(true);
    // A remark of nothing but spaces counts as empty. Either reason ends the attempt before
    // anything is recorded.
    if (refusal || !remark.trim()) return undefined;
    // Gets the asset as it was on opening, the same one the refusal was judged by.
    await recordRepair(aset, { ...repair, kind, remark }, id);
    return { title: 'Berhasil', text: 'Mutasi dan catatan berhasil disimpan' };
  }

  // The hint takes its number from the frozen asset and count too, so it does not change while the
  // form is open. It names damaged units for both service events and good ones for new damage.
  return (
    <FormPanel
      title="Catat Perbaikan"
      note={aset.nama_barang}
      action="Simpan Catatan"
      onClose={onClose}
      onSave={save}
    >
      <div className="space-y-4">
        <SegmentedControl
          wide
          label="Kejadian"
          options={EVENTS}
          value={event}
          onChange={next => {
            setEvent(next);
            // A refusal belongs to the event it was judged for, so the messages are hidden again
            // until the next attempt. Units and remark stay as typed.
            setChecked(false);
          }}
        />
        <p className="min-h-10 text-muted text-sm">
          {text} <b className="font-semibold text-ink">{effect}</b>
        </p>
        <div className="grid gap-4 sm:grid-cols-2">
          <NumberField
            label="Jumlah Unit"
            whole
            min={1}
            value={units}
            onChange={setUnits}
            error={isChecked && refusal}
            hint={`Tersedia: ${unitsFor(event, aset, inService)} ${event === 'rusak' ? 'Baik' : 'Rusak'}`}
          />
          {/* Its room stays, so that nothing jumps from one event to the next. */}
          <div className={cx(event === 'mulai' && 'invisible')}>
            <p className="mb-1.5 font-medium text-sm">Kategori Rusak</p>
            <SegmentedControl wide label="Kategori Rusak" options={KINDS} value={kind} onChange={setKind} />
          </div>
        </div>
        <TextArea
          label="Keterangan Pekerjaan"
          required
          placeholder="Contoh: Mengganti bohlam proyektor..."
          value={remark}
          onChange={setRemark}
          error={isChecked && !remark.trim() && 'Keterangan tidak boleh kosong'}
        />
      </div>
    </FormPanel>
  );
}
