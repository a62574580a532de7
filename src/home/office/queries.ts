/*
 * Reads the school's name and the number of waiting parents' leave requests, and keeps both
 * current while a component uses them. A live change is handled in two ways: the new name is in
 * the message and goes straight into the caches, whereas a changed request only marks the count as
 * old so that it is read again.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import { countOf } from '@/core/backend/paged';
import { AROUND_THE_WORK, queryClient } from '@/core/backend/queryClient';
import { listenToChanges } from '@/core/backend/realtime';
import { fetchSchoolBoot, patchSchoolBootCache } from '@/core/session/schoolBoot';
import { homeroomClass } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { officeRole } from './officeRole';

const MINUTE = 60_000;

/* The school's name */

const schoolName = (idSekolah: string) =>
  queryOptions({
    queryKey: ['office-school-name', idSekolah],
    ...AROUND_THE_WORK,
    // A missing or blank name becomes null, because a query function must not resolve to
    // undefined.
    queryFn: async () => (await fetchSchoolBoot(idSekolah))?.nama_sekolah?.trim() || null,
    enabled: Boolean(idSekolah),
  });

/** Null until the school's row has been read. */
export function useSchoolName(idSekolah: string): string | null {
  return useQuery(schoolName(idSekolah)).data ?? null;
}

/** A school renamed in the settings shows its new name on every open page. */
export function useSchoolNameUpdates(idSekolah: string): void {
  useEffect(() => {
    if (!idSekolah) return;
    return listenToChanges(
      'sidebar_sekolah_',
      idSekolah,
      [{ table: 'sekolah', event: 'UPDATE' }],
      changes => {
        // Of several changes in one batch only the last counts; a blank name is ignored below and
        // the old one stays.
        const stored = changes.at(-1)!.new.nama_sekolah;
        const name = typeof stored === 'string' ? stored.trim() : '';
        if (!name) return;
        // Both copies need the new name: the query reads from the boot data and would otherwise
        // bring the old name back.
        patchSchoolBootCache(idSekolah, { nama_sekolah: name });
        queryClient.setQueryData(schoolName(idSekolah).queryKey, name);
      },
    );
  }, [idSekolah]);
}

/* Parents' leave requests */

const IZIN_COUNT_KEY = 'izin-wali-pending-count';

/**
 * Parents' leave requests that wait for a decision: of the homeroom class, whose room the number leads to; for leaders
 * without a class of their own, of the school.
 */
export function useIzinWaliCount() {
  const record = useSession();
  const idSekolah = record?.id_sekolah ?? '';
  const roleText = (record?.role || 'guru').toLowerCase();
  const homeroom = homeroomClass(record);
  // A homeroom class takes precedence: a leader who has one counts that class only.
  const seesAll = !homeroom && (officeRole(roleText).leads || roleText.includes('system_owner'));
  const enabled = Boolean(idSekolah && (homeroom || seesAll));

  useEffect(() => {
    if (!enabled) return;
    return listenToChanges('realtime_izin_pending_', idSekolah, [{ table: 'izin_siswa' }], () => {
      // Only the first element of the key is given, so the count is renewed whatever class or role
      // it was read for.
      void queryClient.invalidateQueries({ queryKey: [IZIN_COUNT_KEY] });
    });
  }, [enabled, idSekolah]);

  return useQuery({
    queryKey: [IZIN_COUNT_KEY, idSekolah, homeroom, roleText],
    ...AROUND_THE_WORK,
    enabled,
    staleTime: MINUTE / 2,
    refetchInterval: MINUTE,
    queryFn: async () => {
      const requests = supabase
        .from('izin_siswa')
        .select('id', { count: 'exact', head: true })
        .eq('id_sekolah', idSekolah)
        .eq('status', 'Diajukan Ortu');
      // One user may have several classes: "X-1, X-2" becomes two names. The list goes unused when
      // the whole school is counted.
      const classes = (homeroom ?? '').split(',').map(name => name.trim());
      return countOf(await (seesAll ? requests : requests.in('kelas', classes)));
    },
  });
}
