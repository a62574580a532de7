/*
 * Tries out what `readAnew` answers when the school's data changes, fails or stays away after a
 * screen has shown it. `show` puts queries on that screen through real observers, because only
 * active queries with data are looked at. A test then alters `school`, from which the same query
 * functions read, and compares the result. Queries and observers are made anew for each case,
 * while the query client and the online state are shared by all of them.
 */
import { onlineManager, QueryObserver } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AROUND_THE_WORK, queryClient } from './queryClient';
import { look, type RestsOn, readAnew } from './readAnew';

/** What the school says, by the query's name; a text that begins with "!" is a failure. */
let school: Record<string, unknown>;
const closed: (() => void)[] = [];
let minute = Date.now();

async function show(name: string, options = {}) {
  // `school` is looked up at each call, so whatever a test puts there later is what the next read
  // brings.
  const read = async () => {
    const answer = school[name];
    if (answer instanceof Promise) return answer;
    if (String(answer).startsWith('!')) throw new Error(String(answer).slice(1));
    return answer;
  };
  const observer = new QueryObserver(queryClient, {
    queryKey: [name],
    queryFn: read,
    retry: false,
    ...options,
  });
  closed.push(observer.subscribe(() => undefined));
  await vi.waitFor(() => expect(observer.getCurrentResult().isSuccess).toBe(true));
}

// Only `Date` stands still. Real timers go on, which `vi.waitFor` and the 50 ms pause for drawing
// in `readAnew` need.
beforeEach(async () => {
  minute += 60_000;
  // Each case comes a minute later than the one before, whose last press is forgotten.
  vi.useFakeTimers({ toFake: ['Date'], now: minute });
  school = { marks: new Map([['1', 12]]), bell: 1, list: 'all' };
  await show('marks');
  await show('list');
  await show('bell', AROUND_THE_WORK);
});
afterEach(() => {
  for (const close of closed.splice(0)) close();
  queryClient.clear();
  vi.useRealTimers();
});

// Without `restsOn`, `marks` and `list` are compared by value, and `bell` is left out by its meta.
// Keys narrow the reading to their queries, and an empty list reads nothing. A function has
// everything read, but only a different result of its own counts as `changed`. A change is
// reported before any failure, as the last case shows.
test.each<[string, change: object, found: string, restsOn?: RestsOn]>([
  ['nothing new', { marks: new Map([['1', 12]]) }, 'same'],
  ['a corrected mark', { marks: new Map([['1', 95]]) }, 'changed'],
  ['news of the frame', { bell: 2 }, 'same'],
  ['another list behind a slip', { list: 'more' }, 'same', [['marks']]],
  ['another mark on a slip', { marks: new Map() }, 'changed', [['marks']]],
  ['another list around a letter', { list: 'more' }, 'same', () => queryClient.getQueryData(['marks'])],
  ['another mark in a letter', { marks: new Map() }, 'changed', () => queryClient.getQueryData(['marks'])],
  ['a stored file', { marks: new Map(), list: '' }, 'same', []],
  ['no line', { marks: '!Failed to fetch' }, 'offline'],
  ['a refusal', { marks: '!permission denied' }, 'failed'],
  ['a corrected mark beside a refusal', { marks: new Map(), list: '!permission denied' }, 'changed'],
])('%s', async (_, change, found, restsOn) => {
  Object.assign(school, change);
  expect(await readAnew(restsOn)).toBe(found);
});

// For a query with `needsAnswer`, an error that has a `status` proves that the line is there, and
// this is judged before the check for network errors. The `TypeError` has none and ends as
// `offline`.
test.each([
  ['an answer with an error', Object.assign(new Error('Unavailable'), { status: 503 }), 'failed'],
  ['a dead line', new TypeError('Failed to fetch'), 'offline'],
])('%s holds up a report card, or doesn’t', async (_, error, found) => {
  school.card = 'marks';
  await show('card', { meta: { needsAnswer: true } });
  school.card = Promise.reject(error);
  expect(await readAnew([['card']], true)).toBe(found);
});

test('a device that knows of no line answers at once, and one that loses it while reading', async () => {
  // `readAnew` runs up to its first wait at once, so it already listens for the lost line when the
  // next statement takes it away.
  const answer = readAnew();
  onlineManager.setOnline(false);
  expect(await answer).toBe('offline');
  expect(await readAnew()).toBe('offline');
  onlineManager.setOnline(true);
});

test('whoever was shown the newest goes on with it, and is told of what comes later', async () => {
  for (const text of ['first', 'second']) {
    school.list = text;
    expect(await readAnew()).toBe('changed');
    school.list = `${text}, read by nobody`;
    // The second press comes within 20 seconds and reads nothing. It also uses up the memory of
    // what was shown, so the next round reads again.
    expect(await readAnew()).toBe('same');
  }
  school.list = 'third';
  expect(await readAnew()).toBe('changed');
  // 60 seconds are beyond those 20, so `fourth` is read.
  vi.setSystemTime(Date.now() + 60_000);
  school.list = 'fourth';
  expect(await readAnew()).toBe('changed');
});

test('a paper waits five seconds for the line, and one that was shown anew is had as it was seen', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'], now: minute });
  school.list = new Promise(() => undefined);
  const paper = readAnew([['list']], true);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await paper).toBe('offline');
  vi.useFakeTimers({ toFake: ['Date'], now: minute });
  await queryClient.cancelQueries();
  school.list = 'a payment';
  expect(await readAnew([['list']], true)).toBe('changed');
  // For a paper the 20 seconds don't count: even after five minutes, and with `five more` in the
  // cache, the answer is `same`. Only the call after it reads again and finds `six`.
  vi.setSystemTime(minute + 300_000);
  school.list = 'five more';
  await queryClient.refetchQueries();
  expect(await readAnew([['list']], true)).toBe('same');
  school.list = 'six';
  expect(await readAnew([['list']], true)).toBe('changed');
});

test('an answer to what the screen said before it was read again by itself is asked for once more', async () => {
  for (const restsOn of [undefined, [['marks']], () => queryClient.getQueryData(['marks'])]) {
    const asked = look(restsOn);
    // Using `restsOn` itself as the mark gives every round a value that differs from the last. The
    // refetch brings it into the cache, so only the earlier `look` still knows the old one.
    school.marks = new Map([['1', restsOn]]);
    await queryClient.refetchQueries();
    expect(await readAnew(asked)).toBe('changed');
    expect(await readAnew(look(restsOn))).toBe('same');
  }
});

test('whoever was shown the newest of one paper is told of another', async () => {
  school = { ...school, marks: new Map(), list: 'more' };
  expect(await readAnew([['marks']])).toBe('changed');
  // `list` wasn't among the queries shown a moment ago. If it passed as just read, its old value
  // would be compared with itself and give `same`.
  expect(await readAnew([['list']])).toBe('changed');
  expect(await readAnew([['list']])).toBe('same');
});
