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
  work: (item: Item, index: number) => Result,
  onProgress?: (percent: number) => void,
): Promise<Result[]> {
  const results: Result[] = [];
  let end = performance.now() + SLICE_MS;
  for (const [index, item] of items.entries()) {
    if (performance.now() > end) {
      onProgress?.((index / items.length) * 100);
      await pause();
      end = performance.now() + SLICE_MS;
    }
    results.push(work(item, index));
  }
  return results;
}
