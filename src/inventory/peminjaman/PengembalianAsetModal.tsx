/*
 * Takes a lent thing back: the user picks a condition, may add a note, and confirms. Both answers
 * live in local state until FormPanel calls save, which sends them through returnLoan and hands
 * back the words for the success message. The loan arrives as a row of the list, so nothing is
 * fetched here.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { Field } from '@/ui/Field';
import { TextArea } from '@/ui/TextArea';
import { type ReturnCondition, returnLoan } from './mutations';
import type { ListedLoan } from './queries';

/**
 * The damaged tile speaks for the whole loan: 3 units give “Semua 3 unit dicatat rusak”, 1 unit
 * gives “Perlu tindak lanjut”. `as const` keeps the values as the literals that ReturnCondition
 * accepts.
 */
const conditions = (units: number) =>
  [
    { value: 'baik', label: 'Baik', text: 'Sesuai kondisi awal' },
    {
      value: 'rusak',
      label: 'Rusak / Hilang',
      text: units > 1 ? `Semua ${units} unit dicatat rusak` : 'Perlu tindak lanjut',
    },
  ] as const;

interface PengembalianAsetModalProps {
  peminjaman: ListedLoan;
  onClose: () => void;
}

/** Takes a thing back and notes the state in which it came. */
export function PengembalianAsetModal({ peminjaman, onClose }: PengembalianAsetModalProps) {
  const { id, id_aset, nama_barang, nama_peminjam, jumlah } = peminjaman;
  // Confirming without touching the tiles records the thing as good.
  const [condition, setCondition] = useState<ReturnCondition>('baik');
  const [note, setNote] = useState('');

  // A failed returnLoan is not caught here: the rejection goes on to FormPanel, and the success
  // words are never returned.
  async function save() {
    await returnLoan(id, condition, note);
    // Without id_aset there is no catalogue entry to speak of, so the words leave the stock out.
    return {
      title: 'Berhasil',
      text: id_aset
        ? `Aset berhasil dikembalikan & stok dipulihkan otomatis (${condition})`
        : `Aset berhasil dikembalikan (${condition}). Barang ini sudah tidak ada di Katalog Aset.`,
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
            options={conditions(jumlah)}
            value={condition}
            onChange={setCondition}
            className="grid-cols-2"
          />
        </Field>
        {jumlah > 1 && (
          <p className="text-muted text-sm">
            Hanya sebagian yang rusak? Pilih “Baik”, lalu catat unit yang rusak lewat “Catat Perbaikan” di
            Katalog Aset.
          </p>
        )}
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
