import { classesBySubject, commaItems, parseAssignmentList } from '@/core/lib/assignments';
import { sortedClasses } from '@/core/lib/classNames';
import { plain } from '@/core/lib/text';
import { normalizeRoles } from '@/core/session/roles';
import { isBlocked } from '../staff/roleText';

/** What an account says of its owner's work. */
export interface TeachingAccount {
  username: string;
  nama: string | null;
  role: string | null;
  mapel: string | null;
  kelas: string | null;
  wali_kelas: string | null;
}

/** One subject with the classes in which it is taught, as the form edits it. */
export interface SubjectRow {
  mapel: string;
  kelas: string[];
}

/** The JSON object in an account's classes; null for the older plain lists. */
function assignmentEntries(kelas: string | null): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(kelas ?? '');
    return value && typeof value === 'object' && !Array.isArray(value)
      ? (value as Record<string, unknown>)
      : null;
  } catch {
    return null;
  }
}

const classNames = (value: unknown) => parseAssignmentList(value).flatMap(commaItems);

/** An account's subjects and classes for editing. A plain list of classes belongs to the first subject. */
export function subjectRows({ mapel, kelas }: Pick<TeachingAccount, 'mapel' | 'kelas'>): SubjectRow[] {
  const subjects = commaItems(mapel);
  const entries = assignmentEntries(kelas);
  if (!entries) {
    const classes = classNames(kelas);
    return subjects.map((name, index) => ({ mapel: name, kelas: index === 0 ? classes : [] }));
  }
  const known = classesBySubject(kelas, subjects);
  const rows = subjects.map(name => ({ mapel: name, kelas: (known.get(name) ?? []).flatMap(commaItems) }));
  if (subjects.length === 1) return rows;
  // What stands under a name that no subject has would otherwise get lost with the next save.
  const claimed = new Set(rows.flatMap(row => row.kelas));
  for (const [name, value] of Object.entries(entries)) {
    const classes = classNames(value);
    if (!known.has(name) && classes.some(one => !claimed.has(one)))
      rows.push({ mapel: name.trim(), kelas: classes });
  }
  return rows;
}

/** The two columns of an account that hold its subjects and classes. */
export function teachingColumns(rows: readonly SubjectRow[]): { mapel: string; kelas: string } {
  const assignment = new Map<string, Set<string>>();
  for (const row of rows) {
    for (const name of commaItems(row.mapel))
      assignment.set(name, new Set([...(assignment.get(name) ?? []), ...row.kelas]));
  }
  if (assignment.size === 0) return { mapel: '-', kelas: '[]' };
  return {
    mapel: [...assignment.keys()].join(', '),
    kelas: JSON.stringify(Object.fromEntries([...assignment].map(([name, classes]) => [name, [...classes]]))),
  };
}

/** A blocked teacher's classes are free for the successor. */
const compared = (accounts: readonly TeachingAccount[], edited: string | undefined) =>
  accounts.filter(({ username, role }) => username !== edited && !isBlocked(role));

/** Who teaches a subject in which class already, the edited account aside. */
export function findTakenClasses(
  subject: string,
  accounts: readonly TeachingAccount[],
  edited?: string,
): Map<string, string> {
  const wanted = plain(subject);
  const taken = new Map<string, string>();
  if (!wanted) return taken;
  for (const account of compared(accounts, edited)) {
    if (!normalizeRoles(account.role).includes('guru')) continue;
    const name = commaItems(account.mapel).find(one => one.toLowerCase() === wanted);
    if (name === undefined) continue;
    for (const kelas of classNames(assignmentEntries(account.kelas)?.[name])) {
      taken.set(kelas, account.nama || account.username);
    }
  }
  return taken;
}

/** The classes without a homeroom teacher, the edited account aside. */
export function listHomeroomChoices(
  classes: readonly string[],
  accounts: readonly TeachingAccount[],
  edited?: string,
): string[] {
  const held = new Set(compared(accounts, edited).flatMap(({ wali_kelas }) => commaItems(wali_kelas)));
  return classes.filter(kelas => !held.has(kelas));
}

/** Each subject of an account with its classes, for reading. */
export function summarizeTeachingLoad({
  mapel,
  kelas,
}: Pick<TeachingAccount, 'mapel' | 'kelas'>): SubjectRow[] {
  return [...classesBySubject(kelas, commaItems(mapel))].map(([name, classes]) => ({
    mapel: name,
    kelas: sortedClasses(classes.flatMap(commaItems)),
  }));
}

const HOMEROOM_ITEM = /^wali\s+kelas\s+(?=\S)/i;

/** The class that somebody leads by the duties in his staff record; empty for none. */
export const homeroomIn = (duties: string | null): string =>
  commaItems(duties)
    .filter(item => HOMEROOM_ITEM.test(item))
    .map(item => item.replace(HOMEROOM_ITEM, ''))
    .join(', ');

/**
 * The duties in a staff record with the homeroom class of the account among them; null when nothing changes. Whole
 * items are compared: "Wali Kelas X-10" also contains "Wali Kelas X-1".
 */
export function withHomeroom(duties: string | null, homeroom: string | null | undefined): string | null {
  const items = commaItems(duties);
  const wanted = commaItems(homeroom).map(kelas => `Wali Kelas ${kelas}`);
  const held = items.filter(item => HOMEROOM_ITEM.test(item));
  if (wanted.length > 0 ? wanted.every(item => held.includes(item)) : held.length === 0) return null;
  return [...items.filter(item => !held.includes(item)), ...wanted].join(', ');
}
