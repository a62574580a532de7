import { type ReactNode, useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { formatWeekday, parseDay } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { useToday } from '@/core/lib/useToday';
import { Notice } from '@/ui/Notice';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { JournalText } from '../shared/journalBody';

interface JournalFormProps {
  open: boolean;
  title: string;
  /** Which lesson the entry is for. */
  note: ReactNode;
  /** A description to begin with. */
  uraian?: string | null;
  cancel?: string;
  /** Stores the entry. What it throws is shown behind `failureText`, and the form stays as it was filled in. */
  onSave: (text: JournalText) => Promise<unknown>;
  failureText: string;
  onClose: () => void;
}

/** Asks for the journal of a lesson that has just been held. The caller closes it when the entry is saved. */
export function JournalForm({
  open,
  title,
  note,
  uraian,
  cancel,
  onSave,
  failureText,
  onClose,
}: JournalFormProps) {
  const [text, setText] = useState<JournalText>({ topik: '', uraian: '' });
  const [problem, setProblem] = useState<string | null>(null);
  const today = useToday();
  const [wasOpen, setWasOpen] = useState(false);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) {
      setText({ topik: '', uraian: uraian ?? '' });
      setProblem(null);
    }
  }

  async function save() {
    const written = { topik: text.topik.trim(), uraian: text.uraian.trim() };
    if (!written.topik && !written.uraian) {
      setProblem('Uraian kegiatan atau Topik tidak boleh kosong!');
      return;
    }
    setProblem(null);
    try {
      await onSave(written);
    } catch (error) {
      setProblem(failureText + messageOf(error));
    }
  }

  return (
    <FormPanel
      open={open}
      onClose={onClose}
      title={title}
      note={
        <>
          {note} Dicatat untuk <strong>{formatWeekday(parseDay(today))}</strong>.
        </>
      }
      onSave={save}
      action="Simpan Jurnal"
      cancel={cancel}
    >
      <div className="space-y-4">
        <TextField
          label="Materi Pokok / Judul Topik"
          placeholder="Misal: Bab 1 - Struktur Sel"
          value={text.topik}
          onChange={topik => setText({ ...text, topik })}
        />
        <TextArea
          label="Uraian Kegiatan Pembelajaran"
          placeholder="Jelaskan detail aktivitas di kelas hari ini..."
          rows={4}
          value={text.uraian}
          onChange={next => setText({ ...text, uraian: next })}
        />
        {problem && <Notice tone="trouble">{problem}</Notice>}
      </div>
    </FormPanel>
  );
}
