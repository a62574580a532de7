/** One line of a benchmark: what it was, and its figures in columns. */
export function print(name: string, ...figures: [value: number, unit: string][]): void {
  const columns = figures.map(
    ([value, unit]) => `${value.toFixed(unit === 's' ? 1 : 0).padStart(8)} ${unit}`,
  );
  console.log(name.padEnd(44) + columns.join(''));
}

export async function timed<T>(name: string, work: () => Promise<T>): Promise<T> {
  const start = performance.now();
  const result = await work();
  print(name, [performance.now() - start, 'ms']);
  return result;
}

/** How often a request is answered in a second. */
export async function rate(
  name: string,
  seconds: number,
  work: (turn: number) => PromiseLike<{ error: unknown }>,
): Promise<void> {
  const end = performance.now() + seconds * 1000;
  let turns = 0;
  while (performance.now() < end) {
    const { error } = await work(turns++);
    if (error) throw error;
  }
  print(name, [turns / seconds, '/ s']);
}
