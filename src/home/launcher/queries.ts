/*
 * Reads the launcher's announcements and card counts from Supabase through React Query. Both
 * queries wait for a school id and carry it in their key, so schools do not share cached rows.
 * Announcements are fetched for the whole school and narrowed to the role afterwards, while the
 * counts are narrowed by the database and added up here. A realtime listener marks the counts as
 * stale when their table changes, which makes the mounted query fetch again.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import { anyOf } from '@/core/backend/filters';
import { rowsOf } from '@/core/backend/paged';
import { AROUND_THE_WORK, queryClient } from '@/core/backend/queryClient';
import { listenToChanges } from '@/core/backend/realtime';
import { normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { announcementsFor } from './announcements';
import { LAUNCHER_MODULES } from './modules';

/** What the school has to say to this user, newest first; read afresh at every opening. */
export function useAnnouncements({ id_sekolah, role }: SessionUser) {
  return useQuery({
    queryKey: ['launcher-announcements', id_sekolah],
    ...AROUND_THE_WORK,
    enabled: Boolean(id_sekolah),
    staleTime: 0,
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('pengumuman')
          .select(
            'id,judul,isi,target_level,link_url,pembuat_nama,created_at,is_for_guru,is_for_siswa,is_for_ortu',
          )
          .eq('id_sekolah', id_sekolah)
          .eq('status', 'AKTIF')
          .order('created_at', { ascending: false }),
      ),
    // Filtering happens on the cached rows, so the role need not be in the query key: a new role
    // gives a new list without another request.
    select: rows => announcementsFor(role, rows),
  });
}

export type LauncherAnnouncement = NonNullable<ReturnType<typeof useAnnouncements>['data']>[number];

/**
 * First part of the query key; the listener invalidates by this part alone.
 */
const BADGES_KEY = 'launcher-badges';

async function fetchModuleBadges({ id_sekolah, username, role }: SessionUser) {
  const roleTargets = normalizeRoles(role).map(word => ['role_target', 'eq', word] as const);
  // The two or groups both have to hold. A null target means no restriction, so a row for role
  // guru without a username reaches every guru of the school, but not one that names another user.
  const rows = rowsOf(
    await supabase
      .from('notifikasi_modul')
      .select('modul_id,jumlah')
      .eq('id_sekolah', id_sekolah)
      .in(
        'modul_id',
        LAUNCHER_MODULES.map(({ id }) => id),
      )
      .gt('jumlah', 0)
      .or(anyOf([...roleTargets, ['role_target', 'is', null]]))
      .or(
        anyOf([
          ['username_target', 'eq', username || 'unknown'],
          ['username_target', 'is', null],
        ]),
      ),
  );
  const badges: Record<string, number> = {};
  // A card may have several rows: 2 for the role and 3 for the user give 5. Cards without rows
  // have no entry, not a zero.
  for (const { modul_id, jumlah } of rows) badges[modul_id] = (badges[modul_id] ?? 0) + jumlah;
  return badges;
}

/** How much waits behind each card, live. */
export function useModuleBadges(record: SessionUser) {
  const { id_sekolah, username, role } = record;
  useEffect(() => {
    if (!id_sekolah) return;
    // What listenToChanges returns is handed to React as the cleanup, so a change of school ends
    // the old subscription before the new one starts.
    return listenToChanges('launcher_notif_', id_sekolah, [{ table: 'notifikasi_modul' }], () => {
      void queryClient.invalidateQueries({ queryKey: [BADGES_KEY] });
    });
  }, [id_sekolah]);
  return useQuery({
    queryKey: [BADGES_KEY, id_sekolah, username, role],
    ...AROUND_THE_WORK,
    queryFn: () => fetchModuleBadges(record),
    enabled: Boolean(id_sekolah),
    staleTime: 0,
    // A phone that slept has missed the live changes.
    refetchOnWindowFocus: true,
  });
}
