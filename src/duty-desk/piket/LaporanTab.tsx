/*
 * Sums up the day in three figures and offers the report as a PDF or a WhatsApp message. The day
 * handed in, the permits, the staff names and the letterhead are joined into one source, and the
 * report is drawn from it once AsyncView has data to give. Each figure opens the list behind its
 * number. The two cards pass the same facts on to the functions that ask for a format.
 */
import { useQuery } from '@tanstack/react-query';
import { MessageCircle, Printer } from 'lucide-react';
import { useState } from 'react';
import { joined } from '@/core/backend/joined';
import { useNewest } from '@/core/backend/useNewest';
import { useBranding } from '@/core/branding/BrandingProvider';

import { useLetterhead } from '@/core/documents/useLetterhead';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Figures } from '@/ui/Figures';
import { SkeletonCard } from '@/ui/Skeleton';
import { kelasKosongList } from '../shared/dutyDay';
import type { PiketDayState } from '../shared/useDutyDay';
import { DaftarPiketModal, type ListType } from './DaftarPiketModal';
import { OptionCard } from './OptionCard';
import { permitsOfDay, staffNames } from './queries';
import { pilihFormatPdf, pilihFormatWhatsApp, type ReportSource } from './reports/sendReports';

interface LaporanTabProps {
  user: SessionUser;
  today: string;
  /**
   * Decides with the lessons which classes count as empty, so that figure can change with the
   * clock while the data stays the same.
   */
  now: Date;
  day: Loadable<PiketDayState>;
}

/** What the day came to, for paper and for the teachers' group. */
export function LaporanTab({ user, today, now, day }: LaporanTabProps) {
  const permits = useQuery(permitsOfDay(user.id_sekolah, today));
  const people = useQuery(staffNames(user.id_sekolah));
  const letterhead = useLetterhead(user.id_sekolah);
  const branding = useBranding();
  // Four loadable values become one, so loading and errors are handled in a single AsyncView. The
  // branding is no query and is simply added to the result.
  const source = joined([day, permits, people, letterhead], (facts, rows, staff, kop) => ({
    user,
    day: facts,
    permits: rows,
    people: staff,
    kop,
    branding,
  }));
  return (
    <section className="mx-auto max-w-3xl space-y-4">
      <h2 className="text-base">Rekapitulasi Piket</h2>
      <AsyncView query={source} errorTitle="Laporan hari ini belum bisa disusun" loading={<SkeletonCard />}>
        {data => <Report source={data} now={now} />}
      </AsyncView>
    </section>
  );
}

function Report({ source, now }: { source: ReportSource; now: Date }) {
  // Names the open list, or null for none. The keys of the figures are the same words as the list
  // types.
  const [list, setList] = useState<ListType | null>(null);
  // The figures and lists are drawn from source itself, while both sending cards hand over what
  // useNewest makes of it.
  const newest = useNewest(source);
  const empty = kelasKosongList(source.day.lessons, now);
  // Serves the figure and its list, so the two agree. With five permits of which two are Belum
  // Kembali, Total Izin shows 5 and opens all five, while Siswa Belum Kembali shows 2 and opens
  // those two.
  const out = source.permits.filter(({ status }) => status === 'Belum Kembali');
  return (
    <>
      <Figures
        label="Hitungan hari ini"
        figures={[
          {
            key: 'kelas_kosong',
            label: 'Kelas Kosong',
            value: empty.length,
            tone: empty.length > 0 ? 'trouble' : undefined,
            // Works at zero as well: the list then opens with no lessons in it.
            onClick: () => setList('kelas_kosong'),
          },
          {
            key: 'total_izin',
            label: 'Total Izin',
            value: source.permits.length,
            onClick: () => setList('total_izin'),
          },
          {
            key: 'belum_kembali',
            label: 'Siswa Belum Kembali',
            value: out.length,
            tone: out.length > 0 ? 'attention' : undefined,
            onClick: () => setList('belum_kembali'),
          },
        ]}
      />
      <div className="grid gap-x-3 sm:grid-cols-2">
        <OptionCard
          icon={Printer}
          title="Cetak PDF"
          text="Download Rekapan Fisik"
          onClick={() => pilihFormatPdf(newest)}
        />
        <OptionCard
          icon={MessageCircle}
          title="Kirim via WA"
          text="Bagikan ringkasan via WA"
          onClick={() => pilihFormatWhatsApp(newest)}
        />
      </div>
      {list && (
        <DaftarPiketModal
          type={list}
          empty={empty}
          permits={list === 'belum_kembali' ? out : source.permits}
          onClose={() => setList(null)}
        />
      )}
    </>
  );
}
