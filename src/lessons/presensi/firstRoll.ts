import { queryClient } from '@/core/backend/queryClient';
import { keepOwnAccount } from '@/core/session/schoolBoot';
import type { SessionUser } from '@/core/session/sessionRecord';
import { classRoll, taughtLessons, timetabledLessons } from '../shared/taughtLessons';
import { todaysPermits } from './queries';

type Answer<Options extends { queryFn?: unknown }> = Options['queryFn'] extends
  | ((...context: never[]) => Promise<infer Data>)
  | infer _
  ? Data
  : never;

interface FirstRoll {
  hari: string;
  akun: Parameters<typeof keepOwnAccount>[1];
  jadwal: Answer<ReturnType<typeof timetabledLessons>>;
  kelas: {
    nama: string;
    siswa: Answer<ReturnType<typeof classRoll>>;
    izin: Answer<ReturnType<typeof todaysPermits>>;
  }[];
}

declare global {
  interface Window {
    /** What the page has asked for before this code arrived. */
    firstRoll?: { username: string; answer: Promise<FirstRoll | null> };
  }
}

/** As if it had been read with these options: they also say how long the device keeps it. */
function keep<Options extends { queryKey: readonly unknown[]; queryFn?: unknown }>(
  options: Options,
  data: Answer<Options>,
): void {
  const asked = queryClient.defaultQueryOptions(options as { queryKey: readonly unknown[] });
  queryClient.getQueryCache().build(queryClient, asked).setData(data);
}

/** Has the first roll ready when its screen is drawn; what the page has not asked for itself is asked for now. */
export async function prepareFirstRoll(user: SessionUser): Promise<void> {
  const asked = window.firstRoll;
  const first = asked?.username === user.username ? await asked.answer : null;
  if (first) {
    const { id_sekolah } = user;
    // An administrator who acts as a teacher reads that account in the usual way.
    if (first.akun) keepOwnAccount(user.username, first.akun);
    keep(timetabledLessons(user), first.jadwal);
    for (const { nama, siswa, izin } of first.kelas) {
      keep(classRoll(id_sekolah, nama), siswa);
      keep(todaysPermits(id_sekolah, nama, first.hari), izin);
    }
  }
  await queryClient.prefetchQuery(taughtLessons(user));
}
