import { parseExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { writeInBatches } from '@/core/spreadsheet/importSheet';
import { refreshStudents } from '../refreshStudents';
import { compareStudents, describeDoubles, readStudents, type StudentChange } from './importRows';
import { writeImported } from './mutations';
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
  changes: StudentChange[];
}

interface Listener {
  onProgress(progress: ImportProgress): void;
  /** What the office has to look at, a line each; replaces earlier lines. */
  onLog(lines: string[]): void;
}

/**
 * Writes the students of a file. What the file gets wrong is named before anything is written; nothing is written
 * when the school's own students can't be read. The same file may be imported again: what is stored is left out then.
 */
export async function importStudents(
  idSekolah: string,
  file: File,
  { onProgress, onLog }: Listener,
): Promise<ImportResult> {
  const bytes = await file.arrayBuffer().catch(cause => {
    throw new Error('Gagal membaca file.', { cause });
  });
  const { students, incomplete, doubled } = readStudents((await parseExcelInWorker(bytes)).rows);
  const log = doubled.length > 0 ? [describeDoubles(doubled), ...incomplete] : incomplete;
  onLog(log);
  const { toWrite, changes } = compareStudents(students, await readForComparison(idSekolah));
  const outcome = { refused: incomplete.length, doubled: doubled.length };
  if (toWrite.length === 0) return { ...outcome, written: null, changes };

  const total = toWrite.length;
  const tell = (done: number) => {
    const last = Math.min(done + AT_ONCE, total);
    const text = `Memproses baris ${Math.min(done + 1, total)} - ${last} dari ${total}...`;
    onProgress({ text, percent: Math.round((done / total) * 100) });
  };
  tell(0);
  const refused = await writeInBatches(
    toWrite,
    batch =>
      writeImported(
        idSekolah,
        batch.map(({ student }) => student),
      ),
    { size: AT_ONCE, onProgress: tell },
  );
  const reasons = refused.map(
    ({ row: { row, student }, reason }) =>
      `Gagal memproses baris ${row} (${student.nama}, NIS ${student.nis}): ${reason}`,
  );
  if (reasons.length > 0) onLog([...log, ...reasons]);
  refreshStudents();
  const isRefused = new Set(refused.map(({ row }) => row.student.nis));
  return {
    ...outcome,
    written: total - refused.length,
    refused: outcome.refused + refused.length,
    changes: changes.filter(({ nis }) => !isRefused.has(nis)),
  };
}
