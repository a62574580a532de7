import { isSameValue } from '@/core/lib/changes';
import type { SheetStudent } from '../engine/attribution';
import { spokenNumbers } from '../engine/frameLoop';
import { scoreAnswers } from '../engine/score';
import type { AnswerMap, OptionLetter, SheetScanResult } from '../engine/types';
import type { AnswerSheetExam, AnswerSheetResult } from '../ljk/exam';

/** A sheet that lies before the teacher: what was read, and what is made of it. */
export interface Review {
  reading: SheetScanResult;
  answers: AnswerMap;
  /** Null: the sheet names somebody whom nobody knows. */
  student: SheetStudent | null;
  method: string;
  preview: string | null;
  /** Whether its picture is at hand to be read again. */
  hasImage: boolean;
  /** Whose saved result is open, and changes with it. */
  corrects: string | null;
}

/**
 * What nobody can know from the picture, or what speaks against the name; null where all is clear. It must not become a
 * mark unasked.
 */
export function doubtAbout({
  reading,
  answers,
  student,
}: Pick<Review, 'reading' | 'answers' | 'student'>): string | null {
  const { ujianId, nis } = reading.qrPayload ?? {};
  // Any other code on the table names nobody.
  if (student && ujianId && nis && nis !== student.nis)
    return `Kode pada lembar ini milik siswa dengan NIS ${nis}, bukan ${student.nama}. Cocokkan nama di kertasnya.`;
  if (!reading.detectedLayout.structureLocked)
    return 'Lembar ini belum terbaca dengan pasti. Cocokkan semua jawaban dengan kertasnya.';
  const { hiddenQuestions: hidden, shadedQuestions: shaded } = reading;
  const unread = [...new Set([...hidden, ...shaded])].filter(number => !answers[number]);
  if (unread.length === 0) return null;
  return `Soal ${spokenNumbers(unread)} tertutup atau kena bayangan di foto, jadi belum terbaca. Lihat kertasnya, lalu ketuk jawabannya.`;
}

/** Whether saving would take away answers that the teacher hasn't seen here: another sheet's, or another device's. */
export const replacesOther = (
  { answers, reading, corrects }: Pick<Review, 'answers' | 'reading' | 'corrects'>,
  { nis, jawaban_siswa }: Pick<AnswerSheetResult, 'nis' | 'jawaban_siswa'>,
): boolean =>
  !isSameValue(jawaban_siswa, answers) && !(corrects === nis && isSameValue(jawaban_siswa, reading.answers));

/** A result that was saved before, opened for correction. */
export function storedReview(exam: AnswerSheetExam, result: AnswerSheetResult): Review {
  const answers = (result.jawaban_siswa ?? {}) as AnswerMap;
  const corner = (x: number, y: number) => ({ x, y });
  return {
    reading: {
      ...scoreAnswers(answers, exam),
      cornersFound: true,
      corners: { tl: corner(0, 0), tr: corner(1, 0), bl: corner(0, 1), br: corner(1, 1) },
      stabilityScore: 1,
      qrPayload: null,
      detectedNis: result.nis,
      answers,
      hiddenQuestions: [],
      shadedQuestions: [],
      strokes: {},
      overlayBubbles: [],
      detectedLayout: {
        columns: 0,
        rowsPerCol: 0,
        adaptiveThreshold: 0,
        expectedColumns: 0,
        expectedRowsPerCol: 0,
        matchedColumns: 0,
        verifiedQuestions: 0,
        answeredQuestions: 0,
        structureLocked: true,
      },
    },
    answers,
    student: { nis: result.nis, nama: result.nama_siswa ?? '', kelas: result.kelas ?? '' },
    method: result.metode_scan ?? '',
    preview: null,
    hasImage: false,
    corrects: result.nis,
  };
}

/** A tap on the answer takes it away, a tap on another letter puts that in its place. */
export function toggleCorrection(answers: AnswerMap, question: number, letter: OptionLetter): AnswerMap {
  const { [question]: before, ...others } = answers;
  return before === letter ? others : { ...others, [question]: letter };
}

/** Answers for a sheet that is only tried out: right, but for every fifth question. */
export function simulatedAnswers(
  key: Readonly<Record<string, unknown>>,
  count: number,
  letters: readonly OptionLetter[],
): AnswerMap {
  return Object.fromEntries(
    Array.from({ length: count }, (_, at) => {
      const right = key[at + 1];
      const place = right ? letters.indexOf(right as OptionLetter) + Number((at + 1) % 5 === 0) : at;
      return [at + 1, letters[Math.max(0, place) % letters.length]!];
    }),
  );
}
