import { isWaliKelasAssigned } from './roles.ts';

export type KkmMap = Record<string, number>;

/** The signed-in user as every screen reads it. A missing or unreadable record counts as signed out. */
export interface SessionUser {
  username: string;
  /** Absent while an administrator acts as this account. */
  auth_id?: string;
  nama: string;
  role: string;
  id_sekolah: string;
  nama_sekolah: string;
  kelas: string;
  mapel: string;
  waliKelas: string;
  wali_kelas?: string;
  gender: string;
  jk?: string;
  tahun_ajaran: string;
  semester: string;
  kkm_map: KkmMap;
  config?: { dompet?: string[]; unitKerja?: string[] };
}

export const SESSION_KEYS = {
  user: 'TaviNeloUser',
  adminOriginal: 'TaviNeloAdminOriginal',
  school: 'TaviNelo_id_sekolah',
  branding: 'TaviNelo_branding',
} as const;

/** Raised in this page whenever the record changes here; other tabs hear the browser's own storage event. */
export const SESSION_CHANGED = 'tavinelo-session-changed';

/** Calls back after each change of the record, in this tab or another one; the returned function ends that. */
export function onSessionChange(changed: () => void): () => void {
  window.addEventListener(SESSION_CHANGED, changed);
  window.addEventListener('storage', changed);
  return () => {
    window.removeEventListener(SESSION_CHANGED, changed);
    window.removeEventListener('storage', changed);
  };
}

export function parseRecord(text: string | null): SessionUser | null {
  if (!text) return null;
  try {
    const value: unknown = JSON.parse(text);
    return value && typeof value === 'object' && !Array.isArray(value) ? (value as SessionUser) : null;
  } catch {
    return null;
  }
}

function readKey(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export const readSession = (): SessionUser | null => parseRecord(readKey(SESSION_KEYS.user));

/** The administrator behind a borrowed account, if any. */
export const readAdminOriginal = (): SessionUser | null => parseRecord(readKey(SESSION_KEYS.adminOriginal));

export const isImpersonating = (): boolean => readKey(SESSION_KEYS.adminOriginal) !== null;

export function writeSession(record: SessionUser): void {
  localStorage.setItem(SESSION_KEYS.user, JSON.stringify(record));
  window.dispatchEvent(new Event(SESSION_CHANGED));
}

export function removeSessionKeys(...keys: (keyof typeof SESSION_KEYS)[]): void {
  for (const key of keys) localStorage.removeItem(SESSION_KEYS[key]);
  window.dispatchEvent(new Event(SESSION_CHANGED));
}

/** The homeroom class of a record, or null: older writers fill only one of the two fields. */
export function homeroomClass(record: Pick<SessionUser, 'waliKelas' | 'wali_kelas'> | null): string | null {
  const value = record?.wali_kelas || record?.waliKelas;
  return isWaliKelasAssigned(value) ? value.trim() : null;
}

export const DEMO_SCHOOL = 'DEMO_99';

/** The answer to every change that a visitor of the demo tries. */
export const DEMO_REFUSAL = 'Perubahan data dinonaktifkan pada Mode Sandbox.';

export function isDemoAccount(
  username: string | null | undefined,
  idSekolah: string | null | undefined,
): boolean {
  return username === 'demo' || idSekolah === DEMO_SCHOOL;
}

export function isDemoSession(): boolean {
  const record = readSession();
  return isDemoAccount(record?.username, record?.id_sekolah);
}
