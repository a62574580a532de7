/*
 * Frames the pages of the module and holds the choices they share: tab, class, period, project and
 * template. The outer component demands a session with a school before the inner one runs its
 * queries. The inner one derives the class and template in force from choice and data, hands them
 * to the open page, and takes changes back through callbacks. Because the state sits here, a
 * project picked on one page is still picked after a change of tab.
 */
import { useQuery } from '@tanstack/react-query';
import {
  ClipboardCheck,
  FolderKanban,
  LayoutDashboard,
  LayoutGrid,
  Printer,
  SquareStack,
  Table2,
} from 'lucide-react';
import { useState } from 'react';
import { Navigate, useNavigate } from 'react-router';
import { usePlace } from '@/core/app/usePlace';
import { useBranding } from '@/core/branding/BrandingProvider';
import { masterKop } from '@/core/documents/masterKop';
import { titleOfHead } from '@/core/lib/letterhead';
import { usePeriod } from '@/core/lib/usePeriod';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { periodRoll } from '@/lessons/shared/periodRoll';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { isUnread } from '@/ui/isUnread';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { CetakRaportP5 } from './CetakRaportP5';
import { InputCapaianP5 } from './InputCapaianP5';
import { KelolaProjekP5 } from './KelolaProjekP5';
import { OverviewTab } from './OverviewTab';
import { P5Filters, P5Header } from './P5Header';
import { classList, projectMarks, projects } from './queries';
import { RekapCapaianP5 } from './RekapCapaianP5';
import { type P5Project, projectsOf } from './rules/capaian';
import type { Template } from './rules/templates';

/**
 * The menu entries below carry these strings as plain ids, and onChoose casts the id it gets to
 * this type. The compiler therefore does not notice an entry whose id drifts from the union.
 */
export type P5Tab = 'overview' | 'projek' | 'input' | 'rekap' | 'cetak';

const OVERVIEW = { id: 'overview', label: 'Dashboard Overview', icon: LayoutDashboard };
const PROJECTS = { id: 'projek', label: 'Kelola Projek P5', icon: FolderKanban };
const ENTRY = { id: 'input', label: 'Input Capaian Siswa', icon: ClipboardCheck };
const RECAP = { id: 'rekap', label: 'Rekap Capaian Kelas', icon: Table2 };
const PRINT = { id: 'cetak', label: 'Cetak Raport P5', icon: Printer };
/**
 * Has a path because it leads to another route; its id is no P5Tab, and no branch of the page
 * below draws it.
 */
const REPORT_CARDS = { id: 'eraport', label: 'E-Raport Reguler', icon: SquareStack, path: '/eraport' };
const PORTAL = { id: 'portal', label: 'Kembali ke Portal', icon: LayoutGrid, path: '/' };

/** The projects of the Pancasila profile: what a class works on, how its students do, and the sheets about it. */
export function P5Dashboard() {
  const user = useSession();
  // Stops before Dashboard mounts, so that its queries always have a school id to work with. With
  // replace, the back button does not return here only to be sent to the login again.
  if (!user?.id_sekolah) return <Navigate to="/login" replace />;
  // Another username mounts a new Dashboard, so the class, project and template chosen by one user
  // do not carry over to the next.
  return <Dashboard key={user.username} user={user} />;
}

