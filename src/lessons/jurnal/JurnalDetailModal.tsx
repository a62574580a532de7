/*
 * Shows one journal entry and lets it be edited in place while it is still editable. Whether the
 * panel reads or edits depends on `draft` alone: null shows the texts, a body shows the fields and
 * the save button. Saving sends the draft off and passes the updated entry to the caller; the
 * panel keeps no copy, so the new text appears once it comes back as `jurnal`. A change of entry,
 * closing included, sets the draft anew.
 */
import { Lock, Pencil } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { isJurnalEditable, type JournalBody, parseMateriKegiatan } from '../shared/journalBody';
import { journalDate } from './journalList';
import { LessonAttendance } from './LessonAttendance';
import { updateJournal } from './mutations';
import type { TeachingJournalEntry } from './queries';

interface JurnalDetailModalProps {
  /** Undefined while the panel is closed. */
  jurnal: TeachingJournalEntry | undefined;
  /**
   * Starts in the fields instead of the texts, but only if the entry can still be edited;
   * otherwise it opens for reading.
   */
  initialEditMode?: boolean;
  onChanged: (jurnal: TeachingJournalEntry) => void;
  onClose: () => void;
}

/** One entry of the journal, which its author can still change for a week. */
export function JurnalDetailModal({ jurnal, initialEditMode, onChanged, onClose }: JurnalDetailModalProps) {
  // The content is read from this, while `jurnal` itself decides whether the panel is open.
  const shown = useLast(jurnal);
  // The entry that `draft` was set up for, undefined while closed.
  const [openedId, setOpenedId] = useState<string>();
  const [draft, setDraft] = useState<JournalBody | null>(null);
  const [isSaving, setSaving] = useState(false);

  const body = parseMateriKegiatan(shown?.materi_kegiatan);
  const isEditable = isJurnalEditable(shown);
  // Set while rendering, not in an effect, so the draft of one entry is never shown with another.
  // Storing the id ends the repetition. Since ids are compared, a refreshed object of the same
  // entry leaves the typing alone, and closing resets the id so that reopening the same entry
  // starts afresh.
  if (jurnal?.id_jurnal !== openedId) {
    setOpenedId(jurnal?.id_jurnal);
    const isEdited = initialEditMode && isJurnalEditable(jurnal);
    setDraft(isEdited ? parseMateriKegiatan(jurnal?.materi_kegiatan) : null);
  }

  async function save() {
    // Asks again whether the entry is editable, as the time limit can pass while the panel stands
    // open. `isSaving` stops a second submit during the first.
    if (!shown || !draft || isSaving || !isJurnalEditable(shown)) return;
    // A follow-up task alone isn't enough. Trimming serves only this check; the draft is passed on
    // as typed.
    if (!draft.topik.trim() && !draft.uraian.trim()) {
      await dialogService.fire({
        title: 'Isi Masih Kosong',
        text: 'Materi Pokok atau Uraian Kegiatan tidak boleh kosong.',
        icon: 'warning',
      });
      return;
    }
    setSaving(true);
    try {
      // When the update is refused, the draft isn't cleared and the typed text stays for another
      // try.
      onChanged(await updateJournal(shown, draft));
      setDraft(null);
      dialogService.toast('Jurnal Diperbarui', 'success', 'Perubahan materi jurnal berhasil disimpan.');
    } catch (error) {
      void dialogService.fire({
        title: 'Gagal Menyimpan',
        text: messageOf(error),
        icon: 'error',
      });
    } finally {
      setSaving(false);
    }
  }

  // The save button has no click handler: it submits the panel, whose `onSubmit` is set only while
  // there is a draft. Cancelling just drops the draft, and editing starts from the parsed body of
  // the entry shown.
  const footer = draft ? (
    <>
      <Button onClick={() => setDraft(null)} disabled={isSaving}>
        Batal
      </Button>
      <Button type="submit" variant="primary" busy={isSaving}>
        Simpan Perubahan
      </Button>
    </>
  ) : (
    <>
      {isEditable ? (
        <Button icon={Pencil} onClick={() => setDraft(body)}>
          Edit Jurnal
        </Button>
      ) : (
        <span
          className="mr-auto self-center"
          title="Jurnal hanya dapat diedit maksimal 7 hari sejak tanggal mengajar"
        >
          <Badge icon={Lock}>{shown?.isPendingSync ? 'Menunggu Sinkron' : 'Terkunci (> 7 hari)'}</Badge>
        </span>
      )}
      <Button onClick={onClose}>Tutup</Button>
    </>
  );

  return (
    <Panel
      open={jurnal !== undefined}
      onClose={onClose}
      title="Detail Jurnal"
      note={shown && journalDate(shown)}
      footer={footer}
      dismissible={!isSaving}
      onSubmit={draft ? save : undefined}
    >
      {shown && (
        <div className="space-y-4">
          <dl className="grid grid-cols-[2fr_1fr] gap-3">
            <Fact name="Mata Pelajaran" value={shown.mata_pelajaran} />
            <Fact name="Kelas" value={shown.kelas} />
          </dl>
          <LessonAttendance entry={shown} body={body} />
          {draft ? (
            <Fields body={draft} onChange={setDraft} autoFocus={!initialEditMode} />
          ) : (
            <Texts body={body} />
          )}
        </div>
      )}
    </Panel>
  );
}

function Fact({ name, value }: { name: string; value: string | null }) {
  return (
    <div className="min-w-0">
      <dt className="text-muted text-xs">{name}</dt>
      <dd className="truncate font-medium">{value}</dd>
    </div>
  );
}

function Texts({ body: { topik, uraian, tindakLanjut } }: { body: JournalBody }) {
  const sections = [
    ['Materi Pokok / Topik', topik],
    ['Uraian Kegiatan Pembelajaran', uraian || '-'],
    ['Tindak Lanjut / Tugas', tindakLanjut],
  ];
  return sections.map(
    ([title, text]) =>
      text && (
        <section key={title}>
          <h3 className="font-normal text-muted text-xs">{title}</h3>
          <p className="whitespace-pre-line">{text}</p>
        </section>
      ),
  );
}

interface FieldsProps {
  body: JournalBody;
  onChange: (body: JournalBody) => void;
  /**
   * True when the fields appear after a click on the edit button, false when the panel was opened
   * for editing.
   */
  autoFocus: boolean;
}

/**
 * Holds no text of its own: each keystroke passes up the whole body with one field replaced.
 */
function Fields({ body, onChange, autoFocus }: FieldsProps) {
  return (
    <>
      <TextField
        label="Materi Pokok / Topik"
        placeholder="Misal: Bab 1 - Struktur Sel"
        autoFocus={autoFocus}
        value={body.topik}
        onChange={topik => onChange({ ...body, topik })}
      />
      <TextArea
        label="Uraian Kegiatan Pembelajaran"
        placeholder="Tuliskan uraian kegiatan pembelajaran..."
        rows={4}
        value={body.uraian}
        onChange={uraian => onChange({ ...body, uraian })}
      />
      <TextArea
        label="Tindak Lanjut / Tugas (Opsional)"
        placeholder="PR, remedial, atau catatan pertemuan berikutnya..."
        rows={2}
        value={body.tindakLanjut}
        onChange={tindakLanjut => onChange({ ...body, tindakLanjut })}
      />
    </>
  );
}
