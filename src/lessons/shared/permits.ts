import type { Tone } from '@/ui/Badge';
import type { Marks } from '../presensi/marks';

/** Today's leave of one student, as the duty desk, the homeroom teacher or the parents wrote it. */
export interface Permit {
  nis: string | null;
  status: string | null;
  kategori_izin: string | null;
  waktu_keluar: string | null;
}

const EXCUSED = ['Disetujui', 'Pulang'];
/** Parents have asked, and the homeroom teacher hasn't answered yet. */
const ASKED = 'Diajukan Ortu';

export const askedFor = (permits: readonly Permit[]): string[] =>
  permits.flatMap(({ nis, status }) => (nis && status === ASKED ? nis : []));

/** Students whom an approved permit excuses are marked before the teacher begins; the latest permit counts. */
export function marksFromPermits(permits: readonly Permit[]): Marks {
  const marks: Record<string, Marks[string]> = {};
  for (const { nis, status, kategori_izin } of permits) {
    if (nis && EXCUSED.includes(status ?? ''))
      marks[nis] = /sakit/i.test(kategori_izin ?? '') ? 'Sakit' : 'Izin';
  }
  return marks;
}

/** What the roll says beside the name of a student with a permit. */
export function permitBadge({ status, kategori_izin, waktu_keluar }: Permit): { tone: Tone; text: string } {
  const kind: Record<string, [tone: Tone, text: string]> = {
    Disetujui: ['good', '✅ Dispensasi Disetujui'],
    [ASKED]: ['attention', '📩 Pengajuan Izin Ortu'],
  };
  const [tone, text] = kind[status ?? ''] ?? ['trouble', '🚨 Izin Piket'];
  const time = waktu_keluar ? `(${waktu_keluar.slice(0, 5)})` : '';
  return { tone, text: `${text}: ${kategori_izin ?? ''} ${time}`.trim() };
}
