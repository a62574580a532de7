/*
 * Collects what is typed into the scan's table as pending edits and, on saving, sorts them into
 * removed, changed and added scores that are stored in one call. `write` and the save both look
 * cells up in the book built from the current `scan`, so an edit is judged against what the scan
 * found. A save has a fixed order: sort, ask about removals, store, scan again, settle the edits.
 * When it fails the edits aren't settled, so they can be saved again.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { getActiveSemester } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { MatrixEdit } from '@/ui/Matrix';
import { cellKey, filledCells, usePendingEdits } from '../pendingEdits';
import { confirmRemoval, keepScore, reportUnsaved, type ScoreEdit, saveScores } from '../scoreEdits';
import type { ScanScope } from './queries';
import { evaluationsIn, type RemedialRow, remedialChanges, type Scan, scannedBook } from './remedialRows';

interface Fixes {
  teacher: SessionUser;
  scope: ScanScope;
  /** Rises with every scan: each begins without edits. */
  turn: number;
  scan: Scan;
  /** Scans again with the same choices, and keeps the edits. */
  reload: () => Promise<{ data?: Scan }>;
}

/** Scores that are put right where the scan shows them, and saved together. */
export function useRemedialFixes({ teacher, scope, turn, scan, reload }: Fixes) {
  const { edits, put, settle } = usePendingEdits<ScoreEdit>(String(turn));
  const [isSaving, setSaving] = useState(false);
  const book = scannedBook(scan);

  function write(typed: MatrixEdit<RemedialRow>[]) {
    put(
      typed.map(({ row: { nis }, column, number }) => {
        const stored = book.get(nis)?.get(column.key);
        // Nothing is left to save for a cell that was empty before.
        const cell = cellKey(edits, stored, nis, column.key);
        // Clearing a cell whose key is the id of a stored score gives '', which is an edit of its
        // own. Clearing one without a stored score gives null, as `stored?.id` is then undefined
        // and can't equal the key.
        const emptied = stored?.id === cell ? '' : null;
        return [cell, number === null ? emptied : keepScore(number)];
      }),
    );
  }

  async function saveRemedialFixes() {
    const { removed, changed, added } = remedialChanges(scan.students, evaluationsIn(scan), book, edits);
    const count = removed.length + changed.length + added.length;
    const advice = ' Jika hanya ingin mengganti angka, klik Batal lalu isi nilai barunya.';
    // Leaving here, for want of changes or because the user declined, touches neither the edits
    // nor `isSaving`.
    if (count === 0 || !(await confirmRemoval(removed.length, 'Ya, Hapus', advice))) return;
    // A new score needs one semester, so a scan over 'Semua' files it under the teacher's active
    // one. Only added scores get these fields, and a field of the score itself wins over one of
    // the same name here.
    const entry = {
      ...scope,
      semester: scope.semester === 'Semua' ? getActiveSemester(teacher) : scope.semester,
      nama_guru: teacher.nama || 'Guru Mapel',
    };
    setSaving(true);
    try {
      await saveScores(
        scope.id_sekolah,
        { removed, changed, added: added.map(score => ({ ...entry, ...score })) },
        `Menghapus ${removed.length} nilai yang dikosongkan pada Detektor Remedial (${scope.kelas} - ${scope.mapel})`,
      );
      dialogService.toast('Berhasil!', 'success', `${count} data remedial berhasil diperbarui ke database.`);
      await reload();
      // What was typed meanwhile is still to be saved.
      settle(edits);
    } catch (error) {
      const isTaken = reportUnsaved(error, 'Gagal menyimpan nilai perbaikan.');
      // Not awaited, so `isSaving` falls before the new scan is back. Cells are put only when
      // `isTaken` is true and the scan brought data.
      void reload().then(({ data }) => isTaken && data && put(filledCells(scannedBook(data))));
    } finally {
      setSaving(false);
    }
  }

  return { edits, isSaving, write, save: saveRemedialFixes };
}
