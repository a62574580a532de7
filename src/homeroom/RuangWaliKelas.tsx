/*
 * Shows homeroom teachers their class, either as a whole or one student at a time. The chosen
 * period feeds one query, whose result is turned into a room that both views share; picking a
 * student in any panel goes through the room's openDossier. While another semester loads, the last
 * room stays mounted out of sight, so lists and tabs keep their place. Reading again, the notices
 * and the guided tour are steered from here too.
 */
import { useQuery } from '@tanstack/react-query';
import { RotateCw, UserStar } from 'lucide-react';
import { Activity, lazy, Suspense, useCallback, useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { scrollToHeight } from '@/core/app/pageScroll';
import { usePlace } from '@/core/app/usePlace';
import { SEMESTERS } from '@/core/lib/period';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { usePeriod } from '@/core/lib/usePeriod';
import { useTahunAjaranOptions } from '@/core/lib/yearOptions';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { useTourAtOnce, useWaliKelasTour } from '@/core/tours/useFeatureTour';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button, ButtonLink } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { isUnread } from '@/ui/isUnread';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonRows } from '@/ui/Skeleton';
import { useLast } from '@/ui/useLast';
import { useIsPhone } from '@/ui/useMediaQuery';
import { ClassDashboard } from './ClassDashboard';
import { recordsOf } from './classData';
import { ProfilSiswa360 } from './profil/ProfilSiswa360';
import { homeroomClassData, reloadPermits } from './queries';
import type { Room } from './room';

/**
 * Ends in one of three ways: nothing without a session, an explanation for an account without a
 * homeroom class, or the room itself. All hooks stand before the first return, as React requires
 * the same ones on each render.
 */
