/*
 * Collects a new homework item in one draft and publishes it to one class. Fields change the draft
 * through change, except the subject, which goes through withChoices because the class may no
 * longer fit. Saving turns the draft into a row with homeworkRow, stores it, shows a short success
 * message and then calls onClose. The preview for parents reads the same draft, so it follows the
 * form as it is filled in. Opening the form starts a fresh draft, while choices that arrive when
 * it is already open are merged into the current one.
 */
import { Send } from 'lucide-react';
import { useId, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CustomDateTimePicker } from '@/core/widgets/CustomDateTimePicker';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { Disclosure } from '@/ui/Disclosure';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import {
  HOMEWORK_KINDS,
  type HomeworkDraft,
  type HomeworkKind,
  homeworkRow,
  morningIn,
  newHomework,
  withChoices,
} from './homeworkDraft';
import { publishHomework } from './mutations';
import { classesFor, type TeachingChoices } from './teachingChoices';

/**
 * Each pair is a label and the number of days given to morningIn. Without as const, days would
 * have the type string | number and wouldn't fit that call.
 */
const PRESETS = [
  ['Besok (07:00)', 1],
  ['Lusa (07:00)', 2],
  ['1 Minggu', 7],
] as const;

/**
 * The component can stay mounted while closed, so open is compared from render to render. An error
 * is shown at both dropdowns, which have nothing to offer then.
 */
interface TerbitkanTugasModalProps {
  open: boolean;
  onClose: () => void;
  user: SessionUser;
  choices: TeachingChoices;
  /** Why there are none. */
  error?: string;
}

/** Gives homework to one class, and tells its parents. */
export function TerbitkanTugasModal({ open, onClose, user, choices, error }: TerbitkanTugasModalProps) {
  // Passed as a function, so the first draft is built on the first render alone.
  const [draft, setDraft] = useState(() => newHomework(choices));
  // What the last render saw, plus how often the form has gone from closed to open since it was
  // mounted.
  const [opened, setOpened] = useState({ open, choices, times: 0 });
  // State is adjusted during the render, not in an effect, so the old draft never appears for a
  // moment when the form opens again. Storing the new values makes the condition false on the next
  // pass; without that the render would repeat endlessly.
  if (open !== opened.open || choices !== opened.choices) {
    // The comparison counts as 1 only on the way from closed to open: the first opening takes
    // times from 0 to 1, and new choices while open leave it at 1.
    setOpened({ open, choices, times: opened.times + Number(open && !opened.open) });
    // An open form keeps what was typed and takes over the new choices; a form that has just
    // opened starts empty. While closed nothing is done, since the next opening builds a new draft
    // anyway.
    if (open) setDraft(opened.open ? withChoices(draft, choices) : newHomework(choices));
  }
  const entryOf = useNewEntry();
  // Starts from the draft of the current render. Two calls in one handler would both begin there
  // and the second would undo the first, so fields that change together belong in one call.
  const change = (next: Partial<HomeworkDraft>) => setDraft({ ...draft, ...next });
  const author = user.nama || user.username || 'Guru';
  const instructions = useId();

  // Fills in the template only while the instructions are empty. Any text counts as typed, even an
  // untouched template, so picking a second kind changes the kind and keeps the first template.
  function chooseKind(kind: HomeworkKind, template: string) {
    if (draft.instruksi !== '') return change({ kind });
    change({ kind, instruksi: template });
    // The page number is all that is missing.
    const gap = template.indexOf('Hal. ') + 5;
    // indexOf gives -1 when the template has no page gap, which makes gap 4. A match at the very
    // start gives 5, so everything below 5 means not found.
    if (gap < 5) return;
    // The textarea has the template only after React has rendered it. Set earlier, the cursor
    // would be clamped to the end of the still empty text.
    requestAnimationFrame(() => {
      const field = document.getElementById(instructions)?.querySelector('textarea');
      field?.focus();
      field?.setSelectionRange(gap, gap);
    });
  }

  // Nothing is caught here. If publishHomework rejects, the success message and onClose are
  // skipped and the draft is kept for another try.
  async function publish() {
    // Null stands for an incomplete draft, and then nothing is sent.
    const row = homeworkRow(draft, user);
    if (!row) {
      void dialogService.fire(
        'Form Belum Lengkap',
        'Mohon isi Mata Pelajaran, Kelas, Judul PR, Petunjuk Buku, dan Batas Waktu.',
        'warning',
      );
      return;
    }
    // Trying again in the same opening for the same class asks with the same key, for example [1,
    // 'X-2'] twice. Another class or a new opening asks with a different one.
    await publishHomework(entryOf([opened.times, row.kelas_id]).id, row);
    // The message takes its title and class from the row, so it names what was sent and not the
    // raw input. It has no button and closes after 2.2 seconds; the form is closed after that.
    await dialogService.fire({
      icon: 'success',
      title: 'Tugas Diterbitkan!',
      html: (
        <>
          Tugas <b>{row.judul}</b> berhasil dikirim ke <b>Kelas {row.kelas_id}</b>.
          <span className="mt-1 block text-xs">
            Otomatis terhubung ke Buku Penghubung Portal Orang Tua & Siswa.
          </span>
        </>
      ),
      showConfirmButton: false,
      timer: 2200,
    });
    onClose();
  }

  return (
    <FormPanel
      open={open}
      onClose={onClose}
      title={
        <>
          Terbitkan Tugas / PR Baru{' '}
          <Badge tone="accent" className="max-sm:hidden">
            Resmi
          </Badge>
        </>
      }
      note={`Oleh: ${author} • Siap Masuk Vororu Dira`}
      size="lg"
      onSave={publish}
      failure="Gagal Menerbitkan"
      reason={message => message || 'Terjadi kesalahan sistem'}
      action="Terbitkan Sekarang"
      busyAction="Menerbitkan..."
      icon={Send}
      beside={
        <p className="mr-auto text-muted text-xs max-sm:hidden">
          Sasaran: Seluruh Siswa & Wali Kelas {draft.kelas}
          <span className="block">Pemberitahuan otomatis terkirim setelah diterbitkan</span>
        </p>
      }
    >
      <div className="space-y-4">
        <fieldset>
          <legend className="mb-1.5 font-medium text-sm">Kategori & Format Tugas</legend>
          <div className="grid grid-cols-2 gap-2 sm:grid-cols-4">
            {HOMEWORK_KINDS.map(({ value, icon, label, template }) => (
              <Button
                key={value}
                aria-pressed={draft.kind === value}
                onClick={() => chooseKind(value, template)}
                className={cx(
                  'px-2!',
                  draft.kind === value && 'border-accent! bg-accent-soft! text-accent-strong!',
                )}
              >
                <span aria-hidden>{icon}</span>
                {label}
              </Button>
            ))}
          </div>
        </fieldset>
        <div className="grid grid-cols-2 gap-3">
          <CustomDropdown
            label="Mata Pelajaran"
            placeholder="Pilih mapel"
            options={choices.mapels}
            error={error}
            value={draft.mapel || null}
            onChange={mapel => setDraft(withChoices({ ...draft, mapel }, choices))}
          />
          <CustomDropdown
            label="Kelas Sasaran"
            placeholder="Pilih kelas"
            options={classesFor(choices, draft.mapel).map(name => ({ value: name, label: `Kelas ${name}` }))}
            error={error}
            value={draft.kelas || null}
            onChange={kelas => change({ kelas })}
          />
        </div>
        <TextField
          label={<Labelled note="*wajib diisi">Judul Tugas / Materi PR</Labelled>}
          placeholder="Contoh: Latihan Soal Persamaan Linear Dua Variabel"
          value={draft.judul}
          onChange={judul => change({ judul })}
        />
        <div id={instructions}>
          <TextArea
            label={<Labelled note="Buku Siswa">Petunjuk Buku Fisik & Halaman</Labelled>}
            placeholder="Contoh: Buku Paket Hal. 45, Latihan 3 No. 1 - 5. Dikerjakan di buku PR lengkap dengan caranya."
            hint="Tulis nomor halaman & nomor soal secara spesifik agar orang tua mudah mendampingi anak di rumah."
            rows={3}
            value={draft.instruksi}
            onChange={instruksi => change({ instruksi })}
          />
        </div>
        <div>
          <CustomDateTimePicker
            label="Batas Pengumpulan / Deadline"
            required
            value={draft.deadline}
            onChange={deadline => change({ deadline })}
          />
          <div className="mt-2 flex flex-wrap items-center gap-1.5 text-muted text-sm">
            Tenggat Cepat:
            {PRESETS.map(([label, days]) => (
              <Button key={label} size="sm" onClick={() => change({ deadline: morningIn(days) })}>
                {label}
              </Button>
            ))}
          </div>
        </div>
        <Disclosure title="Lihat Contoh Tampilan di HP Orang Tua (Opsional)">
          <ParentsPreview draft={draft} author={author} />
        </Disclosure>
      </div>
    </FormPanel>
  );
}

