import { useQuery } from '@tanstack/react-query';
import { RotateCw, UserStar } from 'lucide-react';
import { Activity, lazy, memo, Suspense, useCallback, useEffect, useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { scrollToHeight } from '@/core/app/pageScroll';
import { getActiveSemester, getActiveTahunAjaran } from '@/core/lib/period';
import { useTahunAjaranOptions } from '@/core/lib/yearOptions';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { useWaliKelasTour } from '@/core/tours/useFeatureTour';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button, ButtonLink } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Select } from '@/ui/Select';
import { SkeletonRows } from '@/ui/Skeleton';
import { useIsPhone } from '@/ui/useMediaQuery';
import { EstafetRadar } from './estafet/EstafetRadar';
import { PermitPanel } from './izin/PermitPanel';
import { AttendancePanel } from './panels/AttendancePanel';
import { CharacterPanel } from './panels/CharacterPanel';
import { DisciplinePanel } from './panels/DisciplinePanel';
import { RankingPanel } from './panels/RankingPanel';
import { WarningPanel } from './panels/WarningPanel';
import { type Period, ProfilSiswa360 } from './profil/ProfilSiswa360';
import { homeroomClassData, type RoomData, reloadPermits } from './queries';
import type { Room } from './room';

export function RuangWaliKelas() {
  const teacher = useSession();
  const kelas = homeroomClass(teacher);
  if (!teacher) return null;
  if (kelas) return <HomeroomRoom key={kelas} teacher={teacher} kelas={kelas} />;
  return (
    <Page>
      <Card>
        <EmptyState
          icon={UserStar}
          title="Bukan Wali Kelas"
          text="Akun Anda saat ini belum diatur sebagai Wali Kelas. Hubungi Administrator Akademik untuk menetapkan kelas binaan."
          action={<ButtonLink to="/">Kembali ke Dashboard</ButtonLink>}
        />
      </Card>
    </Page>
  );
}

const WaliKelasTourOverlay = lazy(() =>
  import('./WaliKelasTourOverlay').then(module => ({ default: module.WaliKelasTourOverlay })),
);
const TOUR_DELAY_MS = 700;

const SEMESTERS = [
  { value: 'Ganjil', label: 'Semester Ganjil' },
  { value: 'Genap', label: 'Semester Genap' },
] as const;

type View = 'kolektif' | 'persiswa';

