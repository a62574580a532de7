import { addDays, dayKey } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { normalizeNamaPegawai } from '@/core/lib/text';
import type { TeacherAccount } from '../shared/recapRules';

interface StaffRecord {
  id: string;
  nama: string;
  jabatan_struktural: string | null;
  mata_pelajaran: string | null;
  status_aktif: boolean | null;
  tanggal_masuk: string | null;
}

/** A username of a member of staff, also a former one. */
interface StaffLogin {
  id: string;
  username: string;
  /** Somebody can sign in with it now. */
  terpakai: boolean;
  /** When it was made; null where nobody noted it. */
  sejak: string | null;
}

const nameOf = ({ nama }: { nama: string | null }) => normalizeNamaPegawai(nama ?? '');

/** By the staff register, which says of many nothing but the name. */
const isTeacher = ({ jabatan_struktural, mata_pelajaran }: StaffRecord) =>
  !jabatan_struktural?.trim() || /guru/i.test(jabatan_struktural) || Boolean(mata_pelajaran?.trim());

const NEVER = '9999-12-31';

/** Accounts of teachers, and teachers without one. Nobody is missed on a day on which he couldn't check in yet. */
export function recapTeachers(
  accounts: readonly Omit<TeacherAccount, 'mulai'>[],
  staff: readonly StaffRecord[],
  logins: readonly StaffLogin[],
): TeacherAccount[] {
  const loginsOf = groupBy(logins, ({ id }) => id);
  const owners = new Map(
    logins.map(({ username, id }) => [username, staff.find(record => record.id === id)]),
  );

  function firstDay(owner: StaffRecord | undefined): string {
    const [made] = (owner && loginsOf.get(owner.id))?.map(({ sejak }) => sejak ?? '').sort() ?? [];
    const begun = dayKey(owner?.tanggal_masuk) ?? '';
    // On the day itself the login came too late for some.
    const ready = made ? addDays(made, 1) : '';
    return [begun, ready].sort()[1]!;
  }

  // Which of two namesakes has this account, nobody knows.
  const unclaimed = new Set(accounts.filter(({ username }) => !owners.get(username)).map(nameOf));
  const without = staff.filter(
    record =>
      isTeacher(record) &&
      !loginsOf.get(record.id)?.some(({ terpakai }) => terpakai) &&
      !unclaimed.has(nameOf(record)),
  );
  return [
    ...accounts.map(account => ({ ...account, mulai: firstDay(owners.get(account.username)) })),
    ...without.map(({ id, nama, status_aktif }) => ({
      username: id,
      nama,
      role: status_aktif === false ? 'nonaktif' : 'guru',
      mulai: NEVER,
      formerLogins: loginsOf.get(id)?.map(({ username }) => username) ?? [],
    })),
  ];
}
