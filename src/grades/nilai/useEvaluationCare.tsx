/*
 * Renames and deletes scores that are already stored, after asking the user in a dialog. Each
 * action first passes mayStart, then waits for the answer, and does its work inside run, which
 * holds the busy flag and turns a failure into a message. What the device keeps beside the rows
 * follows once the rows are changed: drafts are dropped or moved, and the grid goes along with a
 * new name.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import { messageOf } from '@/core/lib/text';
import { showNumber } from '@/ui/numbers';
import { deleteNilaiRowsByIds, NameTaken, renameNilaiRowsByIds } from '../shared/gradeRows';
import { draftKey } from './drafts';
import { findSavedEvaluation, isSameName, type SavedEvaluation, type SavedScore } from './savedEvaluations';
import type { GradeBook } from './useGradeBook';
import { refuseToWatcher } from './useGradeSaver';

const DELETING = 'Penghapusan nilai memerlukan koneksi internet.';
const RENAMING = 'Mengubah nama evaluasi memerlukan koneksi internet.';

/**
 * Takes its text from NameTaken, so that the check made here and a refusal during the request read
 * the same.
 */
const tellTaken = () => void dialogService.fire('Nama Sudah Ada', new NameTaken().message, 'warning');

/** Renames and deletes what is saved: at once, and one change at a time. */
export function useEvaluationCare(book: GradeBook) {
  const { scope, drafts, evaluations } = book;
  const { id_sekolah, mapel, kelas } = scope;
  const [isBusy, setBusy] = useState(false);
  const place = `mapel ${mapel} kelas ${kelas}`;

  // Asked before the dialog opens, so the connection can still drop while the user decides; the
  // request then fails inside run. Being offline is told with the text of the action, a running
  // change ends it without a word from here.
  function mayStart(offlineText: string): boolean {
    if (isBusy || refuseToWatcher(book.isReadOnly)) return false;
    if (!navigator.onLine) void dialogService.fire('Mode Offline', offlineText, 'info');
    return navigator.onLine;
  }

  // Resolves to whether the work went through and does not pass the error on, so a caller can go
  // by the result. Whatever stands in the work after a failed request is skipped, its success
  // toast included.
  async function run(work: () => Promise<void>, failure: string): Promise<boolean> {
    setBusy(true);
    try {
      await work();
      return true;
    } catch (error) {
      if (error instanceof NameTaken) tellTaken();
      else tellFailure(error, 'Gagal', messageOf(error) || failure);
      return false;
    } finally {
      setBusy(false);
    }
  }

  async function deleteSavedEvaluation({ jenis, rows }: SavedEvaluation): Promise<void> {
    if (rows.length === 0 || !mayStart(DELETING)) return;
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      title: 'Hapus Evaluasi Nilai?',
      html: (
        <p>
          Seluruh nilai <b>{jenis}</b> pada mapel <b>{mapel}</b> kelas <b>{kelas}</b> (
          <b>{rows.length} siswa</b>) akan dihapus permanen.
        </p>
      ),
      danger: true,
      restsOn: [],
      confirmButtonText: 'Ya, Hapus Permanen',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    await run(async () => {
      const count = await deleteNilaiRowsByIds(
        id_sekolah,
        rows,
        `Menghapus evaluasi "${jenis}" ${place} (${rows.length} siswa)`,
      );
      // Comes after the deletion, so a failed one leaves the unsaved scores alone. Left in place,
      // the draft would bring the deleted evaluation's scores back into the grid.
      drafts.drop(draftKey(scope, jenis));
      dialogService.toast('Evaluasi Dihapus', 'success', `${count} data nilai "${jenis}" berhasil dihapus.`);
    }, 'Gagal menghapus evaluasi nilai.');
  }

  /** Resolves to the new name, or null when the old one stays. */
  async function renameSavedEvaluation({ jenis: old, rows }: SavedEvaluation): Promise<string | null> {
    if (rows.length === 0 || !mayStart(RENAMING)) return null;
    const { isConfirmed, value = '' } = await dialogService.fire<string>({
      title: 'Ubah Nama Evaluasi',
      input: 'text',
      inputValue: old,
      inputLabel: `Nama baru untuk ${mapel} • ${kelas}`,
      inputValidator: text => (text.trim() ? null : 'Nama evaluasi wajib diisi'),
      confirmButtonText: 'Simpan Nama',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // A cancelled dialog may carry no value, hence the default of an empty text above. Trimming
    // comes before the comparison, so "UH 1 " for "UH 1" is no change.
    const jenis = value.trim();
    if (!isConfirmed || !jenis || jenis === old) return null;
    // The evaluation itself is left out, because names are matched in any case: otherwise changing
    // "uh 1" to "UH 1" would find itself and be refused.
    const others = evaluations.filter(evaluation => evaluation.jenis !== old);
    if (findSavedEvaluation(others, jenis)) {
      tellTaken();
      return null;
    }
    const isDone = await run(async () => {
      await renameNilaiRowsByIds(
        scope,
        rows.map(({ id }) => id),
        jenis,
        `Mengubah nama evaluasi "${old}" menjadi "${jenis}" ${place} (${rows.length} siswa)`,
      );
      // The draft is read before it is dropped and put back last. Should both names lead to the
      // same key, dropping after putting would lose the unsaved scores. The restored mark moves
      // along, as the book of grades uses it to recognise outdated drafts.
      const { scores, isRestored } = drafts.get(draftKey(scope, old));
      drafts.drop(draftKey(scope, old));
      if (Object.keys(scores).length > 0) drafts.put(draftKey(scope, jenis), scores, isRestored);
      // The grid moves only if it shows the renamed evaluation; renaming another one leaves the
      // open one in place.
      if (isSameName(book.jenis, old)) book.openEvaluation(jenis);
      book.names.addCustomEvaluation(jenis);
      dialogService.toast('Nama Diperbarui', 'success', `Evaluasi "${old}" diubah menjadi "${jenis}".`);
    }, 'Gagal mengubah nama evaluasi.');
    // The new name is handed out only after success, so that a caller does not follow a rename
    // that failed.
    return isDone ? jenis : null;
  }

  async function deleteSingleGrade(score: SavedScore, jenis: string): Promise<void> {
    if (!mayStart(DELETING)) return;
    const { nis, nama, skor } = score;
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      title: 'Hapus Nilai Siswa?',
      html: (
        <p>
          Nilai <b>{nama}</b> ({showNumber(skor) || '-'}) pada evaluasi <b>{jenis}</b> akan dihapus permanen.
        </p>
      ),
      danger: true,
      restsOn: [],
      confirmButtonText: 'Ya, Hapus',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    // The single row goes through the same request as a whole evaluation, as a list of one. The
    // draft stays, since it can hold unsaved scores of other students.
    await run(async () => {
      const summary = `Menghapus nilai "${jenis}" milik ${nama} (${nis}) ${place}`;
      await deleteNilaiRowsByIds(id_sekolah, [score], summary);
      dialogService.toast('Nilai Dihapus');
    }, 'Gagal menghapus nilai siswa.');
  }

  return { isBusy, deleteSavedEvaluation, renameSavedEvaluation, deleteSingleGrade };
}

export type EvaluationCare = ReturnType<typeof useEvaluationCare>;
