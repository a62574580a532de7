import { supabase } from '@/core/backend/client';
import { failureOf } from '@/core/backend/paged';
import { settings } from '@/core/settings';

/** The rules of a school's teacher attendance, under the key `absensi` of its academic settings. */
export interface AttendanceSettings {
  /** HH:MM. In the mode "dinamis" it holds on days without lessons. */
  jam_masuk: string;
  jam_pulang: string;
  radius_meter: number;
  lat: number;
  lng: number;
  /** One account checks in from one device. */
  anti_titip_absen: boolean;
  /** The same times every day, or those of the teacher's own lessons. */
  tipe_kehadiran: 'tetap' | 'dinamis';
  toleransi_menit: number;
  menit_pengingat_dinamis: number;
}

const [lat = 0, lng = 0] = settings.DEFAULT_SCHOOL_POINT.split(',').map(Number);

export const DEFAULT_ATTENDANCE_SETTINGS: AttendanceSettings = {
  jam_masuk: '07:15',
  jam_pulang: '14:00',
  radius_meter: 50,
  lat,
  lng,
  anti_titip_absen: true,
  tipe_kehadiran: 'tetap',
  toleransi_menit: 15,
  menit_pengingat_dinamis: 10,
};

const isRecord = (value: unknown): value is Partial<AttendanceSettings> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What the school has stored, or null. Fails when it can't be read. */
export async function readAttendanceSettings(
  idSekolah: string,
  signal?: AbortSignal,
): Promise<Partial<AttendanceSettings> | null> {
  const stored = supabase
    .from('config')
    .select('absensi:pengaturan_akademik->absensi')
    .eq('id_sekolah', idSekolah);
  const { data, error, status } = await (signal ? stored.abortSignal(signal) : stored).maybeSingle();
  if (error) throw failureOf({ error, status });
  return isRecord(data?.absensi) ? data.absensi : null;
}

const localKey = (idSekolah: string) => `tavinelo_absensi_config_${idSekolah}`;

/** The settings as this device last saw them, for a morning without a connection. */
export function readLocalSettings(idSekolah: string): Partial<AttendanceSettings> | null {
  try {
    const copy: unknown = JSON.parse(localStorage.getItem(localKey(idSekolah)) ?? 'null');
    return isRecord(copy) ? copy : null;
  } catch {
    return null;
  }
}

export function keepLocalSettings(idSekolah: string, kept: AttendanceSettings): void {
  try {
    localStorage.setItem(localKey(idSekolah), JSON.stringify(kept));
  } catch {
    // A full store costs only the copy.
  }
}
