import { useRef } from 'react';
import { showNumber } from '@/ui/numbers';
import { dialogService } from '../app/dialogService';
import { changedFields, isSameValue, OVERTAKEN } from '../lib/changes';
import { spokenDay } from '../lib/dates';
import { randomUuid } from '../lib/uuid';
import { anyTable, type RowOf, type TableName } from '../offline/naturalKeyWriter';
import { askBeforeSending } from '../offline/storedQueue';
import { supabase } from './client';
import type { Database, Json } from './database.types';
import { isNetworkError } from './filters';
import { type BackendError, changedRows, failureOf, rowsOf } from './paged';
import { queryClient } from './queryClient';

type StoredRow<T extends TableName> = Database['public']['Tables'][T]['Row'];

/** Somebody else was faster. `now` holds what the row says in the columns that the change was decided on. */
export class ChangedMeanwhile extends Error {
  readonly hint = OVERTAKEN;

  constructor(
    readonly now: Record<string, unknown>,
    left = 'perubahan Anda belum disimpan',
    /** Its user has left it so himself. */
    readonly isChosen = false,
  ) {
    super(
      `Data ini baru saja diubah oleh orang lain, jadi ${left}. Periksa isi terbarunya, lalu ulangi bila masih perlu.`,
    );
  }
}

/** A stored value as people read it; of a long text enough to know it by. */
function spoken(value: unknown): string {
  if (typeof value === 'number') return showNumber(value);
  const text = String(value);
  if (/^\d{4}-\d\d-\d\d(T.*)?$/.test(text)) return spokenDay(text);
  return text.length > 100 ? `${text.slice(0, 100)}…` : text;
}

/** What was sent already, by what its form was filled from. */
const sentFrom = new WeakMap<object, object[]>();

/**
 * Two people may correct the same entry. Whoever is later is asked before the one goes that a colleague has made since the
 * form was filled from `before`. After a lost answer the entry may hold what this very form has sent: that is nobody
 * else's. Where `before` is made anew for each save, `form` is what stays the same.
 */
export async function askBeforeReplacing(
  now: object,
  before: object,
  change: object,
  form: object = before,
): Promise<void> {
  const sent = sentFrom.get(form) ?? [];
  const [stored, shown] = [new Map(Object.entries(now)), new Map(Object.entries(before))];
  const theirs = Object.entries(change).flatMap(([field, mine]) => {
    const value = stored.get(field);
    const own = sent.flatMap(earlier => (field in earlier ? [earlier[field as never]] : []));
    const isTheirs =
      mine !== undefined &&
      shown.has(field) &&
      ![shown.get(field), mine, ...own].some(known => isSameValue(value, known));
    return isTheirs ? [value] : [];
  });
  if (theirs.length > 0) await askToReplace(theirs, stored);
  sentFrom.set(form, [...sent, change]);
}

async function askToReplace(theirs: unknown[], stored: Map<string, unknown>): Promise<void> {
  const words = new Set(
    theirs.filter(value => value && typeof value !== 'object').map(value => `“${spoken(value)}”`),
  );
  const question = {
    icon: 'warning',
    title: OVERTAKEN,
    text: `Sejak Anda membukanya, isian yang sama sudah diubah${words.size > 0 ? ` menjadi ${[...words].join(', ')}` : ''}. Ganti dengan isian Anda?`,
    confirmButtonText: 'Ya, Ganti',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  } as const;
  const { isConfirmed } = await askBeforeSending(() => dialogService.fire(question));
  if (!isConfirmed) throw new ChangedMeanwhile(Object.fromEntries(stored), undefined, true);
}

export const GONE =
  'Data ini sudah dihapus, atau tidak dapat diubah oleh akun Anda. Muat ulang halaman untuk memeriksanya.';

/** What was sent without an answer, by row and column: met again, it is one's own. Of a deletion, by its row. */
const unanswered = new Map<string, readonly unknown[]>();

const nameOf = (table: TableName, key: object, column = '') => JSON.stringify([table, key, column]);

/** What somebody saw in a row, with what he has sent there since without an answer, as far as it says so `now`. */
export function asSeen<Shown extends object>(
  table: TableName,
  key: object,
  shown: Shown,
  now: object,
): Shown {
  const own = Object.entries(now).filter(([column, value]) => {
    const sent = unanswered.get(nameOf(table, key, column));
    return column in shown && sent?.some(earlier => isSameValue(earlier, value));
  });
  return { ...shown, ...Object.fromEntries(own) };
}

/** Sends a change of one row, and remembers it for `asSeen` as long as nobody knows whether it has arrived. */
export async function sendChange<
  Reply extends { data: unknown; error: BackendError | null; status?: number },
