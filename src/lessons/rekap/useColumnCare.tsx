/*
 * Gives a recap screen two guarded actions on a whole grade column, delete and rename, plus a busy
 * flag. Each action first checks the flag and the connection, then asks through a dialog, and only
 * then hands its database call to `run`. `run` holds the shared sequence: mark busy, write, drop
 * the typed text, reload, report. Dismissing a dialog ends the action before anything is written
 * or marked busy.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import { messageOf } from '@/core/lib/text';
import { deleteNilaiRowsByIds, NameTaken, renameNilaiRowsByIds } from '@/grades/shared/gradeRows';
import { type GradeColumn, gradeLabel } from './gradeColumns';
import type { RecapScope } from './queries';

interface Care {
  scope: RecapScope;
  /** As the screen names the period that the scores were chosen by; null for all of them. */
  periode: string | null;
  /**
   * Read only by the rename, to find a shown column that already bears the new name.
   */
  columns: readonly GradeColumn[];
  /** Reads the class again. */
  reload: () => Promise<unknown>;
  /** Takes back what was typed into the column's empty cells. */
  onGone: (label: string) => void;
}

const DELETING = 'Penghapusan nilai memerlukan koneksi internet.';
const RENAMING = 'Mengubah nama evaluasi memerlukan koneksi internet.';

/**
 * The dialog is not awaited, so the caller gets its answer at once and can stop.
 * `navigator.onLine` being true doesn't prove that the server can be reached; such failures
 * surface in the `catch` of `run`.
 */
function isOnline(offlineText: string): boolean {
  if (!navigator.onLine) void dialogService.fire('Mode Offline', offlineText, 'info');
  return navigator.onLine;
}

/** Renames and deletes whole evaluations: exactly the scores that the column was made of. */
export function useColumnCare({ scope, periode, columns, reload, onGone }: Care) {
  const { id_sekolah, kelas } = scope;
  const [isBusy, setBusy] = useState(false);

  // `work` does the write and resolves to the toast's title and text, so a message can use the
  // result, such as the deleted count. `failure` is logged, and shown only when the error has no
  // message of its own.
  async function run(label: string, work: () => Promise<[title: string, text: string]>, failure: string) {
    setBusy(true);
    try {
      const [title, text] = await work();
      // Comes after the write, so a failed write leaves the typed cells as they are, and before
      // the reload, so the fresh rows don't meet text typed for the old column.
      onGone(label);
      await reload();
      dialogService.toast(title, 'success', text);
    } catch (error) {
      console.error(failure, error);
      // A name clash reported by the write is a warning that the user can act on; other errors go
      // to the general failure report.
      if (error instanceof NameTaken) void dialogService.fire('Nama Sudah Ada', error.message, 'warning');
      else tellFailure(error, 'Error', messageOf(error) || failure);
    } finally {
      // Runs after failures too, otherwise both actions would stay blocked by `isBusy`.
      setBusy(false);
    }
  }

  async function deleteEvaluationColumn({ label, grades }: GradeColumn) {
    if (isBusy || !isOnline(DELETING)) return;
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      title: 'Hapus Kolom Evaluasi?',
      html: (
        <>
          <p>
            Seluruh nilai pada kolom <b>{label}</b> di kelas <b>{kelas}</b> (<b>{grades.length}</b> data
            nilai) akan dihapus permanen.
          </p>
          {periode && (
            <p className="mt-2 text-attention text-xs">
              Catatan: Filter periode "{periode}" aktif; hanya nilai yang tampil yang dihapus.
            </p>
          )}
        </>
      ),
      danger: true,
      restsOn: [],
      confirmButtonText: 'Ya, Hapus Permanen',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    const summary = `Menghapus kolom evaluasi "${label}" kelas ${kelas} (${grades.length} data)`;
    await run(
      label,
      async () => {
        // The toast shows the count that the call returns, while the dialog and the summary use
        // the number of grades in the column.
        const count = await deleteNilaiRowsByIds(id_sekolah, grades, summary);
        return ['Kolom Dihapus', `${count} data nilai "${label}" berhasil dihapus.`];
      },
      'Gagal menghapus kolom evaluasi.',
    );
  }

  async function renameEvaluationColumn({ label, mapel, jenis: old, grades }: GradeColumn) {
    const ids = grades.map(({ id }) => id);
    if (isBusy || !isOnline(RENAMING)) return;
    // `value` falls back to an empty text so that `trim` below also works when the dialog closes
    // without one.
    const { isConfirmed, value = '' } = await dialogService.fire<string>({
      title: 'Ubah Nama Evaluasi',
      input: 'text',
      inputValue: old,
      inputLabel: `Nama Evaluasi Baru untuk ${mapel ?? scope.mapel}`,
      inputValidator: text => (text.trim() ? null : 'Nama evaluasi wajib diisi'),
      confirmButtonText: 'Simpan Nama',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    const jenis = value.trim();
    // The comparison is made after trimming: "UH " typed over "UH" is no change and writes
    // nothing.
    if (!isConfirmed || !jenis || jenis === old) return;
    const next = gradeLabel({ mapel, jenis });
    // Case is ignored, so "uh" clashes with another column's "UH". The column itself is left out,
    // which lets a rename change only the case of its own name.
    if (columns.some(other => other.label !== label && other.label.toLowerCase() === next.toLowerCase())) {
      void dialogService.fire(
        'Nama Sudah Ada',
        `Kolom "${next}" sudah ada pada matriks kelas ini. Gunakan nama lain.`,
        'warning',
      );
      return;
    }
    const summary = `Mengubah nama evaluasi "${label}" menjadi "${next}" kelas ${kelas} (${ids.length} data)`;
    // Passes the old label, because the typed cells are still kept under it.
    await run(
      label,
      async () => {
        await renameNilaiRowsByIds(scope, ids, jenis, summary);
        return ['Nama Diperbarui', `Kolom evaluasi diubah menjadi "${next}".`];
      },
      'Gagal mengubah nama evaluasi.',
    );
  }

  return { isBusy, deleteEvaluationColumn, renameEvaluationColumn };
}

export type ColumnCare = ReturnType<typeof useColumnCare>;
