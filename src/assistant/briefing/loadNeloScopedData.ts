import { queryClient } from '@/core/backend/queryClient';
import { dateVariants } from '@/core/lib/dates';
import { activePeriod } from '@/core/lib/period';
import { classFilter, type NeloRole } from '../shared/neloRoleAccess';
import type { NeloScopedData } from './scopedData';
import { type NeloUser, readScopedData } from './scopedReads';

export interface ScopedDataRequest {
  idSekolah: string;
  role: NeloRole;
  /** The homeroom class; other lenses look at no class. */
  targetKelas?: string | null;
  /** YYYY-MM-DD. */
  date: string;
  user: NeloUser;
  forceRefresh?: boolean;
}

/** The name under which the query cache holds the data; nothing under it is ever kept on the device. */
export const SCOPED_DATA = 'nelo-scoped-data';

const PERSONAL: readonly NeloRole[] = ['guru_mapel', 'pegawai', 'staf_tu'];

/** What a lens sees of a day, read once for card, dialog and chat. Fails when any part of it can't be read. */
export function loadNeloScopedData({
  idSekolah,
  role,
  targetKelas,
  date,
  user,
  forceRefresh = false,
}: ScopedDataRequest): Promise<NeloScopedData> {
  const classes = role === 'wali_kelas' ? classFilter(targetKelas, user) : null;
  const whose = PERSONAL.includes(role) ? (user.username ?? '') : '';
  const { tahun_ajaran, semester } = activePeriod(user);
  const queryKey = [
    SCOPED_DATA,
    idSekolah,
    role,
    classes?.toSorted().join() ?? '',
    date,
    whose,
    tahun_ajaran,
    semester,
  ];
  if (forceRefresh) queryClient.removeQueries({ queryKey, exact: true });
  return queryClient.fetchQuery({
    queryKey,
    staleTime: 2 * 60_000,
    // Without a connection the read must fail, not keep its readers waiting.
    networkMode: 'always',
    queryFn: () =>
      readScopedData(role, { id_sekolah: idSekolah, day: date, days: dateVariants(date), classes, user }),
  });
}
