import { createHmac, timingSafeEqual } from 'node:crypto';
import { SERVICE } from './caller.ts';
import { Refused, requireAccount, type ServerFunction } from './frame.ts';

interface GamePortalToken {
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

const signatureOf = (payload: string, secret: string) =>
  createHmac('sha256', secret).update(payload).digest();

/** Who a token stands for, as the portal finds out; null for one that wasn't signed here. */
export function readPlayer(token: string): Partial<GamePortalToken> | null {
  const [payload = '', signature = ''] = token.split('.');
  const expected = signatureOf(payload, process.env.GAME_PORTAL_SIGNING_SECRET ?? '');
  const given = Buffer.from(signature, 'base64url');
  if (!process.env.GAME_PORTAL_SIGNING_SECRET || given.length !== expected.length) return null;
  return timingSafeEqual(given, expected) ? JSON.parse(Buffer.from(payload, 'base64url').toString()) : null;
}

/** Signs who the caller is, so that the game portal needs no login of its own. */
export const gamePortalToken: ServerFunction = async call => {
  const { username } = requireAccount(call);
  const secret = process.env.GAME_PORTAL_SIGNING_SECRET;
  if (!secret) throw new Refused('Portal game belum tersedia di sekolah ini. Hubungi pengelola sistem.');
  const { rows } = await call.db.as(SERVICE, tx =>
    tx.query<GamePortalToken>(
      // A student's account keeps the class in which it was made.
      `select a.username, a.nama, a.role, a.id_sekolah,
         case when s.kelas <> '' then jsonb_build_array(s.kelas)::text else a.kelas end as kelas,
         a.mapel, a.wali_kelas as "waliKelas", c.tahun_ajaran, c.semester
       from public.akun a left join public.config c using (id_sekolah)
       left join public.siswa s on akses.kata_peran(a.role) = '{siswa}' and s.id_sekolah = a.id_sekolah
         and s.nis = layanan.nis_sekarang(a.id_sekolah, a.username)
       where a.username = $1`,
      [username],
    ),
  );
  const known = Object.entries(rows[0] ?? {}).filter(([, value]) => value !== null && value !== '');
  const payload = Buffer.from(JSON.stringify(Object.fromEntries(known))).toString('base64url');
  return { token: `${payload}.${signatureOf(payload, secret).toString('base64url')}` };
};
