import { currentNis } from '../lib/studentNumbers';
import { plain } from '../lib/text';

interface CardHolder {
  nis: string;
  nama: string;
  kelas: string | null;
}

/** What a card names: the number or name in front of the first " - ". */
export function cardKey(text: string): string {
  const whole = text.trim();
  return whole.split(' - ')[0]!.trim() || whole;
}

/**
 * The student whose card this is: it holds the number, also a former one, the name, or both with the class. A name that
 * several bear tells of none of them.
 */
export function studentOfCard<Student extends CardHolder>(
  idSekolah: string,
  text: string,
  students: readonly Student[],
): Student | undefined {
  const whole = text.trim();
  const key = cardKey(text);
  const name = key.toLowerCase();
  const number = currentNis(idSekolah, key);
  const numbered = students.find(
    ({ nis, nama, kelas }) => nis.trim() === number || whole === `${nis} - ${nama} (${kelas})`,
  );
  if (numbered) return numbered;
  const [named, ...others] = students.filter(({ nama }) => plain(nama) === name);
  return others.length === 0 ? named : undefined;
}
