/*
 * Plans a counselling session from a student, a kind and a time. Saving takes an entry id for the
 * student, hands the plan on, and words its message by whether it was stored or still waits to be
 * sent. Missing input is reported in a dialog and nothing is written.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { type ChosenStudent, StudentField } from '../shared/StudentField';
import { planSession } from './sessions';

/**
 * The values are what is stored with the session, the labels what is shown.
 */
const KINDS = [
  { value: 'individu', label: 'Individu' },
  { value: 'kelompok', label: 'Kelompok' },
  { value: 'klasikal', label: 'Klasikal (Kelas)' },
];

interface SessionFormProps {
  user: SessionUser;
  isOpen: boolean;
  onClose: () => void;
}

/** Plans a session with one student. */
export function SessionForm({ user, isOpen, onClose }: SessionFormProps) {
  // Gives out the id before anything is sent, so the plan carries its own id even when it is
  // queued offline.
  const entryFor = useNewEntry();
  const [student, setStudent] = useState<ChosenStudent | null>(null);
  const [jenis_sesi, setKind] = useState('individu');
  const [jadwal, setJadwal] = useState('');

  // An undefined result means that there is no success to announce.
  async function handleCreateSesi(): Promise<DialogOptions | undefined> {
    // The button is only disabled without a student, so an empty time gets as far as here. "void"
    // drops the dialog's promise and makes the result undefined.
    if (!student || !jadwal) return void dialogService.fire('Error', 'Siswa dan Jadwal harus diisi', 'error');
    const { id } = entryFor(student.nis);
    const isWaiting = await planSession(user, { id, siswa_id: student.nis, jenis_sesi, jadwal });
    // False means stored now. True means queued, and the message must not claim that the session
    // has been created.
    if (!isWaiting) return { title: 'Berhasil!', text: 'Jadwal sesi berhasil dibuat.' };
    const text = 'Jadwal sesi BK masuk antrean dan akan disinkronkan saat online.';
    return { title: 'Tersimpan Offline', text, icon: 'info' };
  }

  return (
    <FormPanel
      open={isOpen}
      onClose={onClose}
      size="sm"
      closesByButton
      title="Buat Jadwal Sesi"
      onSave={handleCreateSesi}
      reason={message => message || 'Terjadi kesalahan saat menyimpan jadwal.'}
      action="Simpan Jadwal"
      disabled={!student}
    >
      <div className="space-y-4">
        <StudentField
          idSekolah={user.id_sekolah}
          label="Pilih Siswa"
          placeholder="Ketik min 3 huruf nama/NIS..."
          delay={300}
          required
          student={student}
          onChoose={setStudent}
        />
        <CustomDropdown label="Jenis Sesi" options={KINDS} value={jenis_sesi} onChange={setKind} />
        <DateField
          kind="datetime-local"
          label="Jadwal (Waktu)"
          required
          value={jadwal}
          onChange={setJadwal}
        />
      </div>
    </FormPanel>
  );
}