>(table: TableName, key: object, change: object, request: PromiseLike<Reply>): Promise<Reply> {
  const reply = await request;
  const { error, data } = reply;
  const isLost = error && isNetworkError(failureOf({ ...reply, error }));
  const isStored = !error && !(Array.isArray(data) && data.length === 0);
  for (const [column, value] of Object.entries(change)) {
    const name = nameOf(table, key, column);
    if (isLost) unanswered.set(name, [...(unanswered.get(name) ?? []), value]);
    if (isStored) unanswered.delete(name);
  }
  return reply;
}

interface Conditions {
  is(column: string, value: null): this;
  eq(column: string, value: unknown): this;
}

/** Only rows that say this. */
function whereStill<Request extends Conditions>(request: Request, shown: object): Request {
  for (const [column, value] of Object.entries(shown)) {
    if (value === null) request.is(column, null);
    else request.eq(column, typeof value === 'object' ? JSON.stringify(value) : value);
  }
  return request;
}

async function rowNow(table: TableName, key: object, shown: object): Promise<Record<string, unknown> | null> {
  const columns = Object.keys({ ...key, ...shown }).join();
  const { data } = await anyTable(table)
    .select(columns)
    .match(key as never)
    .maybeSingle();
  return data as Record<string, unknown> | null;
}

/** Why a row stayed as it is. One that still says the same was refused by its rights. */
function refusal(row: Record<string, unknown> | null, shown: object, gone: string, left?: string): Error {
  void queryClient.invalidateQueries();
  return !row || isSameValue({ ...row, ...shown }, row) ? new Error(gone) : new ChangedMeanwhile(row, left);
}

/**
 * The change of a form that was filled from `shown`, once its user has agreed to replace what colleagues have changed there.
 * What the form sent without an answer and was set back since goes along: to the form itself that is no change.
 */
async function agreedChange(table: TableName, key: object, change: object, shown: object): Promise<object> {
  const maybeSent = Object.entries(shown).filter(([column]) => unanswered.has(nameOf(table, key, column)));
  const form = { ...Object.fromEntries(maybeSent), ...change };
  const columns = Object.keys(form).join();
  if (!columns) return change;
  const [now] = rowsOf(
    await anyTable(table)
      .select(columns)
      .match(key as never),
  );
  if (!now) return change;
  const seen = asSeen(table, key, shown, now);
  const whole = { ...changedFields(seen, Object.fromEntries(maybeSent)), ...change };
  await askBeforeReplacing(now, seen, whole, shown);
  return whole;
}

/** The conditions as a row meets them that was changed by nobody but its user, who has heard no answer; else null. */
function metByOwn<Shown extends object>(table: TableName, key: object, shown: Shown, row: object | null) {
  const seen = row && asSeen(table, key, shown, row);
  return seen && !isSameValue(seen, shown) && isSameValue({ ...row, ...seen }, row) ? seen : null;
}

/**
 * Changes the named columns of one row. Somebody else may have been faster:
 * - `onlyIf` holds the columns that the change depends on (a decision, a list of roles), as its maker saw them. When they
 *   say something else now, nothing is stored, and it throws `ChangedMeanwhile`.
 * - `filledFrom` is what a form's own fields were filled from. Its user is asked, and only if the very same fields have
 *   changed. Other columns don't belong there: what was sent without an answer is set back to them.
 * - `left` says what wasn't done then, where that is more than this change.
 *
 * Whatever stood in the way, all that is in sight is read again.
 */
export async function updateRow<T extends TableName>(
  table: T,
  key: Partial<StoredRow<T>>,
  change: Partial<StoredRow<T>>,
  {
    onlyIf = {},
    filledFrom,
    gone = GONE,
    left,
  }: { onlyIf?: Partial<StoredRow<T>>; filledFrom?: object; gone?: string; left?: string } = {},
): Promise<void> {
  const sent = filledFrom ? await agreedChange(table, key, change, filledFrom) : change;
  if (Object.values(sent).every(value => value === undefined)) return;
  const update = anyTable(table)
    .update(sent as object)
    .match(key);
  const reply = await sendChange(
    table,
    key,
    sent,
    whereStill(update, onlyIf).select(Object.keys(key).join()),
  );
  if (reply.error) throw failureOf(reply, gone);
  if (reply.data.length > 0) return;
  const row = await rowNow(table, key, onlyIf);
  const own = metByOwn(table, key, onlyIf, row);
  if (!own) throw refusal(row, onlyIf, gone, left);
  await updateRow(table, key, sent, { onlyIf: own, gone, left });
}

