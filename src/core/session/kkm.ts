import type { KkmMap } from './sessionRecord';

export const DEFAULT_KKM = 75;

/** The school's pass marks from the `kkm` key of its settings. */
export function readKkmMap(kkm: unknown): KkmMap {
  let value = kkm;
  if (typeof value === 'string') {
    try {
      value = JSON.parse(value);
    } catch {
      value = null;
    }
  }
  return value && typeof value === 'object' ? (value as KkmMap) : { default: DEFAULT_KKM };
}
