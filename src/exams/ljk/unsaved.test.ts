/*
 * Checks that changes made to one exam while a save is under way are merged, saved in turn and
 * never replaced on screen by an older answer.
 */
import { expect, test } from 'vitest';
import type { AnswerSheetExam } from './exam';
import { changeExam, newestForm } from './unsaved';

test('quick changes follow each other, and a late answer undoes none of them', async () => {
  const exam = { id: 'u', jumlah_soal: 20, opsi_jawaban: 4, template_mode: 'tavinelo_qr' } as AnswerSheetExam;
  const sent: AnswerSheetExam[] = [];
  const shown: AnswerSheetExam[] = [];
  // Keeping the resolvers lets the test choose when each save is answered.
  const answers: (() => void)[] = [];
  const saving = {
    save: (form: AnswerSheetExam) => {
      sent.push(form);
      return new Promise<AnswerSheetExam>(resolve =>
        answers.push(() => resolve({ ...form, judul: 'stored' })),
      );
    },
    show: (form: AnswerSheetExam) => void shown.push(form),
  };
  const done = changeExam(exam, { jumlah_soal: 40 }, saving);
  // Each change comes from a screen that still holds the first form.
  void changeExam(exam, { opsi_jawaban: 5 }, saving);
  void changeExam(exam, { template_mode: 'external_grid' }, saving);
  const all = { jumlah_soal: 40, opsi_jawaban: 5, template_mode: 'external_grid' };
  expect(shown.at(-1)).toMatchObject(all);
  expect(newestForm(exam)).toMatchObject(all);

  answers[0]!();
  // The timer lets the pending promise callbacks run first, so the second save has been sent and
  // answers[1] exists.
  await new Promise(resolve => setTimeout(resolve));
  expect(shown.at(-1)).toMatchObject(all);
  answers[1]!();
  await done;
  // Three changes take two saves: the second carries both that came during the first.
  expect(sent).toHaveLength(2);
  expect(sent[1]).toMatchObject(all);
  expect(shown.at(-1)).toMatchObject({ ...all, judul: 'stored' });
  expect(newestForm(exam)).toBe(exam);
});
