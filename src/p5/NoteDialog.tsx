/*
 * Edits the narrative note of one student on one dimension. The text is copied from the mark into
 * local state, and saving sends it through onSave as the change that writeNote makes of it.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { TextArea } from '@/ui/TextArea';
import { type MarkChange, type P5Mark, writeNote } from './rules/capaian';
import type { Dimension } from './rules/reference';

/** A student's dimension. */
export interface NotedCell {
  nis: string;
  nama: string;
  dimension: Dimension;
}

interface NoteDialogProps {
  cell: NotedCell;
  mark: P5Mark;
  /** Resolves to whether the note is safe. */
  onSave: (change: MarkChange) => Promise<boolean> | undefined;
  onClose: () => void;
}

export function NoteDialog({ cell, mark, onSave, onClose }: NoteDialogProps) {
  // The mark is read on mount only, so one that changes while the dialog is open does not
  // overwrite what is being typed.
  const [note, setNote] = useState(mark.catatan);

  async function save() {
    // Both undefined and false end without a success message; only a save that resolves to true
    // reports one.
    if (await onSave(writeNote(note))) return { title: 'Catatan disimpan!' };
  }

  return (
    <FormPanel
      open
      onClose={onClose}
      onSave={save}
      title="Catatan Naratif Capaian Siswa"
      note={`${cell.nama} • ${cell.dimension.label}`}
      action="Simpan Catatan"
    >
      <TextArea
        label="Tuliskan deskripsi naratif atau catatan perkembangan khusus peserta didik pada dimensi ini yang akan tercetak pada lembar rapor P5:"
        rows={5}
        placeholder="Contoh: Ananda sangat aktif berinisiatif memimpin diskusi kelompok dan mampu menyusun solusi kreatif dalam memilah sampah projek..."
        value={note}
        onChange={setNote}
      />
    </FormPanel>
  );
}
