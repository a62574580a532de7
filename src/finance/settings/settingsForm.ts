/*
 * Loads the finance settings as one editable form and saves back what was changed in it. The form
 * is gathered from several tables and the letterhead, with the wallets and work units turned into
 * text. Saving compares the edited form with the one first loaded, so callers must keep that first
 * form untouched. Lists that were changed are read again and merged with the stored ones before
 * they are written. The save is a sequence of separate requests: an error ends it, and what was
 * written before stays.
 */
import { queryOptions, useMutation, useQueryClient } from '@tanstack/react-query';
import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { ChangedMeanwhile, changeSettings, deleteRow, updateRow } from '@/core/backend/writes';
import { changedFields, isSameValue, OVERTAKEN } from '@/core/lib/changes';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { readBillCategories } from '../bills/billCategories';
import { readTargetKelas } from '../bills/billLevels';
import {
  type FinanceLetterhead,
  keepReceiptLetterhead,
  loadFinanceLetterhead,
} from '../documents/financeLetterhead';
import { formatRupiah } from '../shared/keuanganUtils';
import { type FinanceSettings, readFinanceSettings } from './financeSettings';
import { levelChoices, splitNames } from './levels';

/**
 * A bill category while it is edited. Here target_kelas is a list, but the save writes it as JSON
 * text, so both sides must be turned into text before they are compared.
 */
export interface CategoryForm {
  id: string;
  nama_tagihan: string;
  nominal_default: number;
  sifat: string;
  target_kelas: string[];
}

/** Everything behind the one save button of the settings. */
export interface SettingsForm extends Pick<FinanceSettings, 'sebutanSpp' | 'budgetLock'> {
  categories: CategoryForm[];
  /** As typed, between commas. */
  dompet: string;
  /**
   * Typed text between commas, like the wallets; systemOf turns both back into lists.
   */
  unitKerja: string;
  namaSekolah: string;
  master_pendapatan: string[];
  master_potongan: string[];
  /**
   * Compared by identity on saving: an edit must put a new object here, as a change inside the
   * loaded one would go unnoticed.
   */
  kop: FinanceLetterhead;
}

/**
 * Anything but an array counts as an empty list, so a missing row or column gives no names.
 */
const names = (list: unknown) => (Array.isArray(list) ? list.map(String) : []);

/**
 * Serves both the first load and the merge while saving. It asks the database directly, because a
 * cached answer would hide what colleagues have stored since. A school without a row gets the
 * defaults.
 */
async function readSystem(idSekolah: string): Promise<FinanceSettings> {
  const config = await supabase.from('config').select('pengaturan_keuangan').eq('id_sekolah', idSekolah);
  return readFinanceSettings(rowsOf(config)[0]?.pengaturan_keuangan);
}

async function readComponents(idSekolah: string) {
  const stored = supabase.from('pengaturan_gaji').select('master_pendapatan,master_potongan');
  const [row] = rowsOf(await stored.eq('id_sekolah', idSekolah));
  return { master_pendapatan: names(row?.master_pendapatan), master_potongan: names(row?.master_potongan) };
}

async function readSettings(idSekolah: string) {
  // The names on the left follow the order of the calls, so a new read has to be added at the same
  // place in both lists.
  const [settings, school, categories, classes, components, kop] = await Promise.all([
    readSystem(idSekolah),
    supabase.from('sekolah').select('nama_sekolah').eq('id_sekolah', idSekolah),
    readBillCategories(idSekolah),
    fetchGlobalClasses(idSekolah),
    readComponents(idSekolah),
    loadFinanceLetterhead(idSekolah),
  ]);
  const namaSekolah = rowsOf(school)[0]?.nama_sekolah ?? '';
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
    ...components,
    kop,
  };
  // The levels are worked out from the classes and the stored school name, and stay as they are
  // while the name is edited in the form.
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
  // The first failing check gives the message, so one problem is shown at a time. A name made of
  // blanks counts as missing.
  if (categories.some(({ nama_tagihan }) => !nama_tagihan.trim()))
    return 'Semua kategori tagihan harus memiliki nama!';
  // Counted after splitting: " , " is not empty as text but holds no name, and is refused.
  if (splitNames(dompet).length === 0) return 'Minimal harus ada 1 nama Dompet!';
  return splitNames(unitKerja).length === 0 ? 'Minimal harus ada 1 nama Unit Kerja (Misal: Umum)!' : null;
}

/**
 * Applied to the loaded form and to the edited one, so that lists are compared instead of typed
 * text: "Umum,Sarpras" and "Umum, Sarpras" give the same names.
 */
const systemOf = ({ sebutanSpp, dompet, unitKerja, budgetLock }: SettingsForm) => ({
  sebutanSpp,
  dompet: splitNames(dompet),
  unitKerja: splitNames(unitKerja),
  budgetLock,
});

/** A list as it is stored now, with the names that were added or taken out since it was read. */
export function mergeNames(
  before: readonly string[],
  names: readonly string[],
  now: readonly string[],
): readonly string[] {
  // Nobody else has touched the list, so the edited one is taken whole, including a new order.
  if (isSameValue(before, now)) return names;
  // With before [A, B], names [A, C] and now [A, B, D], B was removed and C added, which gives [A,
  // D, C]. The stored order is kept and new names go to the end.
  const removed = before.filter(name => !names.includes(name));
  // A name that a colleague has added too is left out here, or it would be listed twice.
  const added = names.filter(name => !before.includes(name) && !now.includes(name));
  return [...now.filter(name => !removed.includes(name)), ...added];
}

