import { queryOptions, useMutation, useQueryClient } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { changeSettings, updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { readBillCategories } from '../bills/billCategories';
import { readTargetKelas } from '../bills/billLevels';
import {
  type FinanceLetterhead,
  keepReceiptLetterhead,
  loadFinanceLetterhead,
} from '../documents/financeLetterhead';
import { type FinanceSettings, readFinanceSettings } from './financeSettings';
import { levelChoices, splitNames } from './levels';

export interface CategoryForm {
  id: string;
  nama_tagihan: string;
  nominal_default: number;
  sifat: string;
  target_kelas: string[];
}

/** Everything behind the one save button of the settings. */
export interface SettingsForm extends Pick<FinanceSettings, 'budgetLock'> {
  categories: CategoryForm[];
  /** As typed, between commas. */
  dompet: string;
  unitKerja: string;
  namaSekolah: string;
  master_pendapatan: string[];
  master_potongan: string[];
  kop: FinanceLetterhead;
}

const names = (list: unknown) => (Array.isArray(list) ? list.map(String) : []);

async function readSettings(idSekolah: string) {
  const [config, school, categories, classes, payroll, kop] = await Promise.all([
    supabase.from('config').select('pengaturan_keuangan').eq('id_sekolah', idSekolah),
    supabase.from('sekolah').select('nama_sekolah').eq('id_sekolah', idSekolah),
    readBillCategories(idSekolah),
    fetchGlobalClasses(idSekolah),
    supabase.from('pengaturan_gaji').select('master_pendapatan,master_potongan').eq('id_sekolah', idSekolah),
    loadFinanceLetterhead(idSekolah),
  ]);
  const settings = readFinanceSettings(rowsOf(config)[0]?.pengaturan_keuangan);
  const namaSekolah = rowsOf(school)[0]?.nama_sekolah ?? '';
  const [components] = rowsOf(payroll);
  const form: SettingsForm = {
    ...settings,
    dompet: settings.dompet.join(', '),
    unitKerja: settings.unitKerja.join(', '),
    namaSekolah,
    categories: categories.map(row => ({
      id: row.id,
      nama_tagihan: row.nama_tagihan,
      nominal_default: row.nominal_default,
      sifat: row.sifat ?? 'Sukarela',
      target_kelas: readTargetKelas(row.target_kelas),
    })),
    master_pendapatan: names(components?.master_pendapatan),
    master_potongan: names(components?.master_potongan),
    kop,
  };
  return { form, levels: levelChoices(classes, namaSekolah) };
}

/** What the dialog begins with. One failed read fails all: what is missing would be saved as empty. */
export const settingsForm = (idSekolah: string) =>
  queryOptions({
    queryKey: ['keuangan', 'pengaturan', idSekolah],
    queryFn: () => readSettings(idSekolah),
    staleTime: 0,
    // What is being edited must not change below the hands.
    refetchOnReconnect: false,
    gcTime: 0,
  });

/** Why the settings can't be saved; null when they can. */
export function refusalOf({ categories, dompet, unitKerja }: SettingsForm): string | null {
  if (categories.some(({ nama_tagihan }) => !nama_tagihan.trim()))
    return 'Semua kategori tagihan harus memiliki nama!';
  if (splitNames(dompet).length === 0) return 'Minimal harus ada 1 nama Dompet!';
  return splitNames(unitKerja).length === 0 ? 'Minimal harus ada 1 nama Unit Kerja (Misal: Umum)!' : null;
}

const systemOf = ({ dompet, unitKerja, budgetLock }: SettingsForm) => ({
  dompet: splitNames(dompet),
  unitKerja: splitNames(unitKerja),
  budgetLock,
});

/** The parts of a form that somebody has changed; the others keep what colleagues have stored meanwhile. */
export async function saveFinanceSettings(idSekolah: string, before: SettingsForm, form: SettingsForm) {
  const fail = ({ error }: { error: { message: string } | null }) => {
    if (error) throw new Error(error.message);
  };
  const removed = before.categories.filter(({ id }) => !form.categories.some(each => each.id === id));
  if (removed.length > 0)
    fail(
      await supabase
        .from('kategori_keuangan')
        .delete()
        .eq('id_sekolah', idSekolah)
        .in(
          'id',
          removed.map(({ id }) => id),
        ),
    );
  const stored = new Map(before.categories.map(category => [category.id, category]));
  const rows = form.categories.map(category => ({
    ...category,
    nama_tagihan: category.nama_tagihan.trim(),
    target_kelas: JSON.stringify(category.target_kelas),
  }));
  // Ids come from here, so that a second attempt adds none twice.
  const added = rows.filter(({ id }) => !stored.has(id)).map(row => ({ ...row, id_sekolah: idSekolah }));
  if (added.length > 0) fail(await supabase.from('kategori_keuangan').upsert(added));
  for (const row of rows) {
    const known = stored.get(row.id);
    if (!known) continue;
    const change = changedFields({ ...known, target_kelas: JSON.stringify(known.target_kelas) }, row);
    const { nama_tagihan, nominal_default } = known;
    const before = { nama_tagihan, nominal_default };
    await updateRow('kategori_keuangan', { id: row.id, id_sekolah: idSekolah }, change, { before });
  }
  await changeSettings(idSekolah, 'pengaturan_keuangan', changedFields(systemOf(before), systemOf(form)));
  if (form.kop !== before.kop) keepReceiptLetterhead(idSekolah, form.kop);
  const nama_sekolah = form.namaSekolah.trim();
  if (nama_sekolah && nama_sekolah !== before.namaSekolah)
    changedRows(
      await supabase
        .from('sekolah')
        .update({ nama_sekolah })
        .eq('id_sekolah', idSekolah)
        .select('id_sekolah'),
      'Nama sekolah tidak dapat diubah oleh akun Anda. Minta admin sekolah mengubahnya.',
    );
  const { master_pendapatan, master_potongan } = form;
  const payroll = changedFields(before, { master_pendapatan, master_potongan });
  if (Object.keys(payroll).length > 0)
    fail(
      await supabase
        .from('pengaturan_gaji')
        .upsert(
          { ...payroll, id_sekolah: idSekolah, updated_at: new Date().toISOString() },
          { onConflict: 'id_sekolah' },
        ),
    );
}

/** Answers that new settings make outdated. */
const CHANGED = [['keuangan'], ['pengaturan_keuangan'], ['penggajian'], ['finance-letterhead']];

export function useSaveSettings(idSekolah: string, before: SettingsForm) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (form: SettingsForm) => saveFinanceSettings(idSekolah, before, form),
    networkMode: 'always',
    onSuccess: () => {
      for (const queryKey of CHANGED) void client.invalidateQueries({ queryKey });
    },
  });
}
