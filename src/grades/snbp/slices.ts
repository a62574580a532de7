/** As long as nobody notices that the page was busy. */
const SLICE_MS = 12;

/** Works through a long list, and lets the page draw and answer in between. */
export async function mapInSlices<Item, Result>(
  items: readonly Item[],
  work: (item: Item) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  let end = performance.now() + SLICE_MS;
  for (const item of items) {
    if (performance.now() > end) {
      await new Promise(resolve => setTimeout(resolve));
      end = performance.now() + SLICE_MS;
    }
    results.push(work(item));
  }
  return results;
}
