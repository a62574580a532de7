import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { countOf, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { asSeen, deleteWithContents, storeRows, updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import type { P5Period, P5Project } from './rules/capaian';
import { joinElements, joinLists, type ProjectDraft } from './rules/projectDraft';

const MISSING = 'Projek tidak ditemukan atau tidak boleh diubah oleh akun Anda. Muat ulang lalu coba lagi.';

const refresh = () => queryClient.invalidateQueries({ queryKey: ['p5_projek'] });

/** Stores a new project, or what was changed in the one that the form was filled from. */
export async function saveProject(
  period: P5Period,
  draft: ProjectDraft,
  before: P5Project | null,
  /** Of a new one. */
  id: string,
): Promise<void> {
  const project = { ...draft, nama_projek: draft.nama_projek.trim(), deskripsi: draft.deskripsi.trim() };
  if (before) await changeProject(period.id_sekolah, project, before);
  else await storeRows('p5_projek', [{ ...period, ...project, id }]);
  await refresh();
}

async function changeProject(id_sekolah: string, draft: ProjectDraft, before: P5Project): Promise<void> {
  const key = { id: before.id, id_sekolah };
  const [now] = rowsOf(await supabase.from('p5_projek').select('*').match(key));
  if (!now) throw new Error(MISSING);
  const seen = asSeen('p5_projek', key, before, now);
  const change = changedFields(seen, draft);
  if (Object.keys(change).length === 0) return;
  // Colleagues add their classes and targets to the same project.
  if (change.kelas_target)
    change.kelas_target = joinLists(now.kelas_target as string[], seen.kelas_target, draft.kelas_target);
  if (change.target_elemen)
    change.target_elemen = joinElements(
      now.target_elemen as ProjectDraft['target_elemen'],
      seen.target_elemen,
      draft.target_elemen,
    );
  await updateRow(
    'p5_projek',
    key,
    { ...change, updated_at: new Date().toISOString() },
    {
      filledFrom: { ...seen, kelas_target: now.kelas_target, target_elemen: now.target_elemen },
      gone: MISSING,
    },
  );
}

/** How many marks go with a project. */
export async function countMarks(projek_id: string): Promise<number> {
  const marks = supabase.from('p5_nilai').select('nis', { count: 'exact', head: true });
  return countOf(await marks.eq('projek_id', projek_id));
}

/** Its marks go with it, but only as many as its user was told of. */
export async function deleteProject(id_sekolah: string, id: string, marks: number): Promise<void> {
  await deleteWithContents('p5_projek', { id, id_sekolah }, marks, MISSING).finally(refresh);
  void logActivity('DELETE', 'Rapor P5', `Menghapus projek P5 ID ${id}`);
}
