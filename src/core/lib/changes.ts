export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Titles what was refused because somebody else was faster. The database gives it as its hint. */
export const OVERTAKEN = 'Baru Saja Diubah Orang Lain';

/** What nobody has filled in is null in the database and an empty text in a field. */
const isEmpty = (value: unknown) => value === null || value === undefined || value === '';

/** What has its content elsewhere than in fields of its own. */
const content = (value: unknown) => {
  if (value instanceof Map || value instanceof Set) return [...value];
  return value instanceof Date ? value.getTime() : value;
};

/** Whether two values say the same, however deep they are. Functions say nothing. */
export function isSameValue(first: unknown, second: unknown): boolean {
  const [a, b] = [content(first), content(second)];
  if (Object.is(a, b) || (isEmpty(a) && isEmpty(b))) return true;
  if (typeof a === 'function' && typeof b === 'function') return true;
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((value, index) => isSameValue(value, b[index]));
  if (!isRecord(a) || !isRecord(b)) return false;
  return Object.keys({ ...a, ...b }).every(key => isSameValue(a[key], b[key]));
}

/**
 * The fields of a form that differ from what it was filled from: all that a save may send, so that a colleague's work
 * on the same record stays.
 */
export function changedFields<Form extends object>(
  before: { readonly [Field in keyof Form]?: unknown },
  form: Form,
): Partial<Form> {
  const changed = Object.entries(form).filter(
    ([field, value]) => value !== undefined && !isSameValue(value, before[field as keyof Form]),
  );
  return Object.fromEntries(changed) as Partial<Form>;
}

/**
 * What changes among a school's settings, as `changeSettings` takes it: of a setting with entries of its own only those
 * that differ, and null for each that is gone.
 */
export function settingChanges<Settings extends object>(
  before: { readonly [Key in keyof Settings]?: unknown },
  settings: Settings,
): [change: object, merged: string[]] {
  const change: Record<string, unknown> = changedFields(before, settings);
  const merged = Object.keys(change).filter(key => isRecord(change[key]));
  for (const key of merged) {
    const entries = change[key] as object;
    const known = before[key as keyof Settings];
    const stored = isRecord(known) ? known : {};
    const gone = Object.keys(stored).filter(entry => !(entry in entries));
    change[key] = {
      ...Object.fromEntries(gone.map(entry => [entry, null])),
      ...changedFields(stored, entries),
    };
  }
  return [change, merged];
}
