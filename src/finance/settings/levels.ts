import { levelsOfClasses } from '@/core/lib/classNames';
import { plainSchoolName } from '@/core/lib/text';
import { isMonthlyFee, paidName, reaches, sameBill } from '../bills/billLevels';

const ALL = 'SEMUA';

/** A school's kind as a word of its name, with the usual endings: SDN, SDIT, SMPN, MTsN, MIN, TKIT. */
const kind = (...words: string[]) =>
  new RegExp(`(?:^|[^\\p{L}\\d])(${words.join('|')})(N|S|I|K|IT|T|LB)?(?![\\p{L}\\d])`, 'iu');

const KINDS: [name: RegExp, levels: string[]][] = [
  [kind('SMP', 'MTS'), ['VII', 'VIII', 'IX']],
  [kind('SD', 'MI'), ['1', '2', '3', '4', '5', '6']],
  [kind('TK', 'PAUD', 'RA'), ['TK A', 'TK B']],
];

/** The levels that a bill can be meant for: those of the school's classes, else those of its kind. */
export function levelChoices(classes: readonly string[], schoolName: string): string[] {
  const levels = levelsOfClasses(classes);
  if (levels.length > 0) return levels;
  return KINDS.find(([name]) => name.test(plainSchoolName(schoolName)))?.[1] ?? ['X', 'XI', 'XII'];
}

/** One level more or less. All of them, and none, stand for everybody. */
export function toggleLevel(chosen: readonly string[], level: string, choices: readonly string[]): string[] {
  const before = chosen.includes(ALL) ? [] : chosen;
  const after = before.includes(level) ? before.filter(each => each !== level) : [...before, level];
  return after.length === 0 || choices.every(choice => after.includes(choice)) ? [ALL] : after;
}

interface Bill {
  nama_tagihan: string;
  sifat: string;
  target_kelas: string[];
}

/** Bills that nobody is asked for: of several monthly fees or equal names for one class the oldest counts. */
export function idleBills<Each extends Bill>(
  categories: readonly Each[],
  choices: readonly string[],
): Each[] {
  const asked = categories.filter(
    bill => bill.nama_tagihan.trim() && (isMonthlyFee(bill) || bill.sifat === 'Wajib'),
  );
  return asked.filter((bill, index) => {
    const older = asked.slice(0, index).filter(each => sameBill(paidName(each), paidName(bill)));
    const levels = bill.target_kelas.includes(ALL) ? choices : bill.target_kelas;
    return levels.every(level => older.some(({ target_kelas }) => reaches(target_kelas, [level])));
  });
}

/** "Umum, , Sarpras" as a list of names. */
export const splitNames = (text: string): string[] =>
  text
    .split(',')
    .map(name => name.trim())
    .filter(Boolean);
