import { clamp } from './layout';
import type { Answer, AnswerMap, OptionLetter, QuestionDetail, ScoreResult, SheetExam } from './types';

const isLetter = (value: unknown): value is OptionLetter =>
  typeof value === 'string' && /^[A-E]$/.test(value);

const weight = (value: unknown, fallback: number) => Number(value) || fallback;

/** Compares answers with the exam's key. A question without a key counts as blank, a double mark as wrong. */
export function scoreAnswers(answers: AnswerMap, exam: SheetExam): ScoreResult {
  const key = (exam.kunci_jawaban ?? {}) as Record<string, unknown>;
  let [benar, salah, kosong] = [0, 0, 0];
  const details = Array.from({ length: exam.jumlah_soal }, (_, at): QuestionDetail => {
    const questionNumber = at + 1;
    const given: unknown = answers[questionNumber];
    const selected: Answer | null = given === 'DOUBLE' || isLetter(given) ? given : null;
    const right = key[questionNumber];
    const keyAnswer = isLetter(right) ? right : null;
    const isCorrect = selected !== null && selected === keyAnswer;
    if (isCorrect) benar++;
    else if (selected === 'DOUBLE' || (selected && keyAnswer)) salah++;
    else kosong++;
    return { questionNumber, selected, keyAnswer, isCorrect, fillScores: {} };
  });
  const full = weight(exam.bobot_benar, 1);
  const scale = weight(exam.skala_maksimal, 100);
  const raw = benar * full + salah * weight(exam.bobot_salah, 0) + kosong * weight(exam.bobot_kosong, 0);
  const reached = Math.round((raw / Math.max(1, exam.jumlah_soal * full)) * scale);
  return { details, benar, salah, kosong, skorAkhir: clamp(reached, 0, scale) };
}
