/*
 * Draws the SNBP analytics page behind a chain of gates: a session, a school name, the right
 * school level, and a leader's role or a class. Past them, one component calls useSnbp once and
 * hands the result to three tabs, of which one is mounted at a time. Search text, filters, the
 * chosen student and the cohort view are held above the tabs, so they survive a switch between
 * them. The filtered ranking, its summary and the trend are derived there too, and the same values
 * go into the Excel export and the print-out.
 */
import { FileSpreadsheet, GraduationCap, Printer, Trophy, Upload, UserRound, UsersRound } from 'lucide-react';
import { lazy, type ReactNode, Suspense, useDeferredValue, useMemo, useState } from 'react';
import { AccessDeniedScreen } from '@/core/app/AccessDeniedScreen';
import { usePlace } from '@/core/app/usePlace';
import { queryClient } from '@/core/backend/queryClient';
import { masterKop } from '@/core/documents/masterKop';
import { titleOfHead } from '@/core/lib/letterhead';
import { messageOf } from '@/core/lib/text';
import { isSmaSchoolName } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { Badge } from '@/ui/Badge';
import { Button, ButtonLink } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Notice, type NoticeTone } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Spinner } from '@/ui/Spinner';
import { Tabs } from '@/ui/Tabs';
import { CohortTab, type CohortView } from './CohortTab';
import { ALL_CLASSES, aggregateSnbpTrend } from './cohort';
import { FIRST_RANKING_VIEW, RankingTab } from './RankingTab';
import { ALL_SUBJECTS_OPTION, snbpQuotaPercent } from './ranking';
import { filterRanking, summarizeRanking } from './rankingList';
import { StudentsTab, type StudentsView } from './StudentsTab';
import { readScope, type SnbpScope } from './scope';
import { useSchoolName } from './useSchoolName';
import { useSnbp } from './useSnbp';
import { useSnbpDocuments } from './useSnbpDocuments';

/**
 * Fetched when first rendered, which is once isImporting turns true. lazy needs a default export,
 * so the named one is wrapped.
 */
const ImportRaporHistorisDialog = lazy(async () => ({
  default: (await import('./ImportRaporHistorisDialog')).ImportRaporHistorisDialog,
}));

export function AnalitikSNBP() {
  const user = useSession();
  // The key remounts everything below when another user signs in, so no search, filter or selected
  // student carries over.
  return user && <Gates key={user.username} user={user} />;
}

/**
 * The order of the checks matters: the school's level is judged by its name, so that has to be
 * there first. Both hooks stand before the first return, since React needs them called on every
 * render.
 */
function Gates({ user }: { user: SessionUser }) {
  const school = useSchoolName(user);
  const scope = useMemo(() => readScope(user), [user]);
  // Only null shows the spinner. An empty name goes on to the level check, and Analytics has a
  // fallback for it.
  if (school === null)
    return (
      <div className="grid min-h-[50dvh] place-items-center text-muted">
        <Spinner className="size-8" />
      </div>
    );
  if (!isSmaSchoolName(school))
    return (
      <Page width="text">
        <Card>
          <EmptyState
            icon={GraduationCap}
            title="Khusus Jenjang SMA / MA"
            text={
              <>
                Fitur <b>Analitik Tren SNBP</b> hanya tersedia untuk satuan pendidikan tingkat <b>SMA / MA</b>
                .
              </>
            }
            action={<ButtonLink to="/">Kembali ke Portal</ButtonLink>}
          />
        </Card>
      </Page>
    );
  // A leader passes without any class; anyone else needs at least one. Analytics relies on this
  // when it reads scope.classes[0] without a check.
  if (!scope.isLeader && scope.classes.length === 0)
    return <AccessDeniedScreen allowedRoles={['admin_akademik', 'wali_kelas', 'kepala_sekolah']} />;
  return <Analytics user={user} school={school} scope={scope} />;
}

type View = 'siswa' | 'ranking' | 'agregat';

interface ReadFailureProps {
  tone: NoticeTone;
  /**
   * Just the part of a query that a retry needs, so both the archive's query and the live one fit.
   */
  query: { isFetching: boolean; refetch: () => unknown };
  children: ReactNode;
}

