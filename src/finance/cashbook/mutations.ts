import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { type BackendError, changedRows } from '@/core/backend/paged';
import { shrinkPhoto } from '@/core/lib/photos';
import { readSession } from '@/core/session/sessionRecord';
import { newId } from '../newId';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import { refreshAfterPayment } from '../useKeuanganQueries';
import { type CashBookLine, CORRECTION, splitCategory } from './ledger';

/** Whoever acts for the school's office rather than in their own name. */
const OFFICE = 'Administrator';

const DUPLICATE = '23505';

/** The budget has no room for an expense; the title says why. */
export class BudgetRefusal extends Error {
  constructor(
    readonly title: string,
    message: string,
  ) {
    super(message);
  }
}

function raise(error: BackendError): never {
  if (error.hint?.startsWith('Anggaran ')) throw new BudgetRefusal(error.hint, error.message);
  throw Object.assign(new Error(error.message), { code: error.code });
}

/** An entry that is sent again after a lost answer is stored once: it carries its id. */
const unlessStored = ({ error }: { error: BackendError | null }): void => {
  if (error && error.code !== DUPLICATE) raise(error);
};

const written = (idSekolah: string) => ({
  id_sekolah: idSekolah,
  tahun_ajaran: getActiveKodeTahunAjaran(),
  waktu: new Date().toISOString(),
});

const RECEIPTS = 'bukti_transaksi';

/** Stores an entry with the photo of its receipt. When the entry is refused, the photo goes too. */
async function storeEntry(
  idSekolah: string,
  kind: 'PML' | 'PGL',
  photo: File | null,
  store: (address: string) => PromiseLike<{ error: BackendError | null }>,
): Promise<void> {
  if (!photo) return unlessStored(await store('-'));
  const small = await shrinkPhoto(photo, { width: 1200, quality: 0.7, type: 'image/webp' });
  const ending = small.name.split('.').pop();
  const path = `${idSekolah}/${kind}_${newId().slice(0, 8).toUpperCase()}.${ending}`;
  const bucket = supabase.storage.from(RECEIPTS);
  const { error } = await bucket.upload(path, small, { contentType: small.type, upsert: true });
  if (error) throw error;
  const reply = await store(bucket.getPublicUrl(path).data.publicUrl);
  if (reply.error?.code) await bucket.remove([path]);
  unlessStored(reply);
}

export interface EntryForm {
  id: string;
  /** As typed: "Operasional - ATK". */
  kategori: string;
  dompet: string;
  nominal: number;
  pihak: string;
  keterangan: string;
  foto: File | null;
}

export async function saveIncome(idSekolah: string, form: EntryForm): Promise<void> {
  await storeEntry(idSekolah, 'PML', form.foto, foto_bukti =>
    supabase.from('log_pemasukan_luar').insert({
      ...written(idSekolah),
      id: form.id,
      sumber_dana: form.dompet,
      kategori: form.kategori,
      nominal: form.nominal,
      nama_pihak: form.pihak || '-',
      keterangan: form.keterangan || '-',
      foto_bukti,
      petugas: OFFICE,
    }),
  );
}

export interface ExpenseForm extends EntryForm {
  unit: string;
  /** Paid at once, or asked for. */
  status: 'CAIR' | 'PENDING';
}

/** A locked budget is guarded by the database, so that two expenses that fit one by one don't pass together. */
export async function saveExpense(idSekolah: string, form: ExpenseForm): Promise<void> {
  const [kategori, sub_kategori] = splitCategory(form.kategori);
  await storeEntry(idSekolah, 'PGL', form.foto, foto_nota =>
    supabase.from('log_pengeluaran').insert({
      ...written(idSekolah),
      id: form.id,
      kategori,
      sub_kategori,
      sumber_dana: form.dompet,
      unit_kerja: form.unit,
      nominal_keluar: form.nominal,
      nama_pihak: form.pihak || '-',
      keterangan: form.keterangan || '-',
      foto_nota,
      status_approval: form.status,
      petugas: readSession()?.nama || OFFICE,
    }),
  );
}