function HomeroomRoom({ teacher, kelas }: { teacher: SessionUser; kelas: string }) {
  const { id_sekolah } = teacher;
  const [period, setPeriod] = useState<Period>(() => ({
    tahun_ajaran: getActiveTahunAjaran(teacher),
    semester: getActiveSemester(teacher),
  }));
  const years = useTahunAjaranOptions(id_sekolah, period.tahun_ajaran);
  const data = useQuery(
    homeroomClassData({
      ...{ idSekolah: id_sekolah, kelas },
      tahunAjaran: period.tahun_ajaran,
      semester: period.semester,
    }),
  );
  const [view, setView] = useState<View>('kolektif');
  const [selected, setSelected] = useState('');
  const isPhone = useIsPhone();

  const tour = useWaliKelasTour();
  const { startTour } = tour;
  const startsTour = !tour.isCompleted && data.isSuccess;
  useEffect(() => {
    if (!startsTour) return;
    const timer = setTimeout(startTour, TOUR_DELAY_MS);
    return () => clearTimeout(timer);
  }, [startsTour, startTour]);

  const openDossier = useCallback((nis: string) => {
    setSelected(nis);
    setView('persiswa');
    scrollToHeight(document.getElementById('tour-wali-hero'), 0);
  }, []);
  const { data: found, isError, refetch } = data;
  const room = useMemo(
    (): Room | undefined =>
      found && {
        ...{ teacher, kelas, openDossier },
        students: found.aggregated,
        warnings: found.statsObject.warnings,
        isWhole: !isError && found.missing.length === 0,
      },
    [found, isError, teacher, kelas, openDossier],
  );
  const reload = useCallback(() => void refetch(), [refetch]);
  const refresh = async () => {
    const [read, permits] = await Promise.allSettled([refetch(), reloadPermits()]);
    const isRead = read.status === 'fulfilled' && !read.value.isError && !read.value.data?.missing.length;
    if (isRead && permits.status === 'fulfilled') {
      const text = 'Data kelas binaan berhasil dimuat ulang langsung dari server.';
      dialogService.toast('Data Disegarkan', 'success', text);
    } else {
      const text = 'Sebagian data belum bisa dimuat. Periksa koneksi internet, lalu coba lagi.';
      dialogService.toast('Belum Disegarkan', 'error', text);
    }
  };

  return (
    <Page>
      <div id="tour-wali-hero">
        <PageHeader
          title={
            <>
              Kelas {kelas} <Badge tone="accent">RUANG WALI KELAS</Badge>
            </>
          }
          note={
            // On a phone the requests below matter more.
            <span className="max-sm:hidden">
              Pantau secara langsung progres akademik, rekam karakter, dan presensi seluruh anak wali Anda.
            </span>
          }
          actions={
            <IconButton
              icon={RotateCw}
              variant="quiet"
              label="Segarkan"
              title="Segarkan Data Langsung Dari Server"
              busy={data.isFetching}
              onClick={() => void refresh()}
            />
          }
        >
          <div className="flex items-center gap-2">
            <Select
              aria-label="TA:"
              options={years}
              value={period.tahun_ajaran}
              onChange={tahun_ajaran => setPeriod({ ...period, tahun_ajaran })}
              className="w-36 max-sm:flex-1"
            />
            <Select
              aria-label="Sem:"
              options={SEMESTERS}
              value={period.semester}
              onChange={semester => setPeriod({ ...period, semester })}
              className="w-48 max-sm:flex-1"
            />
            <p className="ml-auto text-right text-sm max-sm:hidden">
              <span className="block text-muted text-xs">WALI KELAS</span>
              {teacher.nama}
            </p>
          </div>
        </PageHeader>
      </div>
      <AsyncView
        query={data}
        loading={
          <Card>
            <p className="text-muted text-sm">Menarik Data Kelas...</p>
            <SkeletonRows />
          </Card>
        }
        errorTitle="Data kelas belum bisa dimuat"
      >
        {({ statsObject, missing }) =>
          room && (
            <>
              {missing.length > 0 && (
                <Notice
                  tone="attention"
                  title="Sebagian data kelas belum bisa dimuat."
                  action={
                    <Button size="sm" busy={data.isFetching} onClick={() => void refresh()}>
                      Coba lagi
                    </Button>
                  }
                >
                  Angka di bawah ini mungkin belum lengkap.
                </Notice>
              )}
              <div className="flex items-center gap-4">
                <div id="tour-wali-toggle-360" className="max-sm:w-full">
                  <SegmentedControl
                    label="Tampilan"
                    options={[
                      {
                        value: 'kolektif',
                        label: `${isPhone ? 'Kolektif' : 'Dasbor Kolektif'} (${statsObject.totalSiswa})`,
                      },
                      { value: 'persiswa', label: isPhone ? 'Profil 360°' : 'Profil Siswa (360°)' },
                    ]}
                    value={view}
                    onChange={setView}
                    wide={isPhone}
                  />
                </div>
                {view === 'kolektif' && (
                  <p className="text-muted text-sm max-lg:hidden">
                    <b>Tips:</b> Klik nama siswa di tabel mana pun untuk membuka profil individual 360°.
                  </p>
                )}
              </div>
              {/* Either view keeps its pages, tabs and filters while the other is shown. */}
              <Activity mode={view === 'kolektif' ? 'visible' : 'hidden'}>
                <ClassDashboard room={room} stats={statsObject} onUpdated={reload} />
              </Activity>
              <Activity mode={view === 'persiswa' ? 'visible' : 'hidden'}>
                <ProfilSiswa360
                  room={room}
                  currentNis={selected}
                  period={period}
                  onSelectNis={setSelected}
                  onBackToKolektif={() => setView('kolektif')}
                  onSync={refresh}
                />
              </Activity>
            </>
          )
        }
      </AsyncView>
      {tour.isOpen && (
        <Suspense>
          <WaliKelasTourOverlay
            isOpen
            onClose={() => tour.setIsOpen(false)}
            onComplete={tour.markCompleted}
            onStepChange={step => setView(step === 0 ? 'kolektif' : 'persiswa')}
          />
        </Suspense>
      )}
    </Page>
  );
}

interface ClassDashboardProps {
  room: Room;
  stats: RoomData['statsObject'];
  onUpdated: () => void;
}

/** The whole class; drawn anew only with new data, not with each student that is leafed to in the profile. */
const ClassDashboard = memo(function ClassDashboard({ room, stats, onUpdated }: ClassDashboardProps) {
  return (
    <>
      <ClassFigures stats={stats} />
      <div className="grid gap-4 lg:grid-cols-12 lg:gap-5">
        <div className="min-w-0 lg:col-span-5">
          <EstafetRadar room={room} onUpdated={onUpdated} />
        </div>
        {/* On phones what waits for an answer comes first. */}
        <div className="min-w-0 max-lg:order-first lg:col-span-7">
          <PermitPanel teacher={room.teacher} kelas={room.kelas} />
        </div>
      </div>
      <div id="tour-wali-leaderboard" className="grid items-start gap-4 lg:grid-cols-3 lg:gap-5">
        <div className="min-w-0 lg:col-span-2">
          <RankingPanel room={room} />
        </div>
        <WarningPanel room={room} />
      </div>
      <div className="grid items-start gap-4 lg:grid-cols-2 lg:gap-5">
        <CharacterPanel room={room} />
        <DisciplinePanel room={room} />
      </div>
      <AttendancePanel room={room} />
    </>
  );
});

function ClassFigures({ stats }: { stats: RoomData['statsObject'] }) {
  return (
    <div id="tour-wali-kpi">
      <Figures
        label="Ringkasan kelas"
        figures={[
          { key: 'siswa', label: 'ANAK WALI', value: stats.totalSiswa },
          { key: 'nilai', label: 'RATA-RATA', value: stats.rataKelas.toFixed(1) },
          {
            key: 'absen',
            label: 'S / I / A',
            value: (
              <>
                <span className="text-care">{stats.totalSakit}</span> /{' '}
                <span className="text-info">{stats.totalIzin}</span> /{' '}
                <span className="text-trouble">{stats.totalAlpha}</span>
              </>
            ),
          },
          {
            key: 'perhatian',
            label: 'PERHATIAN',
            value: `${stats.warnings.length} Siswa`,
            tone: stats.warnings.length > 0 ? 'attention' : undefined,
          },
        ]}
      />
    </div>
  );
}
