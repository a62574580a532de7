import { supabase } from '../backend/client';
import { storedRoleWords } from '../session/roles';
import { isDemoAccount, isDemoSession, readSession } from '../session/sessionRecord';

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
    // The backend signs it with the account's own name, and adds it to the activity feed.
    const { id_sekolah } = user;
    inBackground(
      supabase.from('audit_log').insert({ id_sekolah, action, entity, details }),
      'Gagal mencatat audit_log:',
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