const ReadFailure = ({ tone, query, children }: ReadFailureProps) => (
  <Notice
    tone={tone}
    action={
      <Button size="sm" busy={query.isFetching} onClick={() => query.refetch()}>
        Coba lagi
      </Button>
    }
  >
    {children}
  </Notice>
);

/** Two buttons a row on phones. */
const HALF = 'max-sm:min-w-2/5';

function Analytics({ user, school, scope }: { user: SessionUser; school: string; scope: SnbpScope }) {
  const snbp = useSnbp(user, scope);
  const { base, live, isLive, config, rules, ranked } = snbp;
  const [view, setView] = usePlace<View>('tab', 'siswa');
  const [isImporting, setImporting] = useState(false);
  const [search, setSearch] = useState('');
  // Separate from isDetailOpen: closing the detail leaves the last chosen student selected.
  const [selected, setSelected] = useState<string | null>(null);
  const [isDetailOpen, setDetailOpen] = useState(false);
  const [ranking, setRanking] = useState(FIRST_RANKING_VIEW);
  // A leader, or a user with several classes, starts with all of them; a user with one class
  // starts in it. For classes ['XI-IPA-1'] without a leader's role, kelas begins as 'XI-IPA-1'.
  // useState takes this value at mount only, so a later change of scope doesn't reset it.
  const [students, setStudents] = useState<StudentsView>({
    kelas: scope.isLeader || scope.classes.length > 1 ? ALL_CLASSES : scope.classes[0]!,
    sort: 'rank',
    mapel: ALL_SUBJECTS_OPTION,
    page: 1,
  });
  // With these values CohortTab draws all of its fixed series and no extra class beside them.
  const [cohort, setCohort] = useState<CohortView>({
    mapel: ALL_SUBJECTS_OPTION,
    rombel: ALL_CLASSES,
    hidden: [],
  });

  // Taken out of the object so that the memo below depends on these two alone. Turning a page
  // makes a new `ranking` object, but the list needn't be filtered again for it.
  const { tingkat, jurusan } = ranking;
  // The input shows `search` at once, while the list is filtered by this deferred copy, which may
  // lag behind for a moment. That keeps typing fluid when the ranking is long.
  const typed = useDeferredValue(search);
  const { groupMode } = rules;
  const list = useMemo(
    () => filterRanking(ranked, { tingkat, jurusan, search: typed }, groupMode),
    [ranked, tingkat, jurusan, typed, groupMode],
  );
  // Follows the filtered list and not the whole ranking, so the figures change with level, major
  // and search.
  const summary = useMemo(() => summarizeRanking(list), [list]);
  // Starts from `ranked`, not `list`: the ranking's filters and the search don't touch the
  // cohort's means. `hidden` is no input either, as it takes series off the chart without changing
  // a mean.
  const trend = useMemo(
    () => aggregateSnbpTrend(ranked, cohort.mapel, cohort.rombel),
    [ranked, cohort.mapel, cohort.rombel],
  );
  const sekolah = school || 'Sekolah';
  // Handed over as a function, so the letterhead is asked for when the hook calls it and not on
  // every render. The documents get what the filters leave: a search that narrows `list` to five
  // students narrows the export's list too. If the letterhead can't be fetched, the promise
  // rejects and the hook has to deal with it.
  const documents = useSnbpDocuments(sekolah, async () => ({
    kepala: titleOfHead(await queryClient.fetchQuery(masterKop(user.id_sekolah))),
    sekolah,
    list,
    summary,
    config: rules,
    isLive,
    cohort: trend,
    cohortMapel: cohort.mapel,
  }));

  // One search serves the student and ranking tabs, so both go back to page 1. Otherwise someone
  // on page 4 could end up past the end of a shorter list. The updates build on the old state to
  // keep each view's other fields.
  const find = (text: string) => {
    setSearch(text);
    setRanking(old => ({ ...old, page: 1 }));
    setStudents(old => ({ ...old, page: 1 }));
  };
  // The detail belongs to the student tab, so a click in the ranking has to switch there as well.
  // The selection is held here because that tab isn't mounted yet at that moment.
  const openStudent = (nis: string) => {
    setSelected(nis);
    setDetailOpen(true);
    setView('siswa');
  };
  // Being undefined does two things for those who may not import: the header leaves out its
  // button, and CohortTab its hint about an empty archive.
  const openImport = scope.mayImport ? () => setImporting(true) : undefined;
  // Also true while loading, so neither document can be started by then. It looks at `ranked`, so
  // a search without hits doesn't disable the buttons.
  const isEmpty = ranked.length === 0 || snbp.isLoading;

  return (
    <Page width="full">
      <PageHeader
        title="Analitik Tren SNBP"
        note={
          <>
            Kuota akreditasi{' '}
            <b>
              {config.akreditasi} ({snbpQuotaPercent(config.akreditasi, config.bonusErapor)}%)
            </b>
            , bobot 50/50 mapel pendukung, & grafik nilai X–XII.
          </>
        }
        actions={
          <>
            <Button
              className={HALF}
              aria-pressed={isLive}
              title="Gabungkan nilai semester berjalan menggunakan bobot rapor resmi"
              onClick={() => snbp.setLive(!isLive)}
            >
              <span className={cx('size-2 rounded-full', isLive ? 'bg-good' : 'bg-edge')} />
              Live: {isLive ? 'ON' : 'OFF'}
            </Button>
            {openImport && (
              <Button icon={Upload} className={HALF} onClick={openImport}>
                Import Rapor
              </Button>
            )}
            <Button
              icon={FileSpreadsheet}
              className={HALF}
              busy={documents.isExporting}
              disabled={isEmpty}
              onClick={documents.exportSnbpExcel}
            >
              {documents.isExporting ? 'Proses...' : 'Excel'}
            </Button>
            <Button icon={Printer} className={HALF} disabled={isEmpty} onClick={documents.printSnbpReport}>
              Cetak / PDF
            </Button>
          </>
        }
      />
      {base.error && (
        <ReadFailure tone="trouble" query={base}>
          {messageOf(base.error)}
        </ReadFailure>
      )}
      {isLive && live.error && !base.error && (
        <ReadFailure tone="attention" query={live}>
          Data arsip tetap tampil; nilai aktif gagal dimuat ({messageOf(live.error)}).
        </ReadFailure>
      )}
      {!base.isLoadingError && (
        <Tabs
          value={view}
          onChange={setView}
          tabs={[
            { value: 'siswa', label: 'Per Siswa', icon: UserRound },
            { value: 'ranking', label: 'Ranking', icon: Trophy },
            { value: 'agregat', label: 'Umum X–XII', icon: UsersRound },
          ]}
        >
          <p className="mb-4 flex flex-wrap items-center gap-x-4 gap-y-1 text-muted text-sm tabular-nums">
            <span>Arsip: {snbp.archiveCount}</span>
            {isLive && base.isSuccess && live.isFetching ? (
              <Badge tone="info">Muat nilai aktif...</Badge>
            ) : (
              <span>Live: {snbp.liveCount}</span>
            )}
            {!scope.isLeader && <span>Walas: {scope.classes.join(', ')}</span>}
          </p>
          {view === 'siswa' && (
            <StudentsTab
              snbp={snbp}
              search={search}
              typed={typed}
              selected={selected}
              isDetailOpen={isDetailOpen}
              openStudent={openStudent}
              onSearch={find}
              onCloseDetail={() => setDetailOpen(false)}
              view={students}
              onView={changes => setStudents(old => ({ ...old, ...changes }))}
            />
          )}
          {view === 'ranking' && (
            <RankingTab
              snbp={snbp}
              search={search}
              list={list}
              summary={summary}
              openStudent={openStudent}
              onSearch={find}
              view={ranking}
              onView={changes => setRanking(old => ({ ...old, ...changes }))}
            />
          )}
          {view === 'agregat' && (
            <CohortTab
              snbp={snbp}
              trend={trend}
              view={cohort}
              onView={changes => setCohort(old => ({ ...old, ...changes }))}
              onImport={openImport}
            />
          )}
        </Tabs>
      )}
      {isImporting && (
        <Suspense>
          <ImportRaporHistorisDialog
            idSekolah={snbp.idSekolah}
            petugas={user.nama || user.username || 'Admin'}
            students={snbp.students}
            knownMapels={snbp.mapels}
            onClose={() => setImporting(false)}
            onImported={() => base.refetch()}
          />
        </Suspense>
      )}
    </Page>
  );
}
