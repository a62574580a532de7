/*
 * Shows a banner with the teacher's homework counts and a link to the homework page. The counts
 * come from a shared hook, and the banner takes no space when there is nothing to tell.
 */
import { BookOpenCheck } from 'lucide-react';
import { useTugasCount } from '@/timetable/shared/useTugasCount';
import { Badge } from '@/ui/Badge';
import { ButtonLink } from '@/ui/Button';
import { Card } from '@/ui/Card';

/** Leads to the homework as long as something about it is open. */
export function HomeworkReminder() {
  const { data } = useTugasCount();
  // Missing data hides the banner as well, so neither loading nor a failure shows here. Homework
  // that is no longer active but still awaits verification keeps it visible.
  if (!data || (data.aktif === 0 && data.butuhVerif === 0)) return null;
  const { aktif, butuhVerif, mendekatiTenggat, totalSiswaBelumVerif } = data;
  // Ends the heading below: 3 active and 12 unverified read "Ada 3 PR Aktif dan 12 paraf buku
  // tugas menunggu verifikasi".
  const waiting =
    totalSiswaBelumVerif > 0
      ? `dan ${totalSiswaBelumVerif} paraf buku tugas menunggu verifikasi`
      : 'sedang berjalan';
  return (
    <Card className="flex flex-wrap items-center gap-x-4 gap-y-3">
      <div className="min-w-0 flex-1 basis-72">
        <p className="flex flex-wrap gap-1.5">
          <Badge>Pengingat Guru</Badge>
          {mendekatiTenggat > 0 && <Badge tone="trouble">⚠️ {mendekatiTenggat} Deadline Hari Ini</Badge>}
          {butuhVerif > 0 && <Badge tone="attention">✍️ {totalSiswaBelumVerif} Butuh Verifikasi</Badge>}
        </p>
        <h2 className="mt-1.5 text-base">
          Ada {aktif} PR Aktif {waiting}
        </h2>
        <p className="text-muted text-sm max-sm:hidden">
          Pantau paraf orang tua & beri status verifikasi (Lengkap / Perlu Perbaikan) di Buku Tugas Siswa.
        </p>
      </div>
      <ButtonLink to="/penugasan" icon={BookOpenCheck} className="max-sm:w-full">
        Buka Penugasan
      </ButtonLink>
    </Card>
  );
}
