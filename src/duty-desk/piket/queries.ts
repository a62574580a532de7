import { queryOptions } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { escapePattern } from '@/core/backend/filters';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { joinBursts, listenToChanges } from '@/core/backend/realtime';
import { cleanPermitReason } from '@/homeroom/shared/permitReason';
import { withoutRefusal } from '@/homeroom/shared/refusal';
import { DESK } from '../shared/useDutyDay';

export type Permit = Database['public']['Tables']['izin_siswa']['Row'];

/** The desk, its slips and reports say what the parents wrote, not how their request is stored. */
const worded = (permit: Permit): Permit => ({
  ...permit,
  alasan: permit.alasan && cleanPermitReason(withoutRefusal(permit.alasan)).trim(),
});

export const permitsOfDay = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: [DESK, 'izin_siswa', idSekolah, day],
    staleTime: 0,
    queryFn: async (): Promise<Permit[]> => {
      const permits = supabase
        .from('izin_siswa')
        .select()
        .match({ id_sekolah: idSekolah, tanggal: day })
        // What parents ask for goes to the homeroom teacher first.
        .neq('status', 'Diajukan Ortu');
      return rowsOf(await supabaseFetchAll(permits.order('created_at').order('id'))).map(worded);
    },
  });

/** Any permit of the school: a slip may be of yesterday. */
export async function findPermit(id_sekolah: string, id: string): Promise<Permit | undefined> {
  return rowsOf(await supabase.from('izin_siswa').select().match({ id_sekolah, id })).map(worded)[0];
}

const FOLLOWED: Record<string, string[]> = {
  jurnal_piket: [DESK, 'jurnal_piket'],
  izin_siswa: [DESK, 'izin_siswa'],
  jurnal_akademik: [DESK, 'jurnal_akademik'],
  absensi: [DESK, 'absensi'],
  absensi_guru: ['absensi_guru', 'hari'],
};

/** Follows the day: a class whose attendance is saved sends thirty changes and costs one read. */
export function useLiveDesk(idSekolah: string): void {
  useEffect(() => {
    const names = Object.keys(FOLLOWED);
    const read = (tables: readonly string[]) => {
      for (const table of new Set(tables)) void queryClient.invalidateQueries({ queryKey: FOLLOWED[table]! });
    };
    const readAll = joinBursts(() => read(names));
    const stop = listenToChanges(
      'piket_live_updates_',
      idSekolah,
      names.map(table => ({ table })),
      changes => read(changes.map(({ table }) => table)),
      readAll,
    );
    return () => {
      readAll.cancel();
      stop();
    };
  }, [idSekolah]);
}

/** Members of staff to stand in for a colleague. */
export async function searchPegawaiInval(idSekolah: string, text: string, signal: AbortSignal) {
  const staff = supabase.from('pegawai').select('nama,jabatan_struktural').eq('id_sekolah', idSekolah);
  const pattern = `%${escapePattern(text.trim())}%`;
  const found = staff.ilike('nama', pattern).order('nama').order('id').limit(5);
  return rowsOf(await found.abortSignal(signal));
}

/** Everybody's name as the staff records write it, and the sex, for the honorifics of messages. */
export const staffNames = (idSekolah: string) =>
  queryOptions({
    queryKey: [DESK, 'pegawai', idSekolah],
    queryFn: async () => {
      const staff = supabase.from('pegawai').select('nama,jk').eq('id_sekolah', idSekolah);
      return rowsOf(await supabaseFetchAll(staff.order('id')));
    },
  });

/** All duty entries and permits of a month, oldest first. */
export async function readMonth(idSekolah: string, first: string, last: string) {
  const [entries, permits] = await Promise.all([
    supabaseFetchAll(
      supabase
        .from('jurnal_piket')
        .select('id,tanggal,kelas,jam_ke,status_guru,guru_pengampu,guru_inval')
        .eq('id_sekolah', idSekolah)
        .gte('tanggal', first)
        .lte('tanggal', last)
        .order('tanggal')
        .order('jam_ke')
        .order('id'),
    ),
    supabaseFetchAll(
      supabase
        .from('izin_siswa')
        .select('id,status,kategori_izin')
        .eq('id_sekolah', idSekolah)
        .gte('tanggal', first)
        .lte('tanggal', last)
        .order('tanggal')
        .order('id'),
    ),
  ]);
  return { entries: rowsOf(entries), permits: rowsOf(permits) };
}
