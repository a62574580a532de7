/** Halves go up, also where a sum of fractions ends a hair below them. */
export function roundTo(value: number, decimals: number): number {
  const factor = 10 ** decimals;
  return Math.round(value * factor + 1e-9) / factor;
}

/** The mean, rounded; 0 of nothing. */
export const meanOf = (values: readonly number[], decimals: number): number =>
  values.length > 0 ? roundTo(values.reduce((sum, value) => sum + value, 0) / values.length, decimals) : 0;
