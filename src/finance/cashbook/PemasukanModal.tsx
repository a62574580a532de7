/*
 * Renders the form for money coming in and turns what was typed into one line of the cash book.
 * The wallets come from useWallets, while the typed fields gather in a single draft that
 * EntryFields changes by patches. On saving, the handler checks wallet, category, amount and payer
 * in that order, and then saveIncome uploads the receipt photo, if there is one, before it stores
 * the row. Whether that write succeeds or fails, useCashBookWrite has the book read again.
 */
import { ArrowDownLeft } from 'lucide-react';
import { useState } from 'react';
import { useNewEntry } from '@/core/backend/writes';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { type CashBookCategory, categoryNames } from './categories';
import { EMPTY_ENTRY, EntryFields } from './EntryFields';
import { EntryPanel, refuse } from './EntryPanel';
import { saveIncome, useCashBookWrite } from './mutations';
import { FOUNDATION, NO_WALLET, useWallets, walletAt, walletOptions } from './wallets';

export interface EntryModalProps {
  idSekolah: string;
  kategoriList: readonly CashBookCategory[];
  onClose: () => void;
}

/** Money that comes in past the counter: grants, donations, interest. */
export function PemasukanModal({ idSekolah, kategoriList, onClose }: EntryModalProps) {
  const { dompet } = useWallets(idSekolah);
  const [chosen, setWallet] = useState<string | null>(null);
  // Derived on each render rather than copied into state: until somebody chooses, the wallet
  // follows the list from useWallets, also when that list changes after the first render.
  const wallet = chosen ?? walletAt(dompet, FOUNDATION);
  const [draft, setDraft] = useState(EMPTY_ENTRY);
  const [isTried, setTried] = useState(false);
  const save = useCashBookWrite(saveIncome);
  const entryOf = useNewEntry();

  async function handleSimpan() {
    setTried(true);
    if (!wallet) return refuse(NO_WALLET);
    // An amount that was never typed counts as 0 and is refused below with the same words as a
    // typed 0.
    const nominal = draft.nominal ?? 0;
    if (!draft.kategori.trim()) return refuse('Silakan pilih atau isi Kategori/Sumber Uang!');
    if (nominal <= 0) return refuse('Nominal harus lebih dari Rp 0');
    // Stops without a dialog: isTried is set by now, and it is what EntryFields gets to mark the
    // gap with.
    if (!draft.pihak.trim()) return;
    // The order of the spreads matters: nominal comes after the draft, so the checked number
    // replaces one that could be null. entryOf adds the id and the moment that saveIncome writes
    // into the row.
    await save.mutateAsync([idSekolah, { ...draft, ...entryOf(), nominal, dompet: wallet }]);
    return { title: 'Berhasil!', text: 'Pemasukan berhasil dicatat ke BKU.' };
  }

  return (
    <EntryPanel
      way="in"
      mark={ArrowDownLeft}
      title="Penerimaan Dana / Jurnal"
      note="Catat pemasukan ke kas sekolah"
      direction={
        <>
          Uang <strong>masuk</strong> ke {wallet}
        </>
      }
      busyAction="Menyimpan data..."
      work="menyimpan data"
      onSave={handleSimpan}
      onClose={onClose}
    >
      <CustomDropdown
        label="Pilih Dompet Penerima"
        options={walletOptions(dompet)}
        value={wallet}
        onChange={setWallet}
      />
      <EntryFields
        draft={draft}
        onChange={change => setDraft({ ...draft, ...change })}
        isTried={isTried}
        categories={categoryNames(kategoriList.filter(({ tipe }) => tipe !== 'Pengeluaran'))}
        words={{
          kategori: ['Kategori / Sumber Pemasukan', 'Cth: Pencairan Dana BOS Tahap 1, Jurnal Penyesuaian'],
          nominal: 'Nominal Diterima (Rp)',
          pihak: ['Diterima Dari / Penyetor', 'Cth: Dinas Pendidikan'],
          keterangan: ['Keterangan Tambahan', 'Catatan opsional...'],
          foto: ['Lampiran / Foto Bukti Terima (Opsional)', 'Klik untuk unggah foto bukti'],
          jurnal:
            'Anda mencatat Pemasukan Jurnal Penyesuaian. Ini akan menambah Saldo Berjalan secara mutlak untuk tujuan koreksi.',
        }}
      />
    </EntryPanel>
  );
}
