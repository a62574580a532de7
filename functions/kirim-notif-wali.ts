import { leadersOf } from '../src/core/lib/homeroom.ts';
import { SERVICE } from './caller.ts';
import { Refused, requireWriter, type ServerFunction } from './frame.ts';
import { isRecord, textOf } from './input.ts';
import { keepNotices } from './outbox.ts';
import { permitSentence } from './parentNotices.ts';

/** Notices about a class, to its homeroom teachers. */
export const kirimNotifWali: ServerFunction = async call => {
  const { table, record } = call.body;
  if (!isRecord(record)) throw new Refused('Data notifikasi tidak lengkap.');
  const school = textOf(record.id_sekolah);
  const kelas = textOf(record.nama_kelas, 100) || textOf(record.kelas, 100);
  const id = textOf(record.id, 200);
  if (!kelas || !id) throw new Refused('Data notifikasi tidak lengkap.');
  await requireWriter(call, school, 'akademik');
  const notice =
    table === 'izin_siswa'
      ? {
          judul: `Izin Siswa Kelas ${kelas}`,
          pesan: permitSentence(textOf(record.nama_siswa, 200), {
            tanggal: textOf(record.tanggal, 20),
            kategori_izin: textOf(record.kategori_izin, 100),
            status: textOf(record.status, 100),
            alasan: null,
          }),
        }
      : { judul: textOf(record.title, 200), pesan: textOf(record.body) };
  await call.db.as(SERVICE, async tx => {
    const { rows } = await tx.query<{ username: string; wali_kelas: string; role: string | null }>(
      'select username, wali_kelas, role from public.akun where id_sekolah = $1 and wali_kelas is not null order by username',
      [school],
    );
    const penerima = { kelas, wali: leadersOf(rows, kelas).map(({ username }) => username) };
    await keepNotices(tx, 'kirim-notif-wali', school, [
      // A class's roll is told anew with each lesson of the day.
      { id, penerima, ...notice, isGrowing: true },
    ]);
  });
  return { success: true };
};
