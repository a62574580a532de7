/*
 * Draws the recap page of one class: the share of reached marks per dimension on top, then one
 * table per project with a row per student. The class roll is loaded first and its data feeds the
 * marks query, so both sections wait for the roll. Projects arrive from the caller as a loadable
 * value and are narrowed to the class here. Distribution and ProjectMatrix read the same map of
 * marks, the first as a flat list, the second by key. `onOpen` hands the user over to another tab
 * to enter marks or set up projects.
 */
import { useQuery } from '@tanstack/react-query';
import { ClipboardCheck, FolderPlus, Users } from 'lucide-react';
import { periodRoll } from '@/lessons/shared/periodRoll';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { SkeletonCard } from '@/ui/Skeleton';
import { SplitBar } from '@/ui/SplitBar';
import { ChooseClass } from './ChooseClass';
import type { P5Tab } from './P5Dashboard';
import { type ClassMark, classMarkKey, useClassMarks } from './queries';
import { type P5Period, type P5Project, projectsOf } from './rules/capaian';
import { classRecap } from './rules/recap';
import { P5_DIMENSIONS, P5_SCALE, toneOfCode } from './rules/reference';

interface RekapCapaianProps {
  period: P5Period;
  /**
   * An empty string means that no class is chosen yet; the page then shows the class chooser
   * instead of the recap.
   */
  kelas: string;
  /**
   * May hold projects of other classes too; `projectsOf` picks those of `kelas` at render time.
   */
  projects: Loadable<P5Project[]>;
  onOpen: (tab: P5Tab) => void;
}

/** How far a class has come in each dimension, and every student in every project. */
export function RekapCapaianP5({ period, kelas, projects, onOpen }: RekapCapaianProps) {
  // Both hooks stand above the early return because React needs the same hooks in the same order
  // on each render. With no class chosen, `enabled` keeps this query idle, so no roll is requested
  // for an empty class name.
  const roll = useQuery({ ...periodRoll(period.id_sekolah, period, kelas), enabled: kelas !== '' });
  // `roll.data` is undefined until the roll has loaded, so this hook is also called without a
  // roll.
  const marks = useClassMarks(period, roll.data);
  if (!kelas) {
    return (
      <ChooseClass text="Gunakan menu dropdown pilihan kelas di bilah navigasi atas untuk menampilkan matriks rekap capaian P5." />
    );
  }
  // The student count uses `??`, so a loaded but empty roll reads 0 and the dash is left for a
  // roll that has not arrived. Inside the roll's view, marks and projects have a view each: if the
  // projects fail to load, the distribution can still be read.
  return (
    <>
      <div className="flex flex-wrap items-end justify-between gap-3">
        <div className="min-w-0 flex-1 basis-72">
          <p className="text-muted text-sm">Rekapitulasi Kolektif</p>
          <h1 className="text-lg">Rekap Capaian P5 — Kelas {kelas}</h1>
          <p className="text-muted text-sm">
            Matriks ketercapaian 6 dimensi Profil Pancasila untuk seluruh peserta didik (
            {roll.data?.length ?? '—'} siswa terdaftar).
          </p>
        </div>
        <Button icon={ClipboardCheck} className="max-sm:w-full" onClick={() => onOpen('input')}>
          Input / Ubah Capaian Siswa
        </Button>
      </div>
      <AsyncView
        query={roll}
        errorTitle="Daftar siswa belum bisa dimuat"
        loading={<SkeletonCard className="h-56" />}
      >
        {students => (
          <>
            <AsyncView
              query={marks}
              errorTitle="Nilai capaian belum bisa dimuat"
              loading={<SkeletonCard className="h-56" />}
            >
              {data => <Distribution marks={[...data.values()]} />}
            </AsyncView>
            <AsyncView query={projects} errorTitle="Projek P5 belum bisa dimuat">
              {all => {
                const own = projectsOf(all, kelas);
                // Checked before the empty roll, so a class with neither projects nor students is
                // told about the projects first and gets the button that leads to them.
                if (own.length === 0) {
                  return (
                    <Card>
                      <EmptyState
                        icon={FolderPlus}
                        title={`Tidak Ada Projek untuk Kelas ${kelas}`}
                        text="Kelas ini belum didaftarkan pada tema projek P5 manapun di semester aktif."
                        action={<Button onClick={() => onOpen('projek')}>Atur Projek P5 Sekarang</Button>}
                      />
                    </Card>
                  );
                }
                if (students.length === 0) {
                  return (
                    <Card>
                      <EmptyState
                        icon={Users}
                        title={`Data Siswa Kelas ${kelas} Kosong`}
                        text="Belum ada siswa aktif yang terdaftar di kelas ini."
                      />
                    </Card>
                  );
                }
                // While the marks are loading or have failed, this yields nothing, as the marks
                // view above already shows the skeleton or the error. A loaded map without entries
                // is still truthy, so the tables then appear with a dash in each cell. The `!` is
                // needed because the narrowing by `&&` does not reach into the callback.
                return (
                  marks.data &&
                  own.map(project => (
                    <ProjectMatrix
                      key={project.id}
                      project={project}
                      kelas={kelas}
                      students={students}
                      marks={marks.data!}
                    />
                  ))
                );
              }}
            </AsyncView>
          </>
        )}
      </AsyncView>
      <p className="flex flex-wrap items-center gap-2 text-muted text-sm">
        Pedoman Rubrik Asesmen:
        {P5_SCALE.map(({ code, name, tone }) => (
          <Badge key={code} tone={tone}>
            {code} — {name}
          </Badge>
        ))}
      </p>
    </>
  );
}

