import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { type BackendError, changedRows, failureOf, rowsOf } from '@/core/backend/paged';
import { bucketOf } from '@/core/backend/storage';
import { type NewEntry, storeOnce, storeRows } from '@/core/backend/writes';
import { shrinkPhoto } from '@/core/lib/photos';
import { uuidOf } from '@/core/lib/uuid';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { readSession } from '@/core/session/sessionRecord';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import { refreshAfterPayment } from '../useKeuanganQueries';
import {
  type CashBookLine,
  CORRECTION,
  SAVINGS_ENTRIES,
  splitCategory,
  TRANSFER_IN,
  TRANSFER_OUT,
} from './ledger';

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

const written = (idSekolah: string, at: Date) => ({
  id_sekolah: idSekolah,
  tahun_ajaran: getActiveKodeTahunAjaran(),
  waktu: at.toISOString(),
});

type BookTable = 'log_pemasukan_luar' | 'log_pengeluaran';

/** The entry that takes the place of one which was stored though its answer was lost. */
const after = (id: string) => uuidOf(`setelah ${id}`);

/** Takes back what was stored before its form was changed; asked for is not paid yet. */
async function takeBack(idSekolah: string, id_trx: string): Promise<void> {
  const found = supabase.from('v_bku').select('id_trx,sumber_dana,masuk,keluar,status_approval');
  const [line] = rowsOf(await found.match({ id_sekolah: idSekolah, id_trx })) as CashBookLine[];
  if (!line || line.status_approval === 'REJECTED') return;
  if (line.status_approval !== 'CAIR') return decide(idSekolah, id_trx, 'REJECTED');
  await correct(idSekolah, line, 'Isian diubah sebelum penyimpanannya terkonfirmasi').catch(error => {
    if (!(error instanceof AlreadyCorrected)) throw error;
  });
}

/** Lines are never changed: one that says otherwise than its form by now is taken back, and the form's comes after it. */
async function storeLine<T extends BookTable>(
  table: T,
  row: RowOf<T> & { id: string; id_sekolah: string },
): Promise<void> {
  try {
    await storeRows(table, [row], {
      correct: async () => {
        await takeBack(row.id_sekolah, row.id);
        await storeLine(table, { ...row, id: after(row.id) });
      },
    });
  } catch (error) {
    const { hint, message } = error as BackendError;
    throw hint?.startsWith('Anggaran ') ? new BudgetRefusal(hint, message) : error;
  }
}

const RECEIPTS = 'bukti_transaksi';

/** Stores an entry with the photo of its receipt. When the entry is refused, the photo goes too. */
async function storeEntry(
  idSekolah: string,
  kind: 'PML' | 'PGL',
  { id, kategori, foto }: EntryForm,
  store: (address: string) => Promise<void>,
): Promise<void> {
  // The book leaves lines of this name out: the entry would be stored and never seen.
  if (SAVINGS_ENTRIES.includes(splitCategory(kategori.trim())[0]))
    throw new Error('Tabungan siswa dicatat di Kasir Utama, bukan di Buku Kas Umum.');
  if (!foto) return store('-');
  const small = await shrinkPhoto(foto, { width: 1200, quality: 0.7, type: 'image/webp' });
  const ending = small.name.split('.').pop();
  const path = `${idSekolah}/${kind}_${id.slice(0, 8).toUpperCase()}.${ending}`;
  const bucket = bucketOf(RECEIPTS);
  const { error } = await bucket.upload(path, small, { contentType: small.type, upsert: true });
  if (error) throw error;
  try {
    await store(bucket.getPublicUrl(path).data.publicUrl);
  } catch (error) {
    if (!isNetworkError(error)) await bucket.remove([path]);
    throw error;
  }
}

export interface EntryForm extends NewEntry {
  /** As typed: "Operasional - ATK". */
  kategori: string;
  dompet: string;
  nominal: number;
  pihak: string;
  keterangan: string;
  foto: File | null;
}

