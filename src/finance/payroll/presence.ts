import { plain } from '@/core/lib/text';
/** What a month's attendance, timetable and duty journal say about each member of staff. */

export interface PresenceRows {
  absensi: { username: string | null; nama_guru: string | null; status: string | null }[];
  /** Each row is one weekly teaching period. */
  jadwal: { username_guru: string | null; nama_guru: string | null }[];
  /** Each row is one lesson; some were taught by a substitute. */
  jurnal: { guru_inval: string | null }[];
  /** Under which login somebody's rows stand. */
  akun: { username: string; nama: string | null }[];
}

export interface Presence {
  izin: number;
  alpa: number;
  /** Teaching periods a week. */
  jam: number;
  /** Lessons taught for somebody else. */
  inval: number;
}

const LEAVE = /izin|sakit|cuti/;
const ABSENT = /alpa|alpha|tanpa keterangan/;

class Tally {
  private counts = new Map<string, number>();

  /** Adds one under each of the names; the same name twice is one person. */
  add(...names: (string | null | undefined)[]) {
    for (const key of new Set(names.map(plain))) this.counts.set(key, (this.counts.get(key) ?? 0) + 1);
  }

  /** The largest count under any of the keys: the same days may stand under login and name. */
  of(keys: readonly string[]): number {
    return Math.max(0, ...keys.map(key => this.counts.get(key) ?? 0));
  }
}

export function presenceOf({ absensi, jadwal, jurnal, akun }: PresenceRows) {
  const logins = new Map(
    akun.flatMap(({ nama, username }) => (plain(nama) ? [[plain(nama), plain(username)]] : [])),
  );
  const [izin, alpa, jam, inval] = [new Tally(), new Tally(), new Tally(), new Tally()];
  for (const { username, nama_guru, status } of absensi) {
    const word = plain(status);
    if (LEAVE.test(word)) izin.add(username, nama_guru);
    else if (ABSENT.test(word)) alpa.add(username, nama_guru);
  }
  for (const { username_guru, nama_guru } of jadwal) jam.add(username_guru, nama_guru);
  for (const { guru_inval } of jurnal) if (plain(guru_inval) !== '-') inval.add(guru_inval);

  return ({ nama, nip_nik }: { nama: string; nip_nik: string | null }): Presence => {
    const keys = [logins.get(plain(nama)) ?? '', plain(nama), plain(nip_nik)].filter(Boolean);
    return { izin: izin.of(keys), alpa: alpa.of(keys), jam: jam.of(keys), inval: inval.of(keys) };
  };
}

/** The first and the last day of a month given as "2027-02". */
export function monthBounds(periode: string): [first: string, last: string] {
  const [year, month] = periode.split('-').map(Number);
  const days = new Date(year!, month!, 0).getDate();
  return [`${periode}-01`, `${periode}-${days}`];
}