export function RuangWaliKelas() {
  const teacher = useSession();
  const kelas = homeroomClass(teacher);
  if (!teacher) return null;
  // The key mounts the room afresh when the class changes, so a student selected in one class
  // can't carry over to the next.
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

/**
 * Loaded when first drawn. The module exports it by name, while lazy expects a default export,
 * hence the mapping.
 */
const WaliKelasTourOverlay = lazy(() =>
  import('./WaliKelasTourOverlay').then(module => ({ default: module.WaliKelasTourOverlay })),
);

/**
 * The whole class, or the profile of one student.
 */
type View = 'kolektif' | 'persiswa';

/**
 * Two rooms are at work: room belongs to the chosen period and is missing until that has been
 * read, while kept is the last one there was. The views draw from kept, and the presence of room
 * decides whether they may be seen.
 */
function HomeroomRoom({ teacher, kelas }: { teacher: SessionUser; kelas: string }) {
  const { id_sekolah, kkm_map } = teacher;
  const [period, setPeriod] = usePeriod();
  const { tahun_ajaran: tahunAjaran, semester } = period;
  const years = useTahunAjaranOptions(id_sekolah, period.tahun_ajaran);
  // Undefined until it is known whether the period was purged. That is told apart from false
  // below, where the room counts as whole.
  const isPurged = useIsPurged(id_sekolah, period);
  // Holds all that the query depends on. Changing the year or the semester gives other options,
  // and with them another read.
  const classData = useMemo(
    () => homeroomClassData({ idSekolah: id_sekolah, kelas, tahunAjaran, semester }, kkm_map, isPurged),
    [id_sekolah, kelas, tahunAjaran, semester, kkm_map, isPurged],
  );
  const data = useQuery(classData);
  const [view, setView] = usePlace<View>('tab', 'kolektif');
  // The nis of the student in the profile; empty until one is picked.
  const [selected, setSelected] = useState('');
  const isPhone = useIsPhone();

  const tour = useWaliKelasTour();
  // In the profile, going back leads to the class view instead of leaving the page. This is off
  // while the tour is open, as the tour switches the views itself.
  useCustomBack(() => setView('kolektif'), view === 'persiswa' && !tour.isOpen);
  // Waits for the data, so the tour has something to point at.
  useTourAtOnce(tour, data.isSuccess);

  // Kept stable because it is part of the room: a new function at each render would make a new
  // room and draw the whole dashboard again.
  const openDossier = useCallback(
    (nis: string) => {
      // The student is set before the view, and both land in the same render, so the profile
      // doesn't open on the one chosen earlier.
      setSelected(nis);
      setView('persiswa');
      scrollToHeight(document.getElementById('tour-wali-hero'), 0);
    },
    [setView],
  );
  // Data and error can stand together: when a reload fails, the earlier result remains.
  const { data: found, isError, refetch } = data;
  // Exists as soon as there is data, even if incomplete. With nothing missing and no error but the
  // purge still unknown, isWhole is false and isPurged is false as well, so the panels are drawn
  // but can tell that the picture may change. Its identity changes only with the values listed at
  // the end, on which the memo of ClassDashboard relies.
  const room = useMemo((): Room | undefined => {
    return (
      found && {
        teacher,
        kelas,
        openDossier,
        students: found.aggregated,
        warnings: found.statsObject.warnings,
        isWhole: !isError && found.missing.length === 0 && isPurged !== undefined,
        unread: found.unread,
        records: recordsOf(found.aggregated),
        isPurged: isPurged === true,
      }
    );
  }, [found, isError, isPurged, teacher, kelas, openDossier]);
  // While another semester loads, lists and profile wait out of sight, and keep their pages and tabs for it.
  const kept = useLast(room);
  // Reads the class again without a message and without the permits, for panels that have just
  // saved something.
  const reload = useCallback(() => void refetch(), [refetch]);
  // The refresh that a person asks for: class and permits are read side by side, and one message
  // covers both.
  const refresh = async () => {
    // Waits for both even if one fails, so the message is not given while the other is still under
    // way.
    const [read, permits] = await Promise.allSettled([refetch(), reloadPermits()]);
    // A fulfilled promise is not enough, as refetch resolves with the error inside its result.
    // Parts that could not be read count too: with one entry in missing, the data has arrived but
    // the refresh is reported as failed.
    const isRead = read.status === 'fulfilled' && !read.value.isError && !read.value.data?.missing.length;
    // Success is claimed only if both were read; otherwise the message speaks of a part, whichever
    // of the two it was.
    if (isRead && permits.status === 'fulfilled') {
      const text = 'Data kelas binaan berhasil dimuat ulang langsung dari server.';
      dialogService.toast('Data Disegarkan', 'success', text);
    } else {
      const text = 'Sebagian data belum bisa dimuat. Periksa koneksi internet, lalu coba lagi.';
      dialogService.toast('Belum Disegarkan', 'error', text);
    }
  };

  // Says what is wrong, or that the class is on its way; parents' requests don't wait for it.
  const state = (
    <AsyncView
      query={data}
      loading={
        <>
          <p className="text-muted text-sm">Menarik Data Kelas...</p>
          <SkeletonRows />
        </>
      }
      errorTitle="Data kelas belum bisa dimuat"
    >
      {() => null}
    </AsyncView>
  );

  // The query's state appears in one of two places: above the views when there is a room, or in a
  // card of its own when there is none. The profile is hidden without a room even if its tab is
  // chosen, so that the last semester's student doesn't stand under the new period. In the tour,
  // step 0 shows the class and later steps show the profile.
  return (
    <Page>
      <div id="tour-wali-hero">
        <PageHeader
          title={
            <>
              <span className="inline-block">Kelas {kelas}</span>{' '}
              <Badge tone="accent">RUANG WALI KELAS</Badge>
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
            <CustomDropdown
              aria-label="TA:"
              options={years}
              value={period.tahun_ajaran}
              onChange={tahun_ajaran => setPeriod({ ...period, tahun_ajaran })}
              className="w-36 max-sm:flex-1"
            />
            <CustomDropdown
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
      {found && found.missing.length > 0 && (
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
      {room && state}
      <div className="flex items-center gap-4">
        <div id="tour-wali-toggle-360" className="max-sm:w-full">
          <SegmentedControl
            label="Tampilan"
            options={[
              {
                value: 'kolektif',
                label: `${isPhone ? 'Kolektif' : 'Dasbor Kolektif'}${room ? ` (${room.students.length})` : ''}`,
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
        <ClassDashboard
          teacher={teacher}
          kelas={kelas}
          room={kept}
          isReady={Boolean(room)}
          stats={found?.statsObject}
          isLoading={!found && !isUnread(data)}
          onUpdated={reload}
        />
      </Activity>
      <Activity mode={view === 'persiswa' && room ? 'visible' : 'hidden'}>
        {kept && (
          <ProfilSiswa360
            room={kept}
            currentNis={selected}
            period={period}
            onSelectNis={setSelected}
            onBackToKolektif={() => setView('kolektif')}
            onSync={refresh}
          />
        )}
      </Activity>
      {!room && <Card>{state}</Card>}
      {/* Fetched along with the page's data, so that nobody has begun to work when it opens. */}
      {(tour.isOpen || !tour.isCompleted) && (
        <Suspense>
          <WaliKelasTourOverlay
            isOpen={tour.isOpen}
            onClose={() => tour.setIsOpen(false)}
            onComplete={tour.markCompleted}
            onStepChange={step => setView(step === 0 ? 'kolektif' : 'persiswa')}
          />
        </Suspense>
      )}
    </Page>
  );
}
