/*
 * Gathers what needs action: students at risk, the detectors for teachers, marks and attendance,
 * the students below the pass mark and the empty lessons. WarningsTab decides which sections
 * appear and passes the data on. Detectors brings three queries down to counts and chooses between
 * an all-clear card and a list of findings, with a retry line for each query that failed.
 * RadarList pages through the students and keeps the chosen page as the only state here.
 */
import { Clock, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { useNewest } from '@/core/backend/useNewest';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { isUnread } from '@/ui/isUnread';
import { Pager } from '@/ui/Pager';
import { RetryLine } from '@/ui/RetryLine';
import { SkeletonRows } from '@/ui/Skeleton';
import { AtRiskPanel } from './AtRiskPanel';
import { EmptyLessons } from './EmptyLessons';
import type { CommandCenterData } from './queries';
import type { RadarSiswa } from './students';

interface WarningsTabProps {
  day: string;
  isToday: boolean;
  data: CommandCenterData;
  onMissing: () => void;
  onBelowKkm: () => void;
}

/** What somebody should act on. */
export function WarningsTab({ day, isToday, data, onMissing, onBelowKkm }: WarningsTabProps) {
  // The card with the student list goes away only when the period is purged or the total is
  // exactly 0. While standing has no data the total is undefined, which is not 0, so the card
  // stays and shows the state of the radar query itself.
  const { standing, radar, siswaBerisiko, isPurged } = data;
  return (
    <div className="space-y-4 lg:space-y-5">
      {siswaBerisiko.data && siswaBerisiko.data.length > 0 && <AtRiskPanel students={siswaBerisiko.data} />}
      <Detectors data={data} onMissing={onMissing} onBelowKkm={onBelowKkm} />
      {!isPurged && standing.data?.totalAnomali !== 0 && (
        <Card
          title="Daftar Subjek Radar (Di bawah KKM / kosong)"
          note="Siswa yang membutuhkan program remedial / intervensi akademik."
          flush
        >
          <AsyncView query={radar} errorTitle="Nilai siswa belum bisa dimuat">
            {students => <RadarList students={students} />}
          </AsyncView>
        </Card>
      )}
      <EmptyLessons day={day} isToday={isToday} data={data} />
    </div>
  );
}

/**
 * Has to tell "nothing found" from "not known yet", because the counts below fall back to zero in
 * both cases. That is why failed and loading queries are tracked apart from the numbers.
 */
function Detectors({ data, onMissing, onBelowKkm }: Omit<WarningsTabProps, 'day' | 'isToday'>) {
  const { absensiGuruGroups, standing, siswaAlpha, libur, isPurged, records } = data;
  const absent = siswaAlpha.data?.length ?? 0;
  const newest = useNewest(absent);
  // The name opens the sentence in the retry line and is its React key too, so the names must
  // differ.
  const parts = [
    { query: absensiGuruGroups, name: 'Presensi guru' },
    { query: standing, name: 'Nilai siswa' },
    { query: siswaAlpha, name: 'Kehadiran siswa' },
  ];
  const failed = parts.filter(({ query }) => isUnread(query));
  // A query without data counts as loading unless it is unread, in which case it is in failed. One
  // slow query is enough to show the skeleton in place of the list.
  const isLoading = parts.some(({ query }) => !query.data && !isUnread(query));
  // On a holiday no teacher is expected, so those who haven't checked in are not a finding.
  const missing = libur.data ? 0 : (absensiGuruGroups.data?.belumAbsen.length ?? 0);
  // Marks of a purged period are not reported, whatever total standing still holds.
  const anomalies = isPurged ? 0 : (standing.data?.totalAnomali ?? 0);

  const isQuiet = standing.data && anomalies === 0 && failed.length === 0 && !isLoading;
  if (isQuiet && !isPurged && records?.gap === null)
    return (
      <Card>
        <EmptyState
          icon={ShieldCheck}
          title="Sistem Stabil & Terkendali"
          text="Algoritma deteksi tidak menemukan adanya anomali data, pelanggaran berat, atau siswa dengan resiko akademik tinggi pada saat ini."
        />
      </Card>
    );
  // Here an empty result proves little: the period is purged, or the records are not there or have
  // a gap. The card therefore shows the purge notice, the gap's own text or a neutral title. If
  // teachers or students are missing, control goes on to the list.
  if (isQuiet && missing + absent === 0)
    return (
      <Card>
        {isPurged ? (
          <PeriodPurgedNotice />
        ) : (
          <EmptyState
            icon={Clock}
            title={records?.gap ?? 'Belum ada temuan'}
            text="Peringatan muncul di sini setelah nilai dan presensi masuk."
          />
        )}
      </Card>
    );
  const message = `Pemberitahuan Sistem TaviNelo: Terdapat ${absent} siswa yang Alpha hari ini. Mohon segera diproses.`;
  // Findings and failures can stand together: if the marks can't be read, the list still reports
  // missing teachers, and a retry line below it repeats only the query that failed.
  return (
    <Card title="Peringatan Radar Detektor" note="Anomali sistem yang memerlukan tindakan segera" flush>
      {isLoading ? (
        <SkeletonRows rows={3} picture={false} />
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {missing > 0 && (
            <Detector kind="Kedisiplinan" action={<Button onClick={onMissing}>Tindak Lanjut</Button>}>
              <b>{missing} guru</b> belum absen hari ini
            </Detector>
          )}
          {anomalies > 0 && (
            <Detector kind="Akademik" action={<Button onClick={onBelowKkm}>Tindak Lanjut</Button>}>
              <b>{anomalies} siswa</b> memiliki nilai di bawah KKM atau masih kosong
            </Detector>
          )}
          {absent > 0 && (
            <Detector
              kind="Kehadiran"
              action={<Button onClick={() => void sendWhatsApp(message, null, newest)}>Broadcast WA</Button>}
            >
              Tercatat <b>{absent} siswa</b> Alpha hari ini
            </Detector>
          )}
        </ul>
      )}
      {failed.map(({ query, name }) => (
        <RetryLine
          key={name}
          text={`${name} belum bisa dimuat.`}
          busy={query.isFetching}
          onRetry={() => void query.refetch()}
        />
      ))}
    </Card>
  );
}

interface DetectorProps {
  kind: string;
  action: React.ReactNode;
  children: React.ReactNode;
}

/**
 * One row of the list. The kind has a fixed width so that the sentences line up beneath each
 * other, and the action stays at the right because the text takes the remaining room.
 */
const Detector = ({ kind, action, children }: DetectorProps) => (
  <li className="flex items-center gap-3 px-4 py-2.5 lg:px-5">
    <div className="min-w-0 flex-1 sm:flex sm:items-center sm:gap-3">
      <span className="w-28 shrink-0">
        <Badge>{kind}</Badge>
      </span>
      <p className="text-sm max-sm:mt-1">{children}</p>
    </div>
    {action}
  </li>
);

/**
 * Nine fills three rows of three columns on wide screens.
 */
const PAGE_SIZE = 9;
/**
 * A student with five subjects shows the first three and "+ 2 Mapel Lainnya"; with three or fewer
 * the extra line is left out.
 */
const SHOWN_SUBJECTS = 3;

function RadarList({ students }: { students: readonly RadarSiswa[] }) {
  // Keeps the page as it was asked for, while the page shown is worked out from it. With 20
  // students there are three pages, and page 3 holds the last two. If a reload leaves 15, page 2
  // is shown; should the list grow again, page 3 comes back.
  const [chosen, setPage] = useState(1);
  // A reload can leave fewer pages.
  const page = Math.min(chosen, Math.ceil(students.length / PAGE_SIZE));
  return (
    <>
      <ul className="grid gap-px border-line border-t bg-line sm:grid-cols-2 lg:grid-cols-3">
        {students.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map(student => (
          <li key={student.nis} className="bg-card px-4 py-3 text-sm lg:px-5">
            <p className="flex items-start justify-between gap-2">
              <span className="min-w-0">
                <span className="block truncate font-medium">{student.siswa}</span>
                <span className="text-muted text-xs">Kelas {student.kelas}</span>
              </span>
              <Badge>{student.totalKasus}</Badge>
            </p>
            <dl className="mt-1.5 text-xs">
              {student.rincian.slice(0, SHOWN_SUBJECTS).map(({ mapel, skor }) => (
                <div key={mapel} className="flex justify-between gap-3">
                  <dt className="truncate text-muted">{mapel}</dt>
                  <dd className="max-w-1/2 truncate tabular-nums">{skor.join(', ')}</dd>
                </div>
              ))}
            </dl>
            {student.rincian.length > SHOWN_SUBJECTS && (
              <p className="text-muted text-xs">+ {student.rincian.length - SHOWN_SUBJECTS} Mapel Lainnya</p>
            )}
          </li>
        ))}
      </ul>
      <Pager
        page={page}
        pageSize={PAGE_SIZE}
        total={students.length}
        onChange={setPage}
        className="border-line border-t px-4 py-2 lg:px-5"
      />
    </>
  );
}