export interface TransferForm {
  asal: string;
  tujuan: string;
  nominal: number;
  catatan: string;
  /** When it was first tried. */
  waktu: string;
}

/** A transfer that is sent again after a lost answer is booked once: it is known by its moment. */
export async function transfer(idSekolah: string, form: TransferForm): Promise<void> {
  const { error } = await supabase.rpc('catat_mutasi_dompet', {
    p_id_sekolah: idSekolah,
    p_tahun_ajaran: getActiveKodeTahunAjaran(),
    p_waktu: form.waktu,
    p_asal: form.asal,
    p_tujuan: form.tujuan,
    p_nominal: form.nominal,
    p_catatan: form.catatan,
    p_petugas: OFFICE,
  });
  if (error) raise(error);
}

/** Somebody has put the line right already, perhaps a moment ago. */
export class AlreadyCorrected extends Error {
  override message = 'Transaksi ini sudah pernah dikoreksi';
}

type Corrected = Pick<CashBookLine, 'id_trx' | 'sumber_dana' | 'masuk' | 'keluar'>;

/** Nothing in the book is deleted: a line that goes the other way takes its amount back. */
export async function correct(idSekolah: string, line: Corrected, alasan: string): Promise<void> {
  const row = {
    ...written(idSekolah),
    kategori: CORRECTION,
    sumber_dana: line.sumber_dana,
    keterangan: `Reversal Jurnal Koreksi dari TRX: ${line.id_trx} - Alasan: ${alasan}`,
    petugas: OFFICE,
  };
  const { error } =
    line.masuk > 0
      ? await supabase
          .from('log_pengeluaran')
          .insert({ ...row, sub_kategori: 'Koreksi BKU', nominal_keluar: line.masuk, foto_nota: '-' })
      : await supabase.from('log_pemasukan_luar').insert({ ...row, nominal: line.keluar });
  if (error?.code === DUPLICATE) throw new AlreadyCorrected();
  if (error) raise(error);
}

export interface CashClosing {
  id: string;
  saldoSistem: number;
  kasFisik: number;
  keterangan: string;
}

export async function closeCashBook(idSekolah: string, form: CashClosing): Promise<void> {
  const selisih = form.kasFisik - form.saldoSistem;
  const row = written(idSekolah);
  unlessStored(
    await supabase.from('log_tutup_kas').insert({
      ...row,
      id: form.id,
      saldo_sistem: form.saldoSistem,
      kas_fisik: form.kasFisik,
      selisih,
      keterangan: form.keterangan || '-',
      petugas: OFFICE,
    }),
  );
  void logActivity(
    'CREATE',
    'Keuangan BKU',
    `Tutup buku & opname kas ${row.tahun_ajaran} (selisih Rp ${selisih})`,
  );
}

/** A request's next state, and the one that it must still be in: somebody else may have decided meanwhile. */
const BEFORE = { APPROVED: 'PENDING', REJECTED: 'PENDING', CAIR: 'APPROVED' } as const;

export type Decision = keyof typeof BEFORE;

export async function decide(idSekolah: string, id: string, status_approval: Decision): Promise<void> {
  changedRows(
    await supabase
      .from('log_pengeluaran')
      .update({ status_approval })
      .match({ id, id_sekolah: idSekolah, status_approval: BEFORE[status_approval] })
      .select('id'),
    'Status pengajuan sudah berubah. Daftar dimuat ulang.',
  );
}

/** Has every screen with figures of the book read anew. */
export function refreshCashBook(client: QueryClient): void {
  refreshAfterPayment(client);
  for (const queryKey of [['rapbs'], ['keuangan', 'peringatan']]) void client.invalidateQueries({ queryKey });
}

/** Runs one of the writes above; whatever became of it, the book is read again. */
export function useCashBookWrite<Input extends unknown[]>(write: (...input: Input) => Promise<void>) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (input: Input) => write(...input),
    networkMode: 'always',
    onSettled: () => refreshCashBook(client),
  });
}
