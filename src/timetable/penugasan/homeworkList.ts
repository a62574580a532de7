import { plain } from '@/core/lib/text';
import type { Tone } from '@/ui/Badge';
import type { HomeworkTask } from '../shared/homework';

export const ALL = 'SEMUA';

export type HomeworkStatus = 'semua' | 'aktif' | 'selesai';

export interface HomeworkFilter {
  kelas: string;
  mapel: string;
  status: HomeworkStatus;
  cari: string;
}

export const NO_FILTER: HomeworkFilter = { kelas: ALL, mapel: ALL, status: 'semua', cari: '' };

const isActive = ({ deadline }: HomeworkTask, now: Date) =>
  deadline !== null && Date.parse(deadline) >= now.getTime();

/** What the status and the search leave of the items that were read. */
export function shownTasks(
  tasks: readonly HomeworkTask[],
  { status, cari }: HomeworkFilter,
  now: Date,
): HomeworkTask[] {
  const text = plain(cari);
  return tasks.filter(task => {
    if (status !== 'semua' && isActive(task, now) !== (status === 'aktif')) return false;
    const { judul, mapel, instruksi_buku, kelas_id } = task;
    return !text || [judul, mapel, instruksi_buku, kelas_id].some(part => part?.toLowerCase().includes(text));
  });
}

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

export function homeworkFigures(
  tasks: readonly HomeworkTask[],
  stats: Record<string, SignOffStats> | undefined,
  now: Date,
) {
  const sum = { ...NO_SIGN_OFFS };
  for (const { id } of tasks) {
    const { total, confirmed, verified } = stats?.[id] ?? NO_SIGN_OFFS;
    sum.total += total;
    sum.confirmed += confirmed;
    sum.verified += verified;
  }
  return {
    total: tasks.length,
    active: tasks.filter(task => isActive(task, now)).length,
    signed: percentOf(sum.confirmed, sum.total),
    complete: sum.verified,
  };
}