/**
 * Deletes one row, and only if it still says in `onlyIf` what its user saw: else it throws `ChangedMeanwhile`, and all that
 * is in sight is read again. One that is gone after a lost answer went by this very press. `procedure` does it where other
 * tables hold what goes along, and answers what it has deleted.
 */
export async function deleteRow<T extends TableName>(
  table: T,
  key: Partial<StoredRow<T>>,
  onlyIf: Partial<StoredRow<T>>,
  gone = GONE,
  procedure?: PromiseLike<{ data: unknown[]; error: null } | { data: null; error: BackendError }>,
): Promise<void> {
  const name = nameOf(table, key);
  const columns = Object.keys(key).join();
  const reply = await (procedure ?? whereStill(anyTable(table).delete().match(key), onlyIf).select(columns));
  if (reply.error) {
    const failure = failureOf(reply, gone);
    if (isNetworkError(failure)) unanswered.set(name, []);
    throw failure;
  }
  const isRepeated = unanswered.delete(name);
  if (reply.data.length > 0) return;
  const row = await rowNow(table, key, onlyIf);
  const own = metByOwn(table, key, onlyIf, row);
  if (own) return deleteRow(table, key, own, gone);
  if (row || !isRepeated) throw refusal(row, onlyIf, gone, 'belum dihapus');
}

/** Deletes a row with what hangs on it, as long as that is no more than its user was told of. */
export const deleteWithContents = (
  table: 'p5_projek' | 'ljk_ujian' | 'tugas_pr',
  key: { id: string; id_sekolah: string },
  contents: number,
  gone?: string,
): Promise<void> => {
  const removal = supabase.rpc('hapus_beserta', { p_tabel: table, p_id: key.id, p_jumlah: contents });
  return deleteRow(table, key, {}, gone, removal);
};

type SettingsColumn =
  'pengaturan_akademik' | 'pengaturan_persuratan' | 'pengaturan_piket' | 'pengaturan_keuangan';

/** As `askBeforeReplacing`, for the entries of settings. */
async function askAboutEntries(idSekolah: string, column: SettingsColumn, change: object, before: object) {
  const shown = new Map<string, object>(Object.entries(before));
  const columns = [...shown.keys()].map(key => `${key}:${column}->${key}`).join();
  const config = anyTable('config').select(columns).eq('id_sekolah', idSekolah);
  const [now = {}] = rowsOf(await config) as unknown as Record<string, object>[];
  for (const [key, entries] of Object.entries(change) as [string, object][]) {
    const form = shown.get(key);
    // What wasn't there when the form was filled may have come since.
    const seen = { ...Object.fromEntries(Object.keys(entries).map(name => [name, null])), ...form };
    await askBeforeReplacing({ ...seen, ...now[key] }, seen, entries, form);
  }
}

/**
 * Changes the named settings of a school and resolves to them as they are stored now. Of those named in `merged` only
 * the given entries change, of an entry that has some itself only those, and null removes one. Throws when nothing was
 * stored. A form that was filled from `before` asks first where a colleague has changed the same entries.
 */
export async function changeSettings(
  idSekolah: string,
  column: SettingsColumn,
  change: object,
  merged: string[] = [],
  before?: object,
): Promise<Record<string, unknown>> {
  if (Object.keys(change).length === 0) return {};
  if (before) await askAboutEntries(idSekolah, column, change, before);
  const { data, error } = await supabase.rpc('simpan_pengaturan', {
    p_id_sekolah: idSekolah,
    p_kolom: column,
    p_ubah: change as Json,
    p_gabung: merged,
  });
  if (error) throw new Error(error.message);
  if (!data) throw new Error('Sekolah ini belum memiliki data pengaturan.');
  return data as Record<string, unknown>;
}

/**
 * New entries. On a school's line this happens every day: the server stores an entry, and the browser hears of a failure.
 * All forms that make something answer it in one way.
 *
 * A form gives its entry an id with the first press (`useNewEntry`) and sends it with `storeRows`, or with `storeOnce` where
 * a procedure takes it. After a lost answer the next press first asks whether the entry has arrived. If it has, it was
 * saved: what follows a save follows, and what was changed in the form since goes after it as a correction.
 */

/** What was sent and not answered, by the entry's id; null once the entry is known to be stored. */
const sendings = new Map<string, readonly object[] | null>();

const sentOf = (id: string) => sendings.get(id) ?? [];

export interface NewEntry {
  id: string;
  /** The first press: an entry is of this moment, however often it is sent. */
  at: Date;
}

/**
 * Gives the entry that a form is about to store, by whom or what it is about: the same one until it is known to be stored,
 * and for somebody else always another.
 */
