import { useEffect, useEffectEvent, useState } from 'react';
import { todayWib } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { NeloBriefing } from '../briefing/briefing';
import { buildNeloBriefing } from '../briefing/buildNeloBriefing';
import { loadNeloScopedData } from '../briefing/loadNeloScopedData';
import type { NeloRole } from '../shared/neloRoleAccess';

interface BriefingWish {
  user: SessionUser;
  lens: NeloRole;
  /** The homeroom class as the records have it. */
  kelas: string | null;
  isWanted?: boolean;
  /** Milliseconds that the page has to itself first. */
  delay?: number;
  /** Begins the line that tells the console of a failure. */
  failure: string;
}

/** Today's briefing of one lens. The last one stays until the next is there, and when that one fails. */
export function useBriefing({ user, lens, kelas, isWanted = true, delay = 0, failure }: BriefingWish) {
  // Other lenses don't look at it, and share what has been read with the dialog.
  const targetKelas = lens === 'wali_kelas' ? kelas : null;
  const [briefing, setBriefing] = useState<NeloBriefing | null>(null);
  const [isBuilding, setBuilding] = useState(false);
  const date = todayWib();
  const { id_sekolah: idSekolah, username, tahun_ajaran, semester } = user;

  const build = useEffectEvent(async () => {
    const data = await loadNeloScopedData({ idSekolah, role: lens, targetKelas, date, user });
    return buildNeloBriefing({ role: lens, targetKelas, data, date, user });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what a briefing is made from
  useEffect(() => {
    if (!isWanted || !idSekolah) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      setBuilding(true);
      try {
        const next = await build();
        if (isCurrent) setBriefing(next);
      } catch (error) {
        console.warn(failure, error);
      }
      if (isCurrent) setBuilding(false);
    }, delay);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setBuilding(false);
    };
  }, [isWanted, idSekolah, username, lens, targetKelas, date, tahun_ajaran, semester]);
  return { briefing, isBuilding };
}
