import type { PostgrestClient } from '@supabase/postgrest-js';
import { supabase } from '../backend/client';
import type { Database, Json } from '../backend/database.types';
import { type BackendError, chunked, failureOf } from '../backend/paged';
import {
  type AnyRow,
  foundBy,
  isFilled,
  MADE_AT,
  OFFLINE_NATURAL_KEYS,
  type RecordKey,
  recordKey,
  type SeenMarks,
  UPSERTED_TABLES,
} from './naturalKeys';

type Tables = Database['public']['Tables'];
export type TableName = keyof Tables & string;
export type RowOf<T extends TableName> = Tables[T]['Insert'];

/** For code that learns its table only at run time; callers give rows of the generated types. */
export const anyTable = (name: string) => (supabase as unknown as PostgrestClient).from(name);

/** A reply that is none of a failure. */
export function settled<Reply extends { error: BackendError | null; status: number }>(reply: Reply): Reply {
  if (reply.error) throw failureOf({ ...reply, error: reply.error });
  return reply;
}

const UPDATES_IN_FLIGHT = 15;

interface Group extends RecordKey {
  rows: Map<string, AnyRow>;
}

function groupRows(table: string, rows: readonly AnyRow[]): { groups: Group[]; keyless: AnyRow[] } {
  const groups = new Map<string, Group>();
  const keyless: AnyRow[] = [];
  for (const row of rows) {
    const key = recordKey(table, row);
    if (!key) {
      keyless.push(row);
      continue;
    }
    const name = JSON.stringify([key.column, ...Object.values(key.shared).map(String)]);
    const group = groups.get(name) ?? { ...key, rows: new Map() };
    const value = String(row[key.column]);
    group.rows.set(value, { ...group.rows.get(value), ...row });
    groups.set(name, group);
  }
  return { groups: [...groups.values()], keyless };
}

async function insertRows(table: string, rows: readonly AnyRow[]): Promise<void> {
  if (rows.length === 0) return;
  settled(await anyTable(table).insert([...rows]));
}

/** What the school has of a group already, by the column that tells its rows apart. */
async function storedRows(table: string, { column, shared, rows }: Group): Promise<Map<string, AnyRow>> {
  const columns = [column, MADE_AT[table], table === 'nilai' && 'skor'].filter(Boolean).join();
  const stored = new Map<string, AnyRow>();
  for (const values of chunked([...rows.keys()], 150)) {
    const { data } = settled(await anyTable(table).select(columns).match(shared).in(column, values));
    for (const row of data as unknown as AnyRow[]) stored.set(String(row[column]), row);
  }
  return stored;
}

function isOutdated(table: string, row: AnyRow, stored: AnyRow | undefined): boolean {
  const time = MADE_AT[table];
  if (!time || !isFilled(row[time]) || !isFilled(stored?.[time])) return false;
  // They may name their zones in different ways.
  return Date.parse(String(stored?.[time])) > Date.parse(String(row[time]));
}

/** Whether somebody has given a student another mark than the one that is sent or was known. */
const isForeign = (row: AnyRow, stored: AnyRow | undefined, seen: SeenMarks) =>
  isFilled(stored?.skor) &&
  ![row.skor, ...(seen[String(row.nis)] ?? [])].map(Number).includes(Number(stored?.skor));

/** A row that isn't written, since the school has something else that holds. */
export interface KeptRow {
  row: AnyRow;
  stored: AnyRow;
}

/** Marks that were worked out give way to all that their sender didn't know. */
async function withoutForeign(
  table: string,
  rows: readonly AnyRow[],
  seen: SeenMarks,
  kept: KeptRow[],
): Promise<readonly AnyRow[]> {
  const { groups, keyless } = groupRows(table, rows);
  const current = await Promise.all(
    groups.map(async group => {
      const stored = await storedRows(table, group);
      return [...group.rows].flatMap(([value, row]): AnyRow[] => {
        const other = stored.get(value);
        if (!isOutdated(table, row, other) && !isForeign(row, other, seen)) return [row];
        kept.push({ row, stored: other! });
        return [];
      });
    }),
  );
  return [...current.flat(), ...keyless];
}

