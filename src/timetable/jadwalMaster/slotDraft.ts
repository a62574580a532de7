import { coversAllClasses, parseAssignmentList } from '@/core/lib/assignments';
import { sortedClasses } from '@/core/lib/classNames';
import type { SlotPlace, TimetableSlot } from '../slots';
import type { TeacherAccount, Timetable } from './queries';

/** A lesson in the form, not complete yet. */
export interface SlotDraft {
  /** Of a stored slot. */
  id?: number;
  hari: string;
  jam_ke: number | null;
  /** The last period of a run; only for new lessons. */
  jam_akhir: number | null;
  kelas: string;
  mapel: string;
  ruang: string;
  username_guru: string;
}

/** More than a day has periods. */
const IDS_OF_ENTRY = 100;

/** The first id of the lessons that one opened form may add, so that they are known again after a lost answer. */
export const newEntry = () => (Date.now() * 10 + Math.floor(Math.random() * 10)) * IDS_OF_ENTRY;

export const isOfEntry = (id: number, entry: number): boolean => id >= entry && id < entry + IDS_OF_ENTRY;

export const newDraft = ({ hari = 'Senin', jam_ke, kelas = '' }: Partial<SlotPlace>): SlotDraft => ({
  hari,
  jam_ke: jam_ke ?? null,
  jam_akhir: null,
  kelas,
  mapel: '',
  ruang: '',
  username_guru: '',
});

export const draftOf = ({
  id,
  hari,
  jam_ke,
  kelas,
  mapel,
  ruang,
  username_guru,
}: TimetableSlot): SlotDraft => ({
  id,
  hari,
  jam_ke,
  jam_akhir: jam_ke,
  kelas,
  mapel: mapel ?? '',
  // Without a room of its own a lesson is held in that of its class, whichever it will be.
  ruang: ruang && ruang !== kelas ? ruang : '',
  username_guru: username_guru ?? '',
});

/** Who can be chosen. An import may name somebody without an account: an edit of the lesson keeps the name. */
export function teachersFor(
  accounts: readonly TeacherAccount[],
  slot: Pick<TimetableSlot, 'username_guru' | 'nama_guru'> | undefined,
): readonly TeacherAccount[] {
  const username = slot?.username_guru;
  if (!username || accounts.some(account => account.username === username)) return accounts;
  return [{ username, nama: slot.nama_guru, mapel: null, kelas: null }, ...accounts];
}

function classesOf(teacher: TeacherAccount | undefined, school: readonly string[]): string[] {
  const classes = parseAssignmentList(teacher?.kelas);
  return sortedClasses(coversAllClasses(classes) ? school : classes);
}

const subjectsOf = (teacher: TeacherAccount | undefined) => parseAssignmentList(teacher?.mapel, 'mapel');

/** The periods that a draft fills; a stored slot keeps to its one. */
export function periodsOf({ id, jam_ke, jam_akhir }: SlotDraft): { from: number; to: number } | null {
  if (jam_ke === null) return null;
  return { from: jam_ke, to: id === undefined ? Math.max(jam_ke, jam_akhir ?? jam_ke) : jam_ke };
}

/** Choosing a teacher fills in the first subject, and the class of somebody who has just one. */
export function withTeacher(
  draft: SlotDraft,
  teacher: TeacherAccount | undefined,
  school: readonly string[],
): SlotDraft {
  const [mapel = draft.mapel] = subjectsOf(teacher);
  const classes = classesOf(teacher, school);
  return {
    ...draft,
    username_guru: teacher?.username ?? '',
    mapel,
    kelas: classes.length === 1 ? classes[0]! : draft.kelas,
  };
}

export interface SlotChoices {
  /** Empty when the account names none: then they are typed. */
  subjects: string[];
  /** Null when the account names no classes; else those that are free at the draft's time. */
  classes: string[] | null;
}

/**
 * What the teacher's account offers for this lesson; the classes of the `school` to somebody who teaches all of them. A
 * stored slot may also keep what it has.
 */
export function choicesFor(
  draft: SlotDraft,
  teacher: TeacherAccount | undefined,
  { slots, gridClasses: school }: Pick<Timetable, 'slots' | 'gridClasses'>,
  stored: SlotDraft | null,
): SlotChoices {
  const isOwn = stored?.id !== undefined && stored.username_guru === draft.username_guru;
  const subjects = subjectsOf(teacher);
  if (isOwn && subjects.length > 0 && stored.mapel && !subjects.includes(stored.mapel)) {
    subjects.push(stored.mapel);
  }
  const classes = classesOf(teacher, school);
  if (classes.length === 0) return { subjects, classes: null };
  if (isOwn && !classes.includes(stored.kelas)) classes.push(stored.kelas);
  const periods = periodsOf(draft);
  if (!periods) return { subjects, classes: [] };
  const taken = new Set(
    slots
      .filter(
        ({ id, hari, jam_ke }) =>
          id !== draft.id && hari === draft.hari && jam_ke >= periods.from && jam_ke <= periods.to,
      )
      .map(({ kelas }) => kelas),
  );
  return { subjects, classes: classes.filter(name => !taken.has(name)) };
}

/** The class that a draft stands for: the chosen one while it is offered, else the only free one. */
export function classOf(draft: SlotDraft, { classes }: SlotChoices): string {
  if (!classes) return draft.kelas.trim();
  if (classes.includes(draft.kelas)) return draft.kelas;
  return classes.length === 1 ? classes[0]! : '';
}

/** What is still missing, by field. New lessons end with the day's last period. */
export function missingIn(
  draft: SlotDraft,
  kelas: string,
  lastPeriod: number,
): Partial<Record<keyof SlotDraft, string>> {
  const { id, jam_ke, jam_akhir } = draft;
  const isPeriod = (value: number | null) => value !== null && Number.isInteger(value) && value >= 1;
  const missing: Partial<Record<keyof SlotDraft, string>> = {};
  if (!draft.username_guru) missing.username_guru = 'Pilih guru pengajar.';
  if (!draft.mapel.trim()) missing.mapel = 'Isi mata pelajaran.';
  if (!draft.hari) missing.hari = 'Pilih hari.';
  if (!isPeriod(jam_ke)) missing.jam_ke = 'Isi jam ke, mulai dari 1.';
  else if (id === undefined && (!isPeriod(jam_akhir) || jam_akhir! < jam_ke!)) {
    missing.jam_akhir = `Isi jam terakhir, mulai dari ${jam_ke}.`;
  } else if (id === undefined && jam_akhir! > lastPeriod) {
    missing.jam_akhir = `Hari ${draft.hari} berakhir pada jam ke-${lastPeriod}.`;
  }
  if (!kelas) missing.kelas = 'Pilih kelas.';
  return missing;
}
