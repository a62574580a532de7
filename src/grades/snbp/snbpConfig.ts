/*
 * Keeps the ranking rules in the browser's localStorage, one JSON text per school. Loading passes
 * the text through a reader that checks member by member, so a damaged or outdated record still
 * gives a complete set of rules. Without a school id nothing is stored, and loading gives the
 * defaults.
 */
import { parseJsonOr } from '../shared/eraportUtils';
import { ACCREDITATION_QUOTA, type SnbpConfig } from './ranking';

export const DEFAULT_SNBP_CONFIG: SnbpConfig = {
  akreditasi: 'A',
  bonusErapor: false,
  groupMode: 'tingkat',
  semLimit: 'sem1_5',
  mapelPendukung: [],
};

const configKey = (idSekolah: string) => `tavinelo_snbp_cfg_${idSekolah}`;

/** The rules from what a device has stored; what is missing or unknown takes its default. */
export function readSnbpConfig(text: string | null): SnbpConfig {
  const value = parseJsonOr<unknown>(text, null);
  if (typeof value !== 'object' || value === null) return DEFAULT_SNBP_CONFIG;
  const stored = value as Partial<Record<keyof SnbpConfig, unknown>>;
  const { akreditasi, groupMode, mapelPendukung } = stored;
  // Built anew, so stored members that SnbpConfig lacks are dropped. One bad member doesn't spoil
  // the rest: {"akreditasi":"D","semLimit":"all"} gives 'A' and 'all'.
  return {
    akreditasi: Object.keys(ACCREDITATION_QUOTA).includes(akreditasi as string)
      ? (akreditasi as SnbpConfig['akreditasi'])
      : 'A',
    bonusErapor: Boolean(stored.bonusErapor),
    groupMode: groupMode === 'jurusan' || groupMode === 'semua' ? groupMode : 'tingkat',
    semLimit: stored.semLimit === 'all' ? 'all' : 'sem1_5',
    mapelPendukung: (Array.isArray(mapelPendukung) ? (mapelPendukung as unknown[]) : [])
      .filter((mapel): mapel is string => typeof mapel === 'string' && mapel.trim() !== '')
      .slice(0, 2),
  };
}

export function loadSnbpConfig(idSekolah: string): SnbpConfig {
  try {
    return readSnbpConfig(idSekolah ? localStorage.getItem(configKey(idSekolah)) : null);
  } catch {
    // Reaching localStorage can itself throw, as where the browser blocks storage.
    return DEFAULT_SNBP_CONFIG;
  }
}

export function saveSnbpConfig(idSekolah: string, config: SnbpConfig): void {
  try {
    if (idSekolah) localStorage.setItem(configKey(idSekolah), JSON.stringify(config));
  } catch {
    // The rules hold until the screen is left.
  }
}
