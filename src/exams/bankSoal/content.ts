/** The questions of a classroom game, in the shape that the game reads. */

export interface Family100 {
  question: string;
  answers: { text: string; points: number }[];
}

export interface JeopardyClue {
  value: number;
  question: string;
  answer: string;
}
export interface JeopardyCategory {
  category: string;
  questions: JeopardyClue[];
}

export type ChoiceLetter = 'A' | 'B' | 'C' | 'D';
export interface ChoiceQuestion {
  soal: string;
  opsi: Record<ChoiceLetter, string>;
  jawaban: ChoiceLetter;
}

/** Uploaded files may name the fields otherwise. */
export interface Statement {
  t?: string;
  a?: boolean;
  question?: string;
  isTrue?: boolean;
}

export const GAME_TYPES = {
  FAMILY_100: 'Family 100',
  JEOPARDY: 'Jeopardy',
  MULTIPLE_CHOICE: 'Kuis Interaktif / TicTacToe',
  TRUE_FALSE: 'Benar/Salah',
} as const;
export type GameType = keyof typeof GAME_TYPES;

/** "Benar/Salah"; packages of other kinds go by what is stored. */
export const gameTypeLabel = (type: string): string => GAME_TYPES[type as GameType] ?? type.replace('_', ' ');

export function emptyBankSoalContent(type: string): unknown {
  if (type === 'FAMILY_100') return { question: '', answers: [] } satisfies Family100;
  return type in GAME_TYPES ? [] : {};
}

function parsed(content: unknown): unknown {
  if (typeof content !== 'string') return content;
  try {
    return JSON.parse(content);
  } catch {
    console.warn('Gagal parse konten dari database');
    return content;
  }
}

/**
 * Questions as the forms can show them. A file may hold entries with nothing in them: they are left out, and counted.
 * Content may have been stored as text.
 */
export function readContent(type: string, stored: unknown): { content: unknown; skipped: number } {
  let skipped = 0;
  const withoutNulls = (value: unknown): unknown => {
    if (Array.isArray(value)) {
      const filled = value.filter(item => item !== null);
      skipped += value.length - filled.length;
      return filled.map(withoutNulls);
    }
    if (!isFields(value)) return value;
    const filled = Object.entries(value).filter(([, part]) => part !== null);
    return Object.fromEntries(filled.map(([key, part]) => [key, withoutNulls(part)]));
  };
  const content = parsed(stored) || emptyBankSoalContent(type);
  return { content: type in GAME_TYPES ? withoutNulls(content) : content, skipped };
}

type Fields = Record<string, unknown>;
const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The game that an uploaded file is for, or null. The first question tells. */
export function detectGameType(value: unknown): GameType | null {
  if (isFields(value)) return value.question && Array.isArray(value.answers) ? 'FAMILY_100' : null;
  const first: unknown = Array.isArray(value) ? value.find(isFields) : null;
  if (!isFields(first)) return null;
  const { category, name, questions, soal, opsi, jawaban, t, a, question, isTrue } = first;
  if ((category || name) && Array.isArray(questions)) return 'JEOPARDY';
  if (soal && jawaban) return opsi ? 'MULTIPLE_CHOICE' : 'TRUE_FALSE';
  const isStatement =
    (t !== undefined && typeof a === 'boolean') || (question !== undefined && typeof isTrue === 'boolean');
  return isStatement ? 'TRUE_FALSE' : null;
}

/** "[Biologi] Sistem Pencernaan" holds the subject and the title proper. */
export function splitTitle(title: string): { mapel: string | null; title: string } {
  const tagged = /^\[([^\]]*)\]\s*(.*)$/s.exec(title);
  return tagged ? { mapel: tagged[1]!, title: tagged[2]! } : { mapel: null, title };
}

export const joinTitle = (mapel: string, title: string): string =>
  mapel && !title.startsWith(`[${mapel}]`) ? `[${mapel}] ${title}` : title;
