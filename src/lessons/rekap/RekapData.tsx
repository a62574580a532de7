/*
 * Lets a teacher choose class, subject and time range, and shows the class's recap with its
 * figures, table and two matrices. The choices are folded into one scope, which drives the recap
 * query, and the rows that come back feed the statistics, exports, table and matrices. The query
 * first waits for the fetch button; once rows have arrived it follows later choices by itself. A
 * purged period switches the query off and shows the archived class instead.
 */
import { useQuery } from '@tanstack/react-query';
import { CalendarDays, FileSpreadsheet, Printer, Table2, UsersRound } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { parseDay } from '@/core/lib/dates';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { usePeriod } from '@/core/lib/usePeriod';
import { useToday } from '@/core/lib/useToday';
import { isUserReadOnly } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { ClassField } from '@/core/widgets/ClassField';
import { ArchivedClass } from '@/grades/shared/ArchivedClass';
import { kkmForClass } from '@/grades/shared/kkm';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { showNumber } from '@/ui/numbers';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { QueryBar } from '@/ui/QueryBar';
import { SkeletonList, SkeletonRows } from '@/ui/Skeleton';
import { useIsPhone } from '@/ui/useMediaQuery';
import { classChoices, seesAllSubjects, useClassSubjects } from '../classChoices';
import { PeriodFields } from '../PeriodFields';
import { AttendanceMatrix } from './AttendanceMatrix';
import { GradeMatrix } from './GradeMatrix';
import { classRecap, type RecapScope } from './queries';
import { RecapTable } from './RecapTable';
import { recapExports } from './recapExports';
import { ALL, periodStart, presenceText, type RecapPeriod, recapStats } from './recapRows';

/**
 * Keeps the session check apart from the hooks below: TeacherRecap is mounted only with a teacher,
 * so its hooks never run without one.
 */
export function RekapData() {
  const teacher = useSession();
  return teacher && <TeacherRecap teacher={teacher} />;
}

/**
 * Needs an entry for each RecapPeriod: the result's badge finds its chip here with a non-null
 * assertion and would throw on a missing one.
 */
const PERIODS: { value: RecapPeriod; label: string; chip: string }[] = [
  { value: 'semua', label: 'Sepanjang Waktu', chip: 'Semua Waktu' },
  { value: 'bulan_ini', label: 'Bulan Ini', chip: 'Bulan Ini' },
  { value: 'minggu_ini', label: 'Minggu Ini', chip: 'Minggu Ini' },
];

