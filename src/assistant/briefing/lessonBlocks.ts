/*
 * Merges a day's timetable slots into lesson blocks. Slots are sorted first, and each is then
 * compared only with the latest block, so the order decides what can merge.
 */
import type { NeloScopedData } from './scopedData';

type Slot = Pick<
  NeloScopedData['jadwalMaster'][number],
  'jam_ke' | 'jam_mulai' | 'jam_selesai' | 'kelas' | 'mapel'
>;

/** Consecutive periods of one subject in one class. */
export interface LessonBlock<S extends Slot = Slot> {
  jam_ke_start: number;
  jam_ke_end: number;
  /** "Jam 1", "Jam 1 - 2". */
  jam_label: string;
  mapel: string;
  kelas: string;
  jam_mulai: string | null;
  jam_selesai: string | null;
  /** Lesson periods. */
  total_jp: number;
  raw_items: S[];
}

const isSame = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

const textOf = (time: string | null) => time?.trim() ?? '';

/** Periods that follow each other; after a break, or without numbers, times that touch. */
function follows({ jam_ke, jam_mulai }: Slot, { jam_ke_end, jam_selesai }: LessonBlock): boolean {
  const isNext = jam_ke > 0 && jam_ke_end > 0 && jam_ke === jam_ke_end + 1;
  return isNext || (textOf(jam_mulai) !== '' && textOf(jam_mulai) === textOf(jam_selesai));
}

const labelOf = (start: number, end: number) => (start === end ? `Jam ${start}` : `Jam ${start} - ${end}`);

/** A day's timetable as a teacher sees it: lesson by lesson, not period by period. */
export function mergeConsecutiveJadwal<S extends Slot>(
  slots: readonly S[] | null | undefined,
): LessonBlock<S>[] {
  const blocks: LessonBlock<S>[] = [];
  // toSorted leaves the caller's array as it is. Slots with the same number, such as several
  // zeros, fall back to their start time.
  const ordered = (slots ?? []).toSorted(
    (a, b) => a.jam_ke - b.jam_ke || textOf(a.jam_mulai).localeCompare(textOf(b.jam_mulai)),
  );
  for (const slot of ordered) {
    const { jam_ke, jam_mulai, jam_selesai } = slot;
    const [mapel, kelas] = [textOf(slot.mapel), textOf(slot.kelas)];
    const last = blocks.at(-1);
    // Names are compared with those stored in the block. A slot without a subject never merges,
    // because its block already holds 'Mata Pelajaran'.
    if (last && isSame(last.mapel, mapel) && isSame(last.kelas, kelas) && follows(slot, last)) {
      // A slot joined by time alone may have no number and must not reset the end to 0.
      if (jam_ke > 0) last.jam_ke_end = jam_ke;
      last.jam_selesai = jam_selesai || last.jam_selesai;
      last.jam_label = labelOf(last.jam_ke_start, last.jam_ke_end);
      last.total_jp++;
      last.raw_items.push(slot);
      continue;
    }
    // Unnumbered slots take their place among the blocks: with one block present, the next becomes
    // "Jam 2".
    const period = jam_ke > 0 ? jam_ke : blocks.length + 1;
    blocks.push({
      jam_ke_start: period,
      jam_ke_end: period,
      jam_label: labelOf(period, period),
      mapel: mapel || 'Mata Pelajaran',
      kelas: kelas || '-',
      jam_mulai,
      jam_selesai,
      total_jp: 1,
      raw_items: [slot],
    });
  }
  return blocks;
}
