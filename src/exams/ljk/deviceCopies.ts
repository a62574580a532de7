import type { TemplateMode } from '../engine/types';
import type { AnswerSheetExam, AnswerSheetResult } from './exam';

/** Signing in and out clears every key that begins so: what lies here belongs to one person. */
const PREFIX = 'TaviNelo_LJK_';

export const sanitizeLjkKeyPart = (part: string): string =>
  part
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9_.-]/g, '_') || 'anon';

function read(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(PREFIX + key) ?? 'null');
  } catch {
    return null;
  }
}

function write(key: string, value: unknown): void {
  try {
    localStorage.setItem(PREFIX + key, JSON.stringify(value));
  } catch {
    // A full device still works with the connection.
  }
}

/** The device's copy of a list, for rooms without a connection and for the demo. */
function listCopy<Row>(key: string, isSame: (a: Row, b: Row) => boolean) {
  return {
    /** Null as long as the list has never been read on this device. */
    read(): Row[] | null {
      const rows = read(key);
      return Array.isArray(rows) ? (rows as Row[]) : null;
    },
    write: (rows: readonly Row[]) => write(key, rows),
    /** Takes the place of the row's older form, else goes first. */
    put(row: Row): Row {
      const rows = this.read() ?? [];
      const isKnown = rows.some(other => isSame(other, row));
      write(key, isKnown ? rows.map(other => (isSame(other, row) ? row : other)) : [row, ...rows]);
      return row;
    },
    remove: () => localStorage.removeItem(PREFIX + key),
  };
}

export const examCopies = (idSekolah: string, username: string) =>
  listCopy<AnswerSheetExam>(
    `Ujian_${sanitizeLjkKeyPart(idSekolah)}_${sanitizeLjkKeyPart(username)}`,
    (a, b) => a.id === b.id,
  );

export const resultCopies = (username: string, examId: string) =>
  listCopy<AnswerSheetResult>(`Hasil_${sanitizeLjkKeyPart(username)}_${examId}`, (a, b) => a.nis === b.nis);

/** The scores that this device has sent to the book of grades last: found there, they are nobody else's. */
export const sentCopies = (username: string, examId: string) =>
  listCopy<{ nis: string; skor: number }>(
    `Terkirim_${sanitizeLjkKeyPart(username)}_${examId}`,
    (a, b) => a.nis === b.nis,
  );

const lastModeKey = (username: string) => `LastMode_${sanitizeLjkKeyPart(username)}`;

/** The kind of sheet that somebody used last on this device. */
export function getLastTemplateMode(username: string): TemplateMode | null {
  try {
    const mode = localStorage.getItem(PREFIX + lastModeKey(username));
    return mode === 'tavinelo_qr' || mode === 'external_grid' ? mode : null;
  } catch {
    return null;
  }
}

export function setLastTemplateMode(mode: TemplateMode, username: string): void {
  try {
    localStorage.setItem(PREFIX + lastModeKey(username), mode);
  } catch {
    // The next exam begins with the usual sheet.
  }
}
