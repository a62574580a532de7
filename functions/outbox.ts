import { leadersOf } from '../src/core/lib/homeroom.ts';
import { PARENT_PHONE_SQL } from '../src/core/lib/students.ts';
import { Refused, type Transaction } from './frame.ts';
import { logFailure } from './logFailure.ts';
import { type About, writeNotice } from './noticeRecords.ts';
import type { Child } from './parentNotices.ts';

/** The number that a student has now: open pages and waiting devices go on using the former one. */
export async function currentNis(tx: Transaction, school: string, nis: string): Promise<string> {
  const { rows } = await tx.query<{ nis: string }>('select layanan.nis_sekarang($1, $2) as nis', [
    school,
    nis,
  ]);
  return rows[0]!.nis;
}

interface Parent extends Child {
  kelas: string | null;
  telepon: string | null;
}

interface Leaders {
  kelas: string;
  wali: string[];
}

/** One entry per student, with the number under which the parents are reached now. */
async function parentsOf(
  tx: Transaction,
  school: string,
  nis: readonly string[],
  condition: string,
): Promise<Parent[]> {
  const { rows } = await tx.query<Parent>(
    `select nis, nama as nama_siswa, kelas, nullif(${PARENT_PHONE_SQL}, '') as telepon
     from public.siswa where id_sekolah = $1 and nis = any ($2) and ${condition} order by nama, nis`,
    [school, nis],
  );
  return rows;
}

async function leadersNow(tx: Transaction, school: string, kelas: string): Promise<Leaders> {
  const { rows } = await tx.query<{ username: string; wali_kelas: string; role: string | null }>(
    'select username, wali_kelas, role from public.akun where id_sekolah = $1 and wali_kelas is not null order by username',
    [school],
  );
  return { kelas, wali: leadersOf(rows, kelas).map(({ username }) => username) };
}

const NOBODY: Child = { nis: '', nama_siswa: '' };

/** Who tells, and whether the notices may go out already: attendance waits until the lesson is complete. */
interface Telling {
  fungsi: string;
  status?: 'antre' | 'tertunda';
}

/** A notice that is told again takes the place of its earlier form. What the family has read already changes nothing. */
async function keepNotice(
  tx: Transaction,
  school: string,
  { fungsi, status = 'antre' }: Telling,
  about: About,
  penerima: Parent | Leaders,
): Promise<boolean> {
  const notice = await writeNotice(tx, school, about, 'nis' in penerima ? penerima : NOBODY);
  if (!notice) return false;
  const { id, judul, pesan } = notice;
  await tx.query(
    `insert into layanan.notifikasi_keluar as lama (id_sekolah, id, fungsi, penerima, tentang, isi, status)
     values ($1, $2, $3, $4, $5, $6, $7)
     on conflict (id_sekolah, id) do update set penerima = excluded.penerima, tentang = excluded.tentang,
       status = case when lama.status = 'antre' then lama.status else excluded.status end,
       -- What the service is just sending counts as read once it says so.
       isi = case when lama.penyerahan is null then excluded.isi else lama.isi end,
       created_at = clock_timestamp()
     where lama.status <> 'terkirim' or lama.dibaca is distinct from excluded.isi ->> 'pesan'`,
    [school, id, fungsi, penerima, about, { judul, pesan }, status],
  );
  return true;
}

/** Tells the parents of some students, each about the own child. Gives how many there are. */
export async function tellParents(
  tx: Transaction,
  school: string,
  nis: readonly string[],
  about: About,
  telling: Telling,
): Promise<number> {
  let told = 0;
  for (const parent of await parentsOf(tx, school, nis, 'layanan.terdaftar(status)'))
    if (await keepNotice(tx, school, telling, about, parent)) told += 1;
  return told;
}

/** Tells whoever leads a class. Resolves to whether there was anything to tell. */
export const tellLeaders = async (
  tx: Transaction,
  school: string,
  kelas: string,
  about: About,
  fungsi: string,
) => keepNotice(tx, school, { fungsi }, about, await leadersNow(tx, school, kelas));

interface Waiting {
  id_sekolah: string;
  id: string;
  penerima: { nis?: string; kelas: string };
  tentang: About;
  dibaca: string | null;
}

export interface Delivery {
  /** To be given back once the notice has gone out. */
  tanda: string;
  id_sekolah: string;
  id: string;
  penerima: Parent | Leaders;
  judul: string;
  pesan: string;
}

/** Whoever waits for a notice at this moment: the family's new number, the class's new teacher. */
async function recipientNow(tx: Transaction, { id_sekolah, penerima: { nis, kelas } }: Waiting) {
  if (nis !== undefined) return (await parentsOf(tx, id_sekolah, [nis], 'true'))[0];
  const leaders = await leadersNow(tx, id_sekolah, kelas);
  return leaders.wali.length > 0 ? leaders : undefined;
}

