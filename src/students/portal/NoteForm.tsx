/*
 * Adds a note of a chosen kind to a student's record for the given period. Each opening starts
 * with the first kind, an empty text and no error. Saving refuses an empty text and otherwise
 * hands the note to `addNote` with an entry made for this opening.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import type { AcademicPeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { TextArea } from '@/ui/TextArea';
import { useOpening } from '../useOpening';
import { addNote, newNoteId } from './mutations';
import { STUDENT_NOTE_KINDS } from './record';

interface NoteFormProps {
  open: boolean;
  onClose: () => void;
  user: SessionUser;
  nis: string;
  period: AcademicPeriod;
}

/**
 * Flattens the groups into one list of options that keep their group as the note. A kind without a
 * label shows its value. The form takes the first option as its default, so there must be at least
 * one kind.
 */
const KINDS = Object.entries(STUDENT_NOTE_KINDS).flatMap(([group, kinds]) =>
  kinds.map(({ value, label = value }) => ({ value, label, note: group })),
);

export function NoteForm({ open, onClose, user, nis, period }: NoteFormProps) {
  // Ids come from `newNoteId`. The key below holds student and opening, so a repeated save within
  // one opening asks for the same entry.
  const entryFor = useNewEntry(newNoteId);
  const [opening, setOpening] = useState(0);
  const [jenis, setJenis] = useState(KINDS[0]!.value);
  const [catatan, setCatatan] = useState('');
  const [problem, setProblem] = useState('');
  useOpening(open, () => {
    setOpening(opening + 1);
    setJenis(KINDS[0]!.value);
    setCatatan('');
    setProblem('');
  });

  async function save() {
    if (!catatan) {
      setProblem('Isi catatan tidak boleh kosong');
      return;
    }
    await addNote(user, nis, period, entryFor([nis, opening]), { jenis, catatan });
    return { title: 'Tersimpan' };
  }

  return (
    <FormPanel failure="Error" open={open} onClose={onClose} title="Tambah Catatan" onSave={save}>
      <div className="space-y-4">
        <CustomDropdown label="Kategori Catatan" options={KINDS} value={jenis} onChange={setJenis} />
        <TextArea
          label="Deskripsi / Kronologi"
          rows={5}
          placeholder="Tuliskan detail kejadian, tindakan yang diambil, atau perkembangan siswa di sini..."
          value={catatan}
          onChange={next => {
            // The error goes as soon as the user types, without waiting for the next save.
            setCatatan(next);
            setProblem('');
          }}
          error={problem}
        />
      </div>
    </FormPanel>
  );
}