/**
 * Sets a small remark at the right end of the label line.
 */
function Labelled({ note, children }: { note: string; children: string }) {
  return (
    <span className="flex justify-between gap-3">
      {children}
      <span className="font-normal text-muted text-xs">{note}</span>
    </span>
  );
}

/**
 * An empty deadline is still undecided. A value such as 2027-01-01T07:00 has no time zone, so Date
 * reads it as local time and the hour appears as it was entered.
 */
const dueText = (deadline: string) =>
  deadline
    ? new Date(deadline).toLocaleString('id-ID', {
        weekday: 'long',
        day: 'numeric',
        month: 'short',
        hour: '2-digit',
        minute: '2-digit',
      })
    : 'Belum ditentukan';

/**
 * Draws from the draft alone and sends nothing. Empty fields show a placeholder, and line breaks
 * in the instructions are kept.
 */
function ParentsPreview({ draft, author }: { draft: HomeworkDraft; author: string }) {
  return (
    <div className="mx-auto max-w-sm">
      <p className="mb-2 flex justify-between gap-3 text-sm">
        <b>Pratinjau Buku Penghubung</b>
        <Badge>Hanya Pratinjau</Badge>
      </p>
      <article className="rounded-card border border-line bg-card p-4 shadow-float">
        <p className="text-muted text-xs">
          {draft.mapel || 'Pilih Mapel'} • Kelas {draft.kelas || '-'}
        </p>
        <p className="font-medium text-accent-strong text-xs">{dueText(draft.deadline)}</p>
        <h4 className="mt-2 font-semibold">{draft.judul || 'Judul PR akan tampil di sini...'}</h4>
        <p className="mt-1 whitespace-pre-line text-sm">
          📖 {draft.instruksi || 'Petunjuk buku paket & nomor halaman akan tampil di sini...'}
        </p>
        <p className="mt-3 flex justify-between gap-3 border-line border-t pt-2 text-muted text-xs">
          <span>👩‍🏫 Guru: {author}</span>
          <span>Buku Penghubung Digital</span>
        </p>
      </article>
    </div>
  );
}
