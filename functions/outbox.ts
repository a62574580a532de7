import { PARENT_PHONE_SQL } from '../src/core/lib/students.ts';
import type { Transaction } from './frame.ts';
import type { Child, ParentNotice } from './parentNotices.ts';

/** Nothing is delivered from here: notices wait in the outbox, where tests and curious developers read them. */
export interface Notice extends ParentNotice {
  penerima: Record<string, unknown>;
  /** Attendance waits until the lesson is complete. */
  status?: 'antre' | 'tertunda';
}

/**
 * Every teacher of the day notes an ill child anew. Of notices that say the same one goes out, and another only once that
 * one has been taken back.
 */
async function sayOnce(tx: Transaction, school: string, events: readonly string[]): Promise<void> {
  if (events.length === 0) return;
  await tx.query(
    `with semua as (
       select id, first_value(id) over sama as pertama, first_value(status) over sama as status_pertama
       from unnest($2::text[]) as peristiwa
       join layanan.notifikasi_keluar on id_sekolah = $1 and starts_with(id, peristiwa)
       window sama as (partition by peristiwa, isi ->> 'pesan'
         order by status = 'terkirim' desc, dibaca is not null desc, status <> 'sama' desc, created_at, id))
     update layanan.notifikasi_keluar as kabar
     set status = case when kabar.id = pertama then 'antre' when status_pertama = 'terkirim' then 'terkirim' else 'sama' end
     from semua
     where id_sekolah = $1 and kabar.id = semua.id and case when kabar.id = pertama then status = 'sama'
       else status <> 'terkirim' and dibaca is null end`,
    [school, events],
  );
}

/**
 * A notice that is sent again under its id replaces the one that still waits. Where that has gone out already, the same
 * words change nothing, and others say that they correct.
 */
export async function keepNotices(
  tx: Transaction,
  fungsi: string,
  school: string,
  notices: readonly Notice[],
): Promise<void> {
  const events = [...new Set(notices.flatMap(({ event }) => event ?? []))];
  await sayOnce(tx, school, events);
  await tx.query(
    `with baru as (
       select n.id, n.penerima, n.pesan, coalesce(n.status, 'antre') as status, dibaca,
         case when dibaca is null or n."isGrowing" then n.judul else 'Ralat: ' || n.judul end as judul,
         n."isCorrection" is true and dibaca is null as ditarik
       from jsonb_to_recordset($3::jsonb) as n(
         id text, penerima jsonb, judul text, pesan text, status text, "isGrowing" boolean, "isCorrection" boolean)
       left join lateral (
         select case when lama.status = 'terkirim' then lama.isi ->> 'pesan' else lama.dibaca end as dibaca
         from layanan.notifikasi_keluar as lama where lama.id_sekolah = $1 and lama.id = n.id
       ) as lama on true),
     tarik as (
       delete from layanan.notifikasi_keluar as lama using baru
       where lama.id_sekolah = $1 and lama.id = baru.id and ditarik)
     insert into layanan.notifikasi_keluar as lama (id_sekolah, id, fungsi, penerima, isi, status, dibaca)
     select $1, id, $2, penerima, jsonb_build_object('judul', judul, 'pesan', pesan),
       case when pesan = dibaca then 'terkirim' else status end, dibaca
     from baru where not ditarik
     on conflict (id_sekolah, id) do update set penerima = excluded.penerima, isi = excluded.isi,
       status = excluded.status, dibaca = excluded.dibaca, created_at = now()
     where lama.isi ->> 'pesan' <> excluded.isi ->> 'pesan'`,
    [school, fungsi, notices],
  );
  await sayOnce(tx, school, events);
}

/** The number that a student has now: open pages and waiting devices go on using the former one. */
export async function currentNis(tx: Transaction, school: string, nis: string): Promise<string> {
  const { rows } = await tx.query<{ nis: string }>('select layanan.nis_sekarang($1, $2) as nis', [
    school,
    nis,
  ]);
  return rows[0]!.nis;
}

export interface Parent extends Child {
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

/** Tells the parents of some students, each about the own child. Gives how many there are. */
export async function tellParents(
  tx: Transaction,
  fungsi: string,
  school: string,
  nis: readonly string[],
  notice: (child: Child) => ParentNotice,
  status?: Notice['status'],
): Promise<number> {
  const parents = await parentsOf(tx, school, nis);
  const notices = parents.map(parent => ({ penerima: { ...parent }, ...notice(parent), status }));
  await keepNotices(tx, fungsi, school, notices);
  return parents.length;
}