function TeacherRecap({ teacher }: { teacher: SessionUser }) {
  const { id_sekolah } = teacher;
  const today = useToday();
  const choices = useQuery(classChoices(teacher));
  const [chosenKelas, setKelas] = useState<string>();
  const [chosenMapel, setMapel] = useState(ALL);
  const [periode, setPeriode] = useState<RecapPeriod>('semua');
  const [period, setPeriod] = usePeriod<'Semua'>();
  const isPurged = useIsPurged(id_sekolah, period);
  // The teacher's pick wins, else the first class of the list; null while the list loads or when
  // it is empty.
  const kelas = chosenKelas ?? choices.data?.classes[0] ?? null;
  const { subjects, error, isLoading: isLookingUp } = useClassSubjects(teacher, choices.data, kelas);
  // A subject the present class doesn't have counts as ALL, but the pick stays stored. With
  // Matematika chosen, moving to a class without it shows ALL, and moving back shows Matematika
  // again.
  const mapel = subjects.includes(chosenMapel) ? chosenMapel : ALL;
  // Everything the query depends on. A null allowed means no limit by subject, else only the
  // listed subjects count; since is worked out from today, so a new day can make a new scope.
  const scope: RecapScope = {
    id_sekolah,
    kelas: kelas ?? '',
    ...period,
    mapel,
    allowed: seesAllSubjects(teacher, kelas) ? null : subjects,
    since: periodStart(periode, parseDay(today))?.toISOString() ?? null,
  };

  // Asked for once, a class that has students is followed through all further choices.
  const [asked, setAsked] = useState<string | null>(null);
  // Nothing sets it back to false, so it holds until the component unmounts. A class that came
  // back empty leaves it false, and the next choice waits for the button.
  const [follows, setFollows] = useState(false);
  // The scope is a new object on each render, so it is compared as text; the literal above keeps
  // its key order fixed.
  const wanted = JSON.stringify(scope);
  const isWanted = !isPurged && (follows || asked === wanted);
  // The subject lookup has to finish first, since both mapel and allowed come from it. Without a
  // class there is nothing to ask for.
  const recap = useQuery({
    ...classRecap(scope),
    enabled: isWanted && kelas !== null && !isLookingUp,
  });
  // A disabled query can still hand out cached data, so rows are taken only for a scope that is
  // wanted.
  const rows = (isWanted && recap.data) || [];
  // React allows setting a component's own state while rendering and renders again at once; the
  // check on follows ends that after one round.
  if (rows.length > 0 && !follows) setFollows(true);

  const usualKkm = kkmForClass(kelas, teacher.kkm_map, mapel);
  const [typedKkm, setTypedKkm] = useState<{ kelas: string | null; value: number }>();
  // A typed mark belongs to its class: 70 typed for X-1 is ignored in X-2 and holds again back in
  // X-1, unless another was typed meanwhile. A change of subject leaves it in force.
  const kkm = typedKkm?.kelas === kelas ? typedKkm.value : usualKkm;
  // Counted by the usual mark, so typing another in the matrix leaves these figures as they are.
  const stats = recapStats(rows, usualKkm);
  const exports = recapExports({ teacher, scope, periode, rows, stats, kkm });
  // One state for both matrices, so at most one is open.
  const [opened, setOpened] = useState<'nilai' | 'absen' | null>(null);
  const isReadOnly = isUserReadOnly(teacher.role);
  const isPhone = useIsPhone();

  // Without a class a dialog asks for one, and a wanted scope is fetched afresh. Any other is
  // noted in asked, which enables the query on the next render unless the period is purged.
  function loadRecap() {
    if (kelas === null) void dialogService.fire('Info', 'Pilih kelas terlebih dahulu.', 'info');
    else if (isWanted) void recap.refetch();
    else setAsked(wanted);
  }

  // The matrices stand outside the recap's view and stay mounted while closed; before any data
  // they get an empty list of rows.
  return (
    <Page>
      <PageHeader title="Rekap Data Terpadu" note="Pusat analitik kehadiran dan performa akademik kelas." />
      <AsyncView
        query={choices}
        loading={<SkeletonList rows={2} />}
        errorTitle="Daftar kelas belum bisa dimuat"
      >
        {({ classes }) => (
          <QueryBar
            action={recap.isFetching ? 'Memproses...' : 'Tarik Data'}
            isStale={!isWanted && !isPurged}
            busy={recap.isFetching}
            onFetch={loadRecap}
          >
            <ClassField
              label="Kelas Target"
              classes={classes}
              value={kelas}
              onChange={setKelas}
              placeholder="- Tidak ada kelas -"
            />
            <CustomDropdown
              label="Mata Pelajaran"
              options={[{ value: ALL, label: 'Semua Mapel (Akumulasi)' }, ...subjects]}
              error={error}
              value={mapel}
              onChange={setMapel}
            />
            <CustomDropdown label="Rentang Waktu" options={PERIODS} value={periode} onChange={setPeriode} />
            <PeriodFields idSekolah={id_sekolah} value={period} onChange={setPeriod} />
          </QueryBar>
        )}
      </AsyncView>

      {isPurged && (
        <ArchivedClass
          idSekolah={id_sekolah}
          period={period}
          kelas={kelas ?? ''}
          mapel={mapel === ALL ? undefined : mapel}
        />
      )}
      {isWanted && (
        <AsyncView
          query={recap}
          loading={
            <Card>
              <SkeletonRows rows={5} picture={false} />
            </Card>
          }
          errorTitle="Gagal memuat rekap"
          empty={
            <Card>
              <EmptyState icon={UsersRound} title="Data Kosong" text="Belum ada siswa di kelas ini." />
            </Card>
          }
        >
          {() => (
            <>
              <section className="flex flex-wrap items-center gap-x-4 gap-y-3">
                <div className="flex-1 basis-52">
                  <h2 className="text-base">Hasil Rekapitulasi</h2>
                  <p className="text-muted text-sm">
                    Kelas {kelas} <Badge>{PERIODS.find(({ value }) => value === periode)!.chip}</Badge>
                  </p>
                </div>
                <div className="grid w-full grid-cols-2 gap-2 md:flex md:w-auto">
                  <Button icon={Table2} onClick={() => setOpened('nilai')}>
                    {isPhone ? 'Buka Matriks Nilai' : 'Buka Matriks'}
                  </Button>
                  <Button icon={CalendarDays} onClick={() => setOpened('absen')}>
                    {isPhone ? 'Buka Matriks Absen' : 'Matriks Absen'}
                  </Button>
                  <Button icon={FileSpreadsheet} onClick={() => void exports.recapWorkbook()}>
                    Cetak Excel
                  </Button>
                  <Button icon={Printer} onClick={() => void exports.recapPrint()}>
                    Cetak PDF
                  </Button>
                </div>
              </section>
              <Figures
                label="Angka kelas"
                figures={[
                  { key: 'hadir', label: 'Total Kehadiran', value: presenceText(stats.avgHadir) },
                  {
                    key: 'nilai',
                    label: 'Rata-Rata Nilai',
                    value: showNumber(stats.avgNilai || null) || '-',
                  },
                  {
                    key: 'kritis',
                    label: 'Siswa Kritis',
                    value: `${stats.kritisCount} Anak`,
                    tone: stats.kritisCount > 0 ? 'trouble' : undefined,
                  },
                  { key: 'kasus', label: 'Total Alpha/Telat', value: `${stats.totalKasus} Kasus` },
                ]}
              />
              <RecapTable rows={rows} scope={scope} kkm={kkm} />
            </>
          )}
        </AsyncView>
      )}

      <GradeMatrix
        open={opened === 'nilai'}
        onClose={() => setOpened(null)}
        teacher={teacher}
        scope={scope}
        periode={periode === 'semua' ? null : periode}
        rows={rows}
        kkm={kkm}
        onKkm={value => setTypedKkm({ kelas, value })}
        isReadOnly={isReadOnly}
        exports={exports}
        reload={recap.refetch}
      />
      <AttendanceMatrix
        open={opened === 'absen'}
        onClose={() => setOpened(null)}
        teacher={teacher}
        scope={scope}
        subjects={subjects}
        rows={rows}
        isReadOnly={isReadOnly}
        exports={exports}
      />
    </Page>
  );
}
