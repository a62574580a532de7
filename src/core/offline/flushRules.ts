import { showNumber } from '@/ui/numbers';
import { serverTime } from '../backend/clock';
import { isNetworkError } from '../backend/filters';
import { groupBy } from '../lib/groupBy';
import { messageOf } from '../lib/text';
import { type AnyRow, isFilled, MADE_AT, recordKey } from './naturalKeys';
import type { KeptRow } from './naturalKeyWriter';
import type { OfflineQueueItem, PlainWrite } from './queueStore';

export const MAX_ATTEMPTS = 5;
const DAY_MS = 86_400_000;
const CONFLICT = 'CONFLICT:';
const SET_ASIDE = 'DEAD_LETTER: ';
export const GONE = 'Data yang diubah sudah dihapus dari server.';
export const CLOSED =
  'Data ini sudah diubah orang lain atau ditutup, jadi perubahan dari perangkat ini tidak disimpan.';

/** Without the gaps that older versions stored: one of them would stop every flush. */
export const payloadRows = (item: Pick<OfflineQueueItem, 'payload'>): AnyRow[] =>
  [item.payload].flat().filter(Boolean);

/** When a row was written, by this device's clock: that of its press, unless it says so itself. */
const madeAt = (row: AnyRow, { table, timestamp }: OfflineQueueItem): string =>
  new Date((row[MADE_AT[table] ?? ''] as string | undefined) ?? timestamp).toISOString();

/** The rows as they are sent: where the newer record holds, they say when they were made, by the server's clock. */
export function sentRows(item: OfflineQueueItem): AnyRow[] {
  const rows = payloadRows(item);
  const column = MADE_AT[item.table];
  // An update is of its own moment, whatever it changes.
  if (!column || (item.action === 'update' && column === 'created_at')) return rows;
  return rows.map(row => ({ ...row, [column]: serverTime(madeAt(row, item)).toISOString() }));
}

export const isSetAside = (item: OfflineQueueItem): boolean => (item.retryCount ?? 0) >= MAX_ATTEMPTS;

export const isHeldConflict = (item: OfflineQueueItem): boolean =>
  item.lastError?.startsWith(SET_ASIDE + CONFLICT) ?? false;

/** Whether others have settled at the school what a write was about: sent again, it would be refused for ever. */
export const isOvertaken = (item: OfflineQueueItem): boolean =>
  isHeldConflict(item) || [GONE, CLOSED].some(reason => item.lastError === SET_ASIDE + reason);

const TEXTS = ['materi_kegiatan', 'isi', 'catatan_guru'];
const VERDICTS = ['status_guru', 'status_kehadiran'];

/** What its user has written, where others have settled it: nothing else shows it by then, and it may be right. */
export function wordsOf(item: OfflineQueueItem): string {
  if (!isOvertaken(item)) return '';
  const rows = payloadRows(item);
  if (!isLessonRoll(item)) {
    const valuesOf = (columns: string[]) => columns.map(column => rows[0]?.[column]).filter(isFilled);
    const verdicts = valuesOf(VERDICTS).map(value => String(value).replaceAll('_', ' '));
    // The journal's own lines on attendance are none of its author's words.
    const texts = valuesOf(TEXTS).map(text => String(text).split('\n[KEHADIRAN]')[0]!);
    return [...verdicts, ...texts].join(' · ').replace(/^\[[A-Z_]+\] /gm, '');
  }
  const marks = groupBy(rows, ({ status }) => String(status));
  return [...marks]
    .map(([status, some]) =>
      status === 'Hadir' ? `Hadir: ${some.length}` : `${status}: ${some.map(({ nama }) => nama).join(', ')}`,
    )
    .join('. ');
}

const TAKEN =
  'Presensi pelajaran ini sudah tercatat di sekolah dan tidak diganti. Yang keliru di sana dapat diperbaiki di Rekap Data, tombol Matriks Absen.';

/** Why the school has refused a write, in words for whoever made it. */
export function refusalOf(item: OfflineQueueItem): string {
  const { lastError = '', undecided } = item;
  if (isHeldConflict(item)) return TAKEN;
  if (!undecided) return messageOf(lastError.replace(SET_ASIDE, '').trim());
  const names = payloadRows(item).map(({ nis, nama, skor }) => {
    const mark = showNumber(undecided[String(nis)] ?? null);
    return `${nama} ${mark} (LJK ${showNumber(Number(skor))})`;
  });
  return `Buku nilai sudah berisi nilai lain, yang dipertahankan: ${names.join(', ')}.`;
}

/** Longer after every failure, and never the same for all phones of a school. */
function backoff(attempts: number): number {
  return Math.min(2 ** attempts * 2000, 60_000) + Math.floor(Math.random() * 1000);
}

