/*
 * Takes objectives for many subjects from an .xlsx file or from pasted text and hands them to the
 * parent in one batch. Both routes convert their input to the same row type, with place.mode
 * passed to the reader, and meet in importTpRows, which has tpEntries turn the rows into entries
 * for the given place and access. Saving is left to the parent, which receives the batch through
 * onImport and reports progress back through isSaving.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { FileField } from '@/ui/FileField';
import { TextArea } from '@/ui/TextArea';
import type { TpEntry } from './tpBank';
import { readPastedTp, readTpSheet, type TpImportRow, tpEntries } from './tpImport';
import { scopeLabel, semesterLabel, type TpPlace, type TpScopes } from './tpScope';

interface TpImportProps {
  place: TpPlace;
  access: TpScopes | null;
  isSaving: boolean;
  onClose: () => void;
  /**
   * Never called with a count of zero; entries and count come from the same tpEntries call.
   */
  onImport: (entries: Record<string, TpEntry>, count: number) => Promise<void>;
}

/**
 * Keyed by place.mode, so a new mode needs a hint here too.
 */
const HINTS = {
  tingkat:
    'Tempel 3 kolom (Mapel | TP 1 | TP 2) untuk kelas aktif, atau 4 kolom (Kelas | Mapel | TP 1 | TP 2), contoh:\nKelas 4 | Matematika | membandingkan pecahan | mengukur luas dan volume',
  fase: 'Tempel langsung 3 kolom dari Excel (Mapel | TP 1 | TP 2), contoh:\nMatematika | membandingkan pecahan | mengukur luas dan volume',
};

/**
 * Discards the dialog's promise, so callers that return warn(...) finish without waiting for it to
 * be dismissed.
 */
const warn = (title: string, text: string) => void dialogService.fire({ icon: 'warning', title, text });

/** Objectives of many subjects at once, from a spreadsheet. */
export function TpImport({ place, access, isSaving, onClose, onImport }: TpImportProps) {
  const [text, setText] = useState('');

  async function importTpRows(rows: readonly TpImportRow[]) {
    if (rows.length === 0)
      return warn(
        'Tidak Ada Baris Valid',
        'Pastikan format tiap baris: Mapel | TP 1 | TP 2 (atau 4 kolom: Kelas/Fase | Mapel | TP 1 | TP 2).',
      );
    const { entries, count } = tpEntries(rows, place, access);
    // Rows were read but none produced an entry, so the message points to class access rather than
    // to the column layout.
    if (count === 0)
      return warn(
        'Tidak Ada Baris Sesuai Akses',
        'Pastikan kelas/fase pada data impor sesuai dengan kelas yang Anda ampu.',
      );
    await onImport(entries, count);
  }

  async function importTpExcel(file: File | null) {
    if (!file) return;
    try {
      // Loaded on demand, and inside the try so that a failed load also ends in the error dialog.
      const { parseExcelInWorker } = await import('@/core/spreadsheet/excelWorker');
      const { rows } = await parseExcelInWorker(await file.arrayBuffer());
      await importTpRows(readTpSheet(rows, place.mode));
    } catch (error) {
      console.error('Gagal baca Excel TP:', error);
      void dialogService.fire({
        icon: 'error',
        title: 'Gagal Membaca Excel',
        text: messageOf(error) || 'Pastikan file berformat .xlsx valid.',
      });
    }
  }

  return (
    <div className="space-y-4">
      <h3 className="font-semibold">
        Import Massal TP untuk {scopeLabel(place)} • Semester {semesterLabel(place)}
      </h3>
      <FileField
        label="Upload File Excel (.xlsx)"
        accept=".xlsx"
        value={null}
        disabled={isSaving}
        onChange={importTpExcel}
      />
      <TextArea
        aria-label="Baris yang ditempel"
        rows={5}
        placeholder={HINTS[place.mode]}
        value={text}
        onChange={setText}
      />
      <div className="flex flex-wrap justify-end gap-2">
        <Button onClick={onClose}>Batal</Button>
        <Button
          variant="primary"
          busy={isSaving}
          disabled={!text.trim()}
          onClick={() => importTpRows(readPastedTp(text, place.mode))}
        >
          Terapkan Semua Baris
        </Button>
      </div>
    </div>
  );
}
