import { supabase } from '../backend/client';
import type { Database } from '../backend/database.types';
import { clockWithPoint } from '../lib/dates';
import { escapeHtml } from '../lib/html';
import { storedRoleWords } from '../session/roles';
import { isDemoAccount, isDemoSession, readSession, type SessionUser } from '../session/sessionRecord';

const ROUTINE_ENTITIES = [
  'presensi kelas',
  'presensi harian',
  'absensi guru',
  'presensi ibadah',
  'game_hub',
  'tavigames',
  'ice breaking',
  'akses modul',
  'portal siswa',
  'navigasi',
];
const IMPORTANT_ACTIONS = ['DELETE', 'LOGIN', 'LOGOUT', 'FAILED_LOGIN', 'SECURITY', 'AUTH'];
const IMPORTANT_ENTITIES = [
  'security',
  'keamanan',
  'autentikasi',
  'akun',
  'role',
  'keuangan',
  'spp',
  'tabungan',
  'nilai',
  'raport',
  'rapor',
  'pengaturan',
  'master',
  'buku induk',
  'mutasi',
  'pegawai',
  'bk',
];

/** Routine never fills the log, whatever was done; elsewhere a plain "CREATE" isn't worth a line. */
export function shouldLogActivity(action = '', entity = ''): boolean {
  const act = action.toUpperCase();
  const area = entity.toLowerCase();
  if (ROUTINE_ENTITIES.some(word => area.includes(word))) return false;
  return (
    IMPORTANT_ACTIONS.includes(act) ||
    act.includes('HAPUS') ||
    act === 'UPDATE' ||
    IMPORTANT_ENTITIES.some(word => area.includes(word))
  );
}

const LOOKS: Record<string, readonly [icon: string, colour: string]> = {
  CREATE: ['fa-plus', 'emerald'],
  UPDATE: ['fa-edit', 'amber'],
  DELETE: ['fa-trash', 'rose'],
  LOGIN: ['fa-sign-in-alt', 'indigo'],
};
const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'Mei', 'Jun', 'Jul', 'Ags', 'Sep', 'Okt', 'Nov', 'Des'];

type ActivityFeedEntry = Database['public']['Tables']['log_sistem']['Insert'];

/** The line of the activity feed that goes with an audit entry. */
export function activityLine(
  user: Pick<SessionUser, 'id_sekolah' | 'nama' | 'username'>,
  action: string,
  details: string,
  now = new Date(),
): ActivityFeedEntry {
  const [ikon, colour] = LOOKS[action.toUpperCase()] ?? ['fa-info-circle', 'slate'];
  const name = escapeHtml(user.nama || user.username);
  return {
    id_sekolah: String(user.id_sekolah),
    waktu: `${now.getDate()} ${MONTHS[now.getMonth()]}, ${clockWithPoint(now)}`,
    teks_aktivitas: `<b class="uppercase tracking-wider text-slate-800 dark:text-white">${name}</b> <span class="opacity-50 mx-1">|</span> ${escapeHtml(details)}`,
    ikon,
    background: `bg-${colour}-100`,
    warna_teks: `text-${colour}-600`,
  };
}

type Reply = PromiseLike<{ error: { message: string } | null }>;

/** The log never holds up, or undoes, what it records. */
function inBackground(request: Reply, failure: string): void {
  request.then(
    ({ error }) => error && console.error(failure, error.message),
    error => console.error(failure, error),
  );
}

/** Records what the signed-in user did. Resolves at once and never throws. */
export async function logActivity(action: string, entity: string, details: string): Promise<void> {
  try {
    const user = readSession();
    // The sandbox refuses every write aloud, and its visitor hasn't asked for this one.
    if (!user?.id_sekolah || isDemoSession() || !shouldLogActivity(action, entity)) return;
    const { id_sekolah, username } = user;
    inBackground(
      supabase
        .from('audit_log')
        .insert({ id_sekolah, username: username || 'System', action, entity, details }),
      'Gagal mencatat audit_log:',
    );
    inBackground(
      supabase.from('log_sistem').insert(activityLine(user, action, details)),
      'Gagal mencatat log_sistem:',
    );
  } catch (error) {
    console.error('Logger Error:', error);
  }
}

/** Records a security event, also for a visitor without a session. Resolves at once and never throws. */
export async function logSecurityEvent(
  action: string,
  username: string,
  details: string,
  idSekolah = 'UNKNOWN',
): Promise<void> {
  try {
    // The backend takes only short texts from visitors.
    const row = { id_sekolah: idSekolah, username: username.slice(0, 100), details: details.slice(0, 500) };
    inBackground(
      supabase.from('audit_log').insert({ ...row, action, entity: 'Security' }),
      'Gagal mencatat logSecurityEvent:',
    );
  } catch (error) {
    console.error('Security Logger Error:', error);
  }
}

const PRUNE_MARKER = 'tavinelo_last_audit_prune_month';
const PRUNERS = [
  'admin',
  'super_admin',
  'superadmin',
  'owner',
  'system_owner',
  'admin_akademik',
  'admin_tu',
  'kepala_sekolah',
  'kepsek',
];

/** Once a month, school and device: removes old audit entries. Never throws. */
export async function pruneAuditLogsMonthly(): Promise<void> {
  try {
    const user = readSession();
    if (!user?.id_sekolah || isDemoAccount(user.username?.trim().toLowerCase(), user.id_sekolah)) return;
    if (!storedRoleWords(user.role).some(role => PRUNERS.includes(role))) return;
    const marker = `${new Date().toISOString().slice(0, 7)}:${user.id_sekolah}`;
    if (localStorage.getItem(PRUNE_MARKER) === marker) return;
    const { data } = await supabase.auth.getSession();
    if (!data.session?.access_token) return;

    const { error } = await supabase.rpc('prune_old_audit_logs');
    if (error) return;
    console.info('✓ Pembersihan bulanan audit_log via RPC berhasil.');
    localStorage.setItem(PRUNE_MARKER, marker);
  } catch {
    // The next dashboard tries again.
  }
}
