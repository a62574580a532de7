import { normalizeRoles, OWNER_ROLES } from '@/core/session/roles';
import type { BriefingColor } from '../briefing/briefing';
import type { NeloRole } from '../shared/neloRoleAccess';

/** Where paths begin, and who is offered a way there; all others are open to everybody. */
const PLACES: readonly (readonly [start: RegExp, roles: readonly string[]])[] = [
  [/^keuangan/, ['admin_keuangan', 'kasir']],
  [/^(?:data-siswa|tu|surat|mutasi|pegawai)/, ['admin_tu', 'staf_tu']],
  [/^(?:tata-tertib|tatib)/, ['tatib']],
  [/^piket/, ['guru_piket']],
  [/^bk/, ['guru_bk']],
  [/^jurnal/, ['guru']],
];

/** Whether the briefing offers a way to a page. The page's own guard decides who enters. */
export function canOpenNeloRoute(path: string | null | undefined, user: { role?: string | null }): boolean {
  if (!path) return false;
  const roles = normalizeRoles(user.role);
  const holds = (wanted: readonly string[]) => wanted.some(role => roles.includes(role));
  if (holds([...OWNER_ROLES, 'kepala_sekolah'])) return true;
  const place = path.toLowerCase().replace(/^\//, '');
  const [, wanted] = PLACES.find(([start]) => start.test(place)) ?? [];
  return !wanted || holds(wanted);
}

export interface ActionCategory {
  label: string;
  color: BriefingColor;
}

const CATEGORIES: readonly (readonly [words: RegExp, label: string, color: BriefingColor])[] = [
  [/wali kelas|presensi|absen|input/, 'Presensi & Kehadiran', 'emerald'],
  [/ortu|orang tua|hubungi|wali/, 'Komunikasi Ortu', 'amber'],
  [/inval|piket|kosong/, 'Piket & Inval', 'rose'],
  [/bk|konseling|psikologis|rentan|at-risk/, 'Bimbingan Konseling', 'purple'],
  [/ibadah|sholat|dhuha|dzuhur/, 'Pembinaan Ibadah', 'indigo'],
  [/kbm|materi|guru|jurnal/, 'Akademik & KBM', 'blue'],
  [/tatib|disiplin|pelanggaran|terlambat/, 'Kedisiplinan', 'rose'],
];

/** What kind of work an action item is, by the first words that it holds. */
export function classifyActionItem(text: string): ActionCategory {
  const [, label, color] = CATEGORIES.find(([words]) => words.test(text.toLowerCase())) ?? [];
  return { label: label ?? 'Tindak Lanjut', color: color ?? 'teal' };
}

interface Shortcut {
  label: string;
  path: string;
}

const SHORTCUTS: readonly (Shortcut & { words: RegExp; role: NeloRole })[] = [
  { label: 'Buka Meja Piket', path: '/piket', words: /inval|piket|kosong/, role: 'waka_kurikulum' },
  { label: 'Buka Tata Tertib', path: '/tatib', words: /tatib|tertib|disiplin/, role: 'waka_kesiswaan' },
  { label: 'Buka Layanan BK', path: '/bk', words: /bk|konseling/, role: 'guru_bk' },
  { label: 'Buka Buku Induk', path: '/tu', words: /buku induk|siswa/, role: 'staf_tu' },
  { label: 'Buka Persuratan', path: '/surat', words: /surat/, role: 'staf_tu' },
];

/** The pages that help with an action item, as far as the user may open them. */
export const shortcutsFor = (text: string, role: NeloRole, user: { role?: string | null }): Shortcut[] =>
  SHORTCUTS.filter(
    shortcut =>
      (shortcut.words.test(text.toLowerCase()) || shortcut.role === role) &&
      canOpenNeloRoute(shortcut.path, user),
  );
