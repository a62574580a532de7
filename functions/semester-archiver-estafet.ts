/*
 * Stores what a homeroom teacher hands over about a student: a free note, or a later mark for a
 * subject in the archive. `saveEstafet` first settles which number the student has now, then lets
 * `requireHomeroom` decide, and writes under the service role only after that. That order matters,
 * as the service role is not held to the caller's rights.
 */
import { SERVICE } from './caller.ts';
import { type FunctionCall, Refused, requireWriter } from './frame.ts';
import { textOf } from './input.ts';
import { currentNis } from './outbox.ts';

/** Refuses all but the student's homeroom teacher, in this semester or since, and whoever runs the school. */
async function requireHomeroom(call: FunctionCall, school: string, nis: string): Promise<string> {
  const { username } = await requireWriter(call, school, 'akademik', 'pengurus');
  // Runs as the caller, so `akses.punya` and `akses.kelas_wali` speak for him. Either the
  // student's present class or his class in the configured period will do: if Adi was moved from
  // X-1 to XI-9, the teacher of X-1 may still write. A student without a class makes the
  // comparison null, which `coalesce` turns into false.
  const { rows } = await call.db.as(call.caller, tx =>
    tx.query<{ boleh: boolean }>(
      `select akses.punya('pengurus') or coalesce(kelas = any (akses.kelas_wali()), false) or exists (
         select from public.config, public.anggota_kelas($1, tahun_ajaran, semester) as murid
         where config.id_sekolah = $1 and murid.nis = $2 and murid.kelas = any (akses.kelas_wali())) as boleh
       from public.siswa where id_sekolah = $1 and nis = $2`,
      [school, nis],
    ),
  );
  // No row means that the number wasn't found in this school; that is told apart from a student
  // whom the caller may not write about.
  if (!rows[0]) throw new Refused('Siswa tidak ditemukan.', 404);
  if (!rows[0].boleh)
    throw new Refused('Hanya wali kelas siswa ini yang dapat mengubah catatan estafet.', 403);
  return username;
}

/** What one homeroom teacher leaves for the next: a note, or a subject that the student has made good since. */
export async function saveEstafet(call: FunctionCall, school: string) {
  const { body, db } = call;
  // The permission check and both writes use the number that comes back from here, not the one
  // that was sent.
  const nis = await db.as(SERVICE, tx => currentNis(tx, school, textOf(body.nis, 100)));
  const username = await requireHomeroom(call, school, nis);
  if (body.subAction === 'mark_tuntas') {
    // `Number('')` would be 0, a valid mark, so an empty field is made NaN first. The text "0"
    // isn't empty and remains a real zero.
    const mark = Number(textOf(body.nilaiSusulan, 10) || Number.NaN);
    // Written as a negated range because NaN fails every comparison: `mark < 0 || mark > 100`
    // would let it through.
    if (!(mark >= 0 && mark <= 100)) throw new Refused('Nilai susulan harus antara 0 dan 100.');
    const { rows } = await db.as(SERVICE, tx =>
      tx.query<{ entri: unknown }>('select layanan.tandai_tuntas($1, $2, $3, $4, $5) as entri', [
        school,
        nis,
        textOf(body.arsipKey, 50),
        textOf(body.mapel, 200),
        mark,
      ]),
    );
    // An empty result means that the archive has no such subject under this key, so there was
    // nothing to mark.
    if (!rows[0]?.entri) throw new Refused('Mapel ini tidak ada di arsip siswa.', 404);
    return { success: true };
  }
  if (body.subAction !== 'note') throw new Refused('Tindakan tidak dikenal.');
  // The sender's name is looked up from the account that passed the check, with the username as
  // fallback; a name in the body has no effect.
  await db.as(SERVICE, tx =>
    tx.query(
      `select layanan.simpan_estafet($1, $2, $3, (select coalesce(nama, username) from public.akun where username = $4))`,
      [school, nis, textOf(body.catatanSerahTerima, 5000).trim(), username],
    ),
  );
  return { success: true };
}
