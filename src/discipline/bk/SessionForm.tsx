import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewEntry } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { SavePanel } from '@/ui/SavePanel';
import { type ChosenStudent, StudentField } from '../shared/StudentField';
import { planSession } from './sessions';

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
  const entryFor = useNewEntry();
  const [student, setStudent] = useState<ChosenStudent | null>(null);
  const [jenis_sesi, setKind] = useState('individu');
  const [jadwal, setJadwal] = useState('');
  const [isSaving, setSaving] = useState(false);

  async function handleCreateSesi() {
    if (!student || !jadwal) return dialogService.fire('Error', 'Siswa dan Jadwal harus diisi', 'error');
    setSaving(true);
    try {
      const { id } = entryFor(student.nis);
      const isWaiting = await planSession(user, { id, siswa_id: student.nis, jenis_sesi, jadwal });
      onClose();
      if (isWaiting)
        dialogService.toast(
          'Tersimpan Offline',
          'info',
          'Jadwal sesi BK masuk antrean dan akan disinkronkan saat online.',
        );
      else dialogService.toast('Berhasil!', 'success', 'Jadwal sesi berhasil dibuat.');
    } catch (error) {
      console.error(error);
      const reason = messageOf(error) || 'Terjadi kesalahan saat menyimpan jadwal.';
      void dialogService.fire('Gagal', reason, 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <SavePanel
      open={isOpen}
      onClose={onClose}
      size="sm"
      closesByButton
      title="Buat Jadwal Sesi"
      onSave={handleCreateSesi}
      action="Simpan Jadwal"
      disabled={!student}
      isSaving={isSaving}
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
    </SavePanel>
  );
}
