/*
 * Adds one mark for a student, and offers to replace the old one when that evaluation already has
 * a mark. The fields are reset on each opening. Saving checks the input, then calls `addGrade`,
 * and only after the user agrees calls `changeScore` on the row that was in the way. The suggested
 * evaluation names combine the school's list with two lists kept on the device for this user.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import { parseAssignmentList } from '@/core/lib/assignments';
import type { AcademicPeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Notice } from '@/ui/Notice';
import { NumberField } from '@/ui/NumberField';
import { TextField } from '@/ui/TextField';
import { useOpening } from '../useOpening';
import { addGrade, changeScore } from './mutations';
import { type OpenStudent, schoolEvaluationList } from './queries';
import { evaluationNames, scoreProblem } from './record';

interface GradeFormProps {
  open: boolean;
  onClose: () => void;
  user: SessionUser;
  student: OpenStudent;
  period: AcademicPeriod;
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

/**
 * Entries that stand in place of a real subject; written in lower case because the comparison
 * below lowers the other side.
 */
const NO_SUBJECT = ['-', 'semua', 'umum'];

export function GradeForm({ open, onClose, user, student, period, subjects }: GradeFormProps) {
  // The subjects passed in come first; the user's own `mapel` is used only when there are none.
  const taught = subjects.length > 0 ? subjects : parseAssignmentList(user.mapel, 'mapel');
  // Decides how the subject is entered. No subject, or a first one such as "Semua", gives a free
  // text field; a single real subject gives a read-only field; several give a dropdown. Only the
  // first entry is tested.
  const isFree = taught.length === 0 || NO_SUBJECT.includes(taught[0]!.toLowerCase());
  const school = useQuery({ ...schoolEvaluationList(user.id_sekolah), enabled: open }).data ?? null;
  const [mapel, setMapel] = useState('');
  const [jenis, setJenis] = useState('');
  const [skor, setSkor] = useState<number | null>(null);
  const [problem, setProblem] = useState('');
  const entryFor = useNewEntry();
  // Counts the openings and is part of the key for `entryFor`. Trying to save again within one
  // opening passes the same key, while the next opening passes a new one.
  const [opening, setOpening] = useState(0);
  useOpening(open, () => {
    setOpening(opening + 1);
    setMapel(isFree ? '' : taught[0]!);
    setJenis('');
    setSkor(null);
    setProblem('');
  });

  async function save() {
    // The score is compared with null, as 0 is a valid mark and would fail a plain truth test.
    if (!mapel || !jenis || skor === null) {
      setProblem('Harap isi semua kolom');
      return;
    }
    const isOutside = scoreProblem(skor);
    if (isOutside) {
      setProblem(isOutside);
      return;
    }
    // Gives back the existing mark if there is one for this evaluation; nothing back means that
    // the new mark was stored.
    const taken = await addGrade(user, student, period, entryFor([student.nis, opening]), {
      mapel,
      jenis,
      skor,
    });
    if (!taken) return { title: 'Tersimpan' };
    const { isConfirmed } = await dialogService.fire({
      title: 'Nilai Sudah Ada',
      text: `${jenis} (${mapel}) sudah memiliki nilai ${taken.skor ?? '-'}. Ganti menjadi ${Math.trunc(skor)}?`,
      icon: 'question',
      confirmButtonText: 'Ya, Ganti',
      showCancelButton: true,
    });
    // Declining leaves the old mark alone and reports no success.
    if (!isConfirmed) return;
    await changeScore(user.id_sekolah, taken, skor);
    return { title: 'Tersimpan', text: 'Nilai berhasil diubah' };
  }

  const { username } = user;
  // The device's lists are read only while the form is open, and again on each render, so names
  // changed elsewhere show up without any syncing.
  const names = open
    ? evaluationNames(school, keptNames(`custom_eval_${username}`), keptNames(`hidden_eval_${username}`))
    : [];
  return (
    <FormPanel
      failure="Error"
      open={open}
      onClose={onClose}
      title="Tambah Nilai"
      note={student.nama}
      onSave={save}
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
          <CustomDropdown label="Mata Pelajaran" options={taught} value={mapel} onChange={setMapel} />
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
        <NumberField
          label="Skor / Nilai"
          placeholder="Skor (0-100)"
          min={0}
          max={100}
          value={skor}
          onChange={setSkor}
        />
        {problem && <Notice tone="trouble">{problem}</Notice>}
      </div>
    </FormPanel>
  );
}
