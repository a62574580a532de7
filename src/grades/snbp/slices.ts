/** As long as nobody notices that the page was busy. */
const SLICE_MS = 24;

/** Lets the page draw and answer. A timer would rest for 4 ms each time: seconds, over a large school. */
const pause = () =>
  new Promise<void>(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

/** Works through a long list, and lets the page draw and answer in between. */
export async function mapInSlices<Item, Result>(
  items: readonly Item[],
  work: (item: Item) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  let end = performance.now() + SLICE_MS;
  for (const item of items) {
    if (performance.now() > end) {
      await pause();
      end = performance.now() + SLICE_MS;
    }
    results.push(work(item));
  }
  return results;
}

const ON_THE_WAY = 4;

/**
 * Answers in the order in which they were asked for, with the next ones on their way: one after another, requests on a
 * slow line mostly wait. `ask` answers null when there is nothing more to ask for.
 */
export async function* askAhead<Answer>(
  ask: (turn: number) => PromiseLike<Answer> | null,
): AsyncGenerator<Answer> {
  const asked: Promise<Answer>[] = [];
  for (let turn = 0; ; ) {
    while (asked.length < ON_THE_WAY) {
      const next = ask(turn);
      if (!next) break;
      const answer = Promise.resolve(next);
      // Its failure is met in its own turn.
      answer.catch(() => undefined);
      asked.push(answer);
      turn += 1;
    }
    const first = asked.shift();
    if (!first) return;
    yield await first;
  }
}
