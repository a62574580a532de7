/*
 * Lets staff find a student by class, name or number and opens that student's page in place of the
 * directory. The open student's number is the state that decides which of the two is seen: null
 * means the directory. Taps, searches by number and arrivals from the search over all pages go
 * through `openStudentDetail`, which reads the student first and sets the number only when one was
 * found. The directory is hidden rather than unmounted, so its search text and chosen class are
 * still there on return. The period is shared by both views.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Search } from 'lucide-react';
import { lazy, Suspense, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { usePlace } from '@/core/app/usePlace';
import { type AcademicPeriod, SEMESTERS } from '@/core/lib/period';
import { readSex } from '@/core/lib/students';
import { messageOf } from '@/core/lib/text';
import { usePeriod } from '@/core/lib/usePeriod';
import { useTahunAjaranOptions } from '@/core/lib/yearOptions';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { ClassField } from '@/core/widgets/ClassField';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { isUnread } from '@/ui/isUnread';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Person } from '@/ui/Person';
import { SearchField } from '@/ui/SearchField';
import { SkeletonCard } from '@/ui/Skeleton';
import { useIsDesktop } from '@/ui/useMediaQuery';
import {
  classDirectory,
  type OpenStudent,
  portalConfig,
  searchPortalStudents,
  studentByNumber,
} from './queries';

/**
 * `lazy` wants a module with a default export, so the named one is wrapped. The code is loaded
 * when the first student is opened, with a skeleton card in the meantime.
 */
const SiswaDetailView = lazy(() =>
  import('./SiswaDetailView').then(module => ({ default: module.SiswaDetailView })),
);

/** Sent along by the search over all pages. */
type Arrival = { targetNis?: string } | null;

export function DataSiswa() {
  // Without a session nothing is drawn, and the hooks below can count on a user.
  const user = useSession();
  return user && <StudentPortal user={user} />;
}

/**
 * Looked up on every call, as the element may not be in the document; callers must allow for null.
 */
const scrollArea = () => document.getElementById('main-scroll-container');

function StudentPortal({ user }: { user: SessionUser }) {
  const idSekolah = user.id_sekolah;
  const client = useQueryClient();
  const navigate = useNavigate();
  const { state, pathname } = useLocation();
  const targetNis = (state as Arrival)?.targetNis;
  const [period, setPeriod] = usePeriod();
  const [nis, setNis] = usePlace<string | null>('nis', null);
  // Scroll position of the directory at the moment a student was opened. A ref, because changing
  // it needs no new render.
  const place = useRef(0);
  /** Of several that were tapped, the last one opens, however late the others are read. */
  const asked = useRef('');

  // Reads the student anew even when cached (`staleTime: 0`) and puts the answer in the cache
  // under the key that the query below uses. If 101 and then 102 are tapped, `asked` holds 102, so
  // an answer for 101 that comes in later is dropped. `isArriving` makes the student replace the
  // current place instead of adding one.
  async function openStudentDetail(wanted: string, isArriving = false) {
    asked.current = wanted;
    try {
      const found = await client.fetchQuery({ ...studentByNumber(idSekolah, wanted), staleTime: 0 });
      if (asked.current !== wanted) return;
      if (found) {
        // Only a step out of the directory records its position. Going from one student straight
        // to another keeps the old value, since the scroll area then shows the first student's
        // page.
        place.current = nis === null ? (scrollArea()?.scrollTop ?? 0) : place.current;
        setNis(wanted, { replace: isArriving });
      } else {
        dialogService.fire('Tidak Ditemukan', 'Siswa dengan NIS tersebut tidak ditemukan.', 'error');
      }
    } catch (error) {
      dialogService.fire('Data siswa belum bisa dimuat', messageOf(error), 'error');
    }
  }

  // An effect event sees the latest state without being a dependency, so the effect below runs
  // only when the target changes. Clearing the state makes the target undefined, and the effect
  // then does nothing.
  const arrive = useEffectEvent((wanted: string) => {
    // Going back or reloading must not open the student again.
    navigate(pathname, { replace: true, state: null });
    void openStudentDetail(wanted, true);
  });
  useEffect(() => {
    if (targetNis) arrive(targetNis);
  }, [targetNis]);

  // The list is found again where it was left.
  useLayoutEffect(() => {
    // Runs after the directory is visible again but before the browser paints, so no jump is seen.
    // A student's page starts at the top.
    scrollArea()?.scrollTo(0, nis ? 0 : place.current);
  }, [nis]);
  const goBack = () => {
    // Makes a read that is still under way miss its check, so it can't open a student after the
    // user has gone back.
    asked.current = '';
    setNis(null);
  };
  useCustomBack(goBack, nis !== null);
  // Draws from what `openStudentDetail` has just cached, and keeps following that entry when it is
  // refreshed. The detail view is keyed by number, so its tab and search field start afresh for
  // another student.
  const { data: student } = useQuery({ ...studentByNumber(idSekolah, nis ?? ''), enabled: nis !== null });

  return (
    <>
      <div hidden={nis !== null}>
        <Directory
          user={user}
          period={period}
          onPeriod={setPeriod}
          onOpen={({ nis: chosen }) => openStudentDetail(chosen)}
        />
      </div>
      {nis && student && (
        <Suspense fallback={<SkeletonCard />}>
          <SiswaDetailView
            key={nis}
            user={user}
            student={student}
            period={period}
            onFind={openStudentDetail}
            onBack={goBack}
          />
        </Suspense>
      )}
    </>
  );
}

