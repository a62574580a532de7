import { queryClient } from '@/core/backend/queryClient';
import { writtenClasses } from '@/core/lib/kelasUtils';
import { isEnrolled } from '@/core/lib/students';
import { parseExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { writeInBatches } from '@/core/spreadsheet/importSheet';
import { refreshStudents } from '../refreshStudents';
import {
  compareStudents,
  describeDoubles,
  headOf,
  isRenamed,
  readStudents,
  type SheetStudent,
  type StudentChange,
} from './importRows';
import { addImported, changeImported } from './mutations';
import { readForComparison } from './queries';

const AT_ONCE = 100;

export interface ImportProgress {
  text: string;
  percent: number;
}

export interface ImportResult {
  /** How many students the file added or changed; null when it holds nothing new. */
  written: number | null;
  refused: number;
  doubled: number;
  /** Sheets with students that were left alone. */
  unread: number;
  changes: StudentChange[];
}

/** What somebody has to decide before stored students are changed. */
export type ImportQuestion = 'renamed' | 'returning';

interface Listener {
  onProgress(progress: ImportProgress): void;
  /** What the office has to look at, a line each; replaces earlier lines. */
  onLog(lines: string[]): void;
  /** Whether these students are to be changed all the same. */
  onQuestion(question: ImportQuestion, changes: readonly StudentChange[]): Promise<boolean>;
}

const LEFT_OUT: Record<ImportQuestion, (change: StudentChange) => string> = {
  renamed: ({ row, student, change }) =>
    `Baris ${row} (${change.nama}) dilewati: NIS ${student.nis} milik ${student.nama}.`,
  returning: ({ row, student }) => `Baris ${row} (${student.nama}) dilewati: statusnya ${student.status}.`,
};

/** Leaves out the changes that somebody has to allow and doesn't. */
async function allowedChanges(
  changes: readonly StudentChange[],
  { onQuestion }: Pick<Listener, 'onQuestion'>,
) {
  const leftOut = new Map<StudentChange, string>();
  const concerned = {
    renamed: changes.filter(isRenamed),
    returning: changes.filter(({ student }) => !isEnrolled(student.status)),
  };
  for (const question of ['renamed', 'returning'] as const) {
    const open = concerned[question].filter(change => !leftOut.has(change));
    if (open.length === 0 || (await onQuestion(question, open))) continue;
    for (const change of open) leftOut.set(change, LEFT_OUT[question](change));
  }
  return { allowed: changes.filter(change => !leftOut.has(change)), leftOut: [...leftOut.values()] };
}

/** Either a student whom the school doesn't have yet, or what changes of one whom it has. */
type Write = SheetStudent | StudentChange;

const isChange = (write: Write): write is StudentChange => 'change' in write;

async function writeAll(idSekolah: string, writes: readonly Write[]): Promise<void> {
  const changed = writes.filter(isChange).map(({ student: { id, status }, change }) => ({
    ...change,
    id,
    ...(!isEnrolled(status) && { status: 'Aktif' }),
  }));
  // The new ones last: a refused batch is repeated, and nobody may be added twice.
  await changeImported(idSekolah, changed);
  const added = writes.flatMap(write => (isChange(write) ? [] : [write.student]));
  if (added.length > 0) await addImported(idSekolah, added);
}

/** Names the sheets with further students, such as one for each class: only the first sheet is taken in. */
async function furtherSheets(bytes: ArrayBuffer, sheetNames: readonly string[]): Promise<string[]> {
  const unread: string[] = [];
  for (const [index, name] of sheetNames.entries()) {
    if (index > 0 && headOf((await parseExcelInWorker(bytes, index)).rows) >= 0)
      unread.push(`Lembar "${name}" belum diimpor: pindahkan isinya ke lembar pertama, lalu impor lagi.`);
  }
  return unread;
}

/**
 * Writes the students of a file. What the file gets wrong is named before anything is written; nothing is written
 * when the school's own students can't be read. The same file may be imported again: what is stored is left out then.
 */
export async function importStudentWorkbook(
  idSekolah: string,
  file: File,
  listener: Listener,
): Promise<ImportResult> {
  const { onProgress, onLog } = listener;
  const bytes = await file.arrayBuffer().catch(cause => {
    throw new Error('Gagal membaca file.', { cause });
  });
  const { rows, sheetNames } = await parseExcelInWorker(bytes, 0, true);
  const { students, incomplete, doubled } = readStudents(rows);
  const unread = await furtherSheets(bytes, sheetNames);
  const found = [...unread, ...(doubled.length > 0 ? [describeDoubles(doubled)] : []), ...incomplete];
  onLog(found);
  const [stored, classes] = await Promise.all([
    readForComparison(idSekolah),
    queryClient.fetchQuery(writtenClasses(idSekolah)),
  ]);
  const { added, changes } = compareStudents(students, stored, classes);
  const { allowed, leftOut } = await allowedChanges(changes, listener);
  const log = [...found, ...leftOut];
  onLog(log);
  const outcome = {
    refused: incomplete.length + leftOut.length,
    doubled: doubled.length,
    unread: unread.length,
  };
  const writes = [...added, ...allowed].sort((a, b) => a.row - b.row);
  if (writes.length === 0) return { ...outcome, written: null, changes: [] };

  const total = writes.length;
  const tell = (done: number) => {
    const last = Math.min(done + AT_ONCE, total);
    const text = `Memproses baris ${Math.min(done + 1, total)} - ${last} dari ${total}...`;
    onProgress({ text, percent: Math.round((done / total) * 100) });
  };
  tell(0);
  const refused = await writeInBatches(writes, batch => writeAll(idSekolah, batch), {
    size: AT_ONCE,
    onProgress: tell,
  });
  const reasons = refused.map(
    ({ row: { row, student }, reason }) =>
      `Gagal memproses baris ${row} (${student.nama}, NIS ${student.nis}): ${reason}`,
  );
  if (reasons.length > 0) onLog([...log, ...reasons]);
  refreshStudents();
  const isRefused = new Set(refused.map(({ row }) => row));
  return {
    ...outcome,
    written: total - refused.length,
    refused: outcome.refused + refused.length,
    changes: allowed.filter(change => !isRefused.has(change)),
  };
}
