import { toInternalPath } from '../lib/html';

/** The data of a push notice as the device reads it. */
export interface PushData {
  url?: string;
  route?: string;
  type?: string;
  modul?: string;
  kelas?: string;
  nama_kelas?: string;
  open_nelo?: unknown;
  title?: string;
  body?: string;
}

export const APP_NAVIGATE = 'app-navigate';
/** Asks for this device's push token to be registered for the account that has just signed in. */
export const FCM_RESYNC = 'tavinelo-fcm-resync';
export const OPEN_BRIEFING = 'open-nelo-briefing';
const PENDING_ROUTE = 'pending_push_route';
const PENDING_MS = 2000;

const withClass = (path: string, className: string | undefined) =>
  className ? `${path}?kelas=${encodeURIComponent(className)}` : path;

const TEACHER_ATTENDANCE = /presensi_guru|presensi_masuk|presensi_pulang/;

/** The first row that fits a notice's module or kind names the path. */
const ROUTES: [fits: (modul: string, type: string) => boolean, path: (data: PushData) => string][] = [
  [(m, t) => m === 'absensi_guru' || TEACHER_ATTENDANCE.test(t), () => '/absensi'],
  [(m, t) => m === 'presensi' || t === 'jadwal_mengajar', data => withClass('/presensi', data.kelas)],
  [(m, t) => m === 'jurnal' || t === 'jurnal_mengajar', data => withClass('/jurnal', data.kelas)],
  [(m, t) => m === 'jadwal' || t === 'jadwal', () => '/jadwal'],
  [m => ['pelanggaran', 'keterlambatan', 'tatib'].includes(m), () => '/tatib'],
  [(m, t) => ['piket', 'izin_siswa'].includes(m) || t === 'panggilan_siswa', () => '/piket'],
  [m => ['absensi', 'walikelas'].includes(m), data => withClass('/walikelas', data.nama_kelas || data.kelas)],
  [m => ['siswa', 'mutasi'].includes(m), () => '/mutasi'],
  [m => m === 'tu', () => '/tu'],
  [m => m === 'inventaris', () => '/inventaris'],
  [(m, t) => m === 'command-center' || t === 'izin_guru', () => '/command-center'],
  [m => m === 'pengumuman', () => '/pengumuman'],
  [m => m === 'keuangan', () => '/keuangan'],
  [m => m === 'eraport', () => '/eraport'],
  [m => m === 'bk', () => '/bk'],
  [m => m === 'ibadah', () => '/ibadah'],
  [(m, t) => ['portal-ortu', 'ortu'].includes(m) || t === 'tugas_baru', () => '/ortu'],
  [m => ['penugasan', 'tugas'].includes(m), () => '/penugasan'],
];

/** The path that a notice opens, or null when it names none. */
export function resolvePushRoute(data: PushData): string | null {
  const given = data.url || data.route;
  if (given) return toInternalPath(given);
  const modul = (data.modul ?? '').toLowerCase();
  const type = (data.type ?? '').toLowerCase();
  return ROUTES.find(([fits]) => fits(modul, type))?.[1](data) ?? null;
}

export function sendNavigate(url: string): void {
  window.dispatchEvent(new CustomEvent(APP_NAVIGATE, { detail: { url } }));
}

/** A tapped notice: a running page hears the event; one that the tap has just started finds the stored path. */
export function openNotice(data: PushData): void {
  if ((data.type ?? '').toLowerCase() === 'nelo_briefing' || data.open_nelo) {
    window.dispatchEvent(new CustomEvent(OPEN_BRIEFING, { detail: data }));
  }
  const path = resolvePushRoute(data);
  if (!path) return;
  sessionStorage.setItem(PENDING_ROUTE, path);
  sendNavigate(path);
  setTimeout(() => sessionStorage.removeItem(PENDING_ROUTE), PENDING_MS);
}

export function takePendingRoute(): string | null {
  const path = sessionStorage.getItem(PENDING_ROUTE);
  sessionStorage.removeItem(PENDING_ROUTE);
  return path;
}
