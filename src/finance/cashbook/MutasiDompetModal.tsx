/*
 * Collects two wallets, an amount and an optional note, and books them as a transfer. The wallets
 * start from defaults looked up in the fetched list until the user picks others. On save the input
 * is checked step by step, and the first failed check stops everything before a single mutation
 * carries both sides.
 */
import { ArrowDown, ArrowLeftRight, ArrowRight } from 'lucide-react';
import { useState } from 'react';
import { useNewEntry } from '@/core/backend/writes';
import { AmountField } from '@/ui/AmountField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { TextArea } from '@/ui/TextArea';
import { EntryPanel, refuse } from './EntryPanel';
import { transfer, useCashBookWrite } from './mutations';
import { BOS, FOUNDATION, NO_WALLET, useWallets, walletAt } from './wallets';

interface MutasiDompetModalProps {
  idSekolah: string;
  onClose: () => void;
}

/** Moves money between two wallets: both halves are booked together or not at all. */
export function MutasiDompetModal({ idSekolah, onClose }: MutasiDompetModalProps) {
  const { dompet } = useWallets(idSekolah);
  // Null means the user has not picked yet. The default is worked out on each render instead of
  // being stored, so it can follow a wallet list that arrives after the first render; a picked
  // value then takes precedence over it.
  const [from, setFrom] = useState<string | null>(null);
  const [to, setTo] = useState<string | null>(null);
  const asal = from ?? walletAt(dompet, FOUNDATION);
  // Starts from a different wallet constant than the source, yet both can still end up equal,
  // which is why saving compares them.
  const tujuan = to ?? walletAt(dompet, BOS, 1);
  const [nominal, setNominal] = useState<number | null>(null);
  const [catatan, setCatatan] = useState('');
  const save = useCashBookWrite(transfer);
  const entryOf = useNewEntry();

  async function handleMutasi() {
    // Comes before the comparison: with no wallets at all, both sides could be equally empty, and
    // the user would be told that they must differ.
    if (!asal) return refuse(NO_WALLET);
    if (asal === tujuan) return refuse('Dompet Asal dan Tujuan tidak boleh sama!');
    // Refuses both null, when nothing was entered, and 0.
    if (!nominal) return refuse('Nominal harus lebih dari Rp 0');
    // The form's own values come after the spread, so they win over any key of the same name from
    // entryOf(). The note is passed as typed and may be empty.
    await save.mutateAsync([idSekolah, { ...entryOf(), asal, tujuan, nominal, catatan }]);
    return { title: 'Berhasil!', text: 'Mutasi Lintas Dompet berhasil diproses.' };
  }

  return (
    <EntryPanel
      way="across"
      mark={ArrowLeftRight}
      title="Mutasi Lintas Dompet"
      note="Transfer dana antar kas/dompet"
      direction="Uang pindah tempat; saldo sekolah tetap."
      action="Proses Mutasi"
      busyAction="Proses Mutasi"
      work="menyimpan data mutasi"
      onSave={handleMutasi}
      onClose={onClose}
    >
      <div className="grid items-end gap-2 sm:grid-cols-[1fr_auto_1fr] sm:gap-3">
        <CustomDropdown label="Dompet Asal (Keluar)" options={dompet} value={asal} onChange={setFrom} />
        <ArrowRight className="mb-2.5 size-5 text-muted max-sm:hidden" aria-hidden />
        <ArrowDown className="mx-auto size-5 text-muted sm:hidden" aria-hidden />
        <CustomDropdown label="Dompet Tujuan (Masuk)" options={dompet} value={tujuan} onChange={setTo} />
      </div>
      <AmountField
        label="Nominal Transfer"
        required
        placeholder="0"
        value={nominal}
        onChange={setNominal}
        className="[&_input]:font-semibold [&_input]:text-xl! [&_input]:tabular-nums"
      />
      <TextArea
        label="Uraian / Keterangan (Opsional)"
        rows={2}
        placeholder="Cth: Penyeimbangan kas..."
        value={catatan}
        onChange={setCatatan}
      />
    </EntryPanel>
  );
}
