/*
 * Records a count of the money in the safe against the balance that the system shows. The counted
 * amount drives the difference on screen, its colour and its warning, and the form cannot be saved
 * before something was counted. On saving, the handler first has isStillTrue check the cash book's
 * data, and only then builds the closing and sends it through closeCashBook. That write works out
 * the difference again from the same two amounts, stores it and logs the activity.
 */
import { LockKeyhole } from 'lucide-react';
import { useState } from 'react';
import { isStillTrue } from '@/core/app/dialogService';
import { useNewEntry } from '@/core/backend/writes';
import { AmountField } from '@/ui/AmountField';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { TextField } from '@/ui/TextField';
import { formatRupiah } from '../shared/keuanganUtils';
import { EntryPanel } from './EntryPanel';
import { closeCashBook, useCashBookWrite } from './mutations';
import { CASH_BOOK } from './queries';

interface TutupBukuModalProps {
  idSekolah: string;
  /** Follows the screen's filters. */
  saldoSistem: number;
  /** Those that are set, in words. */
  filters?: readonly string[];
  onClose: () => void;
}

/** Compares the money in the safe with the book, and records what was found. */
export function TutupBukuModal({ idSekolah, saldoSistem, filters = [], onClose }: TutupBukuModalProps) {
  // Null means not counted yet, which is not the same as an empty safe. With a system balance of
  // 500,000, null shows "-" and no warning, while a counted 0 shows a shortage of 500,000. Don't
  // replace null by 0 here.
  const [counted, setCounted] = useState<number | null>(null);
  // Filled in beforehand, so an ordinary closing needs no typing. Once cleared, it blocks saving
  // until something is written.
  const [keterangan, setKeterangan] = useState('Tutup Kas Harian');
  const [isTried, setTried] = useState(false);
  const save = useCashBookWrite(closeCashBook);
  const entryOf = useNewEntry();
  // Nothing is missing before anything was counted.
  const selisih = counted === null ? 0 : counted - saldoSistem;

  // Returns a message only when the closing was stored. Missing input and a failed check both end
  // it with nothing, and an error of the write passes through to the caller.
  async function handleTutup() {
    setTried(true);
    // The panel is disabled while nothing is counted, but the null check also narrows the type, so
    // kasFisik below is a number.
    if (counted === null || !keterangan.trim()) return;
    // What was booked while the money was counted would stay in the records as a surplus.
    if (!(await isStillTrue(undefined, [[CASH_BOOK, 'halaman']]))) return;
    // Built after the wait, yet saldoSistem is still the value of the render in which this handler
    // was made. The record therefore holds the balance that was on screen when saving began, even
    // if the prop has changed since.
    const closing = { ...entryOf(), saldoSistem, kasFisik: counted, keterangan };
    // closeCashBook saves kasFisik minus saldoSistem as the difference: 480,000 counted against
    // 500,000 is stored as -20,000, the same sign as on screen.
    await save.mutateAsync([idSekolah, closing]);
    return { title: 'Berhasil!', text: 'Tutup Buku dan Opname Kas berhasil dicatat.' };
  }

  return (
    <EntryPanel
      way="in"
      mark={LockKeyhole}
      title="Tutup Buku (Opname Kas)"
      note="Validasi fisik & Kunci Saldo"
      direction={
        <>
          <strong>Opname Kas:</strong> Proses mencocokkan jumlah uang fisik yang ada di brankas dengan catatan
          saldo di sistem untuk menghindari selisih dan manipulasi.
        </>
      }
      action="Simpan Tutup Buku"
      busyAction="Simpan Tutup Buku"
      work="memproses tutup buku"
      disabled={counted === null}
      onSave={handleTutup}
      onClose={onClose}
    >
      <div className="flex flex-wrap items-baseline justify-between gap-x-3 gap-y-1 pr-3.5">
        <span className="text-sm">
          Saldo Sistem Saat Ini{' '}
          {filters.map(filter => (
            <Badge key={filter} tone="attention">
              {filter}
            </Badge>
          ))}
        </span>
        <span className="ml-auto font-semibold text-xl tabular-nums">{formatRupiah(saldoSistem)}</span>
      </div>
      <AmountField
        label="Jumlah Uang Fisik (Brankas)"
        required
        placeholder="0"
        value={counted}
        onChange={setCounted}
        className="[&_input]:text-right [&_input]:font-semibold [&_input]:text-xl! [&_input]:tabular-nums"
      />
      <div className="border-ink/60 border-t pt-2 pr-3.5" aria-live="polite">
        <p className="flex flex-wrap items-baseline justify-between gap-x-3">
          <span className="text-sm">Selisih (Fisik - Sistem)</span>
          <span
            className={cx(
              'ml-auto font-semibold text-xl tabular-nums',
              counted === null
                ? 'text-faint'
                : selisih === 0
                  ? 'text-good'
                  : selisih < 0
                    ? 'text-trouble'
                    : 'text-info',
            )}
          >
            {selisih > 0 && '+'}
            {counted === null ? '-' : formatRupiah(selisih)}
          </span>
        </p>
        <p className={cx('min-h-5 text-right text-sm', selisih < 0 ? 'text-trouble' : 'text-info')}>
          {selisih < 0 && '⚠️ Uang fisik KURANG dari catatan sistem.'}
          {selisih > 0 && '⚠️ Uang fisik LEBIH dari catatan sistem.'}
        </p>
      </div>
      <TextField
        label="Keterangan / Berita Acara"
        required
        placeholder="Contoh: Tutup Kas Akhir Bulan Mei"
        preset
        value={keterangan}
        onChange={setKeterangan}
        error={isTried && !keterangan.trim() && 'Wajib diisi.'}
      />
    </EntryPanel>
  );
}
