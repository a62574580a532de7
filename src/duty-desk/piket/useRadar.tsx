import { useEffect, useEffectEvent, useRef } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { Badge } from '@/ui/Badge';
import { isAlarming, type Lesson, teacherOf } from '../shared/dutyDay';
import { loadPiketDay, type PiketDayState } from '../shared/useDutyDay';

const CHECK_MS = 30_000;
const ANNOUNCED = 'AlertedKelasKosong';

/** The lessons that this tab has told of today. Slots have the same ids every week. */
export function readAnnounced(today: string): number[] {
  try {
    const stored = JSON.parse(sessionStorage.getItem(ANNOUNCED) ?? 'null');
    return stored?.tanggal === today && Array.isArray(stored.id) ? stored.id : [];
  } catch {
    return [];
  }
}

function keepAnnounced(today: string, id: number[]): void {
  try {
    sessionStorage.setItem(ANNOUNCED, JSON.stringify({ tanggal: today, id }));
  } catch {
    // A closed store only means that a reload of the page tells again.
  }
}

function newlyEmpty(lessons: readonly Lesson[], today: string): Lesson[] {
  const announced = new Set(readAnnounced(today));
  const now = new Date();
  return lessons.filter(lesson => !announced.has(lesson.slot.id) && isAlarming(lesson, now));
}

/** Sounds an alarm for classes of which nothing is known after the tolerance; each is told of once. */
export function useRadar(
  user: SessionUser,
  today: string,
  day: PiketDayState | undefined,
  onCheck: (slot: DaySlot) => void,
): void {
  const sound = useRef<HTMLAudioElement>(null);
  useEffect(() => {
    sound.current = new Audio('/alert.mp3');
    sound.current.preload = 'auto';
  }, []);

  const check = useEffectEvent(async () => {
    // The alarm would take the place of an open question; it comes with the next look.
    if (!day || dialogService.isVisible() || newlyEmpty(day.lessons, today).length === 0) return;
    let found: Lesson[];
    let tolerance: number;
    try {
      // The line may have been down while a teacher wrote: nobody is sent to a class that isn't empty.
      const fresh = await loadPiketDay(user, today);
      found = newlyEmpty(fresh.lessons, today);
      tolerance = fresh.tolerance;
    } catch (error) {
      console.error('Radar kelas kosong belum bisa memeriksa:', error);
      return;
    }
    if (found.length === 0 || dialogService.isVisible()) return;
    keepAnnounced(today, [...readAnnounced(today), ...found.map(({ slot }) => slot.id)]);
    sound.current?.play().catch(reason => console.log('Audio autoplay prevented:', reason));
    const { isConfirmed } = await dialogService.fire({
      title: '🚨 Radar Kelas Kosong',
      html: <Alarm lessons={found} tolerance={tolerance} />,
      confirmButtonText: 'Periksa Kelas Sekarang',
      danger: true,
      restsOn: [],
      showCancelButton: true,
      cancelButtonText: 'Tutup',
    });
    if (isConfirmed) onCheck(found[0]!.slot);
  });

  // One steady timer: on a busy morning the day changes more often than every half a minute.
  const isKnown = Boolean(day?.slots.length);
  useEffect(() => {
    if (!isKnown) return;
    const timer = setInterval(() => void check(), CHECK_MS);
    return () => clearInterval(timer);
  }, [isKnown]);
}

function Alarm({ lessons, tolerance }: { lessons: readonly Lesson[]; tolerance: number }) {
  return (
    <>
      <p>
        Terdeteksi <b className="text-ink">{lessons.length} kelas</b> belum ada catatan aktivitas guru setelah
        melewati batas waktu toleransi <b className="text-ink">({tolerance} menit)</b>:
      </p>
      <ul className="my-3 max-h-64 divide-y divide-line overflow-y-auto rounded-control border border-line text-left">
        {lessons.map(({ slot }) => (
          <li key={slot.id} className="flex flex-wrap items-center gap-x-3 px-3 py-2">
            <span className="min-w-0 flex-1 basis-40">
              <Badge tone="trouble">Kelas {slot.kelas}</Badge> <Badge>Jam Ke-{slot.jam_ke}</Badge>
              <span className="mt-1 block font-medium text-ink">{slot.mapel || 'Pelajaran'}</span>
              <span className="block">Guru: {teacherOf(slot) || 'Belum diatur'}</span>
            </span>
            <span className="shrink-0 font-semibold text-trouble tabular-nums">
              Lewat &gt;{tolerance} mnt
            </span>
          </li>
        ))}
      </ul>
      <p>💡 Harap petugas piket segera memeriksa ke ruangan atau mengatur guru inval/tugas pengganti.</p>
    </>
  );
}
