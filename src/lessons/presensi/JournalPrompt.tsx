import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import { JournalForm } from '../jurnal/JournalForm';
import {
  type AttendanceMark,
  buildMateriKegiatan,
  type JournalText,
  journalAttendance,
} from '../jurnal/journalBody';
import { type JournalOutcome, newJournal, saveJournal } from '../jurnal/mutations';

const PATIENCE_MS = 5000;

const REPORTS: Record<JournalOutcome, DialogOptions> = {
  online: { icon: 'success', title: 'Selesai!', text: 'Jurnal berhasil disimpan.', timer: 2000 },
  offline: { icon: 'info', title: 'Tersimpan Offline', text: 'Jurnal tersimpan di antrean.', timer: 2000 },
  'offline-fallback': {
    icon: 'info',
    title: 'Sinyal Lemah',
    text: 'Koneksi lambat. Jurnal dimasukkan ke antrean lokal.',
    timer: 3500,
  },
};

interface JournalPromptProps {
  teacher: SessionUser;
  lesson: { kelas: string; mapel: string };
  /** The marks of the lesson that has just been saved; null while there is nothing to write about. */
  attendance: readonly AttendanceMark[] | null;
  onClose: () => void;
}

/** Offers to write the lesson's journal while the teacher still has it in mind. */
export function JournalPrompt({ teacher, lesson, attendance, onClose }: JournalPromptProps) {
  async function save(text: JournalText) {
    const body = buildMateriKegiatan({ ...text, ...journalAttendance(attendance ?? []) });
    const outcome = await saveJournal(newJournal(teacher, lesson, body), PATIENCE_MS);
    onClose();
    void dialogService.fire({ ...REPORTS[outcome], showConfirmButton: false });
  }
  return (
    <JournalForm
      open={attendance !== null}
      title="Jurnal Mengajar"
      note="Presensi untuk kelas ini telah disimpan. Mari lengkapi jurnal mengajar Anda."
      cancelText="Lewati"
      failureText="Gagal menyimpan jurnal: "
      onSave={save}
      onClose={onClose}
    />
  );
}
