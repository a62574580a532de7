/*
 * Records the marks of one class in one P5 project. The outer component settles which project is
 * meant: it asks for a class first, narrows the loaded projects to that class, then mounts
 * ProjectMarks for one of them or points to the project tab. ProjectMarks reads the roll, the
 * stored marks and the marks on the device, and merges the last two into one map that the grid or
 * list, the note dialog and the quick fill work from. Changes leave through saveCapaian and show
 * up again by way of those two sources, since no mark is held in component state.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleHelp, FolderPlus, ListChecks, Users } from 'lucide-react';
import { useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { periodRoll } from '@/lessons/shared/periodRoll';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Panel } from '@/ui/Panel';
import { SearchField } from '@/ui/SearchField';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { ChooseClass } from './ChooseClass';
import { MarkGrid } from './MarkGrid';
import { MarkList } from './MarkList';
import { NoteDialog, type NotedCell } from './NoteDialog';
import type { P5Tab } from './P5Dashboard';
import { projectMarks, useDeviceMarks } from './queries';
import {
  type CellMark,
  changedMark,
  fillEmpty,
  type MarksMap,
  markKey,
  NO_MARK,
  OLDEST,
  type P5Period,
  type P5Project,
  projectsOf,
} from './rules/capaian';
import { P5_SCALE } from './rules/reference';
import { Steps } from './Steps';
import { saveCapaian } from './saveCapaian';

/**
 * Shown when the class has no project yet. The const assertion keeps each entry a pair of title
 * and text instead of a loose array of strings.
 */
const GUIDE = [
  ['Buat Projek P5', 'Tentukan tema, judul projek, dan rombel sasaran.'],
  ['Pilih Target Dimensi', 'Petakan target sub-elemen karakter sasaran.'],
  ['Input Capaian', 'Beri penilaian (BB, MB, BSH, SB) di menu ini.'],
] as const;

interface InputCapaianProps {
  period: P5Period;
  /**
   * Falsy until a class is chosen; the prompt to choose one then replaces the whole screen.
   */
  kelas: string;
  projects: Loadable<P5Project[]>;
  /**
   * May name a project that this class has no part in; the first project of the class then stands
   * in for it.
   */
  picked: string;
  /**
   * Gets the id chosen in the dropdown. The choice lives with the parent and returns as picked.
   */
  onPick: (projek: string) => void;
  onOpen: (tab: P5Tab) => void;
}

/** Where a class gets its marks. There is no button to save them. */
export function InputCapaianP5({ period, kelas, projects, picked, onPick, onOpen }: InputCapaianProps) {
  // Declared before the early return below, because hooks must run in the same order whether or
  // not a class is chosen.
  const [isGuideOpen, setGuideOpen] = useState(false);
  if (!kelas) {
    return (
      <ChooseClass text="Silakan gunakan dropdown kelas pada bilah navigasi atas untuk memilih rombel yang hendak diinput nilai capaiannya." />
    );
  }
  return (
    <>
      <div className="flex flex-wrap items-end justify-between gap-x-6 gap-y-2">
        <div className="min-w-0">
          <h1 className="flex flex-wrap items-center gap-x-2 text-lg">
            Input Capaian Siswa — P5 <Badge tone="accent">Kelas {kelas}</Badge>
          </h1>
          <p className="text-muted text-sm max-sm:hidden">
            Lakukan asesmen capaian 6 dimensi karakter Profil Pelajar Pancasila sesuai tema projek aktif
            semester ini.
          </p>
        </div>
        <div className="flex flex-wrap items-center gap-1.5 text-sm">
          <span className="text-muted">Skala:</span>
          {P5_SCALE.map(({ code, name, description, tone }) => (
            <Badge key={code} tone={tone}>
              <span title={`${name}: ${description}`}>
                {code}
                <span className="max-2xl:hidden"> ({name})</span>
              </span>
            </Badge>
          ))}
          <IconButton
            icon={CircleHelp}
            label="Penjelasan Rubrik Capaian P5"
            onClick={() => setGuideOpen(true)}
          />
        </div>
      </div>
      <AsyncView query={projects} errorTitle="Projek P5 belum bisa dimuat">
        {all => {
          const own = projectsOf(all, kelas);
          // With projects a and c in this class and b still picked from another one, find gives
          // undefined and a is shown. The fallback is not reported through onPick; the dropdown
          // shows it because it takes its value from the project itself. A class without projects
          // leaves this undefined.
          const project = own.find(({ id }) => id === picked) ?? own[0];
          // The key remounts ProjectMarks when the project changes. Search text and an open note
          // start afresh, so a note begun in one project cannot end up in another.
          return project ? (
            <ProjectMarks
              key={project.id}
              period={period}
              kelas={kelas}
              project={project}
              own={own}
              onPick={onPick}
            />
          ) : (
            <Card>
              <EmptyState
                icon={FolderPlus}
                title={`Belum Ada Projek P5 di Kelas ${kelas}`}
                text={
                  <>
                    Rombel <b>Kelas {kelas}</b> belum memiliki tema projek P5 aktif untuk{' '}
                    <b>
                      Semester {period.semester} {period.tahun_ajaran}
                    </b>
                    . Sebelum melakukan penilaian capaian siswa, silakan buat tema projek terlebih dahulu.
                  </>
                }
                action={
                  <Button variant="primary" onClick={() => onOpen('projek')}>
                    Buat Tema Projek P5 Sekarang
                  </Button>
                }
              />
              <Steps title="Alur Pengelolaan Rapor P5:" steps={GUIDE} />
            </Card>
          );
        }}
      </AsyncView>
      <RubricGuide open={isGuideOpen} onClose={() => setGuideOpen(false)} />
    </>
  );
}

