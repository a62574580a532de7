/*
 * Shows what a counter-entry to one cash book line will do, asks for a reason and then books it.
 * The side and amount on display are derived from the line itself; the reason is the only thing
 * typed. Saving goes through the panel, which gets a success message, nothing after a refusal, or
 * the error that was thrown.
 */
import { Undo2 } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { Facts } from '@/ui/Facts';
import { Money } from '@/ui/Money';
import { Notice } from '@/ui/Notice';
import { TextArea } from '@/ui/TextArea';
import { formatRupiah } from '../shared/keuanganUtils';
import { EntryPanel, refuse } from './EntryPanel';
import { type CashBookLine, TRANSFER_IN, TRANSFER_OUT } from './ledger';
import { AlreadyCorrected, correct, useCashBookWrite } from './mutations';

interface KoreksiTransaksiModalProps {
  trx: CashBookLine;
  idSekolah: string;
  onClose: () => void;
}

/** Takes a wrong line back by one that goes the other way. */
export function KoreksiTransaksiModal({ trx, idSekolah, onClose }: KoreksiTransaksiModalProps) {
  const [alasan, setAlasan] = useState('');
  const save = useCashBookWrite(correct);
  // The side with money on it decides the direction. With masuk 0 and keluar 50000, isIncome is
  // false, amount is 50000, and the reversing row reads 'Catat Pemasukan' with 50000 as money in.
  const isIncome = trx.masuk > 0;
  const amount = isIncome ? trx.masuk : trx.keluar;
  // Gives the opposite category for either half of a transfer and undefined for other categories,
  // so the notice below appears for transfers only. Saving passes on just this one line, which is
  // why the user is told to correct the other half as well.
  const otherHalf = { [TRANSFER_OUT]: TRANSFER_IN, [TRANSFER_IN]: TRANSFER_OUT }[trx.kategori];

  // Handed to the panel as onSave. Its returned title and text announce success, so paths that
  // booked nothing must return undefined.
  async function handleKoreksi() {
    // A reason of spaces only is refused too. This runs before the mutation, so nothing is sent
    // and the form stays open.
    if (!alasan.trim()) return refuse('Alasan koreksi harus diisi!');
    try {
      await save.mutateAsync([idSekolah, trx, alasan]);
    } catch (error) {
      // The line may have been corrected elsewhere after this form was opened. Trying again could
      // not help then, so this case ends with a message and closes the form; other errors are
      // thrown on for the panel to report.
      if (!(error instanceof AlreadyCorrected)) throw error;
      // Not awaited, so the form closes without waiting for the dialog to be dismissed.
      void dialogService.fire('Sudah Dikoreksi', error.message, 'info');
      return void onClose();
    }
    return { title: 'Berhasil!', text: 'Transaksi koreksi berhasil ditambahkan.' };
  }

  return (
    <EntryPanel
      way="back"
      mark={Undo2}
      title="Koreksi Transaksi"
      note="Enterprise Anti-Delete Rule"
      direction={
        <>
          <strong>Audit Trail Compliance:</strong> Menghapus transaksi tidak diizinkan. Sistem akan secara
          otomatis membuat transaksi pembalik (Jurnal Koreksi) sebesar <strong>{formatRupiah(amount)}</strong>{' '}
          untuk menetralkan saldo.
        </>
      }
      action="Eksekusi Koreksi"
      busyAction="Eksekusi Koreksi"
      work="memproses koreksi"
      onSave={handleKoreksi}
      onClose={onClose}
    >
      <Facts
        facts={[
          [
            'ID Transaksi Asli',
            <span key="id" className="break-all font-normal text-xs">
              {trx.id_trx}
            </span>,
          ],
          ['Keterangan Asli', trx.keterangan],
        ]}
      />
      <dl className="overflow-hidden rounded-card border border-line text-sm">
        {(
          [
            ['Sifat Asli', isIncome ? 'Pemasukan (Debit)' : 'Pengeluaran (Kredit)', isIncome],
            ['Aksi Pembalik', isIncome ? 'Catat Pengeluaran' : 'Catat Pemasukan', !isIncome],
          ] as const
        ).map(([label, what, isIn]) => (
          <div
            key={label}
            className="flex items-baseline justify-between gap-3 px-3.5 py-2.5 last:border-line last:border-t last:bg-sunken"
          >
            <dt className="min-w-0">
              <span className="block text-muted text-xs">{label}</span>
              {what}
            </dt>
            <dd>
              <Money value={amount} way={isIn ? 'in' : 'out'} />
            </dd>
          </div>
        ))}
      </dl>
      {trx.nis && (
        <Notice>
          Tagihan yang dibayar {trx.nama_siswa ?? 'siswa ini'} terbuka lagi dan dapat dibayar ulang.
          {trx.sumber_dana === 'Tabungan' && ' Uangnya kembali ke tabungan siswa.'}
        </Notice>
      )}
      {otherHalf && (
        <Notice tone="attention">
          Ini baru satu sisi mutasi. Koreksi juga baris “{otherHalf}” pada waktu yang sama, supaya saldo
          sekolah tetap benar.
        </Notice>
      )}
      <TextArea
        label="Berita Acara / Alasan Koreksi"
        required
        placeholder="Contoh: Salah input nominal, harusnya Rp 50.000..."
        value={alasan}
        onChange={setAlasan}
      />
    </EntryPanel>
  );
}
