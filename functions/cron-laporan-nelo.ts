import { foldAttendanceDay, readAttendance } from '../src/core/lib/attendance.ts';
import { dateVariants } from '../src/core/lib/dates.ts';
import { subjectKey, subjectNamer } from '../src/core/lib/subjects.ts';
import { parseMateriKegiatan } from '../src/lessons/shared/journalBody.ts';
import { SERVICE } from './caller.ts';
import { type FunctionCall, Refused, requireWriter, type ServerFunction, type Transaction } from './frame.ts';
import { textOf } from './input.ts';
import { tellParents } from './outbox.ts';
import { type Lesson, learningNotice } from './parentNotices.ts';

/** The classes named, if the caller is the homeroom teacher of all of them: an account may hold several, joined. */
async function ownClasses(call: FunctionCall, kelas: string): Promise<string[]> {
  const { rows } = await call.db.as(call.caller, tx =>
    tx.query<{ kelas: string[]; milik: boolean }>(
      'select akses.daftar_kelas($1) as kelas, akses.daftar_kelas($1) <@ akses.kelas_wali() as milik',
      [kelas],
    ),
  );
  const found = rows[0];
  if (!found?.milik || found.kelas.length === 0) {
    throw new Refused('Hanya wali kelas yang dapat melakukan ini untuk kelasnya.', 403);
  }
  return found.kelas;
}

/**
 * The topics of a class's journals of one day, each subject once. What teachers write beside a topic is meant for the
 * school, and may name a child.
 */
async function lessonsOf(tx: Transaction, school: string, kelas: string, day: string): Promise<Lesson[]> {
  const { rows } = await tx.query<{ mapel: string; materi: string }>(
    `select btrim(mata_pelajaran) as mapel, materi_kegiatan as materi from public.jurnal_akademik
     where id_sekolah = $1 and kelas = $2 and tanggal = any ($3) and btrim(mata_pelajaran) <> ''
     order by created_at, id_jurnal`,
    [school, kelas, dateVariants(day)],
  );
  const learned = new Map<string, Set<string>>();
  const named = subjectNamer();
  for (const { materi, ...entry } of rows) {
    const { topik } = parseMateriKegiatan(materi);
    const mapel = named(entry.mapel);
    if (/[\p{L}\p{N}]/u.test(topik)) learned.set(mapel, (learned.get(mapel) ?? new Set()).add(topik));
  }
  return [...learned].map(([mapel, topik]) => ({ mapel, topik: [...topik].join('; ') }));
}

interface Roll {
  nis: string;
  /** The day's lessons, by subject: journal and roll may name it differently. */
  absensi: Record<string, string | null> | null;
}

async function rollOf(tx: Transaction, school: string, kelas: string, day: string): Promise<Roll[]> {
  const { rows } = await tx.query<Roll>(
    `select s.nis, jsonb_object_agg(coalesce(a.kunci_mapel, ''), a.status) filter (where a.id is not null) as absensi
     from public.siswa s
     left join public.absensi a on a.id_sekolah = s.id_sekolah and a.nis = s.nis and a.hari = $3
     where s.id_sekolah = $1 and s.kelas = $2 group by s.nis`,
    [school, kelas, day],
  );
  return rows;
}

/** Whether a student was in a lesson; where its roll is missing, the rest of the day tells. */
function wasThere({ absensi }: Roll, mapel: string): boolean {
  if (!absensi) return true;
  const own = absensi[subjectKey(mapel)];
  const marks = own === undefined ? Object.values(absensi) : [own];
  return ['Hadir', 'Terlambat'].includes(foldAttendanceDay(marks.map(readAttendance)));
}

/** With `pratinjau` nothing is sent: the teacher reads first what each family would get. */
async function broadcast(call: FunctionCall, school: string, day: string) {
  const classes = await ownClasses(call, textOf(call.body.kelas, 200));
  return call.db.as(SERVICE, async tx => {
    const previews: string[] = [];
    let parents = 0;
    for (const kelas of classes) {
      const lessons = await lessonsOf(tx, school, kelas, day);
      if (lessons.length === 0) continue;
      const everybody = { nis: '', nama_siswa: '(nama siswa)' };
      previews.push(learningNotice(everybody, { day, kelas, learned: lessons, missed: [] }).pesan);
      if (call.body.pratinjau === true) continue;
      const roll = new Map((await rollOf(tx, school, kelas, day)).map(student => [student.nis, student]));
      parents += await tellParents(tx, 'cron-laporan-nelo', school, [...roll.keys()], child => {
        const learned = lessons.filter(({ mapel }) => wasThere(roll.get(child.nis)!, mapel));
        const missed = lessons.filter(lesson => !learned.includes(lesson));
        return learningNotice(child, { day, kelas, learned, missed });
      });
    }
    if (previews.length === 0) {
      throw new Refused('Belum ada topik pelajaran di jurnal hari itu yang dapat dikirim.', 404);
    }
    if (call.body.pratinjau === true) return { pesan: previews.join('\n\n') };
    if (parents === 0) throw new Refused('Tidak ada siswa aktif di kelas ini.', 404);
    return { queued: true };
  });
}

/**
 * The daily reports of the assistant. The page works out a day's briefing itself: a run that somebody asks for has
 * nothing to add to it, and is only checked.
 */
export const cronLaporanNelo: ServerFunction = async call => {
  const school = textOf(call.body.id_sekolah);
  const day = textOf(call.body.tanggal, 10);
  await requireWriter(call, school, 'staf');
  if (!/^\d{4}-\d{2}-\d{2}$/.test(day)) throw new Refused('Tanggal laporan tidak dapat dibaca.');
  if (call.body.mode === 'broadcast_class_parents') return broadcast(call, school, day);
  if (call.body.mode !== undefined) throw new Refused('Jenis laporan tidak dikenal.');
  if (call.body.scope === 'class') await ownClasses(call, textOf(call.body.target_kelas, 200));
  return { success: true };
};
