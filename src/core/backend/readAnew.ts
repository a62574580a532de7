import { onlineManager, type Query, type QueryKey } from '@tanstack/react-query';
import { isSameValue } from '../lib/changes';
import { isNetworkError } from './filters';
import { queryClient } from './queryClient';

/** Whoever was just shown the newest presses once more, and needn't wait again. */
const SECOND_PRESS_MS = 20_000;
/** Somebody waits for the paper, and it may say that it is old. */
const PAPER_PATIENCE_MS = 5000;
/** By then the screen shows what has just been read. */
const DRAWN_MS = 50;
const LATE = Symbol();
let shown: { at: number; queries: readonly Query[] } | null = null;

/**
 * What a paper or message rests on, where that isn't all that is in sight:
 * - the keys of its queries: the list behind a slip needn't be read again for it, and a stored file rests on nothing;
 * - or what goes out, as `useNewest` has it: then others may have changed whatever else the screen shows.
 */
export type RestsOn = readonly QueryKey[] | (() => unknown) | Look;

/** What the screen said at a moment. */
interface Look {
  seen: readonly { query: Query; before: unknown }[];
  goesOut: (() => unknown) | null;
  wanted: unknown;
}

export type ReadAnew = (
  restsOn?: RestsOn,
  isForPaper?: boolean,
) => Promise<'same' | 'changed' | 'offline' | 'failed'>;

const isInSight = (query: Query) => query.isActive() && query.state.data !== undefined;

/**
 * For `restsOn`, of what is agreed to later than it is shown: a preview, a question. The screen behind it goes on with the
 * school, and says something else by then.
 */
export function look(restsOn?: RestsOn): Look {
  if (restsOn && 'seen' in restsOn) return restsOn;
  const cache = queryClient.getQueryCache();
  const goesOut = typeof restsOn === 'function' ? restsOn : null;
  const inSight =
    typeof restsOn === 'object'
      ? restsOn.flatMap(queryKey => cache.findAll({ queryKey, predicate: isInSight }))
      : cache.findAll({ predicate: query => isInSight(query) && !query.meta?.isAroundTheWork });
  return {
    seen: inSight.map(query => ({ query, before: query.state.data })),
    goesOut,
    wanted: goesOut?.(),
  };
}

/** A request that begins on a lost line waits for the next one, without an end. */
function whileOnline(work: Promise<unknown>): Promise<unknown> {
  let stop = () => {};
  const lost = new Promise(resolve => {
    stop = onlineManager.subscribe(isOnline => isOnline || resolve(undefined));
  });
  return Promise.race([work, lost]).finally(stop);
}

/**
 * Reads again all that is in sight: a screen may have been open for minutes, while others work in the same records.
 * - `same`: what its caller holds is true at this moment.
 * - `changed`: the screen shows the newest already, and its user has to look at it first.
 * - `offline`: nobody can know.
 * - `failed`: the school has refused the question.
 *
 * A paper doesn't wait for long. Whoever has been shown the newest for it gets the next one as he saw it, however long he has
 * looked: where a payment comes in every minute he would never get any.
 */
export const readAnew: ReadAnew = async (restsOn, isForPaper = false) => {
  const { seen, goesOut, wanted } = look(restsOn);
  if (seen.length === 0) return 'same';
  const last = shown;
  shown = null;
  // Another paper rests on other answers.
  const wasShown = last !== null && seen.every(({ query }) => last.queries.includes(query));
  if (wasShown && isForPaper) return 'same';
  const isJustRead = wasShown && Date.now() - last.at < SECOND_PRESS_MS;
  const failures: unknown[] = [];
  let isLate = false;
  let isRefused = false;
  if (!isJustRead && onlineManager.isOnline()) {
    const reading = Promise.all(
      seen.map(({ query }) =>
        query.fetch(undefined, { cancelRefetch: true }).catch(error => {
          failures.push(error);
          // The line is there: older marks on a report card would be false ones.
          isRefused ||= query.meta?.needsAnswer === true && Boolean((error as { status?: number }).status);
        }),
      ),
    );
    const patience = new Promise(resolve => {
      if (isForPaper) setTimeout(resolve, PAPER_PATIENCE_MS, LATE);
    });
    isLate = (await whileOnline(Promise.race([reading, patience]))) === LATE;
  }
  if (seen.some(({ query, before }) => !isSameValue(before, query.state.data))) {
    if (goesOut) await new Promise(done => setTimeout(done, DRAWN_MS));
    if (!goesOut || !isSameValue(wanted, goesOut())) {
      shown = { at: Date.now(), queries: seen.map(({ query }) => query) };
      return 'changed';
    }
  }
  if (isRefused && onlineManager.isOnline()) return 'failed';
  if (isLate || !onlineManager.isOnline() || failures.some(isNetworkError)) return 'offline';
  return failures.length > 0 ? 'failed' : 'same';
};
