import { settingNames } from '@/core/lib/classNames';
import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';

/** The pass mark of a class, in a subject if one is given: the subject's own, the class's, its level's, the school's. */
export function kkmForClass(
  kelas: string | null | undefined,
  kkmMap: KkmMap | null | undefined,
  mapel?: string | null,
): number {
  const names = [mapel ?? '', ...settingNames(kelas), 'default'];
  return names.map(name => Number(kkmMap?.[name])).find(mark => mark > 0) ?? DEFAULT_KKM;
}
