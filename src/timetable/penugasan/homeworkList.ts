import type { Tone } from '@/ui/Badge';

export const ALL = 'SEMUA';

export type HomeworkStatus = 'semua' | 'aktif' | 'selesai';

export interface HomeworkFilter {
  kelas: string;
  mapel: string;
  status: HomeworkStatus;
  cari: string;
}

export const NO_FILTER: HomeworkFilter = { kelas: ALL, mapel: ALL, status: 'semua', cari: '' };

const HOUR_MS = 3_600_000;

/** How much time is left; only what is due within a day speaks up. */
export function deadlineBadge(deadline: string | null, now: Date): { text: string; tone: Tone } {
  const hours = deadline ? (Date.parse(deadline) - now.getTime()) / HOUR_MS : -1;
  if (hours < 0) return { text: 'Selesai / Lewat', tone: 'neutral' };
  if (hours <= 24) return { text: '⚡ Besok / Hari Ini', tone: 'trouble' };
  return { text: `⏳ ${Math.ceil(hours / 24)} hari lagi`, tone: 'good' };
}

export const percentOf = (part: number, total: number): number =>
  total > 0 ? Math.round((part / total) * 100) : 0;

/** How many parents of an item's class have signed, and how many books are complete. */
export interface SignOffStats {
  total: number;
  confirmed: number;
  verified: number;
}

export const NO_SIGN_OFFS: SignOffStats = { total: 0, confirmed: 0, verified: 0 };
