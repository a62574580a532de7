/*
 * Shows what an opened workbook holds for the class: the sheets to choose from, the figures of the
 * active one, the rows that were skipped, and the buttons to save. The summary is only read here.
 * Changing the sheet, closing and saving all sheets go to `imports`, whose new summary comes back
 * through the props, while saving the sheet in sight is left to the caller. The card itself
 * remembers only for which sheet the notes were unfolded.
 */
import { X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { showNumber } from '@/ui/numbers';
import { ScrollStrip } from '@/ui/ScrollStrip';
import type { GradeBook } from './useGradeBook';
import type { GradeImport, ImportSummary } from './useGradeImport';

/**
 * Counts for each kind of note, not for all together. The full number stands in front of each
 * list, so the cut hides no total.
 */
const SHOWN_NOTES = 5;

/**
 * Seven texts become the first five followed by ", …"; exactly five are joined in full, without
 * the mark.
 */
const shorten = (texts: readonly string[]) =>
  texts.slice(0, SHOWN_NOTES).join(', ') + (texts.length > SHOWN_NOTES ? ', …' : '');

interface ImportCardProps {
  book: GradeBook;
  imports: GradeImport;
  /**
   * Passed beside `imports` because the caller has already checked that there is one, so nothing
   * here has to deal with a missing summary.
   */
  summary: ImportSummary;
  /**
   * Saves through the book's grid, not from the summary. The caller closes the import once that
   * has succeeded, which takes this card away.
   */
  onSave: () => void;
}

/** An open workbook: what was found in it, and what could not be used. */
export function ImportCard({ book, imports, summary, onSave }: ImportCardProps) {
  // `targets` is keyed by sheet name and gives the evaluation name shown for that sheet. In the
  // strip a sheet without an entry falls back to its `detectedJenis`.
  const { fileName, sheets, activeSheetName, targets } = summary;
  // A sheet name instead of a yes or no: notes unfolded for one sheet are folded on the next, and
  // are open again when the user returns to the first without having unfolded others.
  const [notesOf, setNotesOf] = useState<string | null>(null);
  // `activeSheetName` has to name one of `sheets`, since everything below reads from the sheet
  // found here.
  const sheet = sheets.find(({ sheetName }) => sheetName === activeSheetName)!;
  const { invalidRows, unmatchedRows, ambiguousRows, mixedRows, matchedStudents, detectedMateri } = sheet;
  // Two invalid rows and one unmatched give 3, and the status figure then shows 3 and can be
  // pressed to unfold the notes. At 0 it reads "100%" and has no click.
  const noteCount = invalidRows.length + unmatchedRows.length + ambiguousRows.length + mixedRows.length;
  const showsNotes = noteCount > 0 && notesOf === activeSheetName;
  // One flag from the book's saver marks both save buttons, so they turn busy together.
  const { isSaving } = book.saver;
  const card = useRef<HTMLElement>(null);
  // On a phone it opens below what is in sight.
  useEffect(() => {
    // "nearest" scrolls nothing when the card is already fully in sight. The empty dependency list
    // limits this to the first drawing, so choosing another sheet doesn't move the page.
    card.current?.scrollIntoView({ block: 'nearest' });
  }, []);

  // With a single sheet the strip and the button that saves all are left out, as they would offer
  // nothing beyond the sheet in sight. The matched students are set against the class roll, with a
  // dash in place of its size until it is loaded.
  return (
    <Card
      ref={card}
      title={
        <>
          Hasil Import Excel Siap Disimpan <Badge tone="accent">{targets[activeSheetName]}</Badge>
        </>
      }
      note={`File: ${fileName}${detectedMateri && ` • Materi: ${detectedMateri}`}`}
      actions={
        <IconButton
          icon={X}
          label="Tutup"
          title="Tutup Ringkasan Import"
          onClick={imports.close}
          className="-mr-2"
        />
      }
    >
      <div className="space-y-3">
        {sheets.length > 1 && (
          <div>
            <p className="mb-1.5 text-muted text-sm">
              Terdeteksi {sheets.length} Sheet Evaluasi Terisi (Klik untuk Pratinjau):
            </p>
            <ScrollStrip label="Sheet" current={activeSheetName}>
              {sheets.map(one => (
                <button
                  key={one.sheetName}
                  type="button"
                  aria-pressed={one.sheetName === activeSheetName}
                  onClick={() => void imports.showSheet(one)}
                  className={cx(
                    'min-h-8 rounded-full border px-3 font-medium text-sm transition-colors pointer-coarse:min-h-10',
                    one.sheetName === activeSheetName
                      ? 'border-accent bg-accent-soft text-accent-strong'
                      : 'border-edge/70 bg-card hover:border-edge',
                  )}
                >
                  {targets[one.sheetName] ?? one.detectedJenis}{' '}
                  <span className="font-normal text-muted tabular-nums">{one.matchedStudents.length}</span>
                </button>
              ))}
            </ScrollStrip>
          </div>
        )}
        <Figures
          label="Ringkasan sheet"
          figures={[
            {
              key: 'cocok',
              label: 'Siswa Cocok & Terisi',
              value: matchedStudents.length,
              note: `/ ${book.roll.data?.length ?? '–'} siswa`,
            },
            { key: 'rata', label: 'Rata-rata Nilai', value: showNumber(sheet.avgScore) },
            {
              key: 'tuntas',
              label: `Ketuntasan (KKM ${book.kkm})`,
              value: sheet.tuntasCount,
              note: `Tuntas • ${sheet.remedialCount} Remedial`,
            },
            {
              key: 'status',
              label: 'Status Validasi',
              value: noteCount === 0 ? '100%' : noteCount,
              note: noteCount === 0 ? 'Valid' : 'Catatan',
              tone: noteCount === 0 ? 'good' : 'attention',
              onClick: noteCount === 0 ? undefined : () => setNotesOf(showsNotes ? null : activeSheetName),
            },
          ]}
        />
        {showsNotes && (
          <ul className="space-y-1 rounded-control bg-attention-soft px-3.5 py-2.5 text-sm">
            {unmatchedRows.length > 0 && (
              <li>
                • <b>{unmatchedRows.length} siswa dilewati</b> karena NIS/Nama tidak ada di Kelas{' '}
                {book.scope.kelas}:{' '}
                {shorten(
                  unmatchedRows.map(({ nama, nis, rowNumber }) => `${nama} (${nis}, baris ${rowNumber})`),
                )}
              </li>
            )}
            {ambiguousRows.length > 0 && (
              <li>
                • <b>{ambiguousRows.length} nilai dilewati</b> karena ada beberapa siswa bernama sama. Isi
                NIS-nya, lalu unggah lagi:{' '}
                {shorten(ambiguousRows.map(({ nama, rowNumber }) => `${nama} (baris ${rowNumber})`))}
              </li>
            )}
            {mixedRows.length > 0 && (
              <li>
                • <b>{mixedRows.length} nilai dilewati</b> karena NIS dan namanya milik dua siswa berbeda.
                Betulkan di file, lalu unggah lagi:{' '}
                {shorten(mixedRows.map(({ nama, rowNumber }) => `${nama} (baris ${rowNumber})`))}
              </li>
            )}
            {invalidRows.length > 0 && (
              <li>
                • <b>{invalidRows.length} baris nilai tidak valid</b> (harus angka 0-100):{' '}
                {shorten(
                  invalidRows.map(
                    ({ label, rawValue, rowNumber }) => `${label}: "${rawValue}" (baris ${rowNumber})`,
                  ),
                )}
              </li>
            )}
          </ul>
        )}
        <div className="flex flex-wrap justify-end gap-2 max-sm:*:flex-1">
          {sheets.length > 1 && (
            <Button busy={isSaving} onClick={() => void imports.saveAllImportedSheets()}>
              Simpan Semua ({sheets.length} Sheet)
            </Button>
          )}
          <Button variant="primary" busy={isSaving} onClick={onSave}>
            Simpan Nilai Ini
          </Button>
        </div>
      </div>
    </Card>
  );
}