/**
 * `classRecap` turns the flat list of marks into one entry per dimension. A dimension without
 * marks has `total` 0 and reads "Belum dinilai"; with `reached` 3 and `total` 4 the line reads "3
 * dari 4 data". A null `percent` becomes a dash, which keeps "not assessed" apart from a real 0%.
 * The bar takes the scale in reverse through `toReversed`, which copies; an in-place `reverse`
 * would also flip the shared P5_SCALE for the table heads and legends that use it.
 */
function Distribution({ marks }: { marks: readonly ClassMark[] }) {
  return (
    <Card
      title="Distribusi Ketercapaian per Dimensi (BSH + SB)"
      note={`Total ${marks.length} Penilaian Dimasukkan`}
    >
      <ul className="grid grid-cols-2 gap-x-6 gap-y-5 lg:grid-cols-3 xl:grid-cols-6">
        {classRecap(marks).map(({ dimension, counts, total, reached, percent }) => (
          <li key={dimension.key} className="min-w-0">
            <p title={dimension.title} className="flex items-center gap-1.5 font-medium text-sm">
              <span aria-hidden className={cx('size-2.5 shrink-0 rounded-full', dimension.colour)} />
              <span className="truncate">{dimension.recapLabel}</span>
            </p>
            <p className="mt-1">
              <span className="font-semibold text-2xl tabular-nums">
                {percent === null ? '—' : `${percent}%`}
              </span>{' '}
              <span className="text-muted text-sm">Tuntas</span>
            </p>
            <p className="mb-2 text-muted text-xs tabular-nums">
              {total > 0 ? `${reached} dari ${total} data` : 'Belum dinilai'}
            </p>
            <SplitBar
              bare
              label={dimension.title}
              shares={P5_SCALE.toReversed().map(({ code, tone }) => ({
                label: code,
                value: counts[code],
                tone,
              }))}
            />
          </li>
        ))}
      </ul>
    </Card>
  );
}

interface ProjectMatrixProps {
  project: P5Project;
  kelas: string;
  students: readonly { nis: string; nama: string }[];
  /**
   * Keyed by `classMarkKey`, and holds the marks of all projects on the page, not just of this
   * one.
   */
  marks: ReadonlyMap<string, ClassMark>;
}

/**
 * The table scrolls sideways while the name column stays put through `sticky left-0`; its
 * `bg-card` hides the cells that pass beneath. Borders are separate with zero spacing because
 * collapsed borders do not travel with sticky cells. Head and body both walk P5_DIMENSIONS, which
 * keeps each mark under its own dimension. The row number is the position in `students`, so it
 * follows the order of the roll.
 */
function ProjectMatrix({ project, kelas, students, marks }: ProjectMatrixProps) {
  return (
    <Card
      flush
      title={project.nama_projek}
      note={`Tema: ${project.tema}`}
      actions={<Badge tone="accent">Kelas {kelas}</Badge>}
    >
      <div className="overflow-x-auto overscroll-x-contain border-line border-t">
        <table className="w-full border-separate border-spacing-0 text-sm">
          <thead>
            <tr className="*:border-line *:border-b *:px-3 *:py-2 *:font-medium *:text-muted">
              <th className="w-10 max-sm:hidden">No</th>
              <th className="sticky left-0 bg-card text-left max-sm:border-r">Nama Peserta Didik</th>
              {P5_DIMENSIONS.map(({ key, recapLabel }) => (
                <th key={key} className="whitespace-nowrap text-center">
                  {recapLabel}
                </th>
              ))}
            </tr>
          </thead>
          <tbody className="[&>tr:last-child>*]:border-b-0">
            {students.map(({ nis, nama }, at) => (
              <tr key={nis} className="*:border-line *:border-b *:px-3 *:py-1.5">
                <td className="text-center text-muted tabular-nums max-sm:hidden">{at + 1}</td>
                <th
                  scope="row"
                  className="sticky left-0 min-w-44 bg-card text-left font-medium leading-snug max-sm:border-r"
                >
                  {nama}
                  <span className="block font-normal text-muted text-xs">NIS: {nis}</span>
                </th>
                {P5_DIMENSIONS.map(({ key }) => {
                  // The key needs student, project and dimension together, as one student can have
                  // a mark for the same dimension in several projects. No entry in the map gives
                  // undefined, shown as a dash.
                  const code = marks.get(classMarkKey(nis, project.id, key))?.capaian;
                  return (
                    <td key={key} className="text-center">
                      {code ? <Badge tone={toneOfCode(code)}>{code}</Badge> : '—'}
                    </td>
                  );
                })}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </Card>
  );
}