interface ProjectMarksProps {
  period: P5Period;
  kelas: string;
  project: P5Project;
  /**
   * The choices for the dropdown; project is one of them.
   */
  own: readonly P5Project[];
  onPick: (projek: string) => void;
}

function ProjectMarks({ period, kelas, project, own, onPick }: ProjectMarksProps) {
  const roll = useQuery(periodRoll(period.id_sekolah, period, kelas));
  const stored = useQuery(projectMarks(period, project.id));
  // Covers the whole period, so the merge below has to pick out the rows of this project.
  const onDevice = useDeviceMarks(period);
  // Lays the device's rows over the stored marks, so that a tap shows without waiting for the
  // server's copy to be read again. Rows for students of other classes may land in the map too;
  // they do no harm, as cells are looked up by student and dimension.
  const marks = useMemo((): MarksMap | undefined => {
    // Undefined, not an empty map: marks that were never read must not look like marks that nobody
    // has given.
    if (!stored.data) return undefined;
    // A copy, because stored.data belongs to the query cache and the loop writes into it.
    const all = { ...stored.data };
    for (const row of onDevice.filter(({ projek_id }) => projek_id === project.id)) {
      const key = markKey(row.nis, row.dimensi);
      // Each row builds on what the key holds so far, so two rows for one cell both count, in list
      // order. A cell that the server has no mark for starts from NO_MARK.
      all[key] = changedMark(all[key] ?? NO_MARK, row);
    }
    return all;
  }, [stored.data, onDevice, project.id]);
  // Without a connection the marks that the device knows are the best there are; filling gaps needs the real ones.
  const isReading = stored.isFetching && !stored.isFetchedAfterMount;
  // A failed fetch also sets isFetchedAfterMount, hence the second condition. Old cached marks
  // alone do not enable the quick fill, which could otherwise take a cell for empty that has long
  // been marked elsewhere.
  const isCurrent = stored.isFetchedAfterMount && !stored.isError;
  const [search, setSearch] = useState('');
  // Holds whose note is open, not its text; the dialog looks its mark up in the merged map on each
  // render.
  const [noted, setNoted] = useState<NotedCell | null>(null);
  const isDesktop = useIsDesktop();

  // Empty while the roll loads, which also keeps the search field and the fill button away.
  const students = roll.data ?? [];
  const text = search.toLowerCase();
  // A search of blanks counts as no search. Otherwise a part of the name in either case, or a part
  // of the NIS, is enough: "12" finds NIS 0123.
  const shown = search.trim()
    ? students.filter(({ nama, nis }) => nama.toLowerCase().includes(text) || nis.includes(text))
    : students;
  // Both take the same props, so the choice rests on screen width alone. The capital letter is
  // needed for JSX to treat the variable as a component.
  const Marks = isDesktop ? MarkGrid : MarkList;
  // One tap sends one cell. The promise is dropped, so marking can go on while the save runs.
  const save = (cell: CellMark) => void saveCapaian(period, project.id, [cell]);

  // Gives the default to cells that are still empty, after a confirmation. It works on students,
  // not on shown: a search that narrows the view to 3 of 30 still fills for all 30, the number the
  // dialog names.
  async function fill() {
    const { isConfirmed } = await dialogService.fire({
      title: 'Isi Cepat Default: BSH?',
      html: (
        <>
          Sistem akan mengisi capaian dimensi yang masih kosong dengan <b>BSH (Berkembang Sesuai Harapan)</b>{' '}
          untuk seluruh <b>{students.length} siswa</b> di kelas ini. Anda tetap dapat menyesuaikan nilai
          masing-masing siswa setelahnya.
        </>
      ),
      icon: 'question',
      showCancelButton: true,
      confirmButtonText: 'Ya, Isi Semua BSH',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed || !marks) return;
    const cells = fillEmpty(marks, students, project);
    // The one save here that passes an updated_at. It is skipped when no cell is empty, and it is
    // not awaited, which is why the toast speaks of saving in progress and not of success.
    if (cells.length > 0) void saveCapaian(period, project.id, cells, { updated_at: OLDEST });
    dialogService.toast(
      'Pengisian diproses',
      'info',
      'Nilai default BSH sedang disimpan. Periksa pemberitahuan jika ada yang gagal.',
    );
  }

  // The roll has to load before the marks are drawn. The inner AsyncView takes its loading and
  // error state from the stored query but its data from the merged map. During the first fetch
  // after mounting, cached marks are shown dimmed and inert, so nobody marks on top of values
  // about to be replaced; a fetch paused for lack of a connection does not count as fetching and
  // leaves them usable.
  return (
    <>
      <div className="flex flex-wrap items-end gap-2">
        <CustomDropdown
          label="Pilih Tema Projek:"
          className="min-w-0 flex-1 basis-64 lg:max-w-xl"
          options={own.map(({ id, nama_projek, tema }) => ({ value: id, label: `${nama_projek} (${tema})` }))}
          value={project.id}
          onChange={onPick}
        />
        {students.length > 0 && (
          <>
            <SearchField
              value={search}
              onChange={setSearch}
              placeholder="Cari siswa / NIS..."
              className="min-w-0 flex-1 basis-48 lg:max-w-64"
            />
            <Button
              icon={ListChecks}
              disabled={!isCurrent}
              title="Isi capaian yang masih kosong dengan BSH (Berkembang Sesuai Harapan)"
              onClick={fill}
            >
              <span className="max-sm:sr-only">Set Default BSH</span>
            </Button>
          </>
        )}
      </div>
      <AsyncView
        query={roll}
        errorTitle="Daftar siswa belum bisa dimuat"
        empty={
          <Card>
            <EmptyState
              icon={Users}
              title={`Tidak Ada Siswa di Kelas ${kelas}`}
              text="Pastikan data siswa telah diinput pada modul Data Siswa sekolah."
            />
          </Card>
        }
      >
        {() => (
          // Nobody marks over marks that could not be read.
          <AsyncView query={{ ...stored, data: marks }} errorTitle="Nilai capaian belum bisa dimuat">
            {known =>
              shown.length === 0 ? (
                <EmptyState icon={Users} title="Siswa tidak ditemukan" />
              ) : (
                <>
                  <div className="flex flex-wrap justify-between gap-x-4 text-muted text-sm">
                    <span className="tabular-nums">
                      Menampilkan {shown.length} dari {students.length} siswa
                    </span>
                    <span>Perubahan tersimpan secara otomatis</span>
                  </div>
                  <div
                    inert={isReading}
                    className={cx('transition-opacity', isReading && 'opacity-50 delay-200')}
                  >
                    <Marks students={shown} marks={known} project={project} onMark={save} onNote={setNoted} />
                  </div>
                </>
              )
            }
          </AsyncView>
        )}
      </AsyncView>
      {noted && marks && (
        <NoteDialog
          cell={noted}
          mark={marks[markKey(noted.nis, noted.dimension.key)] ?? NO_MARK}
          onSave={change =>
            saveCapaian(period, project.id, [{ nis: noted.nis, dimensi: noted.dimension.key, change }], {
              isUrgent: true,
            })
          }
          onClose={() => setNoted(null)}
        />
      )}
    </>
  );
}

/**
 * Draws on the same P5_SCALE as the badges in the header, so both change together.
 */
function RubricGuide({ open, onClose }: { open: boolean; onClose: () => void }) {
  return (
    <Panel
      open={open}
      onClose={onClose}
      title="Panduan Rubrik Asesmen P5"
      footer={<Button onClick={onClose}>Tutup Panduan</Button>}
    >
      <p className="text-sm">
        Sesuai Panduan Asesmen Projek Profil Pelajar Pancasila (BSKAP Kemendikbudristek), skala capaian dibagi
        menjadi 4 predikat:
      </p>
      <dl className="mt-3 divide-y divide-line">
        {P5_SCALE.map(({ code, name, description, tone }) => (
          <div key={code} className="flex gap-3 py-3 text-sm">
            <dt className="w-14 shrink-0">
              <Badge tone={tone}>{code}</Badge>
            </dt>
            <dd>
              <b className="block font-semibold">{name}</b>
              <span className="text-muted">{description}</span>
            </dd>
          </div>
        ))}
      </dl>
    </Panel>
  );
}