interface DirectoryProps {
  user: SessionUser;
  period: AcademicPeriod;
  onPeriod: (period: AcademicPeriod) => void;
  onOpen: (student: Pick<OpenStudent, 'nis'>) => void;
}

/**
 * Handed to the search field as its delay before a change is reported.
 */
const PAUSE_MS = 400;

function Directory({ user, period, onPeriod, onOpen }: DirectoryProps) {
  const idSekolah = user.id_sekolah;
  const config = useQuery(portalConfig(user));
  const [chosen, setChosen] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const text = search.trim();
  const classes = config.data?.classes ?? [];
  // A choice counts only while the class is still in the list. With classes 7A and 7B, a chosen 9C
  // gives 7A; with no classes at all the result is null.
  const kelas = chosen && classes.includes(chosen) ? chosen : (classes[0] ?? null);
  const directory = useQuery(classDirectory(idSekolah, kelas, period));
  // Takes neither class nor period, so typed text searches regardless of the dropdowns.
  const hits = useQuery(searchPortalStudents(idSekolah, text));
  const years = useTahunAjaranOptions(idSekolah, period.tahun_ajaran);
  const isDesktop = useIsDesktop();
  // Text wins over the class: the total and the list both follow the search until the field is
  // emptied or holds only spaces.
  const shown = text ? hits : directory;

  // Covers three cases: a search without hits, a class without students, and a school without
  // classes for this user. For the last, the view below is given the config query with an empty
  // list as its data, so loading and errors of the config still show.
  const nobody = (
    <Card>
      <EmptyState
        icon={Search}
        title={text || kelas ? 'Siswa Tidak Ditemukan' : 'Belum ada kelas'}
        text={
          text
            ? 'Coba kata kunci pencarian yang lain.'
            : kelas
              ? 'Belum ada data siswa untuk kelas ini.'
              : 'Cari siswa lewat nama atau NIS di atas.'
        }
      />
    </Card>
  );
  const skeleton = (
    <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
      {Array.from({ length: 6 }, (_, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the cards are all alike
        <SkeletonCard key={at} />
      ))}
    </div>
  );

  return (
    <Page>
      <PageHeader title="Portal Siswa" note="Direktori lengkap profil akademik & kedisiplinan siswa." />
      <div className="grid grid-cols-2 gap-2 lg:grid-cols-[minmax(0,1fr)_12rem_10rem_10rem]">
        <SearchField
          value={search}
          onChange={setSearch}
          placeholder="Cari nama atau NIS..."
          delay={PAUSE_MS}
          autoFocus={isDesktop}
          className="max-lg:col-span-2"
        />
        <ClassField
          aria-label="Kelas"
          className="max-lg:col-span-2"
          placeholder={config.data ? 'Belum ada kelas' : isUnread(config) ? '–' : 'Memuat kelas…'}
          disabled={classes.length === 0}
          classes={classes}
          value={kelas}
          onChange={setChosen}
        />
        <CustomDropdown
          aria-label="Tahun Ajaran"
          options={years}
          value={period.tahun_ajaran}
          onChange={tahun_ajaran => onPeriod({ ...period, tahun_ajaran })}
        />
        <CustomDropdown
          aria-label="Semester"
          options={SEMESTERS}
          value={period.semester}
          onChange={semester => onPeriod({ ...period, semester })}
        />
      </div>
      <p role="status" className="text-muted text-sm tabular-nums">
        Total Siswa <b className="text-ink">{shown.data?.length ?? '–'}</b>
      </p>
      <AsyncView
        // Without a class there is nothing to wait for; the search still works.
        query={text ? hits : kelas ? directory : { ...config, data: config.data && [] }}
        loading={skeleton}
        errorTitle="Daftar siswa belum bisa dimuat"
        empty={nobody}
      >
        {(students: NonNullable<typeof directory.data>) => (
          <ul aria-label="Siswa" className="grid gap-2 sm:grid-cols-2 sm:gap-3 lg:grid-cols-3">
            {students.map(student => (
              <li key={student.nis}>
                <Person
                  name={student.nama}
                  note={`NIS: ${student.nis}`}
                  onClick={() => onOpen(student)}
                  className="rounded-card! border border-line bg-card p-3 hover:border-edge"
                  side={
                    <span className="flex items-center gap-1">
                      <Badge tone={(student.status || 'Aktif') === 'Aktif' ? 'good' : 'attention'}>
                        {student.status || 'Aktif'}
                      </Badge>
                      {readSex(student.jk) && <Badge>{readSex(student.jk)}</Badge>}
                    </span>
                  }
                />
              </li>
            ))}
          </ul>
        )}
      </AsyncView>
    </Page>
  );
}
