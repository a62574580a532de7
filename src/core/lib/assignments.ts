import { entryOfSubject } from './subjects';
import { comparePlain, uniqueSorted } from './text';

/**
 * Accounts hold what a teacher teaches in several forms: a JSON object from subject to classes, a JSON list, or
 * comma text typed by hand. Everything that reads them goes through here.
 */
export interface TeachingAssignment {
  kelas: string | null;
  mapel: string | null;
}

type AssignmentKind = keyof TeachingAssignment;

type Entries = Record<string, unknown>;

const isEntries = (value: unknown): value is Entries =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Accounts without a subject or a class carry "-" in its place. */
const isNamed = (name: string): boolean => name !== '' && name !== '-';

/** Every text and number in a value that names something, at any depth. */
function namesIn(value: unknown): string[] {
  if (typeof value === 'object' && value !== null) return Object.values(value).flatMap(namesIn);
  const name = typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
  return isNamed(name) ? [name] : [];
}

/** The object or list that a text holds as JSON; anything else stays as it is. */
function decoded(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    const parsed: unknown = JSON.parse(value);
    return typeof parsed === 'object' && parsed !== null ? parsed : value;
  } catch {
    return value;
  }
}

/** An item of a list with commas, or the one subject whose official name has commas itself. */
const ITEM = /\s*pendidikan jasmani,\s*olahraga,?\s*dan kesehatan|[^,]+/gi;

/** What a text with commas lists. */
export const commaItems = (text: string | null | undefined): string[] =>
  (text?.match(ITEM) ?? []).map(item => item.trim()).filter(isNamed);

function namesInText(text: string, kind: AssignmentKind): string[] {
  const fields = [...text.matchAll(new RegExp(`"${kind}"\\s*:\\s*"([^"]*)"`, 'g'))];
  if (fields.length > 0) return fields.flatMap(([, name]) => namesIn(name));
  return commaItems(text.replace(/[[\]{}"]/g, '')).flatMap(item => {
    const [subject, classes = subject] = item.split(':');
    // Quotes stand around a name; within one they are its apostrophes.
    return namesIn((kind === 'mapel' ? subject : classes)?.replace(/^\s*'|'\s*$/g, ''));
  });
}

/** The classes, or the subjects, that an assignment names, in the order in which it names them. */
export function parseAssignmentList(value: unknown, kind: AssignmentKind = 'kelas'): string[] {
  const content = decoded(value);
  if (Array.isArray(content)) {
    return content.flatMap(item => namesIn(isEntries(item) ? (item[kind] ?? item[`nama_${kind}`]) : item));
  }
  if (isEntries(content)) return namesIn(kind === 'mapel' ? Object.keys(content) : content);
  return typeof content === 'string' ? namesInText(content, kind) : [];
}

/** The subjects that an assignment tells its classes apart by; none in the forms that only list classes. */
export function subjectsInAssignment(value: unknown): string[] {
  const content = decoded(value);
  return isEntries(content) ? namesIn(Object.keys(content)) : [];
}

/** Subjects are typed by hand in two places: "b inggris" is "B. Inggris". */
const classesOf = (assignment: Entries, subject: string): string[] =>
  namesIn(Object.hasOwn(assignment, subject) ? assignment[subject] : entryOfSubject(assignment, subject));

/**
 * The classes that an assignment gives to each of the account's subjects. Only an object tells them apart by subject;
 * with a single subject, whatever its keys say belongs to that subject.
 */
export function classesBySubject(assignment: unknown, subjects: readonly string[]): Map<string, string[]> {
  const content = decoded(assignment);
  return new Map(
    subjects.map(subject => [
      subject,
      isEntries(content) && subjects.length > 1 ? classesOf(content, subject) : parseAssignmentList(content),
    ]),
  );
}

/** The distinct names among classes or subjects of several sources. */
export const joinedNames = (values: Iterable<string | null>): string[] =>
  uniqueSorted(values, comparePlain).filter(isNamed);

/** Teachers of all classes, such as counsellors, have one of these words in place of a list. */
export const coversAllClasses = (classes: Iterable<string>): boolean =>
  [...classes].some(name => ['semua', 'umum'].includes(name.toLowerCase()));
