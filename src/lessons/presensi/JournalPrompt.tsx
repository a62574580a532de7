/*
 * Shows the journal form for a lesson whose attendance was just saved. On saving, it joins the
 * typed text with the attendance marks into one body, passes that to `saveJournal` and reports the
 * outcome in a short dialog. The parent owns the lesson: null keeps the form closed, and `onClose`
 * asks the parent to clear it.
 */
import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import { JournalForm } from '../jurnal/JournalForm';
import { type JournalOutcome, newJournal, saveJournal } from '../jurnal/mutations';
import {
  type AttendanceMark,
  buildMateriKegiatan,
  type JournalText,
  journalAttendance,
} from '../shared/journalBody';

const PATIENCE_MS = 5000;

/**
 * Keyed by every `JournalOutcome`, so an outcome added to that type does not compile until it has
 * a message here.
 */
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

/** A lesson whose attendance has just been saved. */
export interface HeldLesson {
  kelas: string;
  mapel: string;
  attendance: readonly AttendanceMark[];
}

interface JournalPromptProps {
  teacher: SessionUser;
  /** Null while there is nothing to write about. */
  lesson: HeldLesson | null;
  onClose: () => void;
}

/** The journal of a lesson, its attendance already filled in. */
export function JournalPrompt({ teacher, lesson, onClose }: JournalPromptProps) {
  async function save(text: JournalText) {
    if (!lesson) return;
    // The attendance is spread last, so its fields win over any of the same name in the text.
    const body = buildMateriKegiatan({ ...text, ...journalAttendance(lesson.attendance) });
    const outcome = await saveJournal(newJournal(teacher, lesson, body), PATIENCE_MS);
    // Reached only once `saveJournal` has resolved. A rejection goes on to the form instead, with
    // the lesson still set.
    onClose();
    void dialogService.fire({ ...REPORTS[outcome], showConfirmButton: false });
  }
  return (
    <JournalForm
      open={lesson !== null}
      title="Jurnal Mengajar"
      note="Presensi untuk kelas ini telah disimpan. Mari lengkapi jurnal mengajar Anda."
      cancel="Lewati"
      failureText="Gagal menyimpan jurnal: "
      onSave={save}
      onClose={onClose}
    />
  );
}