async function updateRow(table: string, { column, shared }: Group, row: AnyRow): Promise<void> {
  const { id, ...values } = row;
  settled(
    await anyTable(table)
      .update(column === 'id' ? row : values)
      .match({ ...shared, [column]: row[column] }),
  );
}

async function upsertRows(table: string, rows: readonly AnyRow[]): Promise<AnyRow[]> {
  const key = OFFLINE_NATURAL_KEYS[table]!;
  // A statement can't change a row twice: of two values for one key the later holds.
  const latest = new Map<string, AnyRow>();
  for (const { id: _, ...row } of rows) {
    const name = JSON.stringify(
      key.map(column => (row[column] == null ? null : foundBy(column, row[column]))),
    );
    latest.set(name, { ...latest.get(name), ...row });
  }
  const written = [...latest.values()];
  if (written.length > 0) settled(await anyTable(table).upsert(written, { onConflict: key.join() }));
  return written;
}

/**
 * Stores prayers without reading the book, since students who keep it may not know why somebody is excused. Resolves to
 * what the school has taken. Of a prayer that it has already
 * - `semua`: replaces the record
 * - `lama`: replaces an older one
 * - `tidak`: leaves it
 */
export async function writePrayers<Row extends { id_sekolah?: unknown }>(
  rows: readonly Row[],
  p_ganti: 'semua' | 'lama' | 'tidak',
): Promise<Row[]> {
  if (rows.length === 0) return [];
  const asked = { p_id_sekolah: String(rows[0]!.id_sekolah), p_baris: rows as unknown as Json, p_ganti };
  const taken = new Set(settled(await supabase.rpc('catat_sholat', asked)).data);
  return rows.filter((_, index) => taken.has(index + 1));
}

/** `writeByNaturalKey` for rows whose table is known only at run time. Those that give way to others are added to `kept`. */
export async function writeRows(
  table: string,
  rows: readonly AnyRow[],
  seen?: SeenMarks,
  kept: KeptRow[] = [],
): Promise<AnyRow[]> {
  // A mark without a student belongs to nobody.
  const wanted = table === 'nilai' ? rows.filter(row => isFilled(row.nis)) : rows;
  if (table === 'log_sholat') return writePrayers(wanted, 'lama');
  if (UPSERTED_TABLES.includes(table))
    return upsertRows(table, seen ? await withoutForeign(table, wanted, seen, kept) : wanted);
  const { groups, keyless } = groupRows(table, wanted);
  const written = [...keyless];
  for (const group of groups) {
    const stored = await storedRows(table, group);
    const added = [...group.rows].filter(([value]) => !stored.has(value)).map(([, row]) => row);
    const changed = [...group.rows]
      .filter(([value, row]) => stored.has(value) && !isOutdated(table, row, stored.get(value)))
      .map(([, row]) => row);
    await insertRows(table, added);
    for (const slice of chunked(changed, UPDATES_IN_FLIGHT)) {
      await Promise.all(slice.map(row => updateRow(table, group, row)));
    }
    written.push(...added, ...changed);
  }
  await insertRows(table, keyless);
  return written;
}

/**
 * Writes rows so that writing them again updates them instead of adding copies. New rows of a group go out in one
 * request: a class is stored whole or not at all. Resolves to the rows that were written; one on which the school knows
 * something newer isn't. Throws the backend's first error.
 */
export function writeByNaturalKey<T extends TableName>(
  table: T,
  payload: RowOf<T> | readonly (RowOf<T> | null | undefined)[],
): Promise<AnyRow[]> {
  return writeRows(table, [payload].flat().filter(Boolean) as AnyRow[]);
}
