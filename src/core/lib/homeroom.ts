import { storedRoleWords } from '../session/roles';
import { plainName } from './classNames';

export interface HomeroomAccount {
  nama: string | null;
  /** One class or several, joined by commas; "-" for none. */
  wali_kelas: string | null;
  role: string | null;
}

/** A blocked account gets no message of any kind. */
export const isBlocked = ({ role }: Pick<HomeroomAccount, 'role'>): boolean =>
  storedRoleWords(role).includes('nonaktif');

const classesOf = ({ wali_kelas }: Pick<HomeroomAccount, 'wali_kelas'>) =>
  (wali_kelas ?? '')
    .split(',')
    .map(plainName)
    .filter(kelas => kelas && kelas !== '-');

/** Who leads a class and can be reached. */
export const leadersOf = <Account extends Pick<HomeroomAccount, 'wali_kelas' | 'role'>>(
  accounts: readonly Account[],
  kelas: string,
): Account[] =>
  accounts.filter(account => !isBlocked(account) && classesOf(account).includes(plainName(kelas)));

/**
 * Finds who leads a class, however its name is written: for papers, lists and reminders alike. A blocked account names
 * the teacher only until somebody follows. The database knows the same rule (`layanan.wali_kelas`).
 */
export function homeroomTeachers<Account extends HomeroomAccount>(accounts: readonly Account[]) {
  const inOrder = accounts.toSorted((a, b) => Number(isBlocked(b)) - Number(isBlocked(a)));
  const teachers = new Map(
    inOrder
      .filter(({ nama }) => nama?.trim())
      .flatMap(account => classesOf(account).map((kelas): [string, Account] => [kelas, account])),
  );
  return (kelas: string | null | undefined): Account | undefined => teachers.get(plainName(kelas));
}
