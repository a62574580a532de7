import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { hasMeaningfulText } from '../shared/eraportUtils';
import { type GradeEntry, gradeStamp } from '../shared/gradeRows';
import { type GradeScope, loadSavedEvaluations } from './queries';
import { findSavedEvaluation, type SavedEvaluation } from './savedEvaluations';
import type { GradeBook } from './useGradeBook';
import { refuseToWatcher } from './useGradeSaver';

/** Says what is missing; true when something is. */
export function refuseUnnamed(mapel: string, isComplete: boolean, text: string): boolean {
  if (!hasMeaningfulText(mapel)) {
    const choose = 'Mata pelajaran tidak valid. Silakan pilih mata pelajaran terlebih dahulu.';
    void dialogService.fire('Peringatan', choose, 'warning');
    return true;
  }
  if (!isComplete) void dialogService.fire('Peringatan', text, 'warning');
  return !isComplete;
}

/** Rows to store for the students of the class in sight, in the order of the roll. */
export function gradeRows(
  { teacher, scope, roll }: GradeBook,
  jenis: string,
  scores: ReadonlyMap<string, number>,
): GradeEntry[] {
  const stamp = gradeStamp(teacher);
  return (roll.data ?? []).flatMap(({ nis, nama }) => {
    const skor = scores.get(nis);
    return skor === undefined ? [] : [{ ...stamp, ...scope, nis, nama, jenis, skor }];
  });
}

const PATIENCE_MS = 3000;

/** The evaluations as the school has them now; null where that can't be known, without a connection above all. */
export async function newestEvaluations(scope: GradeScope): Promise<SavedEvaluation[] | null> {
  if (!navigator.onLine) return null;
  // A slow line must not keep anybody from saving.
  return Promise.race([
    queryClient.fetchQuery(loadSavedEvaluations(scope)).catch(() => null),
    new Promise<null>(resolve => setTimeout(resolve, PATIENCE_MS, null)),
  ]);
}

interface Entered {
  jenis: string;
  /** The scores that were in sight when these rows were made. */
  stored: ReadonlyMap<string, number>;
  rows: readonly GradeEntry[];
}

/** The scores that somebody else has entered meanwhile, and that these rows would replace. */
export function enteredElsewhere(
  evaluations: readonly SavedEvaluation[] | null,
  { jenis, stored, rows }: Entered,
) {
  const now = new Map(
    findSavedEvaluation(evaluations ?? [], jenis)?.rows.map(({ nis, skor }) => [nis, skor]),
  );
  return rows.flatMap(({ nis: student, nama, skor }) => {
    const nis = student ?? '';
    const theirs = now.get(nis) ?? skor;
    return theirs === skor || theirs === stored.get(nis) ? [] : [`${nama} (${theirs})`];
  });
}

export const Replaced = ({ names, isKnown }: { names: readonly string[]; isKnown: boolean }) =>
  isKnown
    ? names.length > 0 && (
        <p className="mt-2">
          Nilai yang baru diisi di perangkat lain akan diganti: <b>{names.join(', ')}</b>.
        </p>
      )
    : navigator.onLine && (
        <p className="mt-2">
          Belum bisa diperiksa apakah guru lain baru saja mengisi nilai di evaluasi ini. Nilai itu akan
          diganti.
        </p>
      );

/** Asks, then stores what was changed in the grid. Resolves to whether it is safe. */
export async function saveGradeGrid(book: GradeBook): Promise<boolean> {
  const { scope, jenis, changed, stored, saver } = book;
  if (saver.isSaving || refuseToWatcher(book.isReadOnly)) return false;
  if (refuseUnnamed(scope.mapel, jenis !== '', 'Harap isi Jenis Evaluasi (cth: UH 1)')) return false;
  const rows = gradeRows(book, jenis, changed);
  if (rows.length === 0) {
    void (stored.size > 0
      ? dialogService.fire('Tidak Ada Perubahan', 'Semua nilai di tabel ini sudah tersimpan.', 'info')
      : dialogService.fire('Peringatan', 'Tidak ada nilai yang diisi. Isi minimal 1 siswa.', 'warning'));
    return false;
  }
  const now = await newestEvaluations(scope);
  const replaced = enteredElsewhere(now, { jenis, stored, rows });
  // Stored once more under the old name, these marks would count beside those that they correct.
  const isGone = book.existing && now && now.length > 0 && !findSavedEvaluation(now, jenis);
  const { isConfirmed } = await dialogService.fire({
    icon: 'question',
    title: 'Konfirmasi Simpan',
    html: (
      <>
        <p>
          Menyimpan <b>{rows.length}</b> nilai untuk evaluasi <b>{jenis}</b> di kelas {scope.kelas}?
        </p>
        <Replaced names={replaced} isKnown={now !== null} />
        {isGone && (
          <p className="mt-2">
            Evaluasi <b>{jenis}</b> baru saja diganti namanya atau dihapus. Jika disimpan, nilai ini menjadi
            evaluasi baru.
          </p>
        )}
      </>
    ),
    confirmButtonText: 'Ya, Simpan',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed || !(await book.sendDraft(() => saver.save(rows)))) return false;
  book.settleSaved();
  return true;
}
