import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { notifyParents } from '@/core/backend/functions';
import { chunked, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { groupBy } from '@/core/lib/groupBy';
import { subjectKey } from '@/core/lib/subjects';
import { messageOf, plain } from '@/core/lib/text';
import { anyTable, type RowOf } from '@/core/offline/naturalKeyWriter';
import { deleteNilaiRowsByIds, type SeenScore } from '@/grades/shared/gradeRows';
import { marksChanged } from '@/grades/shared/marksChanged';

/** An emptied cell holds an empty text. */
export type ScoreEdit = number | '';

/** A typed score: whole, between 0 and 100. */
export const keepScore = (typed: number): number => Math.min(100, Math.max(0, Math.trunc(typed)));

export interface ScoreChanges {
  /** Ids of the scores that were emptied. */
  removed: SeenScore[];
  /** Scores where there were none. */
  added: RowOf<'nilai'>[];
  /** With the score that was shown before. */
  changed: { id: string; skor: number; before: number | null }[];
}

/** Some of the cells that looked empty are not: the message says which, and what to do. */
export class FilledMeanwhile extends Error {
  constructor(what = 'Sebagian sel baru saja diisi dari perangkat lain.') {
    super(`${what} Data dimuat ulang; periksa lalu simpan lagi.`);
  }
}

type Changed<Value, Before> = { id: string; value: Value; before: Before | null };

/**
 * Rows with the same old and new value change together. Each must come back, or it says something else than was shown:
 * a colleague's correction isn't undone unseen. One that says the new value already may be one's own, its answer lost.
 */
export async function updateInGroups<Value, Before extends string | number>(
  table: 'nilai' | 'absensi',
  idSekolah: string,
  column: string,
  changes: readonly Changed<Value, Before>[],
): Promise<void> {
  const alike = groupBy(changes, ({ value, before }) => JSON.stringify([value, before]));
  const groups = [...alike.values()].flatMap(rows =>
    chunked(rows).map(some => ({ ...some[0]!, ids: some.map(({ id }) => id) })),
  );
  for (const some of chunked(groups, 15)) {
    const replies = await Promise.all(
      some.map(({ value, before, ids }) => {
        const rows = anyTable(table)
          .update({ [column]: value })
          .eq('id_sekolah', idSekolah)
          .in('id', ids);
        const is = (said: unknown) => (said === null ? `${column}.is.null` : `${column}.eq.${said}`);
        return rows.or([is(before), is(value)].join()).select('id');
      }),
    );
    for (const [at, reply] of replies.entries())
      if (rowsOf(reply).length < some[at]!.ids.length)
        throw new FilledMeanwhile('Sebagian data baru saja diubah atau dihapus dari perangkat lain.');
  }
}

/** Families that have read the first mark read the corrected one, too. */
export const tellCorrected = (
  table: 'nilai' | 'absensi',
  id_sekolah: string,
  rows: readonly { id: string }[],
): void =>
  void notifyParents(
    table,
    rows.map(({ id }) => ({ id, id_sekolah })),
    'UPDATE',
  );

/** What makes a score the same one, whatever class the student was in when it was written. */
const SCORE_KEY = 'id_sekolah,nis,mapel,jenis,tahun_ajaran,semester';

type NewScore = RowOf<'nilai'>;

const placeOf = ({ nis, mapel, jenis }: Pick<NewScore, 'nis' | 'mapel' | 'jenis'>) =>
  JSON.stringify([nis, subjectKey(mapel), plain(jenis)]);

/** Which of these scores have another in their place. One that says the same is one's own, its answer lost. */
async function takenScores(rows: readonly NewScore[]): Promise<NewScore[]> {
  const [first] = rows;
  if (!first) return [];
  const { id_sekolah, tahun_ajaran, semester } = first;
  const scores = supabase
    .from('nilai')
    .select('nis,mapel,jenis,skor')
    .match({ id_sekolah, tahun_ajaran, semester })
    .in('nis', [...new Set(rows.map(({ nis }) => nis ?? ''))])
    .in('kunci_jenis', [...new Set(rows.map(({ jenis }) => plain(jenis)))]);
  const stored = new Map(
    rowsOf(await supabaseFetchAll(scores.order('id'))).map(row => [placeOf(row), row.skor]),
  );
  return rows.filter(row => stored.get(placeOf(row)) !== row.skor);
}

/** Adds scores where there are none; one that is there already stays, and its student is named. */
async function addScores(rows: readonly NewScore[]): Promise<void> {
  if (rows.length === 0) return;
  const added = rowsOf(
    await supabase
      .from('nilai')
      .upsert([...rows], { onConflict: SCORE_KEY, ignoreDuplicates: true })
      .select('nis,mapel,jenis'),
  );
  const stored = new Set(added.map(placeOf));
  const taken = await takenScores(rows.filter(row => !stored.has(placeOf(row))));
  const names = new Set(taken.map(({ nama, nis }) => nama ?? nis));
  if (names.size > 0)
    throw new FilledMeanwhile(
      `Nilai ${[...names].join(', ')} sudah ada: diisi dari perangkat lain, atau saat siswa di kelas lain. Nilai lainnya tersimpan.`,
    );
}

/** Writes the edits of a table of scores: what was emptied first, then what was corrected, then what is new. */
export async function saveScores(
  idSekolah: string,
  { removed, added, changed }: ScoreChanges,
  auditSummary: string,
): Promise<void> {
  try {
    await deleteNilaiRowsByIds(idSekolah, removed, auditSummary);
    await updateInGroups(
      'nilai',
      idSekolah,
      'skor',
      changed.map(({ skor, ...row }) => ({ ...row, value: skor })),
    );
    tellCorrected('nilai', idSekolah, changed);
    // Last, because it alone may be refused in part. One that was deleted before may have been read by the family.
    await addScores(added).finally(() => void notifyParents('nilai', added, 'UPDATE'));
  } finally {
    void marksChanged(idSekolah);
  }
}

/** Asks before emptied cells delete what is stored. */
export async function confirmRemoval(count: number, confirm: string, advice = ''): Promise<boolean> {
  if (count === 0) return true;
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Hapus Nilai Dikosongkan?',
    html: (
      <p>
        Terdapat <b>{count}</b> sel nilai yang dikosongkan dan akan <b>dihapus permanen</b> dari database.
        {advice}
      </p>
    ),
    danger: true,
    restsOn: [],
    confirmButtonText: confirm,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

/**
 * Tells why a table could not be saved; what was typed stays in it. True if others have written there: their marks are to be
 * seen then.
 */
export function reportUnsaved(error: unknown, failure: string): boolean {
  console.error(failure, error);
  const isTaken = error instanceof FilledMeanwhile;
  void dialogService.fire(
    isTaken ? 'Data Berubah' : 'Error',
    isTaken ? error.message : `${failure} ${messageOf(error)}`.trim(),
    isTaken ? 'warning' : 'error',
  );
  return isTaken;
}