export const saveIncome = (idSekolah: string, form: EntryForm): Promise<void> =>
  storeEntry(idSekolah, 'PML', form, foto_bukti =>
    storeLine('log_pemasukan_luar', {
      ...written(idSekolah, form.at),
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

export interface ExpenseForm extends EntryForm {
  unit: string;
  /** Paid at once, or asked for. */
  status: 'CAIR' | 'PENDING';
}

/** A locked budget is guarded by the database, so that two expenses that fit one by one don't pass together. */
export function saveExpense(idSekolah: string, form: ExpenseForm): Promise<void> {
  const [kategori, sub_kategori] = splitCategory(form.kategori);
  return storeEntry(idSekolah, 'PGL', form, foto_nota =>
    storeLine('log_pengeluaran', {
      ...written(idSekolah, form.at),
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
}

/** Both halves of a transfer carry its moment, by which it is known. */
export async function transfer(
  idSekolah: string,
  { id, at, ...form }: TransferForm & NewEntry,
): Promise<void> {
  const halves = async () => {
    const own = { id_sekolah: idSekolah, waktu: at.toISOString() };
    const found = supabase.from('v_bku').select('id_trx').match(own);
    return rowsOf(await found.in('kategori', [TRANSFER_OUT, TRANSFER_IN]));
  };
  await storeOnce(id, form, {
    isThere: async () => (await halves()).length > 0,
    send: async () => {
      const reply = await supabase.rpc('catat_mutasi_dompet', {
        p_id_sekolah: idSekolah,
        p_tahun_ajaran: getActiveKodeTahunAjaran(),
        p_waktu: at.toISOString(),
        p_asal: form.asal,
        p_tujuan: form.tujuan,
        p_nominal: form.nominal,
        p_catatan: form.catatan,
        p_petugas: OFFICE,
      });
      if (reply.error) throw failureOf(reply);
    },
    correct: async () => {
      for (const { id_trx } of await halves()) await takeBack(idSekolah, id_trx!);
      await transfer(idSekolah, { ...form, id: after(id), at: new Date(at.getTime() + 1) });
    },
  });
}

/** Somebody has put the line right already, perhaps a moment ago. */
export class AlreadyCorrected extends Error {
  override message = 'Transaksi ini sudah pernah dikoreksi';
  readonly code = DUPLICATE;
}

type Corrected = Pick<CashBookLine, 'id_trx' | 'sumber_dana' | 'masuk' | 'keluar'>;

/** Nothing in the book is deleted: a line that goes the other way takes its amount back. */
export const correct = (idSekolah: string, line: Corrected, alasan: string): Promise<void> =>
  storeOnce(
    `koreksi ${line.id_trx}`,
    {},
    {
      // A line is corrected once: the database knows whether it was.
      isThere: async () => false,
      send: async () => {
        const row = {
          ...written(idSekolah, new Date()),
          kategori: CORRECTION,
          sumber_dana: line.sumber_dana,
          keterangan: `Reversal Jurnal Koreksi dari TRX: ${line.id_trx} - Alasan: ${alasan}`,
          petugas: OFFICE,
        };
        const reply = await (line.masuk > 0
          ? supabase
              .from('log_pengeluaran')
              .insert({ ...row, sub_kategori: 'Koreksi BKU', nominal_keluar: line.masuk, foto_nota: '-' })
          : supabase.from('log_pemasukan_luar').insert({ ...row, nominal: line.keluar }));
        if (reply.error) throw reply.error.code === DUPLICATE ? new AlreadyCorrected() : failureOf(reply);
      },
      correct: async () => undefined,
    },
  );

export interface CashClosing {
  saldoSistem: number;
  kasFisik: number;
  keterangan: string;
}

export async function closeCashBook(idSekolah: string, form: CashClosing & NewEntry): Promise<void> {
  const selisih = form.kasFisik - form.saldoSistem;
  const row = {
    ...written(idSekolah, form.at),
    id: form.id,
    saldo_sistem: form.saldoSistem,
    kas_fisik: form.kasFisik,
    selisih,
    keterangan: form.keterangan || '-',
    petugas: OFFICE,
  };
  await storeRows('log_tutup_kas', [row], {
    // Counted anew, it is another count, and the same one however often it is sent.
    correct: () =>
      closeCashBook(idSekolah, { ...form, id: after(form.id), at: new Date(form.at.getTime() + 1) }),
  });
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
