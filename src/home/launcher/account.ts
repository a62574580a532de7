import { fetchOwnAccount } from '@/core/session/schoolBoot';
import { readSession, type SessionUser, writeSession } from '@/core/session/sessionRecord';

type Account = NonNullable<Awaited<ReturnType<typeof fetchOwnAccount>>>;

/** The record with the account's present classes, subjects and homeroom class, or null when nothing has changed. */
export function followAssignments(
  record: SessionUser,
  account: Pick<Account, 'kelas' | 'mapel' | 'wali_kelas' | 'gender'>,
): SessionUser | null {
  const waliKelas = account.wali_kelas || '-';
  const present = {
    kelas: account.kelas || '[]',
    mapel: account.mapel || '-',
    waliKelas,
    wali_kelas: waliKelas,
    gender: account.gender || '-',
    jk: account.gender || record.jk || '-',
  };
  const isSame = Object.entries(present).every(([key, value]) => record[key as keyof SessionUser] === value);
  return isSame ? null : { ...record, ...present };
}

/** Whoever got a new class or homeroom since signing in sees it without signing in again. */
export async function resyncLauncherSession(): Promise<void> {
  const { username, id_sekolah } = readSession() ?? {};
  if (!username || !id_sekolah) return;
  const account = await fetchOwnAccount(username).catch(() => null);
  // Somebody else may have signed in, or nobody be left, since the question was asked.
  const record = readSession();
  if (!account || record?.username !== username) return;
  const next = followAssignments(record, account);
  if (next) writeSession(next);
}
