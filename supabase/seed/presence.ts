import { addDays } from '../../src/core/lib/dates.ts';
import { later, weekNumber } from './clock.ts';
import { random } from './random.ts';

export interface StudentPresence {
  status: 'Hadir' | 'Sakit' | 'Izin' | 'Alpha';
  /** Time at the gate of somebody who came late. */
  terlambat?: string;
  /** Time at which somebody was sent or taken home. */
  pulang?: string;
}

/** Illness lasts a few days and goes round in a class; a few students are often missing for no reason. */
export function studentPresence(nis: string, kelas: string, day: string): StudentPresence {
  const habit = random('kebiasaan', nis).draw();
  const frail = random('kesehatan', nis).chance(0.05) ? 3 : 1;
  for (const back of [0, 1, 2]) {
    const start = addDays(day, -back);
    const flu = random('flu', kelas, weekNumber(start)).chance(0.07) ? 7 : 1;
    const next = random('sakit', nis, start);
    if (next.chance(0.007 * frail * flu) && next.int(1, 3) > back) return { status: 'Sakit' };
  }
  const next = random('hari', nis, day);
  if (next.chance(habit < 0.025 ? 0.2 : 0.002)) return { status: 'Alpha' };
  if (next.chance(0.006)) return { status: 'Izin' };
  if (next.chance(habit > 0.95 ? 0.15 : 0.004)) {
    return { status: 'Hadir', terlambat: later('07:00', next.int(4, 38)) };
  }
  if (next.chance(0.003)) return { status: 'Hadir', pulang: later('09:20', next.int(0, 150)) };
  return { status: 'Hadir' };
}

export interface StaffPresence {
  status: 'Tepat' | 'Telat' | 'Sakit' | 'Izin' | 'Dinas Luar';
  masuk: string;
}

export const isAway = (presence?: StaffPresence) =>
  presence !== undefined && presence.status !== 'Tepat' && presence.status !== 'Telat';

export function staffPresence(username: string, day: string): StaffPresence {
  const next = random('guru', username, day);
  const punctual = random('ketepatan', username).chance(0.15) ? 0.2 : 0.04;
  if (next.chance(0.03)) {
    const status = next.weighed([
      ['Sakit', 5],
      ['Izin', 3],
      ['Dinas Luar', 2],
    ] as const);
    return { status, masuk: later('06:05', next.int(0, 30)) };
  }
  if (next.chance(punctual)) return { status: 'Telat', masuk: later('07:11', next.int(0, 25)) };
  return { status: 'Tepat', masuk: later('06:24', next.int(0, 40)) };
}

/** What a newcomer will want to try is left undone today: checking in, the roll of a class, a parent's request. */
export const LEFT_TO_TRY = {
  accounts: ['guru', 'walikelas', 'gurusd', 'demo'],
  classes: ['XI-IPA-1', '1A'],
};
