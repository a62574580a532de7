/*
 * Renders the form for money going out, either paid at once or filed as a request. Wallet and work
 * unit fall back to the first of their lists until chosen, and the unit also narrows the
 * categories on offer. The save handler checks the input and passes it to saveExpense, which
 * splits the category into its two halves and stores the receipt before the row. A BudgetRefusal
 * from that write gets a dialog of its own here, while other errors go on to the caller of the
 * handler.
 */
import { ArrowUpRight } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewEntry } from '@/core/backend/writes';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { categoryNames } from './categories';
import { EMPTY_ENTRY, EntryFields } from './EntryFields';
import { EntryPanel, refuse } from './EntryPanel';
import { BudgetRefusal, type ExpenseForm, saveExpense, useCashBookWrite } from './mutations';
import type { EntryModalProps } from './PemasukanModal';
import { NO_WALLET, useWallets } from './wallets';

/**
 * The values go unchanged into status_approval of the stored row. A PENDING one has to pass
 * through APPROVED before decide lets it become CAIR.
 */
const KINDS = [
  { value: 'CAIR', label: '⚡ Catat & Cairkan Langsung' },
  { value: 'PENDING', label: '📝 Ajukan Pengajuan (Pending)' },
] as const;

/** "Sisa Anggaran: Rp 400.000": what the refused needs first. */
const FIGURE = /^([^:\n]+:) (Rp .+)$/;

/**
 * Gives back undefined without waiting for the dialog, so handleSimpan can return it and end with
 * no success message. Blank lines of the message are dropped, and the others become a paragraph
 * each.
 */
const showRefusal = ({ title, message }: BudgetRefusal): undefined =>
  void dialogService.fire({
    icon: 'error',
    title,
    confirmButtonText: 'Tutup',
    html: message
      .split('\n')
      .filter(Boolean)
      .map(line => {
        // "Sisa Anggaran: Rp 400.000" gives the label "Sisa Anggaran:" and the amount "Rp
        // 400.000". A line without such a figure makes exec return null; the empty array then
        // leaves label undefined, and the line is shown whole.
        const [, label, amount] = FIGURE.exec(line) ?? [];
        return (
          <p key={line} className="mt-1">
            {label ? (
              <>
                <strong>{label}</strong> {amount}
              </>
            ) : (
              line
            )}
          </p>
        );
      }),
  });

/** Money that leaves a wallet, at once or after somebody has agreed. */
export function PengeluaranModal({ idSekolah, kategoriList, onClose }: EntryModalProps) {
  const { dompet, unitKerja } = useWallets(idSekolah);
  const [chosenWallet, setWallet] = useState<string | null>(null);
  const [chosenUnit, setUnit] = useState<string | null>(null);
  const [status, setStatus] = useState<ExpenseForm['status']>('CAIR');
  // With no wallet at all this is an empty string, which the first check in handleSimpan refuses.
  const wallet = chosenWallet ?? dompet[0] ?? '';
  // 'Umum' is also the unit that categoryList gives to budget lines without one, so their
  // categories stay on offer when the school has no units.
  const unit = chosenUnit ?? unitKerja[0] ?? 'Umum';
  const [draft, setDraft] = useState(EMPTY_ENTRY);
  const [isTried, setTried] = useState(false);
  const save = useCashBookWrite(saveExpense);
  const entryOf = useNewEntry();

  async function handleSimpan() {
    setTried(true);
    if (!wallet) return refuse(NO_WALLET);
    const nominal = draft.nominal ?? 0;
    if (!draft.kategori.trim()) return refuse('Silakan pilih Kategori Pengeluaran!');
    if (nominal <= 0) return refuse('Nominal harus lebih dari Rp 0');
    // The note is required here, unlike for income, which is why EntryFields gets isNoteRequired.
    // Text of blanks alone counts as missing.
    if (!draft.pihak.trim() || !draft.keterangan.trim()) return;
    const entry = { ...draft, ...entryOf(), nominal, dompet: wallet, unit, status };
    try {
      await save.mutateAsync([idSekolah, entry]);
    } catch (error) {
      // storeLine raises this error when the database's hint begins with "Anggaran ". Rethrowing
      // the others matters: swallowed, they would let the handler run on to the success message
      // below.
      if (error instanceof BudgetRefusal) return showRefusal(error);
      throw error;
    }
    return { title: 'Berhasil!', text: 'Pengeluaran berhasil dicatat ke BKU.' };
  }

  return (
    <EntryPanel
      way="out"
      mark={ArrowUpRight}
      title="Catat Pengeluaran / Jurnal"
      note="Alokasikan dana operasional"
      direction={
        <>
          Uang <strong>keluar</strong> dari {wallet}
        </>
      }
      busyAction="Menyimpan data..."
      work="menyimpan data"
      onSave={handleSimpan}
      onClose={onClose}
    >
      <CustomDropdown label="Jenis Transaksi" options={KINDS} value={status} onChange={setStatus} />
      <div className="grid gap-4 sm:grid-cols-2">
        <CustomDropdown label="Sumber Dana (Dompet)" options={dompet} value={wallet} onChange={setWallet} />
        <CustomDropdown label="Beban Unit Kerja" options={unitKerja} value={unit} onChange={setUnit} />
      </div>
      <EntryFields
        draft={draft}
        onChange={change => setDraft({ ...draft, ...change })}
        isTried={isTried}
        isNoteRequired
        categories={categoryNames(
          kategoriList.filter(
            ({ tipe, unit_kerja }) => tipe !== 'Pemasukan' && (!unit_kerja || unit_kerja === unit),
          ),
        )}
        words={{
          kategori: ['Kategori Pengeluaran', 'Pilih atau Ketik Kategori (Cth: Jurnal Penyesuaian)'],
          nominal: 'Nominal Dikeluarkan (Rp)',
          pihak: ['Dibayarkan Kepada / Penerima Dana', 'Cth: Toko Buku Cendekia'],
          keterangan: ['Keterangan Transaksi', 'Rincian pengeluaran...'],
          foto: ['Lampiran / Foto Nota (Opsional)', 'Klik untuk unggah foto nota/kwitansi'],
          jurnal:
            'Anda mencatat Pengeluaran Jurnal Penyesuaian. Ini akan mengurangi Saldo Berjalan secara mutlak untuk tujuan koreksi/penyesuaian.',
        }}
      />
    </EntryPanel>
  );
}