/** The item after a failed attempt. Only the backend's refusals set it aside: a bad connection passes. */
export function afterFailure(item: OfflineQueueItem, error: unknown, now = Date.now()): OfflineQueueItem {
  const message = (error as { message?: string } | null)?.message ?? String(error);
  const attempts = (item.retryCount ?? 0) + 1;
  const retryCount = message.startsWith(CONFLICT)
    ? MAX_ATTEMPTS
    : Math.min(attempts, isNetworkError(error) ? MAX_ATTEMPTS - 1 : MAX_ATTEMPTS);
  const setAside = retryCount === MAX_ATTEMPTS;
  return {
    ...item,
    retryCount,
    nextRetryTimestamp: now + (setAside ? DAY_MS : backoff(retryCount)),
    lastError: setAside ? SET_ASIDE + message : message,
  };
}

/** The item once it is known that somebody else was faster: whether it still holds is for its user to say. */
export const overtaken = (item: OfflineQueueItem): OfflineQueueItem => ({
  ...item,
  retryCount: MAX_ATTEMPTS,
  lastError: SET_ASIDE + CLOSED,
});

/** The write that says elsewhere that an item's rows have arrived, for some of its students. */
export function receiptOf(
  { id, module, ownerAuthId, timestamp, receipt }: OfflineQueueItem,
  isMeant: (row: AnyRow) => boolean = () => true,
): OfflineQueueItem[] {
  const payload = receipt?.payload.filter(isMeant) ?? [];
  if (!receipt || payload.length === 0) return [];
  const { table } = receipt;
  const attempts = { retryCount: 0, nextRetryTimestamp: 0 };
  return [
    { id: `${id}_tanda`, module, table, action: 'insert', payload, ownerAuthId, timestamp, ...attempts },
  ];
}

/**
 * What is left of worked out marks where the book of grades has others: nothing more is sent until their sender has said
 * which ones hold.
 */
export function keptOf(item: OfflineQueueItem, kept: readonly KeptRow[]): OfflineQueueItem[] {
  const others = kept.filter(({ row, stored }) => Number(row.skor) !== Number(stored.skor));
  if (!item.seen || others.length === 0) return [];
  const undecided = Object.fromEntries(others.map(({ row, stored }) => [row.nis, Number(stored.skor)]));
  const isOpen = ({ nis }: AnyRow) => Object.hasOwn(undecided, String(nis));
  return [
    {
      ...item,
      payload: payloadRows(item).filter(isOpen),
      ...(item.receipt && { receipt: { ...item.receipt, payload: item.receipt.payload.filter(isOpen) } }),
      undecided,
      retryCount: MAX_ATTEMPTS,
    },
  ];
}

function recordName(table: string, row: AnyRow): string | null {
  const key = recordKey(table, row);
  return key && JSON.stringify([key.column, row[key.column], ...Object.values(key.shared)].map(String));
}

const recordNames = (item: OfflineQueueItem): string[] =>
  payloadRows(item).flatMap(row => recordName(item.table, { ...row, ...item.matchQuery }) ?? []);

/** Rows that the backend refuses as long as the row they refer to hasn't arrived. */
const PARENTS: Record<string, { table: string; column: string }> = {
  ljk_hasil: { table: 'ljk_ujian', column: 'ujian_id' },
};

function lacksParent(item: OfflineQueueItem, onTheirWay: readonly OfflineQueueItem[]): boolean {
  const parent = PARENTS[item.table];
  if (!parent) return false;
  const coming = onTheirWay.filter(({ table }) => table === parent.table).flatMap(payloadRows);
  return payloadRows(item).some(row => coming.some(({ id }) => id === row[parent.column]));
}

/**
 * Whether an item must stay behind earlier ones of its owner that are still on their way. An update or delete would
 * find nothing before its insert; a second save of the same record would be overwritten by the late first one.
 */
export function mustWait(item: OfflineQueueItem, onTheirWay: readonly OfflineQueueItem[]): boolean {
  if (lacksParent(item, onTheirWay)) return true;
  const earlier = onTheirWay.filter(other => other.table === item.table);
  if (item.action === 'update' || item.action === 'delete') return earlier.length > 0;
  const taken = new Set(earlier.flatMap(recordNames));
  return recordNames(item).some(name => taken.has(name));
}

/** A missing value would widen the match, or let it find nothing and pass for done. */
function isMatch(match: AnyRow | null | undefined): match is AnyRow {
  const values = Object.values(match ?? {});
  return values.length > 0 && values.every(value => value !== undefined && value !== null);
}

/** The rows that an update or delete applies to. */
export function matchOf({ action, payload, matchQuery }: OfflineQueueItem): AnyRow {
  if (isMatch(matchQuery)) return matchQuery;
  const row = Array.isArray(payload) ? null : payload;
  if (action === 'delete') {
    if (isMatch(row)) return row;
    throw new Error('matchQuery or payload object is required for delete');
  }
  if (!row?.id) throw new Error('matchQuery or payload.id is required for update');
  // Two schools may hold the same id, and some accounts reach both.
  return row.id_sekolah ? { id: row.id, id_sekolah: row.id_sekolah } : { id: row.id };
}

const LESSON_COLUMNS = ['id_sekolah', 'kelas', 'mapel', 'tanggal'] as const;

