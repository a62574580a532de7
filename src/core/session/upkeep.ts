import type { Session } from '@supabase/auth-js';
import { afterFirstPage } from '@/ui/latePart';
import { storedSession, supabase } from '../backend/client';
import { queryClient, removeLegacyQueryCache, removeUserQueryCache } from '../backend/queryClient';
import { joinBursts, listenToChanges } from '../backend/realtime';
import { settings } from '../settings';
import { readSchoolPeriod } from './accountRecord';
import { clearSessionIdentity, loginName } from './identity';
import { storedRoleWords } from './roles';
import {
  isDemoAccount,
  isImpersonating,
  onSessionChange,
  readAdminOriginal,
  readSession,
  SESSION_KEYS,
  type SessionUser,
  writeSession,
} from './sessionRecord';

interface AccountIdentity {
  username: string;
  role: string | null;
  id_sekolah: string;
}

/** What an account may do with others: act as them, within its school or in every school. */
export function administrationScope(account: AccountIdentity): 'none' | 'school' | 'all' {
  if (isDemoAccount(account.username.toLowerCase(), account.id_sekolah)) return 'none';
  const roles = storedRoleWords(account.role);
  const holds = (...words: string[]) => words.some(word => roles.includes(word));
  if (holds('super_admin', 'superadmin', 'system_owner', 'owner')) return 'all';
  return holds('admin', 'admin_akademik', 'admin_tu', 'kepala_sekolah', 'kepsek') ? 'school' : 'none';
}

/** Whether the backend session may stand beside the stored record, or belongs to somebody else. */
export function sessionBelongsToRecord(session: Session | null): boolean {
  if (!session) return true;
  const stored = localStorage.getItem(SESSION_KEYS.user);
  if (stored === null || stored === 'null') return true;
  const identity = readAdminOriginal() ?? readSession();
  if (!identity) return false;
  if (identity.auth_id) return identity.auth_id === session.user.id;
  const [localPart, domain] = (session.user.email ?? '').toLowerCase().split('@');
  return (
    domain === settings.LOGIN_EMAIL_DOMAIN.toLowerCase() && localPart === loginName(identity.username ?? '')
  );
}

/** The record after a look at its account row, or null when nothing changes. */
export function followAccount(
  record: SessionUser,
  account: AccountIdentity & { wali_kelas: string | null },
  impersonating: boolean,
): SessionUser | null {
  const scope = administrationScope(account);
  const sameUser = record.username?.trim() === account.username.trim();
  if (scope !== 'none' && (!sameUser || impersonating)) {
    const strayed = scope === 'school' && String(record.id_sekolah) !== String(account.id_sekolah);
    return strayed ? { ...record, id_sekolah: account.id_sekolah } : null;
  }
  const waliKelas = account.wali_kelas || '-';
  const next: SessionUser = {
    ...record,
    username: account.username,
    role: account.role ?? '',
    id_sekolah: account.id_sekolah,
    waliKelas,
    wali_kelas: waliKelas,
  };
  const unchanged =
    sameUser &&
    (record.role ?? '').trim() === next.role.trim() &&
    String(record.id_sekolah).trim() === next.id_sekolah.trim() &&
    (record.waliKelas || '-') === waliKelas;
  return unchanged ? null : next;
}

/** Who is signed in as far as this device knows. */
function storedUserId(): string | null {
  const session = storedSession();
  return session && sessionBelongsToRecord(session) ? session.user.id : null;
}

/**
 * Calls `sync` whenever the signed-in user's school has changed its settings, or may have while nobody listened: before
 * the sign-in, while the line was down, or while the page slept out of sight.
 */
function followSchool(sync: () => void): void {
  let followed: string | undefined;
  let leave: (() => void) | undefined;
  const join = () => {
    const school = readSession()?.id_sekolah;
    if (school === followed) return;
    leave?.();
    followed = school;
    leave = school
      ? listenToChanges('config_realtime_', school, [{ table: 'config' }], sync, sync)
      : undefined;
  };
  const wake = () => {
    if (document.visibilityState === 'visible') sync();
  };
  join();
  onSessionChange(join);
  window.addEventListener('online', sync);
  document.addEventListener('visibilitychange', wake);
}

/**
 * Keeps the stored record in step with the backend's session for as long as the page lives. `onUser` hears who is signed
 * in as far as this device knows, and then of each change.
 */
export function startSessionUpkeep(onUser: (userId: string | null) => void): void {
  if (!sessionBelongsToRecord(storedSession())) clearSessionIdentity();
  let lastId = storedUserId();

  async function syncSessionWithAccount(userId: string) {
    const asked = readSession()?.id_sekolah;
    if (!asked) return;
    const [{ data: account }, period] = await Promise.all([
      supabase.from('akun').select('username,role,id_sekolah,wali_kelas').eq('auth_id', userId).maybeSingle(),
      readSchoolPeriod(asked),
    ]);
    // The record may have changed while the answers were on their way, and the user with it.
    const record = readSession();
    if (!account || !record || storedUserId() !== userId) return;
    const followed = followAccount(record, account, isImpersonating()) ?? record;
    // People stay signed in for years: without this they would go on writing into the semester of their sign-in.
    const next = followed.id_sekolah === asked ? { ...followed, ...period } : followed;
    if (JSON.stringify(next) === JSON.stringify(record)) return;
    writeSession(next);
    // Another role or school may see other rows, so nothing read before is shown; another period merely has other ones.
    // Emptied, the cache would leave an open screen waiting for an answer that it had asked for.
    void (followed === record ? queryClient.invalidateQueries() : queryClient.resetQueries());
  }
  // Several of the events that call this come together, on a slow phone one after the other.
  const sync = joinBursts(() => {
    const userId = storedUserId();
    if (userId) syncSessionWithAccount(userId).catch(() => undefined);
  }, 300);
  /** Another tab may change the user before the sign-in library is here to tell of it. */
  function follow(): void {
    const session = storedSession();
    if (!sessionBelongsToRecord(session)) clearSessionIdentity();
    const userId = session?.user.id ?? null;
    if (userId === lastId) return;
    queryClient.clear();
    if (lastId) {
      removeUserQueryCache(lastId).catch(error => console.warn('Gagal menghapus cache akun:', error));
    }
    lastId = userId;
    if (!userId) clearSessionIdentity();
    onUser(userId);
  }
  onSessionChange(follow);
  supabase.auth.onAuthStateChange(() => {
    follow();
    // Later than at once: the client holds its lock while it reports an event, and a request would wait for itself.
    sync();
  });
  onUser(lastId);
  afterFirstPage
    .then(() => {
      removeLegacyQueryCache().catch(error => console.warn('Gagal membersihkan cache lama:', error));
      followSchool(sync);
      // From now on it renews the session, and says so.
      return supabase.auth.getSession();
    })
    .catch(() => undefined);
}
