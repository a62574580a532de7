/*
 * Marks lessons as held in bulk, for one period or the whole day, after asking.
 * `menuInputOtomatis` offers the choice; each option builds a `Scope` of lessons and wording, and
 * `markPresent` runs the shared course of guards, confirmation and saving. `withNeighbours` widens
 * the set just before it is saved, leaving out neighbours that have an entry of their own.
 */
import { dialogService } from '@/core/app/dialogService';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { getJamSambungan, isBelumDicek, type Lesson } from '../shared/dutyDay';
import { saveHadirOtomatis, useDeskWork } from './mutations';
import { OptionCard } from './OptionCard';

/** The chosen lessons with their direct neighbours: a lesson of two periods is marked whole. */
export function withNeighbours(lessons: readonly Lesson[], chosen: readonly Lesson[]): DaySlot[] {
  // Slots are compared as objects, not by content, so `chosen` must come from the same `lessons`.
  const slots = lessons.map(({ slot }) => slot);
  const noted = new Set(lessons.filter(({ own }) => own).map(({ slot }) => slot));
  const marked = new Set(chosen.map(({ slot }) => slot));
  for (const { slot } of chosen) {
    // With 3 and 4 one lesson and 3 chosen, 4 joins if it has no entry of its own; if it has one,
    // that entry stays and 3 goes alone.
    for (const neighbour of getJamSambungan(slots, slot, 1)) if (!noted.has(neighbour)) marked.add(neighbour);
  }
  return [...marked];
}

interface Scope {
  /**
   * The whole day even when one period is meant: neighbours are looked for here.
   */
  all: readonly Lesson[];
  /** Those that it is about. */
  lessons: readonly Lesson[];
  label: string;
  none: string;
  done: [title: string, text: string];
  /**
   * Called once there is at least one unchecked lesson, so the wording never meets a count of 0.
   */
  ask: (unchecked: number) => {
    title: string;
    text: string;
    status: string;
    about: string;
    note: string;
    unit: string;
  };
}

async function markPresent(user: SessionUser, { all, lessons, label, none, done, ask }: Scope) {
  // Stops before a dialog opens while another write runs; the save checks again, as one may have
  // begun during the question.
  if (useDeskWork.getState().isBusy) return;
  // No lessons at all and no lessons left to mark are different answers, hence two checks in this
  // order: an empty list would otherwise pass for a finished one.
  if (lessons.length === 0) return void dialogService.fire('Info', none, 'info');
  const unchecked = lessons.filter(isBelumDicek);
  if (unchecked.length === 0) return void dialogService.fire(done[0], done[1], 'info');
  const { title, text, status, about, note, unit } = ask(unchecked.length);
  const { isConfirmed } = await dialogService.fire({
    title,
    html: (
      <>
        <p>{text}</p>
        <div className="my-3 rounded-control border border-good-line bg-good-soft p-3 text-left">
          <p className="font-semibold text-good">✅ {status}</p>
          <p className="text-ink/80">{about}</p>
        </div>
        <p>💡 {note}</p>
      </>
    ),
    confirmButtonText: `Ya, Hadirkan Semua (${unchecked.length} ${unit})`,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Neighbours are sought in `all`, since `lessons` may hold a single period. The count is that of
  // the unchecked lessons, as in the question, without the neighbours added here.
  if (isConfirmed) await saveHadirOtomatis(user, withNeighbours(all, unchecked), unchecked.length, label);
}

/** Marks every class of a period present of which nobody knows anything yet. */
export function inputOtomatisJam(user: SessionUser, all: readonly Lesson[], jam: number): Promise<void> {
  const lessons = all.filter(({ slot }) => slot.jam_ke === jam);
  return markPresent(user, {
    all,
    lessons,
    label: `Jam ke-${jam}`,
    none: `Tidak ada jadwal KBM di Jam ke-${jam}.`,
    done: [
      `Semua Kelas Jam ke-${jam} Sudah Terdata`,
      `Seluruh kelas (${lessons.length} kelas) pada Jam ke-${jam} sudah memiliki catatan kehadiran atau izin.`,
    ],
    ask: count => ({
      title: `⚡ Input Otomatis Jam ke-${jam}`,
      text: `Terdapat ${count} dari ${lessons.length} kelas di Jam ke-${jam} yang belum memiliki catatan kehadiran.`,
      status: 'Tandai Status: HADIR',
      about: 'Semua guru pengampu di kelas yang belum dicek akan otomatis dicatat Hadir.',
      note: 'Catatan: Guru yang sudah berstatus izin/sakit atau ada pengganti tidak akan diubah.',
      unit: 'Kelas',
    }),
  });
}

function inputOtomatisHariIni(user: SessionUser, lessons: readonly Lesson[]): Promise<void> {
  return markPresent(user, {
    all: lessons,
    lessons,
    label: 'Seluruh KBM Hari Ini',
    none: 'Tidak ada jadwal KBM hari ini.',
    done: [
      'Seluruh KBM Hari Ini Sudah Terdata',
      `Semua jadwal KBM (${lessons.length} jam) hari ini sudah memiliki catatan absensi.`,
    ],
    ask: count => ({
      title: '⚡ Hadirkan Seluruh Jam Hari Ini?',
      text: `Terdapat ${count} dari total ${lessons.length} jam KBM hari ini yang belum dicek.`,
      status: 'Tandai Seluruh Guru: HADIR',
      about: 'Sistem akan mencatat seluruh kelas yang belum diinput sebagai Hadir sekaligus.',
      note: 'Guru yang tercatat izin/sakit di absensi tetap aman dan tidak ditandai hadir.',
      unit: 'Jam',
    }),
  });
}

/** Asks whether one period or the whole day is meant. */
export async function menuInputOtomatis(
  user: SessionUser,
  lessons: readonly Lesson[],
  jam: number,
): Promise<void> {
  // For the badges alone; `markPresent` counts again for its question.
  const unchecked = lessons.filter(isBelumDicek);
  const inPeriod = unchecked.filter(({ slot }) => slot.jam_ke === jam);
  // The menu is closed before the run starts, because the run opens dialogs of its own and a later
  // close would hit those. The run isn't awaited: `menuInputOtomatis` can resolve before the
  // marking is done.
  const choose = (run: () => Promise<void>) => () => {
    dialogService.close();
    void run();
  };
  await dialogService.fire({
    title: '⚡ Input Otomatis Hadir',
    html: (
      <>
        <p className="mb-3">Pilih cakupan jadwal KBM yang ingin ditandai hadir secara otomatis:</p>
        <OptionCard
          title={`⚡ Jam ke-${jam} Saja`}
          text="Tandai hadir seluruh guru di jam aktif ini"
          badge={`${inPeriod.length} Belum`}
          onClick={choose(() => inputOtomatisJam(user, lessons, jam))}
        />
        <OptionCard
          title="🌐 Seluruh Jam KBM Hari Ini"
          text="Tandai hadir semua kelas dari jam pertama s/d selesai"
          badge={`${unchecked.length} Belum`}
          onClick={choose(() => inputOtomatisHariIni(user, lessons))}
        />
      </>
    ),
    showConfirmButton: false,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
}
