/*
 * Issues a token that tells who the caller is, with the details read from the database by username
 * and not taken from the request. It consists of the JSON payload in base64url, a dot, and an
 * HMAC-SHA256 over that payload.
 */
import { createHmac } from 'node:crypto';
import { SERVICE } from '../database.ts';
import { Refused, requireAccount, type ServerFunction } from './frame.ts';

interface Player {
  username: string;
  nama: string | null;
  role: string | null;
  id_sekolah: string;
  kelas: string | null;
  mapel: string | null;
  waliKelas: string | null;
  tahun_ajaran: string | null;
  semester: string | null;
}

/** Signs who the caller is, so that the game portal needs no login of its own. */
export const gamePortalToken: ServerFunction = async call => {
  const { username } = requireAccount(call);
  const secret = process.env.GAME_PORTAL_SIGNING_SECRET;
  if (!secret) throw new Refused('Portal game belum diatur pada server ini.');
  const { rows } = await call.db.as(SERVICE, tx =>
    tx.query<Player>(
      `select a.username, a.nama, a.role, a.id_sekolah, a.kelas, a.mapel, a.wali_kelas as "waliKelas", c.tahun_ajaran, c.semester
       from public.akun a left join public.config c using (id_sekolah) where a.username = $1`,
      [username],
    ),
  );
  // Null and empty fields are left out, so a reader must expect names to be absent.
  const known = Object.entries(rows[0] ?? {}).filter(([, value]) => value !== null && value !== '');
  const payload = Buffer.from(JSON.stringify(Object.fromEntries(known))).toString('base64url');
  // The signature covers the encoded text, so it has to be checked before decoding.
  return { token: `${payload}.${createHmac('sha256', secret).update(payload).digest('base64url')}` };
};
