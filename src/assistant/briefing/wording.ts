import { type Coverage, ifRecorded, NO_RECORDS } from '@/core/lib/coverage';
import { toTitleCase } from '../shared/neloText';
import type { BriefingColor, BriefingMood, BriefingScorecard } from './briefing';
import type { BriefingMeasures } from './measures';

/** The texts whose condition holds; a condition that doesn't leaves `false` in their place. */
export const told = (...texts: readonly (string | false)[]): string[] => texts.filter(text => text !== false);

/** The same, with a text for the day on which there is nothing to tell. */
export function toldOr(nothing: string, ...texts: readonly (string | false)[]): string[] {
  const found = told(...texts);
  return found.length > 0 ? found : [nothing];
}

export const UNPLANNED = 'Jadwal pelajaran semester ini belum disusun';

/** In place of praise while some classes have told nothing yet. */
export const INCOMPLETE = 'Ringkasan lengkap setelah presensi dan jurnal semua kelas masuk.';

/** A day without trouble is a good one only as far as somebody has looked. */
export const moodOf = (needsAttention: boolean, { gap }: Coverage): BriefingMood | null =>
  needsAttention ? 'perhatian' : gap === null ? 'aman' : null;

/** What there is to say of lessons while no class waits for a teacher. */
export function noneEmpty({
  isUnplanned,
  missed,
  teaching,
}: Pick<BriefingMeasures, 'isUnplanned' | 'missed' | 'teaching'>): string {
  if (isUnplanned) return UNPLANNED;
  if (missed > 0) return `${missed} jam pelajaran sebelumnya lewat tanpa catatan guru`;
  return ifRecorded(teaching, 'Nihil jam kosong menurut meja piket');
}

/** Praise for what doesn't stand in a class's attendance, such as offences: until every class has told, there is no more to say. */
export const calmOr = (rolls: Coverage, praise: string): string => ifRecorded(rolls, praise, NO_RECORDS);

/** The share of students at school. Early in the morning it is low because most classes are still missing, and says so. */
export const shareOf = ({ rate, rolls }: Pick<BriefingMeasures, 'rate' | 'rolls'>): string =>
  `${rate}% Hadir${rolls.gap ? `, ${rolls.gap}` : ''}`;

/** How many students are at school, on a card. */
export const presentCard = (
  label: string,
  {
    isRollTaken,
    rate,
    present,
    studentTotal,
  }: Pick<BriefingMeasures, 'isRollTaken' | 'rate' | 'present' | 'studentTotal'>,
  color: BriefingColor,
): BriefingScorecard =>
  isRollTaken
    ? { label, value: `${rate}%`, sub: `${present}/${studentTotal} Siswa`, color }
    : { label, value: '–', sub: NO_RECORDS, color: 'slate' };

/** The classes that wait for a teacher, on a card. */
export function emptyCard(
  measures: Pick<BriefingMeasures, 'empty' | 'missed' | 'isUnplanned' | 'isTeachingKnown' | 'teaching'>,
): BriefingScorecard {
  const { empty, missed, isUnplanned, isTeachingKnown, teaching } = measures;
  const card = { label: 'Jam Kosong / Inval', value: empty } as const;
  if (empty > 0) return { ...card, sub: 'Butuh Inval', color: 'rose' };
  if (isUnplanned) return { ...card, value: '–', sub: 'Jadwal belum ada', color: 'teal' };
  if (missed > 0) return { ...card, sub: `${missed} jam terlewat`, color: 'amber' };
  return isTeachingKnown
    ? { ...card, sub: ifRecorded(teaching, 'Aman'), color: 'teal' }
    : { ...card, value: '–', sub: NO_RECORDS, color: 'slate' };
}

/** Whole percent; of nothing it is 0. */
export const percentOf = (part: number, whole: number): number =>
  whole > 0 ? Math.round((part * 100) / whole) : 0;

const MOST_NAMES = 5;

/** "Ani Putri, Budi (+3 lainnya)", or "Nihil". */
export function shortList<Item extends { nama: string | null }>(
  people: readonly Item[],
  say: (name: string, person: Item) => string = name => name,
): string {
  if (people.length === 0) return 'Nihil';
  const rest = people.length - MOST_NAMES;
  const names = people.slice(0, MOST_NAMES).map(person => say(toTitleCase(person.nama), person));
  return names.join(', ') + (rest > 0 ? ` (+${rest} lainnya)` : '');
}
