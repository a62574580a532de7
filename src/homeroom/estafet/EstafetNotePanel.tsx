/*
 * Lets a homeroom teacher pick a student and write the message handed to the next one. A null
 * `nis` renders nothing, so each opening mounts a fresh form whose state starts from the student
 * it names. The text shown is what was typed or, until then, the chosen student's stored message.
 * Only a stored note leads to `onSaved` and `onClose`; a failed save leaves the form open with its
 * text.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Notice } from '@/ui/Notice';
import { TextArea } from '@/ui/TextArea';
import type { Room } from '../room';
import type { EstafetEntry } from './estafet';
import { saveNote } from './saveEstafet';

interface EstafetNotePanelProps {
  room: Room;
  entries: readonly EstafetEntry[];
  /** Whose message is open at first; null closes the panel. */
  nis: string | null;
  onClose: () => void;
  onSaved: () => void;
}

/** The message for the next homeroom teacher. */
export function EstafetNotePanel(props: EstafetNotePanelProps) {
  return props.nis === null ? null : <NoteForm {...props} nis={props.nis} />;
}

function NoteForm({ room, entries, nis, onClose, onSaved }: EstafetNotePanelProps & { nis: string }) {
  const [chosen, setChosen] = useState(nis);
  // Null until the first keystroke. `of` keeps the student chosen when typing began: text begun
  // for A and carried over to B still has `of` = A, which brings up the notice if B already has a
  // message.
  const [typed, setTyped] = useState<{ text: string; of: string } | null>(null);
  const entry = entries.find(other => other.nis === chosen);
  // Another student's message never stands under this one's name, unless the teacher has typed it.
  const stored = entry?.catatanSerahTerima ?? '';
  // `??` keeps a text that was cleared to '' empty; `||` would bring the stored message back.
  const text = typed?.text ?? stored;
  const save = async () => {
    if (!(await saveNote(room.teacher.id_sekolah, chosen, entry?.latestKey ?? '', text))) return;
    onSaved();
    onClose();
  };
  return (
    <FormPanel
      open
      onClose={onClose}
      title="Pesan Estafet Wali Kelas"
      onSave={save}
      action="Simpan Pesan Estafet"
    >
      <div className="grid gap-4">
        <CustomDropdown
          label="Pilih Anak Wali"
          options={room.students.map(({ nis: value, nama }) => ({ value, label: `${nama} (${value})` }))}
          value={chosen}
          onChange={setChosen}
        />
        {typed && typed.of !== chosen && stored && (
          <Notice tone="attention" title="Siswa ini sudah memiliki pesan, yang akan diganti:">
            “{stored}”
          </Notice>
        )}
        <TextArea
          label="Catatan Serah-Terima untuk Wali Kelas Berikutnya"
          rows={4}
          value={text}
          onChange={next => setTyped({ text: next, of: typed?.of ?? chosen })}
          placeholder="Contoh: Ananda sangat aktif visual namun minus mata (sebaiknya duduk depan). Orang tua sangat kooperatif dihubungi via Ibu..."
        />
      </div>
    </FormPanel>
  );
}
