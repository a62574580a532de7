import { type PermitStatus, permitOnRoll } from '@/duty-desk/shared/permits';
import type { Tone } from '@/ui/Badge';
import type { Marks } from '../presensi/marks';

/** Today's leave of one student, as the duty desk, the homeroom teacher or the parents wrote it. */
export interface Permit {
  nis: string | null;
  status: string | null;
  kategori_izin: string | null;
  waktu_keluar: string | null;
}

/** For whom parents have asked, and nobody knows better yet. */
export const askedFor = (permits: readonly Permit[]): string[] =>
  permits.flatMap(permit => (permit.nis && permitOnRoll(permit) === 'open' ? permit.nis : []));

/** Students whom an approved permit excuses are marked before the teacher begins; the latest permit counts. */
export function marksFromPermits(permits: readonly Permit[]): Marks {
  const marks: Record<string, Marks[string]> = {};
  for (const permit of permits) {
    if (permit.nis && permitOnRoll(permit) === 'excused')
      marks[permit.nis] = /sakit/i.test(permit.kategori_izin ?? '') ? 'Sakit' : 'Izin';
  }
  return marks;
}

/** What the roll says beside the name of a student with a permit. */
export function permitBadge({ status, kategori_izin, waktu_keluar }: Permit): { tone: Tone; text: string } {
  const kind: Partial<Record<PermitStatus, [tone: Tone, text: string]>> = {
    Disetujui: ['good', '✅ Dispensasi Disetujui'],
    'Diajukan Ortu': ['attention', '📩 Pengajuan Izin Ortu'],
  };
  const [tone, text] = kind[status as PermitStatus] ?? ['trouble', '🚨 Izin Piket'];
  const time = waktu_keluar ? `(${waktu_keluar.slice(0, 5)})` : '';
  return { tone, text: `${text}: ${kategori_izin ?? ''} ${time}`.trim() };
}
