import { supabase } from '../backend/client';
import { readKkmMap } from './kkm';
import type { SessionUser } from './sessionRecord';

export const LINE_LOST = 'Server tidak dapat dihubungi. Periksa koneksi internet, lalu coba lagi.';

export const ACCOUNT_COLUMNS = 'username,nama,role,id_sekolah,kelas,mapel,wali_kelas,gender,auth_id';

export interface Account {
  username: string;
  nama: string | null;
  role: string | null;
  id_sekolah: string;
  kelas: string | null;
  mapel: string | null;
  wali_kelas: string | null;
  gender: string | null;
  auth_id: string | null;
}

type SchoolPeriod = Pick<SessionUser, 'tahun_ajaran' | 'semester' | 'kkm_map'>;

/** One lost answer is asked for again. */
async function readTwice<Reply extends { error: unknown }>(read: () => PromiseLike<Reply>): Promise<Reply> {
  const reply = await read();
  return reply.error ? read() : reply;
}

/**
 * The school's present period and pass marks; null when it has no settings yet. A failed read is thrown: guessed from
 * the calendar, the period would lead marks into another semester.
 */
export async function readSchoolPeriod(idSekolah: string): Promise<SchoolPeriod | null> {
  const { data, error } = await readTwice(() =>
    supabase
      .from('config')
      // The settings weigh megabytes; only the pass marks are wanted.
      .select('tahun_ajaran,semester,kkm:pengaturan_akademik->kkm')
      .eq('id_sekolah', idSekolah)
      .maybeSingle(),
  );
  if (error) throw new Error(LINE_LOST);
  if (!data) return null;
  const { tahun_ajaran, semester, kkm } = data;
  return { tahun_ajaran: tahun_ajaran ?? '', semester: semester ?? '', kkm_map: readKkmMap(kkm) };
}

/** The record of an account with its school's name and period; null when the school cannot be read. */
export async function readAccountRecord(
  account: Account,
): Promise<{ record: SessionUser; whiteLabel: unknown } | null> {
  const [{ data: school, error }, period] = await Promise.all([
    readTwice(() =>
      supabase
        .from('sekolah')
        .select('nama_sekolah,white_label')
        .eq('id_sekolah', account.id_sekolah)
        .maybeSingle(),
    ),
    readSchoolPeriod(account.id_sekolah),
  ]);
  if (error) throw new Error(LINE_LOST);
  if (!school) return null;
  const record: SessionUser = {
    username: account.username,
    nama: account.nama ?? '',
    role: account.role ?? '',
    id_sekolah: account.id_sekolah,
    nama_sekolah: school.nama_sekolah ?? '',
    kelas: account.kelas || '[]',
    mapel: account.mapel || '-',
    waliKelas: account.wali_kelas || '-',
    gender: account.gender || '-',
    ...(period ?? { tahun_ajaran: '', semester: '', kkm_map: readKkmMap(null) }),
  };
  return { record, whiteLabel: school.white_label };
}
