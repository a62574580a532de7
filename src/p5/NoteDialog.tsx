import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { usePeriodHold } from '@/core/lib/usePeriod';
import { SavePanel } from '@/ui/SavePanel';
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
  const [note, setNote] = useState(mark.catatan);
  const [isSaving, setSaving] = useState(false);
  usePeriodHold(true);

  async function save() {
    if (isSaving) return;
    setSaving(true);
    if (await onSave(writeNote(note))) {
      onClose();
      dialogService.toast('Catatan disimpan!');
    } else setSaving(false);
  }

  return (
    <SavePanel
      open
      onClose={onClose}
      onSave={save}
      title="Catatan Naratif Capaian Siswa"
      note={`${cell.nama} • ${cell.dimension.label}`}
      action="Simpan Catatan"
      isSaving={isSaving}
    >
      <TextArea
        label="Tuliskan deskripsi naratif atau catatan perkembangan khusus peserta didik pada dimensi ini yang akan tercetak pada lembar rapor P5:"
        rows={5}
        placeholder="Contoh: Ananda sangat aktif berinisiatif memimpin diskusi kelompok dan mampu menyusun solusi kreatif dalam memilah sampah projek..."
        value={note}
        onChange={setNote}
      />
    </SavePanel>
  );
}
