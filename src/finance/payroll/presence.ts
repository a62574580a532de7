import { groupBy } from '@/core/lib/groupBy';
import { type Person, personKeys, recordKey, type Signed } from '@/core/lib/ownRows';
import { plain } from '@/core/lib/text';

/** What a month's attendance, timetable and duty journal say about each member of staff. */

export interface PresenceRows {
  absensi: { username: string | null; nama_guru: string | null; tanggal: string; status: string | null }[];
  /** Each row is one weekly teaching period. */
  jadwal: { username_guru: string | null; nama_guru: string | null }[];
  /** Each row is one lesson; some were taught by a substitute. */
  jurnal: { guru_inval: string | null }[];
  /** Whose usernames are known, former ones included. */
  akun: { id: string; username: string }[];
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

const ofDay = ({ username, nama_guru }: PresenceRows['absensi'][number]) => ({ username, nama: nama_guru });
const ofLesson = ({ username_guru, nama_guru }: PresenceRows['jadwal'][number]) => ({
  username: username_guru,
  nama: nama_guru,
});
const ofCover = ({ guru_inval }: PresenceRows['jurnal'][number]) => ({ nama: guru_inval });

export const signaturesIn = ({ absensi, jadwal, jurnal }: PresenceRows): Signed[] => [
  ...absensi.map(ofDay),
  ...jadwal.map(ofLesson),
  ...jurnal.map(ofCover),
];

export function presenceOf({ absensi, jadwal, jurnal, akun }: PresenceRows) {
  const logins = groupBy(akun, ({ id }) => id);
  const owners = new Map(akun.map(({ id, username }) => [plain(username), id]));
  const days = groupBy(absensi, row => recordKey(ofDay(row)));
  const lessons = groupBy(jadwal, row => recordKey(ofLesson(row)));
  const covered = groupBy(jurnal, row => recordKey(ofCover(row)));

  return (member: Person & { id: string }): Presence => {
    // A corrected staff number may go on as a colleague's username.
    const isOwnNumber = (owners.get(plain(member.nip_nik)) ?? member.id) === member.id;
    const person = { ...member, nip_nik: isOwnNumber ? member.nip_nik : null };
    const usernames = logins.get(member.id)?.map(({ username }) => username) ?? [null];
    const keys = [...new Set(usernames.flatMap(username => personKeys({ ...person, username })))];
    const own = <Row>(rows: ReadonlyMap<string, Row[]>) => keys.flatMap(key => rows.get(key) ?? []);
    /** The same day may stand under login and name. */
    const daysWith = (words: RegExp) =>
      new Set(own(days).flatMap(({ status, tanggal }) => (words.test(plain(status)) ? [tanggal] : []))).size;
    return {
      izin: daysWith(LEAVE),
      alpa: daysWith(ABSENT),
      jam: own(lessons).length,
      inval: own(covered).length,
    };
  };
}

/** The first and the last day of a month given as "2027-02". */
export function monthBounds(periode: string): [first: string, last: string] {
  const [year, month] = periode.split('-').map(Number);
  const days = new Date(year!, month!, 0).getDate();
  return [`${periode}-01`, `${periode}-${days}`];
}
