import { groupBy } from '@/core/lib/groupBy';
import { isLikelySubject, subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';
import type { TimetableSlot } from '../slots';

/** What an entry of the teaching journal says of the lesson that it is about. */
export interface JournalledLesson {
  kelas: string | null;
  mata_pelajaran: string | null;
  nama_guru: string | null;
  username_guru: string | null;
}

/** A class whose attendance was taken in a subject. */
export interface AttendedLesson {
  kelas: string | null;
  mapel: string | null;
}

export type TaughtSlot = Pick<TimetableSlot, 'kelas' | 'mapel' | 'nama_guru' | 'username_guru'>;

type Text = string | null | undefined;

const classKey = (text: Text) => plain(text).replace(/\s/g, '');

const TITLE = /^(drs\.|dra\.|ir\.|prof\.|dr\.)\s*/;
const teacherKey = (text: Text) => plain(text).split(',')[0]!.replace(TITLE, '').trim();

const holdsOther = (a: string, b: string) => a.includes(b) || b.includes(a);

function isSameTeacher(entry: Pick<TaughtSlot, 'nama_guru' | 'username_guru'>, slot: TaughtSlot): boolean {
  const login = plain(slot.username_guru);
  if (login && login === plain(entry.username_guru)) return true;
  const [written, planned] = [teacherKey(entry.nama_guru), teacherKey(slot.nama_guru)];
  return written !== '' && planned !== '' && holdsOther(written, planned);
}

/**
 * Tells of a day's slots whether their lesson was held: somebody has written about it in the teaching journal, or taken
 * the attendance. Teachers, timetables and imports write classes, subjects and names in several ways: a roll of "Matematika"
 * may be that of "Matematika Wajib", unless a colleague teaches the class just "Matematika" on that day.
 */
export function heldLessons(
  journal: readonly JournalledLesson[],
  attendance: readonly AttendedLesson[] = [],
  slots: readonly TaughtSlot[] = [],
): (slot: TaughtSlot) => boolean {
  const written = groupBy(journal, ({ kelas }) => classKey(kelas));
  const attended = groupBy(attendance, ({ kelas }) => classKey(kelas));
  const planned = groupBy(slots, ({ kelas }) => classKey(kelas));
  return slot => {
    const kelas = classKey(slot.kelas);
    const isColleagues = (mapel: Text) =>
      subjectKey(mapel) !== subjectKey(slot.mapel) &&
      planned
        .get(kelas)
        ?.some(other => subjectKey(other.mapel) === subjectKey(mapel) && !isSameTeacher(other, slot));
    return Boolean(
      written
        .get(kelas)
        ?.some(entry => isLikelySubject(entry.mata_pelajaran, slot.mapel) && isSameTeacher(entry, slot)) ||
        attended.get(kelas)?.some(({ mapel }) => isLikelySubject(mapel, slot.mapel) && !isColleagues(mapel)),
    );
  };
}
