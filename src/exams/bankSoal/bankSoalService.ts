import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { asSeen, ChangedMeanwhile, deleteRow, storeRows, updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { readContent } from './content';
import { mergeContent } from './merge';

type Tables = Database['public']['Tables'];
type BankSoalPackage = Tables['game_bank_soal']['Row'];

/** A package with questions that the forms can show. */
export type ReadPackage = Omit<BankSoalPackage, 'content'> & ReturnType<typeof readContent>;

/** A package to store, or to begin a form with; one without an id is new. */
export interface PackageDraft {
  id?: string;
  id_sekolah: string;
  id_guru: string;
  folder_id: string | null;
  title: string;
  game_type: string;
  content: unknown;
}

async function mayReplace(): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Soal yang Sama Sudah Diubah',
    text: 'Soal yang Anda ubah di sini juga diubah di perangkat lain. Ganti dengan isian di sini? Perubahan pada soal lainnya tetap ada.',
    confirmButtonText: 'Ya, Ganti',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

const GONE = 'Data tidak ditemukan atau bukan milik akun Anda.';

/** Whose questions: a package belongs to one teacher of one school. */
export interface Owner {
  id_sekolah: string;
  id_guru: string;
}

/** A teacher's question packages for classroom games, in folders. */
export const bankSoalService = {
  async getFolders({ id_sekolah, id_guru }: Owner, parent: string | null) {
    const folders = supabase.from('game_folders').select('id,name').match({ id_sekolah, id_guru });
    const inside = parent ? folders.eq('parent_id', parent) : folders.is('parent_id', null);
    return rowsOf(await inside.order('name').order('id'));
  },

  createFolder: (folder: Owner & { id: string; name: string; parent_id: string | null }) =>
    storeRows('game_folders', [folder], { isFixed: true }),

  async deleteFolder({ id_sekolah, id_guru }: Owner, id: string) {
    const gone = supabase.from('game_folders').delete().match({ id, id_sekolah, id_guru });
    changedRows(await gone.select('id'), GONE);
  },

  /** Without their questions, which only the editor needs. */
  async getBankSoalList({ id_sekolah, id_guru }: Owner, folder: string | null) {
    const packages = supabase
      .from('game_bank_soal')
      .select('id,title,game_type,updated_at')
      .match({ id_sekolah, id_guru });
    const inside = folder ? packages.eq('folder_id', folder) : packages.is('folder_id', null);
    return rowsOf(await inside.order('updated_at', { ascending: false }).order('id'));
  },

  async getBankSoal({ id_sekolah, id_guru }: Owner, id: string): Promise<ReadPackage> {
    const packages = supabase.from('game_bank_soal').select('*').match({ id, id_sekolah, id_guru });
    const stored = changedRows(await packages, GONE)[0]!;
    return { ...stored, ...readContent(stored.game_type, stored.content) };
  },

  /** Stores a new package, under the id that was made with its form. */
  addBankSoal: (draft: PackageDraft & { id: string }) =>
    storeRows('game_bank_soal', [draft as Tables['game_bank_soal']['Insert']]),

  /**
   * Changes a package that a form was filled from. The questions that another device has changed since stay; where both
   * have changed the same one, somebody is asked.
   */
  async changeBankSoal(before: ReadPackage, draft: Pick<PackageDraft, 'title' | 'content'>): Promise<void> {
    const { id, id_sekolah, id_guru } = before;
    const key = { id, id_sekolah, id_guru };
    const now = await this.getBankSoal(before, id);
    const seen = asSeen('game_bank_soal', key, before, now);
    const title = mergeContent(seen.title, draft.title, now.title);
    const content = mergeContent(seen.content, draft.content, now.content);
    if ((title.isDisputed || content.isDisputed) && !(await mayReplace()))
      throw new ChangedMeanwhile({ ...now });
    const change = changedFields(now, { title: title.value, content: content.value });
    if (Object.keys(change).length === 0) return;
    await updateRow(
      'game_bank_soal',
      key,
      { ...(change as Partial<BankSoalPackage>), updated_at: new Date().toISOString() },
      // Between the two somebody may have been faster.
      { onlyIf: { updated_at: now.updated_at }, gone: GONE },
    );
  },

  /** Only as it was listed: another device may have added questions. */
  deleteBankSoal: (
    { id_sekolah, id_guru }: Owner,
    { id, updated_at }: Pick<BankSoalPackage, 'id' | 'updated_at'>,
  ) => deleteRow('game_bank_soal', { id, id_sekolah, id_guru }, { updated_at }, GONE),
};
