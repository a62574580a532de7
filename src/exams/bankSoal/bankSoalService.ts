import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { storeRows } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';

type Tables = Database['public']['Tables'];
export type BankSoalPackage = Tables['game_bank_soal']['Row'];

/** A package to store; one without an id is new. */
export interface PackageDraft {
  id?: string;
  id_sekolah: string;
  id_guru: string;
  folder_id: string | null;
  title: string;
  game_type: string;
  content: unknown;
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

  async getBankSoal({ id_sekolah, id_guru }: Owner, id: string): Promise<BankSoalPackage> {
    return changedRows(
      await supabase.from('game_bank_soal').select('*').match({ id, id_sekolah, id_guru }),
      GONE,
    )[0]!;
  },

  /** Of a package that is `stored` only what differs. The id of a new one is made with its form: saved again, it is there once. */
  async saveBankSoal(
    { id, id_sekolah, id_guru, ...draft }: PackageDraft,
    stored?: PackageDraft,
  ): Promise<BankSoalPackage> {
    const changed = stored ? changedFields(stored, draft) : draft;
    const values = { ...changed, updated_at: new Date().toISOString() } as Tables['game_bank_soal']['Insert'];
    const table = supabase.from('game_bank_soal');
    const reply = stored
      ? await table.update(values).match({ id, id_sekolah, id_guru }).select()
      : await table.upsert({ ...values, ...(id && { id }), id_sekolah, id_guru }).select();
    return changedRows(reply, GONE)[0]!;
  },

  async deleteBankSoal({ id_sekolah, id_guru }: Owner, id: string) {
    const gone = supabase.from('game_bank_soal').delete().match({ id, id_sekolah, id_guru });
    changedRows(await gone.select('id'), GONE);
  },
};
