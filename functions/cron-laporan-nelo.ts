import { SERVICE } from './caller.ts';
import { type FunctionCall, Refused, requireWriter, type ServerFunction } from './frame.ts';
import { textOf } from './input.ts';
import { lessonsOf } from './noticeRecords.ts';
import { tellParents } from './outbox.ts';
import { learningNotice } from './parentNotices.ts';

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
      const { rows } = await tx.query<{ nis: string }>(
        'select nis from public.siswa where id_sekolah = $1 and kelas = $2',
        [school, kelas],
      );
      const students = rows.map(({ nis }) => nis);
      const about = { tabel: 'jurnal_akademik', kelas, hari: day };
      parents += await tellParents(tx, school, students, about, { fungsi: 'cron-laporan-nelo' });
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
