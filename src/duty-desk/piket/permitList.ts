import { comparePlain } from '@/core/lib/text';
import type { Tone } from '@/ui/Badge';
import { isActive, permitGroup } from '../shared/permits';
import type { Permit } from './queries';

/** Active permits first, in each part the latest exit first. */
export const inDeskOrder = (permits: readonly Permit[]): Permit[] =>
  permits.toSorted(
    (a, b) =>
      Number(isActive(b)) - Number(isActive(a)) || comparePlain(b.waktu_keluar ?? '', a.waktu_keluar ?? ''),
  );

/** What the desk's list offers for a permit: the homeroom teacher's approval opens the gate like the desk's own. */
export function nextStep(status: string): 'exit' | 'return' | null {
  const group = permitGroup(status);
  if (group === 'waiting' || status === 'Disetujui') return 'exit';
  return group === 'out' ? 'return' : null;
}

export function permitTone(status: string): Tone {
  if (status === 'Pulang') return 'trouble';
  if (status === 'Sudah Kembali') return 'good';
  const step = nextStep(status);
  if (step) return step === 'exit' ? 'info' : 'attention';
  return 'neutral';
}

export const CATEGORIES = [
  { value: 'Masuk Kelas', label: 'Masuk Kelas', text: 'Terlambat / Dispensasi' },
  { value: 'Meninggalkan Kelas', label: 'Keluar Kelas', text: 'Pulang / Sementara' },
  { value: 'Membawa Alat Elektronik', label: 'Bawa HP/Elektronik', text: 'Sesuai kebijakan' },
  { value: 'Atribut Tidak Lengkap', label: 'Atribut Tdk Lengkap', text: 'Kerapian / Seragam' },
] as const;

export type Category = (typeof CATEGORIES)[number]['value'];
export type ExitKind = 'sementara' | 'pulang';
