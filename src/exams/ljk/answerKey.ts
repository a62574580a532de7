import { getOptionLetters } from '../engine/layout';
import type { OptionLetter } from '../engine/types';

/** By question number; a question without a letter has no right answer yet. */
export type AnswerKey = Record<string, OptionLetter>;

/** The letters that count: of the exam's own questions and options. */
export function usableKey(
  key: Readonly<Record<string, unknown>>,
  count: number,
  optionCount: number,
): AnswerKey {
  const letters = getOptionLetters(optionCount);
  const usable: AnswerKey = {};
  for (let number = 1; number <= count; number++) {
    const letter = letters.find(each => each === key[number]);
    if (letter) usable[number] = letter;
  }
  return usable;
}

/** The options in turn: A, B, C, D, A, … */
export function patternKey(count: number, optionCount: number): AnswerKey {
  const letters = getOptionLetters(optionCount);
  return Object.fromEntries(
    Array.from({ length: count }, (_, at) => [at + 1, letters[at % letters.length]!]),
  );
}

/** A row of letters as somebody has it in a document: "A B C D", "1. a 2. c", "ABCD". */
export function readPastedKey(text: string, count: number, optionCount: number): AnswerKey {
  const letters = getOptionLetters(optionCount);
  const found = [...text.toUpperCase()].flatMap(sign => letters.find(letter => letter === sign) ?? []);
  return Object.fromEntries(found.slice(0, count).map((letter, at) => [at + 1, letter]));
}

const TEXT_FIELDS = ['jawaban', 'correctAnswer', 'answer', 'kunci'];

function letterOf(item: unknown, letters: readonly OptionLetter[]): OptionLetter | undefined {
  const fields = (item ?? {}) as Record<string, unknown>;
  const index = [fields.correctIndex, fields.answerIndex].find(value => typeof value === 'number');
  if (index !== undefined && letters[index as number]) return letters[index as number];
  const field = TEXT_FIELDS.find(name => fields[name] !== undefined && fields[name] !== null);
  const text = String(field ? fields[field] : '')
    .trim()
    .toUpperCase();
  return letters.find(letter => letter === text) ?? (/^\d$/.test(text) ? letters[Number(text)] : undefined);
}

/** The answer key that a package of the question bank holds, if any. */
export function buildKunciFromBankSoal(content: unknown, count: number, optionCount: number): AnswerKey {
  const letters = getOptionLetters(optionCount);
  const nested = (content as { questions?: unknown } | null)?.questions;
  const items: unknown[] = Array.isArray(nested) ? nested : Array.isArray(content) ? content : [];
  return Object.fromEntries(
    items.slice(0, count).flatMap((item, at) => {
      const letter = letterOf(item, letters);
      return letter ? [[at + 1, letter] as const] : [];
    }),
  );
}
