/*
 * Creates or edits a project in a form panel. The fields write into one draft, while text typed
 * under a dimension waits in a record of its own until it is added. Saving folds the waiting text
 * into the draft, checks the result and then stores it, in that order, so that text not yet added
 * is checked and stored too. The section of each dimension keeps none of this itself and reports
 * typing, adding and removing to the form.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { Disclosure } from '@/ui/Disclosure';
import { IconButton } from '@/ui/IconButton';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { ToggleChip } from '@/ui/ToggleChip';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { saveProject } from './projects';
import type { P5Period, P5Project } from './rules/capaian';
import {
  addElement,
  EMPTY_PROJECT,
  type ProjectDraft,
  projectFault,
  removeElement,
} from './rules/projectDraft';
import { type Dimension, type DimensionKey, P5_DIMENSIONS, P5_THEMES } from './rules/reference';

interface ProjectFormProps {
  period: P5Period;
  /** The classes that the user works with. */
  classes: readonly string[];
  /** Null for a new one. */
  project: P5Project | null;
  onClose: () => void;
}

/**
 * A dimension in which nothing was typed has no entry, and one whose text was added holds an empty
 * string. Readers use ?? '' so that both count as nothing typed.
 */
type Pending = Partial<Record<DimensionKey, string>>;

/** What was typed into a dimension and not added yet is meant all the same. */
const withPending = (draft: ProjectDraft, pending: Pending): ProjectDraft => ({
  ...draft,
  target_elemen: P5_DIMENSIONS.reduce(
    (elements, { key }) => addElement(elements, key, pending[key] ?? ''),
    draft.target_elemen,
  ),
});

/**
 * Takes over only the fields that the form edits; the project itself goes to saveProject beside
 * the draft. Lists and targets are shared with the project and not copied, so a change has to
 * build new ones instead of altering them in place.
 */
function draftOf(project: P5Project | null): ProjectDraft {
  // One constant serves all new projects, which is another reason never to alter a draft in place.
  if (!project) return EMPTY_PROJECT;
  const { nama_projek, tema, deskripsi, kelas_target, target_elemen } = project;
  return { nama_projek, tema, deskripsi, kelas_target, target_elemen };
}

export function ProjectForm({ period, classes, project, onClose }: ProjectFormProps) {
  // Runs on the first render only. A form that stays mounted while its project prop changes would
  // go on showing the old draft, so another project needs a new mount.
  const [draft, setDraft] = useState(() => draftOf(project));
  const [pending, setPending] = useState<Pending>({});
  const entryOf = useNewEntry();
  // Merges into the latest state, so changes to different fields in one event are both kept. The
  // merge is shallow: a new kelas_target or target_elemen replaces the old one entirely and must
  // be passed complete.
  const change = (changed: Partial<ProjectDraft>) => setDraft(current => ({ ...current, ...changed }));

  async function save() {
    // The completed draft is used for this save and not put back into state, so after a failure
    // the waiting text still stands in its field.
    const complete = withPending(draft, pending);
    const fault = projectFault(complete);
    // Thrown and not returned, because a returned object is the success message. Nothing has been
    // stored at this point.
    if (fault) throw new Error(fault);
    // Passes the project as it was before editing, or null for a new one, along with the completed
    // draft.
    await saveProject(period, complete, project, entryOf().id);
    return { title: 'Berhasil Disimpan!', text: 'Modul projek P5 berhasil diperbarui.' };
  }

  // The chips below change only their own class in kelas_target. With 7A and 9C in the project and
  // chips for 7A and 7B, releasing 7A leaves 9C, and pressing 7B instead gives 7A, 9C, 7B.
  const { kelas_target, target_elemen } = draft;
  return (
    <FormPanel
      open
      onClose={onClose}
      onSave={save}
      failure="Gagal Menyimpan"
      size="xl"
      title={project ? 'Edit Modul Projek P5' : 'Tambah Tema Projek P5 Baru'}
      note="Standar Panduan Profil Pelajar Pancasila Kemendikbudristek & Kemenag"
      action="Simpan Projek P5"
    >
      <div className="grid gap-6 lg:grid-cols-2">
        <div className="space-y-4">
          <TextField
            label="Nama / Judul Projek"
            required
            placeholder="Cth: Mengolah Sampah Menjadi Berkah & Bernilai Jual"
            value={draft.nama_projek}
            onChange={nama_projek => change({ nama_projek })}
          />
          <CustomDropdown
            label="Tema P5 Resmi"
            required
            placeholder="-- Pilih Salah Satu Tema Standar --"
            options={Object.keys(P5_THEMES)}
            value={draft.tema || null}
            onChange={tema => change({ tema })}
          />
          <TextArea
            label="Deskripsi / Pengantar Singkat"
            rows={3}
            placeholder="Deskripsi singkat tujuan projek, latar belakang kegiatan, dan produk akhir yang dihasilkan..."
            value={draft.deskripsi}
            onChange={deskripsi => change({ deskripsi })}
          />
          <fieldset>
            <legend className="font-medium text-sm">
              Ruang Kelas Sasaran <span className="text-trouble">*</span>
            </legend>
            <p className="mb-2 text-muted text-sm">
              {classes.length > 0
                ? 'Pilih satu atau beberapa rombel yang mengikuti pelaksanaan projek ini:'
                : 'Tidak ada daftar kelas ditemukan.'}
            </p>
            <div className="flex flex-wrap gap-2">
              {classes.map(kelas => (
                <ToggleChip
                  key={kelas}
                  pressed={kelas_target.includes(kelas)}
                  // Classes of colleagues have no chip here, and stay in the project.
                  onChange={pressed =>
                    change({
                      kelas_target: pressed
                        ? [...kelas_target, kelas]
                        : kelas_target.filter(name => name !== kelas),
                    })
                  }
                >
                  Kelas {kelas}
                </ToggleChip>
              ))}
            </div>
          </fieldset>
        </div>
        <section>
          <h3 className="font-medium text-sm">Pemetaan Target Sub-Elemen (Opsional)</h3>
          <p className="mb-2 text-muted text-sm">Rincian capaian per dimensi</p>
          <div className="space-y-2">
            {P5_DIMENSIONS.map(dimension => (
              <DimensionTargets
                key={dimension.key}
                dimension={dimension}
                elements={target_elemen[dimension.key] ?? []}
                typed={pending[dimension.key] ?? ''}
                onType={text => setPending(all => ({ ...all, [dimension.key]: text }))}
                onAdd={text => {
                  // Starts from all targets of the draft and passes the whole record on, as the
                  // shallow merge in change requires.
                  change({ target_elemen: addElement(target_elemen, dimension.key, text) });
                  // Empties the field in the same event, so the text moves to the list in one
                  // render. If it stayed, saving would hand the same text to addElement a second
                  // time.
                  setPending(all => ({ ...all, [dimension.key]: '' }));
                }}
                onRemove={text =>
                  change({ target_elemen: removeElement(target_elemen, dimension.key, text) })
                }
              />
            ))}
          </div>
        </section>
      </div>
    </FormPanel>
  );
}

