import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { quoted } from '@/core/backend/filters';
import { changedRows, chunked, rowsOf } from '@/core/backend/paged';
import { ChangedMeanwhile } from '@/core/backend/writes';
import { groupBy } from '@/core/lib/groupBy';
import type { PeriodColumns } from '@/core/lib/schoolPeriods';
import { subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';
import { type RowOf, writeByNaturalKey } from '@/core/offline/naturalKeyWriter';
import { sendWrite } from '@/core/offline/queue';
import type { PlainWrite } from '@/core/offline/queueStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import { readPeriodRoll } from '@/lessons/shared/periodRoll';
import { marksChanged } from './marksChanged';

/** One score of one student in one evaluation. The school, student, subject, evaluation and period make it the same row. */
export type GradeEntry = Required<
  Pick<
    RowOf<'nilai'>,
    | 'id_sekolah'
    | 'nis'
    | 'nama'
    | 'kelas'
    | 'mapel'
    | 'jenis'
    | 'skor'
    | 'tanggal'
    | 'tahun_ajaran'
    | 'semester'
    | 'nama_guru'
  >
>;

/** Who gave a score, and on which day of the device, as every row keeps them. */
export function gradeStamp(teacher: Pick<SessionUser, 'id_sekolah' | 'nama'>, now = new Date()) {
  return {
    id_sekolah: teacher.id_sekolah,
    tanggal: `${now.getDate()}/${now.getMonth() + 1}/${now.getFullYear()}`,
    nama_guru: teacher.nama || 'Guru Mapel',
  };
}

/**
 * Stores scores, over those that the same students have in the same evaluation; without a connection they wait on the
 * device. Throws when they are neither here nor there. Scores that nobody has typed come with the marks that their
 * sender has `seen`, since after waiting they replace no other, and with a `receipt` for those that arrive.
 */
export async function saveGradeRows(
  rows: readonly GradeEntry[],
  waiting?: Pick<PlainWrite, 'seen' | 'receipt'>,
): Promise<'saved' | 'queued'> {
  const isSaved = await sendWrite(
    { module: 'akademik', table: 'nilai', action: 'insert', payload: [...rows], ...waiting },
    async sent => {
      await writeByNaturalKey('nilai', sent as GradeEntry[]);
      return true;
    },
    // Writing the same rows twice is safe: perhaps only the answer got lost.
    { waits: 'lost' },
  );
  if (!isSaved) return 'queued';
  // Lists on screen have them when the caller goes on: between the two the work would seem lost.
  await Promise.all([...new Set(rows.map(row => row.id_sekolah))].map(marksChanged));
  return 'saved';
}

/** What the school has under an evaluation's name, by student. */
export async function readScores(
  {
    id_sekolah,
    mapel,
    jenis,
    tahun_ajaran,
    semester,
  }: Pick<GradeEntry, 'id_sekolah' | 'mapel' | 'jenis' | 'tahun_ajaran' | 'semester'>,
  students: readonly string[],
): Promise<Record<string, number>> {
  const replies = await Promise.all(
    chunked(students).map(nis =>
      supabase
        .from('nilai')
        .select('nis,skor')
        .match({ id_sekolah, tahun_ajaran, semester })
        .eq('kunci_mapel', subjectKey(mapel))
        .eq('kunci_jenis', plain(jenis))
        .in('nis', nis),
    ),
  );
  const scores = replies.flatMap(rowsOf).filter(({ skor }) => skor !== null);
  return Object.fromEntries(scores.map(({ nis, skor }) => [nis, Number(skor)]));
}

/** Another evaluation of the same students has the new name already. */
export class NameTaken extends Error {
  override message =
    'Nama evaluasi tersebut sudah ada di kelas dan mapel ini. Gunakan nama lain agar tidak terjadi data ganda.';
}

const MISSING = 'Nilai tidak ditemukan atau tidak boleh diubah oleh akun Anda. Muat ulang lalu coba lagi.';

/** A stored score as somebody saw it. */
export interface SeenScore {
  id: string;
  skor: number | null;
}

const cleanIds = (ids: readonly string[]) => [...new Set(ids.map(id => String(id).trim()).filter(Boolean))];

/** Runs a change over the rows in portions that fit into an address, then notes it in the audit log. */
async function changeRows(
  idSekolah: string,
  rowIds: readonly string[],
  change: (school: string, ids: string[]) => Promise<number>,
  audit: readonly [action: string, summary: string],
): Promise<number> {
  let count = 0;
  try {
    for (const ids of chunked(rowIds)) count += await change(idSekolah, ids);
  } catch (error) {
    // Part of it may be stored. On a dead line reading again would take as long as the change has.
    void marksChanged(idSekolah);
    throw error;
  }
  await marksChanged(idSekolah);
  const [action, summary] = audit;
  void logActivity(action, 'Nilai Siswa', summary);
  return count;
}

function schoolOf(idSekolah: string): string {
  const school = idSekolah.trim();
  if (!school) throw new Error('Identitas sekolah tidak ditemukan.');
  return school;
}

/**
 * Deletes saved scores for good and answers how many there were. A score that a colleague has corrected since it was seen
 * stays, and its user is told.
 */
export async function deleteNilaiRowsByIds(
  idSekolah: string,
  rows: readonly SeenScore[],
  auditSummary: string,
): Promise<number> {
  const school = schoolOf(idSekolah);
  const seen = new Map(rows.map(({ id, skor }) => [String(id).trim(), skor]));
  const ids = cleanIds([...seen.keys()]);
  if (ids.length === 0) return 0;
  const remove = async (id_sekolah: string, some: string[]) => {
    const stored = () => supabase.from('nilai');
    const asSeen = [...groupBy(some, id => seen.get(id) ?? null)].map(([skor, alike]) => {
      const said = skor === null ? 'skor.is.null' : `skor.eq.${skor}`;
      return `and(id.in.(${alike.map(quoted)}),${said})`;
    });
    const gone = rowsOf(await stored().delete().eq('id_sekolah', id_sekolah).or(asSeen.join()).select('id'));
    if (gone.length === some.length) return gone.length;
    const left = rowsOf(await stored().select('id,skor').eq('id_sekolah', id_sekolah).in('id', some));
    const corrected = left.filter(({ id, skor }) => skor !== seen.get(id));
    if (corrected.length > 0) throw new ChangedMeanwhile({}, `${corrected.length} nilai belum dihapus`);
    return changedRows({ data: gone, error: null }, MISSING).length;
  };
  return changeRows(school, ids, remove, ['DELETE', auditSummary]);
}

/** The class whose scores somebody has listed, as it was in a period. */
interface ListedClass extends PeriodColumns {
  id_sekolah: string;
  kelas: string;
}

/**
 * These scores and those that somebody has entered for the class in the same evaluations since: left behind, they would split
 * them. Whoever is in another class keeps the name that his has, wherever he was given his score.
 */
async function withNewcomers(
  { id_sekolah, kelas, ...period }: ListedClass,
  ids: string[],
): Promise<string[]> {
  const scores = () => supabase.from('nilai').select('id,mapel,jenis,tahun_ajaran,semester');
  const [some = []] = chunked(ids);
  const [known, roll] = await Promise.all([
    scores().eq('id_sekolah', id_sekolah).in('id', some),
    readPeriodRoll(id_sekolah, period, kelas),
  ]);
  const evaluations = new Map(
    rowsOf(known).map(({ id: _, ...evaluation }) => [JSON.stringify(evaluation), evaluation]),
  );
  const students = roll.map(({ nis }) => nis);
  const all = await Promise.all(
    [...evaluations.values()]
      .filter(evaluation => Object.values(evaluation).every(Boolean))
      .map(evaluation =>
        scores()
          .match({ ...evaluation, id_sekolah })
          .in('nis', students),
      ),
  );
  return cleanIds([...ids, ...all.flatMap(rowsOf).map(({ id }) => id)]);
}

/** Gives saved scores another evaluation name. Throws `NameTaken` when one of the students has a score under it. */
export async function renameNilaiRowsByIds(
  listed: ListedClass,
  rowIds: readonly string[],
  newJenis: string,
  auditSummary: string,
): Promise<number> {
  const school = schoolOf(listed.id_sekolah);
  const jenis = newJenis.trim();
  if (!jenis) throw new Error('Nama evaluasi baru tidak boleh kosong.');
  const seen = cleanIds(rowIds);
  if (seen.length === 0) return 0;
  const ids = await withNewcomers({ ...listed, id_sekolah: school }, seen);
  const rename = async (id_sekolah: string, some: string[]) => {
    const reply = await supabase
      .from('nilai')
      .update({ jenis })
      .eq('id_sekolah', id_sekolah)
      .in('id', some)
      .select('id');
    if (reply.error?.code === '23505') throw new NameTaken();
    return changedRows(reply, MISSING).length;
  };
  return changeRows(school, ids, rename, ['UPDATE', auditSummary]);
}
