import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { chunked, READING, rowsOf } from '@/core/backend/paged';
import { messageOf } from '@/core/lib/text';
import {
  entriesByStudent,
  type HistoricalImportEntry,
  type HistoricalImportResult,
  mergeImportIntoArsip,
} from './historicalImport';

const TOGETHER = 10;

interface ImportOptions {
  idSekolah: string;
  /** Who imports. */
  petugas: string;
  fileName: string;
  /** Drops the marks that a semester had before. */
  replace: boolean;
  onProgress: (done: number) => void;
}

const ATTEMPTS = 5;

/** Stores the entries of a few students; answers whom the school didn't have any more. */
async function storeEntries(
  students: readonly [string, HistoricalImportEntry[]][],
  options: ImportOptions,
  attempt = 1,
): Promise<string[]> {
  const { idSekolah, petugas, replace } = options;
  const nis = students.map(([each]) => each);
  // Read anew: a semester may have been closed, or a note written, since the screen was opened.
  const stored = rowsOf(
    await supabase
      .rpc('siswa_berarsip', { p_id_sekolah: idSekolah, p_nis: nis }, READING)
      .select('nis,semula:arsip_akademik::text'),
  );
  const archives = new Map(stored.map(row => [row.nis, row.semula]));
  const p_baris = students.map(([each, entries]) => {
    const semula = archives.get(each) ?? null;
    return {
      nis: each,
      semula,
      ...mergeImportIntoArsip(JSON.parse(semula ?? 'null'), entries, petugas, replace),
    };
  });
  const reply = await supabase.rpc('simpan_arsip_periode', {
    p_id_sekolah: idSekolah,
    p_baris: JSON.parse(JSON.stringify(p_baris)),
  });
  const found = new Set(rowsOf(reply));
  const left = students.filter(([each]) => !found.has(each));
  const changed = left.filter(([each]) => archives.has(each));
  if (changed.length === 0) return left.map(([each]) => each);
  // A colleague imports other subjects of the same semester: these marks are laid over his.
  if (attempt === ATTEMPTS) throw new Error('Arsipnya terus berubah. Impor lagi file ini sebentar lagi.');
  const gone = left.flatMap(([each]) => (archives.has(each) ? [] : [each]));
  return [...gone, ...(await storeEntries(changed, options, attempt + 1))];
}

/** Writes imported semesters into the students' archives and answers how many were stored, and who wasn't and why. */
export async function saveHistoricalImport(
  { valid, mapels }: HistoricalImportResult,
  options: ImportOptions,
): Promise<{ saved: number; failures: string[] }> {
  const students = entriesByStudent(valid);
  const failures: string[] = [];
  let done = 0;
  for (const some of chunked(students, TOGETHER)) {
    try {
      const missing = await storeEntries(some, options);
      failures.push(...missing.map(nis => `${nis}: siswa tidak ditemukan.`));
    } catch (error) {
      failures.push(...some.map(([nis]) => `${nis}: ${messageOf(error)}`));
    }
    done += some.length;
    options.onProgress(done);
  }
  const saved = students.length - failures.length;
  if (saved > 0) {
    const file = options.fileName || 'Excel';
    const details = `Import rapor historis (${file}): ${saved} siswa, ${valid.length} entri semester, ${mapels.length} mapel.`;
    void logActivity('UPDATE', 'Arsip Nilai SNBP', details);
  }
  return { saved, failures };
}
