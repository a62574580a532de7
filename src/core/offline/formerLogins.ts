import { supabase } from '../backend/client';
import { READING, rowsOf } from '../backend/paged';
import { isHeldConflict, payloadRows } from './flushRules';
import type { AnyRow } from './naturalKeys';
import { changeQueue, type OfflineQueueItem } from './queueStore';

/** The columns by which rows name a member of staff. */
const COLUMNS = /^(username.*|pembuat_username|id_guru|guru_bk_id)$/;

/** Logins on this device that aren't the user's: they are asked about once a page. */
const others = new Set<string>();

/**
 * Offices delete logins and make them anew. What waits here under a former one of the user, as the school knows him, becomes
 * his again; what others have written stays theirs.
 */
export async function takeUpFormerLogins(owner: string, waiting: readonly OfflineQueueItem[]): Promise<void> {
  const found = waiting.map(({ ownerAuthId }) => ownerAuthId).filter(id => id !== owner);
  if (found.every(id => others.has(owner + id))) return;
  const former = new Map(
    rowsOf(await supabase.rpc('login_terdahulu', undefined, READING)).map(row => [row.auth_id, row]),
  );
  for (const id of found) if (!former.has(id)) others.add(owner + id);
  if (!found.some(id => former.has(id))) return;
  await changeQueue(items =>
    items.map(item => {
      const login = former.get(item.ownerAuthId);
      if (!login) return item;
      const named = (row: AnyRow): AnyRow =>
        Object.fromEntries(
          Object.entries(row).map(([column, value]) => [
            column,
            value === login.lama && COLUMNS.test(column) ? login.baru : value,
          ]),
        );
      const { payload, matchQuery, undecided } = item;
      return {
        ...item,
        ownerAuthId: owner,
        payload: Array.isArray(payload) ? payloadRows(item).map(named) : named(payload),
        ...(matchQuery && { matchQuery: named(matchQuery) }),
        // A login without an account was refused everything.
        ...(!undecided && !isHeldConflict(item) && { retryCount: 0, nextRetryTimestamp: 0 }),
      };
    }),
  );
}