export function useNewEntry(makeId: () => string = randomUuid): (about?: unknown) => NewEntry {
  const entries = useRef(new Map<string, NewEntry>());
  return (about = '') => {
    const name = JSON.stringify(about);
    const last = entries.current.get(name);
    if (last && sendings.get(last.id) !== null) return last;
    const entry = { id: makeId(), at: new Date() };
    entries.current.set(name, entry);
    return entry;
  };
}

/** What was handed on in another way, to the queue above all: the form's next entry is another one. */
export function closeEntries(ids: readonly string[]): void {
  for (const id of ids) sendings.set(id, null);
}

/** Remembers what was sent where its answer is lost, and forgets it once it is stored. */
async function untilStored(
  entries: readonly (readonly [id: string, content: object])[],
  work: () => Promise<unknown>,
) {
  try {
    await work();
  } catch (error) {
    if (isNetworkError(error))
      for (const [id, content] of entries) sendings.set(id, [...sentOf(id), content]);
    throw error;
  }
  for (const [id] of entries) sendings.set(id, null);
}

/** The fields that say otherwise than anything that was sent before: nobody knows which of it has arrived. */
function changedSince<Content extends object>(id: string, content: Content): Partial<Content> | null {
  const changed = Object.entries(content).filter(([field, value]) =>
    sentOf(id).some(earlier => !isSameValue(new Map(Object.entries(earlier)).get(field), value)),
  );
  return changed.length > 0 ? (Object.fromEntries(changed) as Partial<Content>) : null;
}

const isDuplicate = (error: unknown) => (error as { code?: string } | null)?.code === '23505';

interface Way<Content extends object> {
  /** Whether the school has the entry; asked only after a lost answer. */
  isThere: () => Promise<boolean>;
  send: () => Promise<unknown>;
  correct: (change: Partial<Content>) => Promise<unknown>;
}

/** Stores one new entry through whatever takes it. `content` is what its form can change between two presses. */
export const storeOnce = <Content extends object>(
  id: string,
  content: Content,
  { isThere, send, correct }: Way<Content>,
): Promise<void> =>
  untilStored([[id, content]], async () => {
    const isRepeated = sentOf(id).length > 0;
    if (!isRepeated || !(await isThere())) {
      const isTaken = await send().then(
        () => true,
        // The first sending was still on its way.
        error => !(isRepeated && isDuplicate(error)) && Promise.reject(error),
      );
      if (isTaken) return;
    }
    const change = changedSince(id, content);
    if (change) await correct(change);
  });

/** Stores new rows, each with its school and the id from `useNewEntry`. */
export function storeRows<T extends TableName>(
  table: T,
  rows: readonly RowOf<T>[],
  {
    key = 'id',
    isFixed = false,
    correct = (match, change) => updateRow(table, match, change),
  }: {
    /** The column that holds the id. */
    key?: string;
    /** Nobody may change such rows: a corrected one takes the place of the one that has arrived. */
    isFixed?: boolean;
    /** For rows that are put right in a way of their own. */
    correct?: (match: Partial<StoredRow<T>>, change: Partial<StoredRow<T>>) => Promise<unknown>;
  } = {},
): Promise<void> {
  const entries = rows.map(row => [String(new Map(Object.entries(row)).get(key)), row] as const);
  const repeated = entries.filter(([id]) => sentOf(id).length > 0);
  const insert = async (added: typeof entries) => {
    if (added.length === 0) return;
    const reply = await anyTable(table).insert(added.map(([, row]) => row));
    if (reply.error) throw failureOf(reply);
  };
  return untilStored(entries, async () => {
    const ids = repeated.map(([id]) => id);
    const found = ids.length > 0 ? rowsOf(await anyTable(table).select(key).in(key, ids)) : [];
    const stored = new Set(found.map(row => String((row as unknown as Record<string, unknown>)[key])));
    try {
      await insert(entries.filter(([id]) => !stored.has(id)));
    } catch (error) {
      // A number or name that must be unique may be somebody else's.
      if (ids.length === 0 || !isDuplicate(error) || !/_pkey\b/.test(String(error))) throw error;
      // Their first sending was still on its way, or who made them may not read them.
      for (const id of ids) stored.add(id);
      await insert(entries.filter(([id]) => !stored.has(id)));
    }
    for (const [id, row] of repeated) {
      const change = stored.has(id) && changedSince(id, row);
      if (!change) continue;
      const { id_sekolah } = row as { id_sekolah?: string };
      const match = { id_sekolah, [key]: id } as unknown as Partial<StoredRow<T>>;
      if (isFixed) {
        changedRows(await anyTable(table).delete().match(match).select(key), GONE);
        await insert([[id, row]]);
      } else await correct(match, change as Partial<StoredRow<T>>);
    }
  });
}
