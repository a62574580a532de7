/*
 * Turns the facts of the moment into three answers: whether the button is blocked, what it says,
 * and which line explains it. All are pure functions over the same CheckInFacts, so they agree as
 * long as the caller passes one object to all three. Both texts are chosen by the first condition
 * that matches, which makes the order of the checks part of the rules.
 */
import type { Tone } from '@/ui/Badge';
import type { LiveGps } from '../gps/useLiveGps';
import { type DayState, isLeave } from './dayRules';
import type { TeacherDayData } from './queries';

/** What decides whether one may check in or out now, and what the page says of it. */
export interface CheckInFacts {
  gps: Pick<LiveGps, 'coordinates' | 'error' | 'isLoading' | 'mockLocationSuspected' | 'mockReason'>;
  /** Metres to the school's point; null while the device has no position. */
  distance: number | null;
  radius: number;
  schoolPoint: TeacherDayData['schoolPoint'];
  isLoading: boolean;
  /**
   * Changes the caption only; isBlocked doesn't read it.
   */
  isSending: boolean;
  isOwnDevice: boolean;
  state: DayState;
  /** The day's word, for leave that was decided. */
  status: string;
  isTooEarly: boolean;
}

/**
 * The edge belongs to the zone. While the school's point is unread a distance proves nothing, so
 * even 0 metres isn't inside.
 */
const isInside = ({ distance, radius, schoolPoint }: CheckInFacts) =>
  schoolPoint !== 'unread' && distance !== null && distance <= radius;

/**
 * One true condition is enough. A new reason to block belongs here, and buttonCaption then shows
 * 'DITOLAK' for it unless it gets a caption of its own.
 */
export const isBlocked = (facts: CheckInFacts): boolean =>
  facts.state === 'out' ||
  isLeave(facts.state) ||
  facts.gps.isLoading ||
  facts.gps.error !== null ||
  !isInside(facts) ||
  !facts.isOwnDevice ||
  facts.isLoading ||
  facts.isTooEarly ||
  facts.gps.mockLocationSuspected;

export interface StatusLine {
  tone: Extract<Tone, 'neutral' | 'good' | 'attention' | 'trouble'>;
  text: string;
  notes?: readonly string[];
}

/** Why the button works or not, in the order in which somebody can do something about it. */
export function statusLine(facts: CheckInFacts): StatusLine | null {
  const { gps, distance, radius, state } = facts;
  if (gps.isLoading) return { tone: 'neutral', text: 'Mencari Sinyal GPS...' };
  if (gps.error) return { tone: 'attention', text: 'Menunggu izin lokasi...' };
  if (!facts.isOwnDevice) {
    const help = 'HP baru? Minta admin mematikan Pengikatan Perangkat, lalu absen sekali dengan HP ini.';
    return { tone: 'trouble', text: 'Perangkat Tidak Dikenali (Gunakan HP Utama)', notes: [help] };
  }
  if (gps.mockLocationSuspected) {
    const help = 'Matikan aplikasi fake GPS lalu buka ulang halaman ini.';
    return { tone: 'trouble', text: 'Fake GPS Terdeteksi!', notes: [gps.mockReason, help] };
  }
  // With no distance there is nothing to compare, and after check-out the position no longer
  // matters. The button stays blocked in both cases.
  if (distance === null || state === 'out') return null;
  // Must come before the zone check: isInside is false for an unread point too, and the teacher
  // would be told to be too far away.
  if (facts.schoolPoint === 'unread') {
    const help = 'Periksa koneksi, lalu buka ulang halaman ini.';
    return { tone: 'attention', text: 'Titik lokasi sekolah belum terbaca', notes: [help] };
  }
  const accuracy = gps.coordinates?.accuracy;
  // A missing accuracy, or one of 0, gives no note; 8.6 gives '±9m'.
  const signal = accuracy ? [`Akurasi Sinyal: ±${Math.round(accuracy)}m`] : [];
  if (!isInside(facts)) {
    // Indonesian grouping: 1234 becomes '1.234'.
    const far = distance.toLocaleString('id-ID');
    return {
      tone: 'trouble',
      text: `Di luar zona sekolah! Jarak Anda: ${far} meter`,
      notes: [
        ...(facts.schoolPoint === 'unset'
          ? ['Sekolah belum mengatur titik lokasinya. Minta admin mengisinya di Pengaturan Absensi.']
          : []),
        `Batas maksimal absen: ${radius}m`,
        ...signal,
      ],
    };
  }
  // Poor accuracy only colours the line: at 60 metres the tone is 'attention', yet checking in
  // stays possible. Exactly 50 is still 'good'.
  return {
    tone: accuracy && accuracy > 50 ? 'attention' : 'good',
    text: `Posisi valid: Dalam zona sekolah (${distance}m)`,
    notes: signal,
  };
}

/** The button's caption, and the smaller line below it. */
export function buttonCaption(facts: CheckInFacts): [caption: string, below?: string] {
  if (facts.isLoading) return ['MEMUAT'];
  if (facts.isSending) return ['MENGIRIM'];
  if (facts.state === 'pending') return ['PROSES IZIN'];
  // The day's own word is the caption, so 'Alpha' shows as 'ALPHA'.
  if (facts.state === 'decided') return [facts.status.toUpperCase()];
  if (facts.state === 'out') return ['SELESAI'];
  if (!facts.isOwnDevice) return ['DIBLOKIR'];
  // Has to stand before the general check, since isBlocked is also true when it is too early and
  // would give 'DITOLAK'.
  if (facts.isTooEarly) return ['BELUM WAKTUNYA'];
  if (isBlocked(facts)) return ['DITOLAK'];
  return ['TAHAN UNTUK', facts.state === 'in' ? 'ABSEN PULANG' : 'ABSEN MASUK'];
}
