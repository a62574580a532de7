import { dayKey } from '../src/core/lib/dates.ts';
import { SERVICE } from './caller.ts';
import { Refused, requireWriter, type ServerFunction, type Transaction } from './frame.ts';
import { isRecord, textOf } from './input.ts';
import type { About } from './noticeRecords.ts';
import { tellLeaders } from './outbox.ts';

/** The lesson that began last: the sender's summary names none. */
async function newestLesson(tx: Transaction, school: string, kelas: string, hari: string | null) {
  const { rows } = await tx.query<{ kunci_mapel: string }>(
    `select kunci_mapel from public.absensi where id_sekolah = $1 and kelas = $2 and hari = $3 and mapel <> ''
     group by kunci_mapel order by min(created_at) desc, kunci_mapel limit 1`,
    [school, kelas, hari],
  );
  return rows[0]?.kunci_mapel ?? null;
}

/**
 * Notices about a class, to its homeroom teachers. The sender names the event; words and place in the outbox come from what
 * is stored, or a notice that waits for a family could be replaced.
 */
export const kirimNotifWali: ServerFunction = async call => {
  const { table, record } = call.body;
  if (!isRecord(record)) throw new Refused('Data notifikasi tidak lengkap.');
  const school = textOf(record.id_sekolah);
  const kelas = textOf(record.nama_kelas, 100) || textOf(record.kelas, 100);
  const id = textOf(record.id, 200);
  if (!kelas || !id) throw new Refused('Data notifikasi tidak lengkap.');
  await requireWriter(call, school, 'akademik');
  await call.db.as(SERVICE, async tx => {
    const hari = dayKey(textOf(record.tanggal, 20));
    const about: About =
      table === 'izin_siswa'
        ? { tabel: 'izin_kelas', id, kelas }
        : { tabel: 'presensi_kelas', kelas, hari, kunci_mapel: await newestLesson(tx, school, kelas, hari) };
    if (!(await tellLeaders(tx, school, kelas, about, 'kirim-notif-wali')))
      throw new Refused('Data yang akan diberitahukan tidak ditemukan.', 404);
  });
  return { success: true };
};
