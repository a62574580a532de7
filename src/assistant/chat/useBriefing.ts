import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import { todayWib } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { buildNeloBriefing } from '../briefing/buildNeloBriefing';
import { loadNeloScopedData, SCOPED_DATA } from '../briefing/loadNeloScopedData';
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

/** Today's briefing of one lens. The last one stays until the next is there. */
export function useBriefing({ user, lens, kelas, isWanted = true, delay = 0, failure }: BriefingWish) {
  // Other lenses don't look at it, and share what has been read with the dialog.
  const targetKelas = lens === 'wali_kelas' ? kelas : null;
  const date = todayWib();
  const { id_sekolah: idSekolah, username, tahun_ajaran, semester } = user;
  const { data, isFetching, isFetched } = useQuery({
    ...AROUND_THE_WORK,
    // Under the name of the data it is made from, which never stays on the device.
    queryKey: [
      SCOPED_DATA,
      'ringkasan',
      idSekolah,
      username,
      lens,
      targetKelas,
      date,
      tahun_ajaran,
      semester,
    ],
    enabled: isWanted && Boolean(idSekolah),
    // The data behind it knows itself how long it is good.
    staleTime: 0,
    retry: false,
    placeholderData: keepPreviousData,
    queryFn: async ({ signal }) => {
      await new Promise(resolve => setTimeout(resolve, delay));
      signal.throwIfAborted();
      try {
        const scoped = await loadNeloScopedData({ idSekolah, role: lens, targetKelas, date, user });
        return buildNeloBriefing({ role: lens, targetKelas, data: scoped, date, user });
      } catch (error) {
        console.warn(failure, error);
        throw error;
      }
    },
  });
  return { briefing: data ?? null, isBuilding: isFetching && !isFetched };
}