interface Handover {
  /** Null once the notice has gone out. */
  penyerahan: string | null;
  diserahkan: string;
}

/**
 * Every teacher of the day notes an ill child anew: where the family has the same of another lesson, or is just getting it, and
 * nothing else of this one since.
 */
async function saidBefore(tx: Transaction, { id_sekolah, id }: Waiting, event: string, pesan: string) {
  const { rows } = await tx.query<Handover>(
    `select penyerahan, diserahkan::text from layanan.notifikasi_keluar
     where id_sekolah = $1 and starts_with(id, $2) and id <> $3
       and case when penyerahan is not null then isi ->> 'pesan' when status = 'terkirim' then dibaca end = $4
       and diserahkan > coalesce((
         select diserahkan from layanan.notifikasi_keluar where id_sekolah = $1 and id = $3), '-infinity')
     order by penyerahan nulls first limit 1`,
    [id_sekolah, event, id, pesan],
  );
  return rows[0];
}

/** Holds one notice against what is stored now. Resolves to what goes out, if anything does. */
async function takeNotice(tx: Transaction, waiting: Waiting): Promise<Delivery | null> {
  const { id_sekolah, id, tentang, dibaca } = waiting;
  const change = (values: string, ...more: unknown[]) =>
    tx.query(`update layanan.notifikasi_keluar set ${values} where id_sekolah = $1 and id = $2`, [
      id_sekolah,
      id,
      ...more,
    ]);
  const penerima = await recipientNow(tx, waiting);
  const notice =
    penerima &&
    (await writeNotice(tx, id_sekolah, tentang, 'nis' in penerima ? penerima : NOBODY).catch(error => {
      if (error instanceof Refused) return null;
      throw error;
    }));
  if (!notice || (notice.isCorrection && dibaca === null)) {
    if (dibaca === null)
      await tx.query('delete from layanan.notifikasi_keluar where id_sekolah = $1 and id = $2', [
        id_sekolah,
        id,
      ]);
    else await change("status = 'terkirim', penyerahan = null");
    return null;
  }
  const { event, pesan, isGrowing } = notice;
  const said = pesan !== dibaca && event ? await saidBefore(tx, waiting, event, pesan) : undefined;
  if (pesan === dibaca || said?.penyerahan === null) {
    await change("status = 'terkirim', penyerahan = null, dibaca = $3", pesan);
    return null;
  }
  const judul = dibaca === null || isGrowing ? notice.judul : `Ralat: ${notice.judul}`;
  const isi = { judul, pesan };
  if (said) {
    // Both have gone out with the one receipt, or neither.
    await change('penyerahan = $3, diserahkan = $4, isi = $5', said.penyerahan, said.diserahkan, isi);
    return null;
  }
  const tanda = crypto.randomUUID();
  await change(
    'penyerahan = $3, diserahkan = clock_timestamp(), penerima = $4, isi = $5',
    tanda,
    penerima,
    isi,
  );
  return { tanda, id_sekolah, id, penerima, judul, pesan };
}

const AT_ONCE = 100;

/**
 * Hands the waiting notices to the service that sends them, each once. One whose receipt doesn't come back within a quarter of
 * an hour is handed out again, as it reads by then: rather twice than never. Resolves to none when nothing waits.
 */
export async function takeNotices(tx: Transaction, receipts: readonly string[]): Promise<Delivery[]> {
  // Of two that take at once, each would hand out one of the notices that say the same.
  await tx.query("select pg_advisory_xact_lock(hashtextextended('notifikasi keluar', 0))");
  await tx.query(
    `update layanan.notifikasi_keluar set dibaca = isi ->> 'pesan', penyerahan = null,
       -- Told anew since, it is looked at once more.
       status = case when created_at > diserahkan then status else 'terkirim' end
     where penyerahan = any ($1)`,
    [receipts],
  );
  for (;;) {
    const { rows } = await tx.query<Waiting>(
      // Corrections first: what a family has read is then the latest.
      `select id_sekolah, id, penerima, tentang, dibaca from layanan.notifikasi_keluar
       where status = 'antre' and (penyerahan is null or diserahkan < clock_timestamp() - interval '15 minutes')
       order by dibaca is null, created_at, id limit ${AT_ONCE} for update skip locked`,
    );
    const taken: Delivery[] = [];
    for (const waiting of rows) {
      const notice = await takeNotice(tx, waiting).catch(async error => {
        // One that can't be written any more must not hold up the others.
        logFailure('ambil-notifikasi', error);
        await tx.query(
          "update layanan.notifikasi_keluar set status = 'gagal' where id_sekolah = $1 and id = $2",
          [waiting.id_sekolah, waiting.id],
        );
        return null;
      });
      if (notice) taken.push(notice);
    }
    if (taken.length > 0 || rows.length < AT_ONCE) return taken;
  }
}
