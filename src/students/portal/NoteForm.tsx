import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { Select } from '@/ui/Select';
import { TextArea } from '@/ui/TextArea';
import { useOpening } from '../useOpening';
import { addNote } from './mutations';
import type { Period } from './queries';
import { STUDENT_NOTE_KINDS } from './record';

interface NoteFormProps {
  open: boolean;
  onClose: () => void;
  user: SessionUser;
  nis: string;
  period: Period;
}

const KINDS = Object.entries(STUDENT_NOTE_KINDS).flatMap(([group, kinds]) =>
  kinds.map(({ value, label = value }) => ({ value, label, note: group })),
);

export function NoteForm({ open, onClose, user, nis, period }: NoteFormProps) {
  const [jenis, setJenis] = useState(KINDS[0]!.value);
  const [catatan, setCatatan] = useState('');
  const [problem, setProblem] = useState('');
  const [isSaving, setSaving] = useState(false);
  useOpening(open, () => {
    setJenis(KINDS[0]!.value);
    setCatatan('');
    setProblem('');
  });

  async function save() {
    if (isSaving) return;
    if (!catatan) return setProblem('Isi catatan tidak boleh kosong');
    setSaving(true);
    try {
      await addNote(user, nis, period, { jenis, catatan });
      onClose();
      dialogService.toast('Tersimpan');
    } catch (error) {
      void dialogService.fire('Error', messageOf(error), 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      open={open}
      onClose={onClose}
      title="Tambah Catatan"
      onSubmit={save}
      dismissible={!isSaving}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" busy={isSaving}>
            Simpan
          </Button>
        </>
      }
    >
      <div className="space-y-4">
        <Select label="Kategori Catatan" options={KINDS} value={jenis} onChange={setJenis} />
        <TextArea
          label="Deskripsi / Kronologi"
          rows={5}
          placeholder="Tuliskan detail kejadian, tindakan yang diambil, atau perkembangan siswa di sini..."
          value={catatan}
          onChange={next => {
            setCatatan(next);
            setProblem('');
          }}
          error={problem}
        />
      </div>
    </Panel>
  );
}