/** The lists among some changes, each merged with what colleagues have stored in it meanwhile. */
async function withNewest<Lists extends object>(
  before: Lists,
  change: Partial<Lists>,
  read: () => Promise<Partial<Lists>>,
): Promise<Partial<Lists>> {
  // Without a changed list there is nothing to merge, which saves the extra read. An empty change
  // passes through here as well.
  if (!Object.values(change).some(Array.isArray)) return change;
  const now: Partial<Lists> = await read();
  // Lists are merged; other values, such as budgetLock, go on as the form has them.
  const merged = Object.entries(change).map(([key, value]) => [
    key,
    Array.isArray(value)
      ? mergeNames(names(before[key as keyof Lists]), value, names(now[key as keyof Lists]))
      : value,
  ]);
  return Object.fromEntries(merged) as Partial<Lists>;
}

/** A colleague has changed the bill since it was taken off the list. */
async function askToDelete(now: Pick<CategoryForm, 'nama_tagihan' | 'nominal_default'>): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: OVERTAKEN,
    text: `Tagihan “${now.nama_tagihan}” sekarang bertarif ${formatRupiah(now.nominal_default)}. Tetap hapus?`,
    confirmButtonText: 'Ya, Hapus',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Cancelling throws, which ends the whole save at this point. Bills removed earlier in the loop
  // stay deleted, and the additions and changes that follow are not made.
  if (!isConfirmed) throw new ChangedMeanwhile(now, 'belum dihapus');
}

/** The parts of a form that somebody has changed; the others keep what colleagues have stored meanwhile. */
export async function saveFinanceSettings(idSekolah: string, before: SettingsForm, form: SettingsForm) {
  // Supabase hands back a failed request as a value instead of throwing. Without this check the
  // save would carry on and look successful.
  const fail = ({ error }: { error: { message: string } | null }) => {
    if (error) throw new Error(error.message);
  };
  const removed = before.categories.filter(({ id }) => !form.categories.some(each => each.id === id));
  for (const category of removed) {
    const key = { id: category.id, id_sekolah: idSekolah };
    const [now] = rowsOf(
      await supabase.from('kategori_keuangan').select('nama_tagihan,nominal_default').match(key),
    );
    // Already gone, through a colleague or an earlier attempt that stopped halfway, so a repeated
    // save passes over it.
    if (!now) continue;
    // Lays the stored name and amount over the loaded bill: a difference in either asks the user
    // first. Other columns are not read here, so a change in them raises no question.
    if (!isSameValue({ ...category, ...now }, category)) await askToDelete(now);
    // Hands over the values just read, which are the ones the user has agreed to, and not those
    // from when the form was opened.
    await deleteRow('kategori_keuangan', key, now);
  }
  const stored = new Map(before.categories.map(category => [category.id, category]));
  const rows = form.categories.map(category => ({
    ...category,
    nama_tagihan: category.nama_tagihan.trim(),
    target_kelas: JSON.stringify(category.target_kelas),
  }));
  // Ids come from here, so that a second attempt adds none twice.
  const added = rows.filter(({ id }) => !stored.has(id)).map(row => ({ ...row, id_sekolah: idSekolah }));
  if (added.length > 0) fail(await supabase.from('kategori_keuangan').upsert(added));
  // New bills were inserted above and are skipped here; known ones send their changed fields.
  for (const row of rows) {
    const known = stored.get(row.id);
    if (!known) continue;
    // The loaded levels become JSON text as in the row. A list set against text would look changed
    // for each bill.
    const change = changedFields({ ...known, target_kelas: JSON.stringify(known.target_kelas) }, row);
    const { nama_tagihan, nominal_default } = known;
    const before = { nama_tagihan, nominal_default };
    await updateRow('kategori_keuangan', { id: row.id, id_sekolah: idSekolah }, change, {
      filledFrom: before,
    });
  }
  const system = systemOf(before);
  // Both sides go through systemOf, so the change holds just the fields that differ and the rest
  // of the stored settings is left to colleagues.
  const change = await withNewest(system, changedFields(system, systemOf(form)), () => readSystem(idSekolah));
  await changeSettings(idSekolah, 'pengaturan_keuangan', change);
  if (form.kop !== before.kop) keepReceiptLetterhead(idSekolah, form.kop);
  const nama_sekolah = form.namaSekolah.trim();
  // An emptied name is not written; the stored one remains. An update that row rules block comes
  // back without an error, so the changed ids are asked for to tell whether it took effect.
  if (nama_sekolah && nama_sekolah !== before.namaSekolah)
    changedRows(
      await supabase
        .from('sekolah')
        .update({ nama_sekolah })
        .eq('id_sekolah', idSekolah)
        .select('id_sekolah'),
      'Nama sekolah tidak dapat diubah oleh akun Anda. Minta admin sekolah mengubahnya.',
    );
  const componentsOf = ({ master_pendapatan, master_potongan }: SettingsForm) => ({
    master_pendapatan,
    master_potongan,
  });
  const components = componentsOf(before);
  const payroll = await withNewest(components, changedFields(components, componentsOf(form)), () =>
    readComponents(idSekolah),
  );
  // Without this check an untouched form would still write a row with a new updated_at. The upsert
  // also creates the row for a school that has none.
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
const CHANGED = [['keuangan'], ['pengaturan_keuangan'], ['penggajian'], ['master-kop']];

/**
 * The before argument must be the form as it was loaded, since each difference is measured against
 * it. Network mode "always" sends the save even when the device seems offline, instead of holding
 * it back for later.
 */
export function useSaveSettings(idSekolah: string, before: SettingsForm) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (form: SettingsForm) => saveFinanceSettings(idSekolah, before, form),
    networkMode: 'always',
    onSuccess: () => {
      // Keys match by their beginning, so "keuangan" also covers the query of this form. The
      // refetches are not awaited and don't hold up the end of the save.
      for (const queryKey of CHANGED) void client.invalidateQueries({ queryKey });
    },
  });
}
