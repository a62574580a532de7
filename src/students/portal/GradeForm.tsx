import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { parseAssignmentList } from '@/core/lib/assignments';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { Notice } from '@/ui/Notice';
import { NumberField } from '@/ui/NumberField';
import { Panel } from '@/ui/Panel';
import { Select } from '@/ui/Select';
import { TextField } from '@/ui/TextField';
import { askAndDo } from '../askAndDo';
import { useOpening } from '../useOpening';
import { addGrade, changeScore } from './mutations';
import { type OpenStudent, type Period, schoolEvaluationList } from './queries';
import { evaluationNames } from './record';

interface GradeFormProps {
  open: boolean;
  onClose: () => void;
  user: SessionUser;
  student: OpenStudent;
  period: Period;
  subjects: readonly string[];
}

/** A list of names that grade entry keeps on the device. */
function keptNames(key: string): string[] {
  try {
    const names: unknown = JSON.parse(localStorage.getItem(key) ?? '[]');
    return Array.isArray(names) ? names.map(String) : [];
  } catch {
    return [];
  }
}

const NO_SUBJECT = ['-', 'semua', 'umum'];

export function GradeForm({ open, onClose, user, student, period, subjects }: GradeFormProps) {
  const taught = subjects.length > 0 ? subjects : parseAssignmentList(user.mapel, 'mapel');
  const isFree = taught.length === 0 || NO_SUBJECT.includes(taught[0]!.toLowerCase());
  const { data: school = null } = useQuery({ ...schoolEvaluationList(user.id_sekolah), enabled: open });
  const [mapel, setMapel] = useState('');
  const [jenis, setJenis] = useState('');
  const [skor, setSkor] = useState<number | null>(null);
  const [problem, setProblem] = useState('');
  const [isSaving, setSaving] = useState(false);
  useOpening(open, () => {
    setMapel(isFree ? '' : taught[0]!);
    setJenis('');
    setSkor(null);
    setProblem('');
  });

  async function save() {
    if (isSaving) return;
    if (!mapel || !jenis || skor === null) return setProblem('Harap isi semua kolom');
    setSaving(true);
    try {
      const taken = await addGrade(user, student, period, { mapel, jenis, skor });
      if (taken) {
        const isChanged = await askAndDo(
          {
            title: 'Nilai Sudah Ada',
            text: `${jenis} (${mapel}) sudah memiliki nilai ${taken.skor ?? '-'}. Ganti menjadi ${Math.trunc(skor)}?`,
            confirmButtonText: 'Ya, Ganti',
          },
          () => changeScore(user.id_sekolah, taken.id, skor),
          { title: 'Tersimpan', text: 'Nilai berhasil diubah' },
        );
        if (isChanged) onClose();
      } else {
        onClose();
        dialogService.toast('Tersimpan');
      }
    } catch (error) {
      void dialogService.fire('Error', messageOf(error), 'error');
    } finally {
      setSaving(false);
    }
  }

  const { username } = user;
  const names = open
    ? evaluationNames(school, keptNames(`custom_eval_${username}`), keptNames(`hidden_eval_${username}`))
    : [];
  return (
    <Panel
      open={open}
      onClose={onClose}
      title="Tambah Nilai"
      note={student.nama}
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
        {isFree || taught.length === 1 ? (
          <TextField
            label="Mata Pelajaran"
            placeholder="Mata Pelajaran (Cth: Matematika)"
            readOnly={!isFree}
            value={mapel}
            onChange={setMapel}
          />
        ) : (
          <Select label="Mata Pelajaran" options={taught} value={mapel} onChange={setMapel} />
        )}
        <div>
          <TextField
            label="Jenis Tugas / Evaluasi"
            placeholder="Ketik atau pilih saran di bawah..."
            value={jenis}
            onChange={setJenis}
          />
          <div className="mt-2 flex flex-wrap gap-1.5">
            {names.map(name => (
              <Button key={name} size="sm" onClick={() => setJenis(name)}>
                {name}
              </Button>
            ))}
          </div>
        </div>
        <NumberField label="Skor / Nilai" placeholder="Skor (0-100)" value={skor} onChange={setSkor} />
        {problem && <Notice tone="trouble">{problem}</Notice>}
      </div>
    </Panel>
  );
}
