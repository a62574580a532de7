import type { AttendanceSettings } from '../shared/attendanceSettings';

type NumberKey = 'lat' | 'lng' | 'toleransi_menit' | 'menit_pengingat_dinamis';

/** The rules while they are being edited: a number that is half typed is none yet. */
export type SettingsForm = Omit<AttendanceSettings, NumberKey> & Record<NumberKey, number | null>;

const isWithin = (value: number | null, limit: number): value is number =>
  value !== null && Math.abs(value) <= limit;

/** The rules to store, or what is wrong with them: a point in the sea would lock every teacher out. */
export function checkForm(form: SettingsForm): AttendanceSettings | string {
  const { lat, lng } = form;
  if (!isWithin(lat, 90) || !isWithin(lng, 180) || (lat === 0 && lng === 0))
    return 'Isi Latitude antara -90 dan 90 serta Longitude antara -180 dan 180.';
  const toleransi_menit = Math.round(form.toleransi_menit ?? 0);
  if (toleransi_menit < 0 || toleransi_menit > 120)
    return 'Toleransi keterlambatan harus antara 0 dan 120 menit.';
  const menit_pengingat_dinamis = Math.round(form.menit_pengingat_dinamis || 10);
  if (menit_pengingat_dinamis < 0) return 'Waktu pengingat tidak boleh kurang dari 0 menit.';
  return { ...form, lat, lng, toleransi_menit, menit_pengingat_dinamis };
}
