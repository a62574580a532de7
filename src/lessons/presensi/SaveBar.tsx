/*
 * Saves the marks of a lesson after a confirmation and then turns to its journal. If one is
 * already written, a short dialog says so; if not, `JournalPrompt` opens with the attendance just
 * saved. Once the lesson is saved, a disabled button takes the place of the save button.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { dayKey, formatWeekday, parseDay } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ActionBar } from '@/ui/ActionBar';
import { Button } from '@/ui/Button';
import { hasJournal } from '../jurnal/queries';
import type { Lesson } from './attendanceRows';
import { type HeldLesson, JournalPrompt } from './JournalPrompt';
import type { Marks, Student } from './marks';
import { confirmAndSavePresensi } from './savePresensi';

interface SaveBarProps {
  teacher: SessionUser;
  lesson: Lesson;
  roll: readonly Student[];
  /** With the leaves that were approved a moment ago. */
  newestMarks: () => Promise<Marks>;
  isSaved: boolean;
  /** There is something new to save. */
  isUnsaved: boolean;
  onSaved: () => void;
}

/** Saves the lesson's attendance, and offers its journal while the teacher still has it in mind. */
export function SaveBar({ teacher, lesson, roll, newestMarks, isSaved, isUnsaved, onSaved }: SaveBarProps) {
  const [isSaving, setSaving] = useState(false);
  // Doubles as the open state of the journal prompt: null means closed.
  const [heldLesson, setHeldLesson] = useState<HeldLesson | null>(null);

  async function save() {
    // Asked while the teacher looks through the summary, so that afterwards nobody has to wait.
    const isWritten = hasJournal(teacher, lesson);
    setSaving(true);
    // These same marks go into both the save and the journal, so the two agree even if a leave was
    // approved after the sheet was drawn.
    const marks = await newestMarks();
    const isDone = await confirmAndSavePresensi({ lesson, roll, marks, onSaved });
    setSaving(false);
    // Without a completed save no journal is offered, and the save button is free again.
    if (!isDone) return;
    if (await isWritten) {
      void dialogService.fire({
        icon: 'info',
        title: 'Selesai!',
        text: 'Presensi berhasil disimpan. (Jurnal untuk kelas ini hari ini sudah ada).',
        showConfirmButton: false,
        timer: 3000,
      });
    } else {
      // Follows the roll and not the marks, so students without a mark are included, with null as
      // their status.
      const attendance = roll.map(({ nis, nama }) => ({ nama, status: marks[nis] ?? null }));
      setHeldLesson({ ...lesson, attendance });
    }
  }

  // The prompt stands outside the `isSaved` choice, so it stays open when the button above it
  // changes.
  return (
    <ActionBar>
      {isSaved ? (
        <Button icon={Check} size="lg" wide disabled>
          Sudah Presensi Hari Ini
        </Button>
      ) : (
        <div>
          <p className="truncate bg-page pb-1.5 text-center text-muted text-xs">
            {lesson.kelas} · {lesson.mapel}
            <br />
            Dicatat untuk {formatWeekday(parseDay(dayKey(lesson.tanggal)!))}
          </p>
          <Button variant={isUnsaved ? 'primary' : 'quiet'} size="lg" wide busy={isSaving} onClick={save}>
            Simpan Permanen
          </Button>
        </div>
      )}
      <JournalPrompt teacher={teacher} lesson={heldLesson} onClose={() => setHeldLesson(null)} />
    </ActionBar>
  );
}
