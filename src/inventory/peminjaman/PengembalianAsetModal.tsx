import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { Field } from '@/ui/Field';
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

  async function save() {
    await returnLoan(id, condition, note);
    return {
      title: 'Berhasil',
      text: `Aset berhasil dikembalikan & stok dipulihkan otomatis (${condition})`,
    };
  }

  return (
    <FormPanel
      title="Pengembalian Aset"
      note="Verifikasi kondisi fisik barang"
      action="Konfirmasi Kembali"
      onClose={onClose}
      onSave={save}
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
    </FormPanel>
  );
}
