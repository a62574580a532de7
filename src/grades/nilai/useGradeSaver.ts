/*
 * Puts user feedback and a one-at-a-time lock around saveGradeRows. A save takes the lock, stores
 * or queues the rows, passes the first row's jenis to onSaved and picks a toast by where the rows
 * ended up. A failure becomes a dialog and false, so callers check the result instead of catching.
 */
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { notifyParents } from '@/core/backend/functions';
import { messageOf } from '@/core/lib/text';
import { type GradeEntry, saveGradeRows } from '../shared/gradeRows';

/** Says no to a principal, who only looks on. */
export function refuseToWatcher(
  isReadOnly: boolean,
  text = 'Fitur ini tidak tersedia dalam mode Pemantau.',
): boolean {
  if (isReadOnly) void dialogService.fire('Akses Terbatas', text, 'info');
  return isReadOnly;
}

/** Stores scores, one save at a time, and says what has become of them. */
export function useGradeSaver(onSaved: (jenis: string) => void) {
  const [isSaving, setSaving] = useState(false);
  const isLocked = useRef(false);

  /** Resolves to whether the scores are safe. */
  async function save(rows: readonly GradeEntry[]): Promise<boolean> {
    // The ref changes at once, while isSaving reaches the screen only with the next render; a
    // quick second tap would get past the state.
    if (isLocked.current) return false;
    isLocked.current = true;
    setSaving(true);
    try {
      const place = await saveGradeRows(rows);
      onSaved(rows[0]?.jenis ?? '');
      if (place === 'queued') {
        dialogService.toast('Tersimpan Offline', 'info', 'Data nilai menunggu sinkronisasi.');
      } else {
        dialogService.toast('Berhasil', 'success', 'Nilai berhasil disimpan ke database.');
        // Parents hear only of rows that were stored, not of those still queued.
        void notifyParents('nilai', rows);
      }
      return true;
    } catch (error) {
      const reason = messageOf(error) || 'Error tidak diketahui';
      void dialogService.fire('Gagal', `Gagal menyimpan nilai: ${reason}`, 'error');
      return false;
    } finally {
      isLocked.current = false;
      setSaving(false);
    }
  }

  return { isSaving, save };
}
