/*
 * Lets a teacher choose class, subject, pass mark and period, and scans that choice for scores
 * below the mark when the button is pressed. The choices live in RemedialDetector's state and are
 * combined into a scope, which is both the key of the query and the stamp that ties a result to
 * the choices it was made for. A result is shown only while that stamp matches the present scope;
 * otherwise an invitation to scan stands in its place, or a notice if the period has been purged.
 * RemedialResult then takes over the found scores and can ask for them again through reload.
 */
import { useQuery } from '@tanstack/react-query';
import { Radar } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { usePeriod } from '@/core/lib/usePeriod';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { ClassField } from '@/core/widgets/ClassField';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { kkmForClass } from '@/grades/shared/kkm';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { CountField } from '@/ui/CountField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { QueryBar } from '@/ui/QueryBar';
import { SkeletonList, SkeletonRows } from '@/ui/Skeleton';
import { classChoices, useClassSubjects } from '../classChoices';
import { PeriodFields } from '../PeriodFields';
import { remedialScan, type ScanScope } from './queries';
import { RemedialResult } from './RemedialResult';

/** What a choice comes to, small beside its label. */
const Aside = ({ children }: { children: ReactNode }) => (
  <span className="ml-1.5 font-normal text-muted text-xs">{children}</span>
);

/**
 * Draws nothing without a session, so RemedialDetector can count on a teacher in all its hooks.
 */
export function Evaluasi() {
  const teacher = useSession();
  return teacher && <RemedialDetector teacher={teacher} />;
}

