import { useState } from 'react';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { Button } from '@/ui/Button';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { Field } from '@/ui/Field';
import { Panel } from '@/ui/Panel';
import { TextArea } from '@/ui/TextArea';
import { type ReturnCondition, returnLoan } from './mutations';
import type { ListedLoan } from './queries';

const CONDITIONS = [
  { value: 'baik', label: 'Baik', text: 'Sesuai kondisi awal' },
  { value: 'rusak', label: 'Rusak / Hilang', text: 'Perlu tindak lanjut' },
] as const;

interface PengembalianAsetModalProps {
  peminjaman: ListedLoan;
  onClose: () => void;
}

/** Takes a thing back and notes the state in which it came. */
export function PengembalianAsetModal({ peminjaman, onClose }: PengembalianAsetModalProps) {
  const { id, nama_barang, nama_peminjam, jumlah } = peminjaman;
  const [condition, setCondition] = useState<ReturnCondition>('baik');
  const [note, setNote] = useState('');
  const [isSaving, saving] = useSaving(message => message || 'Terjadi kesalahan');

  async function save() {
    if (!(await saving(() => returnLoan(id, condition, note)))) return;
    const text = `Aset berhasil dikembalikan & stok dipulihkan otomatis (${condition})`;
    dialogService.toast('Berhasil', 'success', text);
    onClose();
  }

  return (
    <Panel
      open
      onClose={onClose}
      dismissible={!isSaving}
      title="Pengembalian Aset"
      note="Verifikasi kondisi fisik barang"
      onSubmit={() => void save()}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" busy={isSaving}>
            Konfirmasi Kembali
          </Button>
        </>
      }
    >
      <div className="space-y-4">
        <div className="rounded-card bg-sunken px-4 py-3 text-sm">
          <p className="text-muted">Barang Dikembalikan</p>
          <p className="break-words font-semibold text-base">{nama_barang}</p>
          <p className="text-muted">
            Peminjam: {nama_peminjam} • {jumlah} unit
          </p>
        </div>
        <Field label="Kondisi Saat Dikembalikan" required>
          <ChoiceTiles
            label="Kondisi Saat Dikembalikan"
            options={CONDITIONS}
            value={condition}
            onChange={setCondition}
            className="grid-cols-2"
          />
        </Field>
        <TextArea
          label={
            <>
              Catatan <span className="font-normal text-muted">(opsional)</span>
            </>
          }
          placeholder="Contoh: Kabel lengkap, kondisi layar bersih..."
          value={note}
          onChange={setNote}
        />
      </div>
    </Panel>
  );
}
