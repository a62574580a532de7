import type { AnswerSheetExam } from './exam';

/** Exams whose latest changes are still on their way, in their newest form. */
const unsaved = new Map<string, AnswerSheetExam>();

export const newestForm = (exam: AnswerSheetExam): AnswerSheetExam => unsaved.get(exam.id) ?? exam;

interface Saving {
  save: (exam: AnswerSheetExam) => Promise<AnswerSheetExam>;
  show: (exam: AnswerSheetExam) => void;
}

/**
 * Lays a change over an exam's newest form, shows it at once and saves it behind. Saves of one exam follow each other,
 * and an answer is shown only when nothing newer waits: quick changes would undo each other otherwise.
 */
export async function changeExam(
  exam: AnswerSheetExam,
  patch: Partial<AnswerSheetExam>,
  { save, show }: Saving,
): Promise<void> {
  const isSaving = unsaved.has(exam.id);
  let sent = { ...newestForm(exam), ...patch };
  unsaved.set(exam.id, sent);
  show(sent);
  if (isSaving) return;
  for (;;) {
    const stored = await save(sent).catch(error => {
      console.warn('Pengaturan paket LJK belum tersimpan:', error);
      return null;
    });
    const newest = unsaved.get(exam.id)!;
    if (newest === sent) {
      unsaved.delete(exam.id);
      if (stored) show(stored);
      return;
    }
    sent = newest;
  }
}
