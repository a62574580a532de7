/*
 * Lists the projects of a period as cards and starts what can be done with them: create, edit,
 * delete, or go on to marking. The list comes in through props and is not changed here, so a saved
 * or deleted project shows only once the parent's query delivers it. One piece of state decides
 * whether the form is open and for which project. Deletion runs outside the components, from count
 * to confirmation to removal, and reports its own outcome.
 */
import { ClipboardCheck, FolderPlus, Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import { compareKelasOrder } from '@/core/lib/classNames';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Menu } from '@/ui/Menu';
import { SkeletonCard } from '@/ui/Skeleton';
import { ProjectForm } from './ProjectForm';
import { countMarks, deleteProject } from './projects';
import type { P5Period, P5Project } from './rules/capaian';
import { P5_THEMES } from './rules/reference';
import { Steps } from './Steps';

/**
 * Pairs of title and text for the steps under the empty state, which appears while the period has
 * no project.
 */
const GUIDE = [
  [
    'Buat Tema Projek & Target Kelas',
    'Tentukan nama projek (misal: "Bhinneka Tunggal Ika: Harmoni Madrasah") dan centang ruang kelas target.',
  ],
  [
    'Petakan Dimensi & Sub-Elemen',
    'Pilih indikator karakter BSKAP yang ingin diasah dan dinilai pada projek tersebut.',
  ],
  [
    'Input Asesmen & Cetak Lembar Rapor',
    'Beri skor capaian (BB, MB, BSH, SB) pada menu Input Nilai lalu cetak raport P5 resmi.',
  ],
] as const;

/**
 * Counts first, asks second, deletes last. One try block spans all three, so a failed count also
 * ends in a message and no dialog opens. The caller need not wait or catch, as failures are
 * reported here.
 */
