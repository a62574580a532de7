/*
 * Shows one student's page: identity card, the record of a term, the archive of closed terms, and
 * a button that sends a report by WhatsApp. Two queries feed it, the viewer's config with their
 * subjects and the student's detail for the period. `visibleTo` cuts the detail down to what this
 * viewer may see, and both the screen and the report pass through it. The term record waits until
 * both queries have data.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowLeft, MessageCircle, ScanLine } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { isSameValue } from '@/core/lib/changes';
import { type AcademicPeriod, activePeriod } from '@/core/lib/period';
import { PeriodPurged, useIsPurged } from '@/core/lib/schoolPeriods';
import { isUserReadOnly } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { QrCode } from '@/ui/QrCode';
import { SkeletonList } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { TextField } from '@/ui/TextField';
import { ArchivePanel } from './ArchivePanel';
import { type OpenStudent, portalConfig, studentDetail } from './queries';
import { type StudentDetailData, visibleTo } from './record';
import { academicReport } from './report';
import { TermRecord } from './TermRecord';

/**
 * Kept `as const` so that the tab state can take only these two values.
 */
const TABS = [
  { value: 'aktif', label: 'TAHUN AKTIF' },
  { value: 'arsip', label: 'ARSIP HISTORIS' },
] as const;

interface SiswaDetailViewProps {
  user: SessionUser;
  student: OpenStudent;
  period: AcademicPeriod;
  /** Opens another student by number. */
  onFind: (nis: string) => void;
  onBack: () => void;
}

/** How one student is doing: marks, attendance and notes of a term, and the years before. */
export function SiswaDetailView({ user, student: today, period, onFind, onBack }: SiswaDetailViewProps) {
  // The archive tab adds its panel above the term record, which stays mounted but dimmed and
  // `inert`, so it can't be clicked or focused and keeps its state for the way back.
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('aktif');
  const [wanted, setWanted] = useState('');
  const [isSharing, setSharing] = useState(false);
  const config = useQuery(portalConfig(user));
  const detail = useQuery(studentDetail(user.id_sekolah, today.nis, period));
  // Undefined as long as it isn't known whether the period was purged; sending a report needs a
  // definite answer.
  const isPurged = useIsPurged(user.id_sekolah, period);
  const isRunning = isSameValue(activePeriod(user), period);
  // For an earlier term the class is the one held then. A student now in 9A who was in 8A shows 8A
  // once the detail is read, and 9A until then or if no class is on record.
  const student = isRunning ? today : { ...today, kelas: detail.data?.kelas ?? today.kelas };
  const subjects = config.data?.subjects;
  // One failed query is enough to show the error, as neither is of use without the other.
  const isFailed = detail.isError || config.isError;
  // Without the viewer's subjects it isn't known which rows are the viewer's business.
  const record: Loadable<StudentDetailData> = {
    data: detail.data && subjects && visibleTo({ ...user, subjects }, detail.data),
    isError: isFailed,
    isFetching: detail.isFetching || config.isFetching,
    isPaused: detail.isPaused || config.isPaused,
    // The config is read again only if it failed. Otherwise the entry is `false`, which
    // `Promise.all` accepts as already done.
    refetch: () => Promise.all([detail.refetch(), config.isError && config.refetch()]),
  };

  /** Read anew: what is sent can't be taken back, and colleagues correct marks all day. */
  async function shareAcademicReport() {
    // Returns nothing, so that each check below can refuse and leave in one statement.
    const refuse = (obstacle: string) => void dialogService.fire('Laporan Belum Siap', obstacle, 'warning');
    // Checked before reading, since a purged period has nothing to fetch.
    if (isPurged) return refuse(new PeriodPurged().message);
    setSharing(true);
    // The result of this read is used, not `detail` from the render, which still holds the older
    // data inside this function.
    const { data, isSuccess } = await detail.refetch();
    setSharing(false);
    // `isSuccess` is needed besides `data`: after a failed refetch the query still returns the
    // data of the earlier read, which would then go out as current.
    if (!data || !isSuccess || !subjects || isPurged === undefined)
      return refuse('Data siswa belum bisa dimuat. Muat ulang sebelum mengirim laporan.');
    // The fresh data is filtered again, so the report holds no more than the viewer may see on
    // screen.
    const seen = visibleTo({ ...user, subjects }, data);
    // Parents must not read that all is well because there was nothing to read.
    if (seen.nilai.length + seen.absensi.length === 0)
      return refuse('Belum ada nilai maupun kehadiran yang bisa dilaporkan.');
    const from = { sender: user.nama, school: user.nama_sekolah };
    // `student` carries the class of the reported term, not always the present one.
    const report = { student, ...seen, kkmMap: user.kkm_map };
    void sendWhatsApp(academicReport(report, from), null, []);
  }

  return (
    <Page>
      <div className="flex flex-wrap items-center gap-2">
        <IconButton icon={ArrowLeft} label="Kembali" onClick={onBack} className="-ml-2" />
        <PageHeader
          className="min-w-0 flex-1"
          title="Portal Siswa"
          note="Buku rapor digital, rekam karakter, dan analitik individu."
        />
        <form
          className="flex gap-2 max-sm:w-full"
          onSubmit={event => {
            // Without this the browser would submit the form and reload the page. An empty field
            // is ignored.
            event.preventDefault();
            if (wanted) onFind(wanted);
          }}
        >
          <TextField
            aria-label="Cari NIS"
            placeholder="Cari NIS..."
            enterKeyHint="search"
            value={wanted}
            onChange={setWanted}
            className="flex-1 sm:w-44"
          />
          <IconButton
            icon={ScanLine}
            label="Pindai kartu"
            variant="quiet"
            onClick={() =>
              dialogService.fire(
                'Fitur Terkunci',
                'Gunakan modul Scanner Absensi untuk mengaktifkan pemindai.',
                'info',
              )
            }
          />
        </form>
      </div>
      <Card>
        <div className="flex items-center gap-4">
          <div className="min-w-0 flex-1">
            <Badge tone="accent">BUKU INDUK</Badge>
            <h2 className="mt-1.5 break-words text-lg uppercase">{student.nama}</h2>
            <p className="text-muted text-sm tabular-nums">
              {student.nis} · {student.kelas ?? '-'}
            </p>
            <Button
              size="sm"
              icon={MessageCircle}
              busy={isSharing}
              onClick={() => void shareAcademicReport()}
              className="mt-3"
            >
              Kirim Report WA
            </Button>
          </div>
          <figure className="shrink-0 rounded-control border border-line p-2 text-center max-sm:hidden">
            <QrCode text={student.nis} label={`NIS ${student.nis}`} margin={1} className="size-20" />
            <figcaption className="mt-1 font-medium text-muted text-xs">SCAN ME</figcaption>
          </figure>
        </div>
      </Card>
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      {tab === 'arsip' && <ArchivePanel archive={student.arsip_akademik} />}
      <div inert={tab === 'arsip'} className={tab === 'arsip' ? 'opacity-45 grayscale' : undefined}>
        <AsyncView
          query={record}
          loading={
            <div role="status" aria-label="Menarik Jejak Akademik...">
              <SkeletonList rows={5} />
            </div>
          }
          errorTitle="Jejak akademik belum bisa dimuat"
        >
          {found => (
            <TermRecord
              user={user}
              student={student}
              period={period}
              record={found}
              subjects={subjects ?? []}
              isReadOnly={isUserReadOnly(user.role)}
              isPurged={isPurged === true}
              onArchive={() => setTab('arsip')}
            />
          )}
        </AsyncView>
      </div>
    </Page>
  );
}
