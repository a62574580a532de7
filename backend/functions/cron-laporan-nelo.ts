import { dateVariants, spokenDay } from '../../src/core/lib/dates.ts';
import { parseMateriKegiatan } from '../../src/lessons/shared/journalBody.ts';
import { SERVICE } from '../caller.ts';
import { textOf } from '../input.ts';
import { type FunctionCall, Refused, requireWriter, type ServerFunction, type Transaction } from './frame.ts';
import { keepNotices, parentsOf } from './outbox.ts';

interface Lesson {
  mapel: string;
  materi: string;
}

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

/** What the journals of a class say of one day, each subject once. */
async function lessonsOf(tx: Transaction, school: string, kelas: string, day: string): Promise<Lesson[]> {
  const { rows } = await tx.query<Lesson>(
    `select btrim(mata_pelajaran) as mapel, materi_kegiatan as materi from public.jurnal_akademik
     where id_sekolah = $1 and kelas = $2 and tanggal = any ($3) and btrim(mata_pelajaran) <> ''
     order by created_at, id_jurnal`,
    [school, kelas, dateVariants(day)],
  );
  const learned = new Map<string, Set<string>>();
  for (const { mapel, materi } of rows) {
    const { topik, uraian } = parseMateriKegiatan(materi);
    const text = (topik || uraian).trim();
    if (text && text !== '-') learned.set(mapel, (learned.get(mapel) ?? new Set()).add(text));
  }
  return [...learned].map(([mapel, materi]) => ({ mapel, materi: [...materi].join('; ') }));
}

/** What the children learned, in the words of the teachers' journals, with something to talk about at home. */
function learningNote(nama: string, day: string, lessons: readonly Lesson[]): string {
  return [
    `Ananda ${nama} pada ${spokenDay(day)} belajar:`,
    ...lessons.map(({ mapel, materi }) => `• ${mapel}: ${materi}`),
    `Bahan obrolan: minta ananda menceritakan satu hal dari pelajaran ${lessons[0]!.mapel}.`,
  ].join('\n');
}

async function broadcast(call: FunctionCall, school: string, day: string) {
  const classes = await ownClasses(call, textOf(call.body.kelas, 200));
  return call.db.as(SERVICE, async tx => {
    let parents = 0;
    for (const kelas of classes) {
      const lessons = await lessonsOf(tx, school, kelas, day);
      if (lessons.length === 0) continue;
      const { rows } = await tx.query<{ nis: string }>(
        'select nis from public.siswa where id_sekolah = $1 and kelas = $2',
        [school, kelas],
      );
      const reached = await parentsOf(
        tx,
        school,
        rows.map(({ nis }) => nis),
      );
      await keepNotices(
        tx,
        'cron-laporan-nelo',
        school,
        reached.map(parent => ({
          // Pressed twice, it still reaches a family once.
          id: `catatan:${day}:${parent.nis}`,
          penerima: { ...parent },
          isi: {
            judul: `Catatan Belajar Kelas ${kelas}`,
            pesan: learningNote(parent.nama_siswa, day, lessons),
          },
        })),
      );
      parents += reached.length;
    }
    if (parents === 0) throw new Refused('Belum ada catatan pelajaran yang dapat dikirim hari itu.', 404);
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
