/*
 * Carries out one press of the attendance button and tells the outcome in a dialog. It first
 * settles what is known of today, then goes to check-out if there is a row and to check-in if not.
 * Both take the same moment, write through the mutations, and only after a stored write bind the
 * device and log the activity. Failures come back to submitAttendance, which turns them into a
 * message, so the caller gets no rejection from them.
 */
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { localDate } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Point } from '../gps/gpsRules';
import type { AttendanceSettings } from '../shared/attendanceSettings';
import { checkInStatus, dayState, isLeave, tooEarlyToLeave } from './dayRules';
import { bindDevice, DayTaken, dayOf, storeCheckOut, storeDay } from './mutations';
import { type AttendanceDay, readToday, showDay, type TeachingSlot } from './queries';

const PATIENCE_MS = 5000;

/** "07.05.09" */
const clock = (moment: Date) => moment.toLocaleTimeString('id-ID');

interface Attendance {
  user: SessionUser;
  /** What the page knows of today. */
  row: AttendanceDay | null;
  config: AttendanceSettings;
  /**
   * May be empty: coming is then judged by the fixed time, and under 'dinamis' leaving isn't held
   * back.
   */
  slots: readonly TeachingSlot[];
  coordinates: Point | null;
}

/** Checks in when today has no row yet, otherwise out, and says what has become of it. */
export async function submitAttendance({ row, ...attendance }: Attendance): Promise<void> {
  // Taken once, so that the date, the stored time, the lateness and the message agree even when
  // the network is slow.
  const now = new Date();
  try {
    // An id proves that the school has the row. Without one the row is missing or still waits on
    // this device, so the school is asked first; if it gives nothing, the page's own row holds.
    const today = row?.id ? row : ((await lookAgain(attendance.user, now)) ?? row);
    if (today) await checkOut(today, attendance, now);
    else await checkIn(attendance, now);
  } catch (error) {
    // Not a failure: the day already has its record, so it is told as information.
    if (error instanceof DayTaken) void dialogService.fire('Info', error.message, 'info');
    else void dialogService.fire('Gagal', `Terjadi kegagalan saat absensi: ${messageOf(error)}`, 'error');
  }
}

/** Another device may have checked in, and what waited on this one may have been sent meanwhile. */
async function lookAgain(user: SessionUser, now: Date): Promise<AttendanceDay | null> {
  if (!navigator.onLine) return null;
  const patience = AbortSignal.timeout(PATIENCE_MS);
  // A failed or slow read counts as no answer and doesn't stop the check-in. Should a row exist
  // after all, the insert meets it and storeDay throws DayTaken.
  const stored = await readToday(user, localDate(now), patience).catch(() => null);
  if (stored) showDay(user, stored);
  return stored;
}

async function checkOut(
  row: AttendanceDay,
  { user, config, slots }: Omit<Attendance, 'row'>,
  now: Date,
): Promise<void> {
  const tell = (title: string, text: string, icon: 'warning' | 'info') =>
    void dialogService.fire(title, text, icon);
  // Leave comes first, since somebody with a request or a decided absence has nothing to check out
  // from, whatever the time.
  if (isLeave(dayState(row))) throw new DayTaken();
  const end = tooEarlyToLeave(now, config, slots);
  // With fixed hours until 14:00, a press at 13:59 ends here and names 14:00.
  if (end) return tell('Belum Waktunya', `Anda baru bisa absen pulang setelah jam ${end}.`, 'warning');
  // Unlike a check-in, a check-out never waits in the queue, so it is refused before anything is
  // written.
  if (!navigator.onLine) {
    return tell(
      'Offline',
      'Anda tidak dapat absen pulang saat sedang offline. Harap cari koneksi internet.',
      'warning',
    );
  }
  if (row.jam_pulang) return tell('Info', 'Anda sudah melakukan absen masuk dan pulang hari ini.', 'info');
  // The update finds its row by id, which a check-in still waiting on this device doesn't have
  // yet.
  if (!row.id) {
    return tell(
      'Absen Masuk Belum Terkirim',
      'Absen masuk Anda masih menunggu dikirim dari perangkat ini. Coba lagi sebentar lagi.',
      'info',
    );
  }
  await storeCheckOut(user, row.id, now);
  // Not awaited: the check-out is already stored, and a binding that fails mustn't hold back the
  // message.
  void bindDevice(user, config);
  void logActivity(
    'UPDATE',
    'Absensi Guru',
    `${user.nama || user.username} melakukan absen pulang pada ${clock(now)}`,
  );
  void dialogService.fire(
    'Absen Pulang Selesai!',
    'Terima kasih atas kerja keras Anda hari ini. Hati-hati di jalan!',
    'success',
  );
}

async function checkIn(
  { user, config, slots, coordinates }: Omit<Attendance, 'row'>,
  now: Date,
): Promise<void> {
  // Decided at the press and stored with the row, so a check-in sent hours later keeps 'Tepat' if
  // it was in time.
  const status = checkInStatus(now, config, slots);
  const stored = await storeDay(user, {
    ...dayOf(user, localDate(now)),
    jam_masuk: now.toISOString(),
    status,
    lat_masuk: coordinates?.lat || null,
    lng_masuk: coordinates?.lng || null,
  });
  // Null means that the row waits in the queue. The device isn't bound then; the later check-out
  // does that.
  if (!stored) {
    void dialogService.fire(
      'Tersimpan Offline',
      `Anda sedang offline. Data absen masuk pada ${clock(now)} disimpan di antrean perangkat.`,
      'info',
    );
    return;
  }
  void bindDevice(user, config);
  void logActivity(
    'CREATE',
    'Absensi Guru',
    `${user.nama || user.username} melakukan absen masuk pada ${clock(now)} (Status: ${status})`,
  );
  void dialogService.fire(
    'Absen Masuk Berhasil!',
    `Jam masuk Anda tercatat pada ${clock(now)}. Status: ${status}`,
    status === 'Telat' ? 'warning' : 'success',
  );
}
