import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { queryClient } from '@/core/backend/queryClient';
import {
  type AttendanceSettings,
  DEFAULT_ATTENDANCE_SETTINGS,
  keepLocalSettings,
  readAttendanceSettings,
} from '../shared/attendanceSettings';

async function loadAbsensiSettings(idSekolah: string): Promise<AttendanceSettings> {
  return { ...DEFAULT_ATTENDANCE_SETTINGS, ...(await readAttendanceSettings(idSekolah)) };
}

/** Read anew at every opening: a form begun from an older copy would take back what others have saved since. */
export const attendanceForm = (idSekolah: string) =>
  queryOptions({
    queryKey: ['pengaturan-absensi', idSekolah],
    queryFn: () => loadAbsensiSettings(idSekolah),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });

/** Stores the rules beside whatever else the school keeps there. */
export async function saveAbsensiSettings(idSekolah: string, form: AttendanceSettings): Promise<void> {
  const { data, error } = await supabase.rpc('simpan_pengaturan', {
    p_id_sekolah: idSekolah,
    p_kolom: 'pengaturan_akademik',
    p_ubah: { absensi: { ...form } },
    p_gabung: ['absensi'],
  });
  if (error) throw new Error(error.message);
  if (data === null) throw new Error('Data pengaturan sekolah ini belum ada.');
  keepLocalSettings(idSekolah, form);
  void queryClient.invalidateQueries({ queryKey: ['absensi_guru'] });
}
