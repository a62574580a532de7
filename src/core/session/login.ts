import { logActivity, logSecurityEvent } from '../audit/logger';
import { endBackendSession, supabase } from '../backend/client';
import { escapePattern, isNetworkError } from '../backend/filters';
import { queryClient } from '../backend/queryClient';
import { ACCOUNT_COLUMNS, type Account, LINE_LOST, readAccountRecord } from './accountRecord';
import { clearLjkLocalData, loginEmail } from './identity';
import { storedRoleWords } from './roles';
import { removeSessionKeys, SESSION_KEYS, type SessionUser, writeSession } from './sessionRecord';

const TOO_MANY =
  'Terlalu banyak percobaan masuk dari jaringan ini. Tunggu beberapa menit, atau masuk lewat data seluler.';

/** Without a connection nothing is known about the password or the account. */
function demandConnection(failure: unknown): void {
  if (failure && isNetworkError(failure)) throw new Error(LINE_LOST);
}

async function ownAccount(authId: string): Promise<Account | null> {
  const own = supabase.from('akun').select(ACCOUNT_COLUMNS).eq('auth_id', authId);
  const { data, error } = await own.maybeSingle();
  // What can't be read isn't missing: a server that refuses for a moment sends nobody to the administrator.
  if (error) throw new Error(LINE_LOST);
  if (data) return data;
  // The first sign-in of a prepared account: the server finds the row that belongs to this login and links it.
  const { data: linked, error: failure } = await supabase.rpc('tautkan_akun').maybeSingle();
  if (failure) throw new Error(LINE_LOST);
  return (linked as Account | null)?.username ? (linked as Account) : null;
}

async function staffGender(account: Account): Promise<string> {
  if (!account.role) return '';
  const staff = () => supabase.from('pegawai').select('jk').eq('id_sekolah', account.id_sekolah);
  const { data: byNumber } = await staff().eq('nip_nik', account.username).maybeSingle();
  if (byNumber) return byNumber.jk ?? '';
  // Titles stand after the first comma and differ between the two registers.
  const name = account.nama?.split(',')[0]?.trim();
  if (!name) return '';
  const { data: byName } = await staff()
    .ilike('nama', `${escapePattern(name)}%`)
    .maybeSingle();
  return byName?.jk ?? '';
}

function genderLetter(accountGender: string | null, staffText: string): string {
  if (accountGender) return accountGender;
  if (/^(p$|perem)/i.test(staffText)) return 'P';
  return /^(l$|laki)/i.test(staffText) ? 'L' : '-';
}

interface SignedIn {
  record: SessionUser;
  whiteLabel: unknown;
}

async function attempt(username: string, password: string): Promise<SignedIn> {
  // Whoever used the device before is signed out here, even when this attempt fails.
  queryClient.clear();
  clearLjkLocalData();
  removeSessionKeys('user', 'adminOriginal');

  const { data: auth, error } = await supabase.auth.signInWithPassword({
    email: loginEmail(username),
    password,
  });
  // A whole school behind one address signs in on the first morning.
  if (error?.status === 429) throw new Error(TOO_MANY);
  demandConnection(error);
  if (error || !auth.user) throw new Error('Username atau kata sandi salah, atau akun belum dimigrasi.');

  const refuse = async (message: string) => {
    await endBackendSession();
    throw new Error(message);
  };
  const account = await ownAccount(auth.user.id);
  if (!account) return refuse('Profil akun belum terhubung. Hubungi administrator sekolah.');
  if (storedRoleWords(account.role).includes('nonaktif')) return refuse('Akses Diblokir');

  const [found, staffText] = await Promise.all([readAccountRecord(account), staffGender(account)]);
  // A student who has left sees nothing of the school any more.
  if (!found && storedRoleWords(account.role).includes('siswa')) return refuse('Akses Diblokir');
  if (!found) throw new Error('Data institusi tidak ditemukan di sistem.');
  const gender = genderLetter(account.gender, staffText);
  const jk = staffText || (gender === '-' ? '' : gender);
  const record = { ...found.record, auth_id: auth.user.id, gender, jk };
  writeSession(record);
  localStorage.setItem(SESSION_KEYS.school, record.id_sekolah);
  return { record, whiteLabel: found.whiteLabel };
}

/**
 * Signs in and writes the session record. A refusal, also by `verifyVisitor`, is thrown with the text to show and
 * recorded.
 */
export async function signIn(
  username: string,
  password: string,
  verifyVisitor: () => Promise<void>,
): Promise<SignedIn> {
  try {
    await verifyVisitor();
    const signedIn = await attempt(username, password);
    void logActivity('LOGIN', 'Autentikasi', 'Berhasil login ke dalam sistem aplikasi');
    return signedIn;
  } catch (error) {
    const reason = (error instanceof Error && error.message) || 'Kredensial tidak valid';
    void logSecurityEvent('FAILED_LOGIN', username, `Upaya login gagal: ${reason}`);
    throw error;
  }
}
