import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import type { SessionUser } from '@/core/session/sessionRecord';
import { buildMateriKegiatan, type JournalText } from '../shared/journalBody';
import { JournalForm } from './JournalForm';
import type { JournalLesson } from './journalList';
import { newJournal, saveJournal } from './mutations';
import { findJournal, type TeachingJournalEntry } from './queries';

/** What the journal button of a lesson in the timetable sends along. */
interface Arrival {
  selectedClass?: string;
  selectedMapel?: string;
  autofillAgenda?: string | null;
}

interface TimetableJournalProps {
  teacher: SessionUser;
  onFound: (entry: TeachingJournalEntry) => void;
}

/** Whoever comes from a lesson in the timetable gets today's entry of that lesson, or the form that writes it. */
export function TimetableJournal({ teacher, onFound }: TimetableJournalProps) {
  const { state, key: visit } = useLocation();
  const navigate = useNavigate();
  const [lesson, setLesson] = useState<(JournalLesson & { agenda?: string | null }) | null>(null);
  const [isOpen, setOpen] = useState(false);

  const receive = useEffectEvent(async () => {
    const { selectedClass: kelas, selectedMapel: mapel, autofillAgenda: agenda } = (state ?? {}) as Arrival;
    if (!kelas || !mapel) return;
    // Neither going back nor a reload should ask again.
    navigate('.', { replace: true });
    const written = await findJournal(teacher, { kelas, mapel });
    if (written) return onFound(written);
    setLesson({ kelas, mapel, agenda });
    setOpen(true);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each visit brings its own lesson
  useEffect(() => void receive(), [visit]);

  async function save(text: JournalText) {
    if (!lesson) return;
    const outcome = await saveJournal(newJournal(teacher, lesson, `${buildMateriKegiatan(text)}\n`));
    setOpen(false);
    if (outcome === 'online') dialogService.toast('Berhasil', 'success', 'Jurnal otomatis tersimpan!');
    else dialogService.toast('Mode Offline', 'info', 'Jurnal akan sinkron saat online.');
  }

  return (
    <JournalForm
      open={isOpen}
      title="Isi Jurnal Mengajar"
      note={
        <>
          Mengisi jurnal untuk kelas <strong>{lesson?.kelas}</strong> mata pelajaran{' '}
          <strong>{lesson?.mapel}</strong>.
        </>
      }
      uraian={lesson?.agenda}
      failureText="Gagal menyimpan: "
      onSave={save}
      onClose={() => setOpen(false)}
    />
  );
}