async function confirmDeletion(idSekolah: string, { id, nama_projek }: P5Project): Promise<void> {
  try {
    // Read before the dialog so that it can say what will be lost: 120 marks add a sentence with
    // that number, while 0 leaves the sentence out.
    const marks = await countMarks(id);
    const { isConfirmed } = await dialogService.fire({
      title: 'Hapus Projek P5?',
      html: (
        <>
          Projek <b>{nama_projek}</b> dan semua nilai capaian yang tersimpan akan dihapus permanen.
          {marks > 0 && ` Saat ini ada ${marks} nilai.`}
        </>
      ),
      icon: 'warning',
      danger: true,
      restsOn: [['p5_projek']],
      showCancelButton: true,
      confirmButtonText: 'Ya, Hapus Permanen',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    // Hands over the count that the user was shown along with the ids. The success toast below
    // waits for this, so it does not appear when the deletion throws.
    await deleteProject(idSekolah, id, marks);
    dialogService.toast('Dihapus!', 'success', 'Projek P5 telah dihapus.');
  } catch (error) {
    tellFailure(error, 'Error');
  }
}

interface KelolaProjekProps {
  period: P5Period;
  projects: Loadable<P5Project[]>;
  /**
   * Not used for the list itself; the form gets them.
   */
  classes: readonly string[];
  /**
   * Gets the whole project, so that the parent can take the user to marking it.
   */
  onMarks: (project: P5Project) => void;
}

/** The projects of a period: what they are about, who takes part, and what is assessed. */
export function KelolaProjekP5({ period, projects, classes, onMarks }: KelolaProjekProps) {
  // Three states in one: null for no form, 'new' for an empty one, a project for editing it. The
  // form knows only a project or null, so 'new' is turned into null when passed on; the two nulls
  // mean different things. Closing unmounts the form, and whatever state it keeps goes with it.
  const [edited, setEdited] = useState<P5Project | 'new' | null>(null);
  return (
    <>
      <div className="flex flex-wrap items-end justify-between gap-3">
        <div className="min-w-0 flex-1 basis-72">
          <p className="text-muted text-sm">Profil Pelajar Pancasila</p>
          <h1 className="text-lg">Kelola Master Tema & Projek P5</h1>
          <p className="max-w-3xl text-muted text-sm">
            Definisikan judul projek, tema kurikulum, target ruang kelas, dan rincian sub-elemen dimensi (
            {period.semester} {period.tahun_ajaran}).
          </p>
        </div>
        <Button variant="primary" icon={Plus} className="max-sm:w-full" onClick={() => setEdited('new')}>
          Tambah Projek P5
        </Button>
      </div>
      <AsyncView
        query={projects}
        errorTitle="Projek P5 belum bisa dimuat"
        loading={
          <div role="status" aria-label="Memuat data projek P5..." className="grid gap-4 lg:grid-cols-2">
            <SkeletonCard className="h-56" />
            <SkeletonCard className="h-56" />
          </div>
        }
        empty={
          <Card>
            <EmptyState
              icon={FolderPlus}
              title="Belum Ada Projek P5 Terdaftar"
              text="Setiap satuan pendidikan Kurikulum Merdeka minimal melaksanakan 2–3 tema projek kokurikuler per tahun. Daftarkan tema pertama untuk memulai penilaian."
              action={<Button onClick={() => setEdited('new')}>Buat Projek P5 Pertama Sekarang</Button>}
            />
            <Steps title="Alur Pelaksanaan Raport P5" steps={GUIDE} />
          </Card>
        }
      >
        {list => (
          <ul className="grid gap-4 lg:grid-cols-2 lg:gap-5">
            {list.map(project => (
              <li key={project.id} className="flex">
                <ProjectCard
                  project={project}
                  onMarks={() => onMarks(project)}
                  onEdit={() => setEdited(project)}
                  onDelete={() => confirmDeletion(period.id_sekolah, project)}
                />
              </li>
            ))}
          </ul>
        )}
      </AsyncView>
      {edited && (
        <ProjectForm
          period={period}
          classes={classes}
          project={edited === 'new' ? null : edited}
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}

/**
 * The callbacks take no arguments, because the list has already bound each of them to its project.
 */
interface ProjectCardProps {
  project: P5Project;
  onMarks: () => void;
  onEdit: () => void;
  onDelete: () => void;
}

function ProjectCard({ project, onMarks, onEdit, onDelete }: ProjectCardProps) {
  const { nama_projek, tema, deskripsi, kelas_target, target_elemen } = project;
  // Counts dimensions, not the elements under them: one dimension with three elements and another
  // with one give "2 Dimensi Dipetakan". With no key at all the badge reads "Dimensi Umum", in
  // line with marking, where a dimension without elements is assessed as a whole.
  const mapped = Object.keys(target_elemen).length;
  // The classes are sorted with toSorted, which returns a new array; sorting in place would
  // reorder the list inside the project object that others share. A theme missing from P5_THEMES
  // still gets its badge, with a muted dot, and a project without a theme gets none.
  return (
    <Card className="flex w-full flex-col">
      <div className="flex flex-wrap items-center gap-2">
        {tema && (
          <Badge>
            <span className={cx('size-2 rounded-full', P5_THEMES[tema] ?? 'bg-muted')} />
            {tema}
          </Badge>
        )}
        <Badge>{mapped > 0 ? `${mapped} Dimensi Dipetakan` : 'Dimensi Umum'}</Badge>
      </div>
      <h2 className="mt-2 break-words text-base">{nama_projek}</h2>
      <p className="line-clamp-2 text-muted text-sm">{deskripsi || 'Tidak ada deskripsi projek.'}</p>
      <div className="mt-3 mb-4 flex flex-wrap items-center gap-1.5 text-sm">
        <span className="text-muted">Kelas Sasaran:</span>
        {kelas_target.toSorted(compareKelasOrder).map(kelas => (
          <Badge key={kelas}>Kelas {kelas}</Badge>
        ))}
        {kelas_target.length === 0 && 'Belum ada kelas yang dipilih'}
      </div>
      <div className="mt-auto flex items-center gap-2">
        <Button icon={ClipboardCheck} className="flex-1" onClick={onMarks}>
          Input Nilai
        </Button>
        <Button icon={Pencil} title="Edit Modul Projek" onClick={onEdit}>
          Edit
        </Button>
        <Menu
          label={`Tindakan lain untuk ${nama_projek}`}
          items={[{ label: 'Hapus Projek', icon: Trash2, danger: true, onSelect: onDelete }]}
        />
      </div>
    </Card>
  );
}