/** The one lesson that all rows of an attendance batch belong to. */
export function lessonOf(rows: readonly AnyRow[]): AnyRow {
  const first = rows[0];
  const isConsistent =
    first &&
    LESSON_COLUMNS.every(column => first[column]) &&
    rows.every(row => row.nis && LESSON_COLUMNS.every(column => row[column] === first[column]));
  if (!isConsistent) {
    throw new Error(
      'Presensi offline tidak memiliki identitas kelas/mapel/tanggal yang konsisten. Periksa antrean sebelum sinkronisasi.',
    );
  }
  return Object.fromEntries(LESSON_COLUMNS.map(column => [column, first[column]]));
}

export const isLessonRoll = (item: PlainWrite): boolean =>
  item.module === 'akademik' && item.table === 'absensi' && (item.action ?? 'insert') === 'insert';

/** The attendance of one lesson as this user has saved it before. */
export const isRollOf =
  (lesson: AnyRow | undefined, owner: string | null) =>
  (item: OfflineQueueItem): boolean =>
    item.ownerAuthId === owner &&
    isLessonRoll(item) &&
    LESSON_COLUMNS.every(column => payloadRows(item)[0]?.[column] === lesson?.[column]);

/** The queue without what was still to be decided about these marks. */
export function withoutUndecided(
  items: readonly OfflineQueueItem[],
  table: string,
  rows: readonly AnyRow[],
): OfflineQueueItem[] {
  const decided = new Set(rows.map(row => recordName(table, row)));
  return items.flatMap(item => {
    if (!item.undecided) return item;
    const payload = payloadRows(item).filter(row => !decided.has(recordName(item.table, row)));
    return payload.length > 0 ? { ...item, payload } : [];
  });
}

/** Scores of one exam come sheet by sheet, and are one write: what there is to decide about them is decided once. */
function withScores(items: readonly OfflineQueueItem[], added: OfflineQueueItem): OfflineQueueItem[] {
  const evaluationOf = (item: OfflineQueueItem) =>
    JSON.stringify([item.ownerAuthId, recordKey(item.table, payloadRows(item)[0] ?? {})?.shared]);
  const isSame = (item: OfflineQueueItem) =>
    item.seen && !isSetAside(item) && evaluationOf(item) === evaluationOf(added);
  const scores = [...items.filter(isSame), added];
  const latest = (rows: AnyRow[]) => [...new Map(rows.map(row => [row.nis, row])).values()];
  const receipts = latest(scores.flatMap(({ receipt }) => receipt?.payload ?? []));
  const others = withoutUndecided(items, added.table, payloadRows(added)).filter(item => !isSame(item));
  return [
    ...others,
    {
      ...added,
      payload: latest(scores.flatMap(payloadRows)),
      seen: Object.assign({}, ...scores.map(({ seen }) => seen)),
      ...(added.receipt && { receipt: { ...added.receipt, payload: receipts } }),
    },
  ];
}

/**
 * The queue with one write more. A lesson that is saved again takes the place of its first save, whose rows keep their
 * ids: by them the school knows them, should they have arrived without an answer. A mark that is the same is still that of the
 * first press: of this moment, it would undo what somebody has corrected since.
 */
export function withWrite(
  items: readonly OfflineQueueItem[],
  added: OfflineQueueItem,
): readonly OfflineQueueItem[] {
  if (added.seen) return withScores(items, added);
  const rows = payloadRows(added);
  const replaced = isLessonRoll(added) ? items.filter(isRollOf(rows[0], added.ownerAuthId)) : [];
  if (replaced.length === 0) return [...items, added];
  const before = new Map(
    replaced.flatMap(item =>
      payloadRows(item).map(row => [row.nis, { ...row, updated_at: madeAt(row, item) }] as const),
    ),
  );
  const payload = rows.map(row => {
    const former: AnyRow | undefined = before.get(row.nis);
    if (!former) return row;
    return { ...row, id: former.id, ...(row.status === former.status && { updated_at: former.updated_at }) };
  });
  const formerIds = [
    ...new Set(replaced.flatMap(item => [...(item.formerIds ?? []), ...payloadRows(item).map(idOf)])),
  ];
  return [...items.filter(item => !replaced.includes(item)), { ...added, payload, formerIds }];
}

const idOf = ({ id }: AnyRow) => String(id);

/** A lesson whose answer was lost has new ids once its page was closed: nothing of it is left to send. */
export const saysTheSame = (rows: readonly AnyRow[], stored: readonly AnyRow[]): boolean =>
  rows.every(row => stored.some(({ nis, status }) => nis === row.nis && status === row.status));

/** The lesson's own rows don't count: they are left from an attempt whose answer was lost. */
export function refuseTakenLesson(
  rows: readonly AnyRow[],
  stored: readonly AnyRow[],
  formerIds: readonly string[] = [],
): void {
  const own = new Set([...formerIds, ...rows.map(idOf)]);
  if (stored.some(row => !own.has(idOf(row)))) {
    throw new Error(
      `${CONFLICT} Presensi kelas/mapel/tanggal sudah ada di server. Antrean ditahan agar tidak membuat duplikat atau menimpa data.`,
    );
  }
}
