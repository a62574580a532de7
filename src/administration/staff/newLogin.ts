import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { signInClient } from '@/core/backend/signInClient';
import { storeOnce, updateRow } from '@/core/backend/writes';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { loginEmail, loginName } from '@/core/session/identity';
import { PASSWORD_MARKER } from '@/core/session/password';

/** A login that could not be made, or one that was made but belongs to no account. */
export class LoginRefused extends Error {
  constructor(
    message: string,
    readonly step: 'login' | 'account',
  ) {
    super(message);
  }
}

const TAKEN = 'Username sudah digunakan. Silakan gunakan username lain.';
const isTaken = (message: string) => /already registered|sudah digunakan|user_already_exists/i.test(message);

/** Keystrokes of a username field: letters, digits and "_" alone, in lower case. */
export const typedUsername = (text: string): string => text.replace(/\W/g, '').toLowerCase();

let visitor: ReturnType<typeof signInClient> | undefined;

/** Signs somebody up beside the administrator's own session. */
async function signUp(username: string, password: string, data: object): Promise<string> {
  visitor ??= signInClient({
    persistSession: false,
    autoRefreshToken: false,
    storageKey: 'tavinelo-new-login',
  });
  const { data: made, error } = await visitor.signUp({
    email: loginEmail(username),
    password,
    options: { data },
  });
  if (error) throw new LoginRefused(isTaken(error.message) ? TAKEN : error.message, 'login');
  if (!made.user?.id) {
    const text =
      'Gagal menginisialisasi kredensial login (ID autentikasi kosong). Pastikan username belum pernah digunakan.';
    throw new LoginRefused(text, 'login');
  }
  return made.user.id;
}

type NewAccount = Omit<RowOf<'akun'>, 'auth_id' | 'password'> & { role: string };

export async function setPassword(username: string, password: string): Promise<void> {
  const { error } = await supabase.rpc('reset_user_password', {
    p_username: username,
    p_new_password: password,
  });
  if (error) throw new Error(error.message);
}

/** Makes a login with its account for the member of staff with this number, who finds there what former ones have stored. */
export function createLogin(account: NewAccount, nip_nik: string, password: string): Promise<void> {
  const { username, id_sekolah, nama } = account;
  const key = { username, id_sekolah };
  return storeOnce(
    `akun ${username}`,
    { ...account, password },
    {
      // Under another name it is a colleague's.
      isThere: async () =>
        rowsOf(
          await supabase
            .from('akun')
            .select('username')
            .match({ ...key, nama }),
        ).length > 0,
      send: () => makeLogin(account, nip_nik, password),
      correct: async ({ password, ...change }) => {
        await updateRow('akun', key, change);
        if (password) await setPassword(username, password);
      },
    },
  );
}

async function makeLogin(account: NewAccount, nip_nik: string, password: string): Promise<void> {
  const { username, role, id_sekolah } = account;
  if (!loginName(username)) throw new LoginRefused('Username harus memuat huruf atau angka.', 'login');
  const { data: isFree, error: refusal } = await supabase.rpc('bebaskan_username', {
    p_username: username,
    p_id_sekolah: id_sekolah,
    p_nip_nik: nip_nik,
  });
  if (refusal) throw new LoginRefused(refusal.message, 'login');
  if (!isFree) throw new LoginRefused(TAKEN, 'login');
  const auth_id = await signUp(username, password, { username, role, id_sekolah });
  const { error } = await supabase.from('akun').insert({ ...account, auth_id, password: PASSWORD_MARKER });
  if (error)
    throw new LoginRefused(error.code === '23505' ? 'Username sudah digunakan.' : error.message, 'account');
}

/** The first password of new logins; null until the operator has set one. */
export async function readInitialPassword(): Promise<string | null> {
  const { data, error } = await supabase.rpc('password_awal');
  if (error) throw new Error(error.message);
  return data;
}

export const NO_INITIAL_PASSWORD =
  'Password awal belum diatur. Minta pengelola sistem mengaturnya terlebih dahulu.';
