import { isOwn, recordKey } from '@/core/lib/ownRows';
import { plain } from '@/core/lib/text';
import { groupOf } from '@/executive/shared/teacherRadar';
import { formatJamRekap } from '@/teacher-attendance/shared/recapRules';
import { cleanedName } from '../shared/neloText';
import type { BriefingColor } from './briefing';
import type { NeloScopedData } from './scopedData';

/** Whether somebody has checked in, and whether it is too late to remind of it. */
export interface OwnPresence {
  isIn: boolean;
  /** "sakit", "izin" or "cuti", for whoever is away with a reason or has asked for it. */
  leave: string | null;
  /** "07.05"; empty without a time. */
  time: string;
  /** By the clock now, also when the briefing is about another day. */
  isOver: boolean;
}

const OFFICE_ENDS = 15;

const hourInJakarta = (now: Date) => new Date(now.getTime() + 7 * 3_600_000).getUTCHours();

/** Whether a row of the day is the user's; a name in it may stand without its titles. */
export function isOwnRow(
  row: { username: string | null; nama: string | null },
  user: { username?: string | null; nama?: string | null },
): boolean {
  const key = recordKey(row);
  const name = plain(cleanedName(user.nama));
  return isOwn(row, user) || (name !== '' && !key.startsWith('@') && key.includes(name));
}

export function ownPresence(
  { absensiGuru }: NeloScopedData,
  user: { username?: string | null; nama?: string | null },
  now: Date,
): OwnPresence {
  const row = absensiGuru.find(({ username, nama_guru }) => isOwnRow({ username, nama: nama_guru }, user));
  const isIn = row !== undefined && groupOf(row.status) !== 'sakit';
  return {
    isIn,
    leave: (!isIn && /cuti|sakit|izin/.exec(plain(row?.status))?.[0]) || null,
    time: isIn && row.jam_masuk ? formatJamRekap(row.jam_masuk).replace(':', '.') : '',
    isOver: hourInJakarta(now) >= OFFICE_ENDS,
  };
}

/** One of three texts: for whoever has checked in, for the time after office hours, and before. */
export const byPresence = <T>({ isIn, isOver }: OwnPresence, present: T, over: T, before: T): T =>
  isIn ? present : isOver ? over : before;

export const presenceColor = (own: OwnPresence): BriefingColor => byPresence(own, 'teal', 'slate', 'amber');