function RemedialDetector({ teacher }: { teacher: SessionUser }) {
  const { id_sekolah } = teacher;
  const choices = useQuery(classChoices(teacher));
  const [kelas, setKelas] = useState<string | null>(null);
  const [chosenMapel, setMapel] = useState<string | null>(null);
  const [period, setPeriod] = usePeriod<'Semua'>();
  // A purged period switches the query off and hides a result even if its scope matches.
  const isPurged = useIsPurged(id_sekolah, period);
  const { subjects, error, isLoading: isLookingUp } = useClassSubjects(teacher, choices.data, kelas);
  // The chosen subject is kept in state though the present class may not offer it. With IPA chosen
  // in one class, a class without IPA falls back to its first subject, and going back to the
  // former class brings IPA up again.
  const isOffered = chosenMapel !== null && subjects.includes(chosenMapel);
  // A class must be picked by hand, but the subject then falls to the first on offer. With an
  // empty list this comes to undefined, which the scope and the check in runRemedialScan treat as
  // no subject.
  const mapel = isOffered ? chosenMapel : kelas ? subjects[0]! : null;
  const [typedKkm, setTypedKkm] = useState<{ kelas: string | null; value: number }>();
  // A typed mark holds only for the class it was typed in. With 80 typed for 7A, a change to 7B
  // shows the mark set for 7B, and a return to 7A shows 80 again, since the state isn't cleared.
  const kkm = typedKkm?.kelas === kelas ? typedKkm.value : kkmForClass(kelas, teacher.kkm_map, mapel);

  // The pass mark is left out on purpose of the key's sake: it only sorts scores already read, so
  // a new mark recounts the result at once without another scan.
  const scope: ScanScope = { id_sekolah, kelas: kelas ?? '', mapel: mapel ?? '', ...period };
  /** What the result on screen belongs to: any other choice hides it until the next scan. */
  const [scanned, setScanned] = useState({ scope: '', turn: 0 });
  // The scope is built anew on each render, so it is compared as text. The starting value ''
  // equals no JSON text, which keeps the query off until the first scan.
  const isScanned = !isPurged && scanned.scope === JSON.stringify(scope);
  const scan = useQuery({ ...remedialScan(scope), enabled: isScanned });
  // isFetching also covers a repeated read of a scope that already has data, which isLoading would
  // miss.
  const isScanning = isScanned && scan.isFetching;

  function runRemedialScan() {
    // The button can be pressed before a class is picked; the query must not start with the empty
    // strings that scope then holds.
    if (!kelas || !mapel) {
      const text = 'Pilih kelas dan mata pelajaran terlebih dahulu untuk memulai pemindaian.';
      void dialogService.fire('Oops!', text, 'warning');
      return;
    }
    // The turn grows by one with each started scan, so two scans of the same scope can still be
    // told apart by RemedialResult.
    setScanned(({ turn }) => ({ scope: JSON.stringify(scope), turn: turn + 1 }));
    // For a new scope the change of state enables the query, and that starts the read. If the same
    // scope is already on screen, neither key nor enabled changes, so the read has to be asked for
    // here.
    if (isScanned) void scan.refetch();
  }
  /** Going back to an earlier choice asks for a scan of its own, too. */
  const choose = (change: () => void) => {
    // The turn is kept when the stamp is wiped. Starting again from 0 would give a later scan a
    // number that was already used.
    change();
    setScanned(({ turn }) => ({ scope: '', turn }));
  };

  return (
    <Page>
      <PageHeader
        title="Detektor Remedial"
        note="Sistem Peringatan Dini. Pantau nilai siswa di bawah KKM secara otomatis dan eksekusi perbaikan (remedial) langsung dari satu layar penuh."
      />
      <AsyncView
        query={choices}
        loading={<SkeletonList rows={2} />}
        errorTitle="Daftar kelas belum bisa dimuat"
      >
        {({ classes }) => (
          <QueryBar
            action="Mulai Deteksi"
            icon={Radar}
            isStale={!isScanned && !isPurged}
            busy={isScanning || isLookingUp}
            onFetch={runRemedialScan}
          >
            <ClassField
              label="Fokus Kelas"
              classes={classes}
              value={kelas}
              onChange={next => choose(() => setKelas(next))}
              placeholder={classes.length > 0 ? '-- Pilih Kelas --' : 'Belum ada kelas'}
            />
            <CustomDropdown
              label={
                <>
                  <span className="sm:hidden">Mapel</span>
                  <span className="max-sm:hidden">Mata Pelajaran</span>
                  {kelas && <Aside>{isLookingUp ? '...' : `${subjects.length} mapel • ${kelas}`}</Aside>}
                </>
              }
              placeholder="-- Pilih Mapel --"
              options={subjects}
              error={error}
              value={mapel}
              onChange={next => choose(() => setMapel(next))}
            />
            <CountField
              min={0}
              max={100}
              label={
                <>
                  Batas KKM<Aside>Kritis &lt;{kkm}</Aside>
                </>
              }
              value={kkm}
              onChange={value => setTypedKkm({ kelas, value })}
            />
            <PeriodFields
              idSekolah={id_sekolah}
              value={period}
              onChange={next => choose(() => setPeriod(next))}
            />
          </QueryBar>
        )}
      </AsyncView>
      {isScanned ? (
        <AsyncView
          query={scan}
          loading={
            <Card>
              <SkeletonRows rows={5} picture={false} />
            </Card>
          }
          errorTitle="Gagal memindai data"
          // A class that nobody has graded is not known to be safe.
          isEmpty={({ grades }) => grades.length === 0}
          empty={
            <Card>
              <EmptyState
                icon={Radar}
                title={`Belum ada nilai ${mapel}`}
                text={`Kelas ${kelas} belum dinilai pada periode ini.`}
              />
            </Card>
          }
        >
          {found => (
            <RemedialResult
              teacher={teacher}
              scope={scope}
              scan={found}
              turn={scanned.turn}
              kkm={kkm}
              reload={scan.refetch}
            />
          )}
        </AsyncView>
      ) : (
        <Card>
          {isPurged ? (
            <PeriodPurgedNotice />
          ) : (
            <EmptyState
              icon={Radar}
              title="Sistem Pemindai Remedial Bersiaga"
              text='Pilih kelas dan mata pelajaran di atas, lalu klik "Mulai Deteksi" untuk mencari nilai kritis.'
            />
          )}
        </Card>
      )}
    </Page>
  );
}
