import { changedFields } from '@/core/lib/changes';
import { SHORTEST_PASSWORD } from '@/core/session/password';
import { roleKeys } from '../staff/roleText';
import type { Account } from './queries';
import { isTeacher } from './roles';
import { type SubjectRow, subjectRows } from './teaching';

/** What the account form edits. */
export interface AccountForm {
  /** The staff number under which the person stands in the register. */
  nip_nik: string;
  username: string;
  nama: string;
  /** Empty while a stored account keeps its own. */
  password: string;
  roles: string[];
  wali_kelas: string;
  subjects: SubjectRow[];
}

export const newAccount = (password: string): AccountForm => ({
  nip_nik: '',
  username: '',
  nama: '',
  password,
  roles: ['guru'],
  wali_kelas: '',
  subjects: [],
});

export const draftOf = (account: Account): AccountForm => ({
  nip_nik: account.username,
  username: account.username,
  nama: account.nama ?? '',
  password: '',
  roles: roleKeys(account.role).filter(key => key !== 'nonaktif'),
  wali_kelas: account.wali_kelas && account.wali_kelas !== '-' ? account.wali_kelas : '',
  subjects: subjectRows(account),
});

/** The form after somebody else was faster: what he has changed is shown, what was typed beside it stays. */
export const withNewState = (draft: AccountForm, before: Account, now: Account): AccountForm => ({
  ...draft,
  ...changedFields(draftOf(before), draftOf(now)),
});

/** What keeps an account from being saved, in the user's words. */
export function draftProblem(draft: AccountForm, isNew: boolean): string | null {
  const { username, nama, password, roles, subjects } = draft;
  if (!username || !nama) return 'Username dan Nama wajib diisi!';
  if (roles.length === 0) return 'Pilih minimal 1 hak akses (role)!';
  if (isTeacher(roles)) {
    const named = subjects.filter(({ mapel }) => mapel.trim() && mapel.trim() !== '-');
    if (named.length === 0) return 'Mata Pelajaran wajib diisi untuk role Guru/Pendidik!';
    if (named.every(({ kelas }) => kelas.length === 0))
      return 'Pilih minimal 1 Kelas yang diampu untuk role Guru/Pendidik!';
  }
  if ((isNew || password) && password.length < SHORTEST_PASSWORD) return 'Password baru minimal 6 karakter!';
  return null;
}

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789!@#$';

/** Eight characters that nobody mistakes for each other on a slip of paper. */
export function generateRandomPassword(): string {
  const picked: string[] = [];
  while (picked.length < 8) {
    // Only the low six bits, and what lies past the last character drawn again: each is equally likely.
    const letter = LETTERS[crypto.getRandomValues(new Uint8Array(1))[0]! & 63];
    if (letter) picked.push(letter);
  }
  return picked.join('');
}
