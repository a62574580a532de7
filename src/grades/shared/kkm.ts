import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';

/** The pass mark of a class, which schools set by the level that its name begins with: "XI-IPA-1" is "XI". */
export function kkmForClass(kelas: string | null | undefined, kkmMap: KkmMap | null | undefined): number {
  const usual = kkmMap?.default || DEFAULT_KKM;
  if (!kelas) return usual;
  const level = /^([xvi]+|\d+)/i.exec(kelas)?.[0].toUpperCase() ?? 'Lainnya';
  return kkmMap?.[level] ?? usual;
}