interface DimensionTargetsProps {
  dimension: Dimension;
  /**
   * The text is both the key of a row and what onRemove gets to find it, so the texts within one
   * dimension need to differ.
   */
  elements: readonly string[];
  /**
   * Held by the form and not here, because saving has to reach text that was never added.
   */
  typed: string;
  onType: (text: string) => void;
  /**
   * Gets the field's text as it stands from both the button and the Enter key. An empty field is
   * not held back here; it is left to addElement.
   */
  onAdd: (text: string) => void;
  onRemove: (text: string) => void;
}

function DimensionTargets({ dimension, elements, typed, onType, onAdd, onRemove }: DimensionTargetsProps) {
  // Decides whether a dimension starts open: at a desk one with targets does, while an empty one,
  // or any on a phone, starts closed to keep the list short.
  const isDesktop = useIsDesktop();
  return (
    <Disclosure
      title={
        <span className="flex items-center gap-2">
          <span aria-hidden className={cx('size-2.5 shrink-0 rounded-full', dimension.colour)} />
          {dimension.label}
        </span>
      }
      side={elements.length > 0 && <Badge tone="accent">{elements.length} Target</Badge>}
      startsOpen={isDesktop && elements.length > 0}
    >
      {elements.length > 0 && (
        <ul className="mb-2 divide-y divide-line">
          {elements.map(text => (
            <li key={text} className="flex items-center gap-2 py-0.5 text-sm">
              <span className="min-w-0 flex-1 break-words">{text}</span>
              <IconButton
                icon={X}
                size="sm"
                label={`Hapus sub-elemen ${text}`}
                onClick={() => onRemove(text)}
              />
            </li>
          ))}
        </ul>
      )}
      <div className="flex gap-2">
        <TextField
          aria-label={`Target ${dimension.label}`}
          className="flex-1"
          placeholder="Ketik target capaian atau sub-elemen..."
          value={typed}
          onChange={onType}
          onKeyDown={event => {
            if (event.key !== 'Enter') return;
            // By default Enter in a text field submits the form around it. Stopping that keeps the
            // key for adding a target, so the project is not saved halfway through the list.
            event.preventDefault();
            onAdd(typed);
          }}
        />
        <Button aria-label={`Tambah target ${dimension.label}`} onClick={() => onAdd(typed)}>
          + Tambah
        </Button>
      </div>
    </Disclosure>
  );
}