function Dashboard({ user }: { user: SessionUser }) {
  const navigate = useNavigate();
  const { appName, logoUrl } = useBranding();
  const isDesktop = useIsDesktop();
  const [tab, setTab] = usePlace<P5Tab>('tab', 'overview');
  const [chosenClass, setChosenClass] = useState('');
  const [{ tahun_ajaran, semester }, setPeriod] = usePeriod();
  const [project, setProject] = useState('');
  // Undefined until the user picks one, which lets the default below keep following the
  // letterhead.
  const [chosenTemplate, setTemplate] = useState<Template>();
  const kop = useQuery(masterKop(user.id_sekolah));
  const head = titleOfHead(kop.data ?? { namaSekolah: user.nama_sekolah });
  // A choice wins over the default. Until the letterhead is read, the title is worked out from the
  // school's name alone, so the default may still change when the data arrives.
  const template = chosenTemplate ?? (head === 'Kepala Madrasah' ? 'kemenag' : 'dinas');
  const period = { id_sekolah: user.id_sekolah, tahun_ajaran, semester };

  const classes = useQuery(classList(user));
  const stored = useQuery(projects(period));
  // A list that was empty when the device last saw it may hold its first project by now.
  const isUncertain = stored.isFetching && stored.data?.length === 0;
  // With an empty list and a fetch under way the pages get undefined, as if nothing had been read;
  // once the fetch ends they get the empty list itself. A list with projects in it stays visible
  // during a refetch.
  const list = { ...stored, data: isUncertain ? undefined : stored.data };
  const names = classes.data ?? [];
  // A choice counts only while it is among the user's classes. With 7A and 7B in the list, a
  // choice of 9C or none at all gives 7A; an empty list gives an empty string.
  const kelas = names.find(name => name === chosenClass) ?? names[0] ?? '';
  const count = list.data?.length ?? 0;

  // The class may be marked in a room without signal.
  const own = projectsOf(stored.data ?? [], kelas);
  // The picked project if this class has it, otherwise the first one of the class, and undefined
  // when there is none.
  const marked = own.find(({ id }) => id === project) ?? own[0];
  // Both queries below run only to fill the cache, and their results are not read here. The empty
  // notifyOnChangeProps spares the dashboard a render when they change, and enabled keeps the
  // empty project id from being fetched.
  const ahead = { enabled: marked !== undefined, notifyOnChangeProps: [] };
  useQuery({ ...periodRoll(user.id_sekolah, period, kelas), ...ahead });
  useQuery({ ...projectMarks(period, marked?.id ?? ''), ...ahead });

  // On a computer the same claim would make Escape leave the page.
  useCustomBack(() => (tab === 'overview' ? navigate('/eraport') : setTab('overview')), isNative());

  // With a count of 0 the aside is false and no badge is drawn, which also covers a list that has
  // not arrived yet.
  const managed = { ...PROJECTS, aside: count > 0 && <Badge tone="accent">{count}</Badge> };
  const open = (next: P5Tab) => {
    setTab(next);
    // The pages scroll in one shared container, so without this a new page would open at the
    // position where the last one was left.
    document.getElementById('main-scroll-container')?.scrollTo(0, 0);
  };
  /** The project's marks, in a class that takes part. */
  const openMarks = ({ id, kelas_target }: P5Project) => {
    setProject(id);
    if (!kelas_target.includes(kelas)) {
      // Moves to the first of the user's classes that takes part: with 7A shown, 7A and 8B in the
      // list and a project for 8A and 8B, this gives 8B. If none of them takes part, the class
      // stays as it is.
      setChosenClass(names.find(name => kelas_target.includes(name)) ?? kelas);
    }
    open('input');
  };
  // Built once and placed either in the desktop header or at the top of the page on phones.
  // onPeriod lays the changed field over the current year and semester, so a filter may report one
  // of them alone.
  const filters = (
    <P5Filters
      classes={classes}
      kelas={kelas}
      onClass={setChosenClass}
      period={period}
      onPeriod={changed => setPeriod({ tahun_ajaran, semester, ...changed })}
      template={tab === 'cetak' ? template : undefined}
      onTemplate={setTemplate}
    />
  );
  const shared = { period, kelas, onOpen: open };

  // The input page is keyed by class, so a change of class starts it afresh; the picked project
  // survives because it is held here.
  return (
    <ModuleFrame
      menu={[
        { label: 'Navigasi P5', places: [OVERVIEW, managed, ENTRY, RECAP, PRINT] },
        { label: 'Modul Terkait', places: [REPORT_CARDS] },
      ]}
      bar={[
        { ...OVERVIEW, label: 'Overview' },
        { ...PROJECTS, label: 'Projek' },
        { ...ENTRY, label: 'Input', raised: 'accent-gradient' },
        { ...RECAP, label: 'Rekap' },
      ]}
      barMenu={[
        { label: 'Navigasi P5', places: [PRINT] },
        { label: 'Modul Terkait', places: [REPORT_CARDS, PORTAL] },
      ]}
      side={{
        name: 'Raport P5 Profil Pancasila',
        logo: { src: logoUrl || '/pwa-512x512.png', alt: `${appName} Logo` },
        last: PORTAL,
      }}
      header={isDesktop && <P5Header>{filters}</P5Header>}
      chosen={tab}
      onChoose={id => open(id as P5Tab)}
    >
      <Page width={tab === 'input' ? 'full' : 'page'}>
        {/* On phones the page needs the height more than the choice does. */}
        {!isDesktop && <div className="pt-safe-top">{filters}</div>}
        {isUnread(classes) && (
          <Notice
            tone="trouble"
            title="Daftar kelas belum bisa dimuat"
            action={
              <Button size="sm" busy={classes.isFetching} onClick={() => classes.refetch()}>
                Coba lagi
              </Button>
            }
          />
        )}
        {tab === 'overview' && (
          <OverviewTab {...shared} projects={list} classCount={classes.data?.length} template={template} />
        )}
        {tab === 'projek' && (
          <KelolaProjekP5 period={period} classes={names} projects={list} onMarks={openMarks} />
        )}
        {tab === 'input' && (
          <InputCapaianP5 key={kelas} {...shared} projects={list} picked={project} onPick={setProject} />
        )}
        {tab === 'rekap' && <RekapCapaianP5 {...shared} projects={list} />}
        {tab === 'cetak' && (
          <CetakRaportP5
            {...shared}
            user={user}
            projects={list}
            template={template}
            onTemplate={setTemplate}
          />
        )}
      </Page>
    </ModuleFrame>
  );
}
