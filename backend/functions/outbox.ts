import { PARENT_PHONE_SQL } from '../../src/core/lib/students.ts';
import type { Transaction } from './frame.ts';

/** Nothing is delivered from here: notices wait in the outbox, where tests and curious developers read them. */
export interface Notice {
  /** A notice sent again under its id replaces the earlier one. */
  id?: string;
  penerima: Record<string, unknown>;
  isi: { judul: string; pesan: string } & Record<string, unknown>;
  status?: 'antre' | 'tertunda';
}

export async function keepNotices(
  tx: Transaction,
  fungsi: string,
  school: string,
  notices: readonly Notice[],
): Promise<void> {
  await tx.query(
    `insert into layanan.notifikasi_keluar (id_sekolah, id, fungsi, penerima, isi, status)
     select $1, coalesce(n.id, gen_random_uuid()::text), $2, n.penerima, n.isi, coalesce(n.status, 'antre')
     from jsonb_to_recordset($3::jsonb) as n(id text, penerima jsonb, isi jsonb, status text)
     on conflict (id_sekolah, id) do update set fungsi = excluded.fungsi, penerima = excluded.penerima,
       isi = excluded.isi, status = excluded.status, created_at = now()`,
    [school, fungsi, notices],
  );
}

export interface Parent {
  nis: string;
  nama_siswa: string;
  kelas: string | null;
  telepon: string | null;
}

/** The parents of enrolled students: one entry per student. */
export async function parentsOf(tx: Transaction, school: string, nis: readonly string[]): Promise<Parent[]> {
  const { rows } = await tx.query<Parent>(
    `select nis, nama as nama_siswa, kelas, nullif(${PARENT_PHONE_SQL}, '') as telepon
     from public.siswa where id_sekolah = $1 and nis = any ($2) and layanan.terdaftar(status) order by nama, nis`,
    [school, nis],
  );
  return rows;
}
