/*
 * Reads a workbook of scores, lays its sheets into the grid as drafts and saves them together. A
 * chosen file is parsed, its sheets are matched with the class roll, and the first usable one is
 * opened under a name that the user settles if it is taken; the others follow when they are shown.
 * The summary remembers which sheet lies under which evaluation, while the scores themselves live
 * in the drafts, where they can be corrected. Saving therefore reads a shown sheet from its draft
 * and any other straight from the parsed file.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { parseExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { showNumber } from '@/ui/numbers';
import { draftKey } from './drafts';
import {
  type GradeSheetParseResult,
  importTargetName,
  otherSubject,
  parseNilaiExcelSheet,
} from './nilaiSheet';
import { findSavedEvaluation, isSameName, meanScore, nextFreeName } from './savedEvaluations';
import { enteredElsewhere, gradeRows, newestEvaluations, Replaced } from './saveGrid';
import { changedScores, wholeScore } from './scores';
import type { GradeBook } from './useGradeBook';
import { refuseToWatcher } from './useGradeSaver';

/**
 * Holds the sheets with at least one matched student. A sheet missing from targets has not been
 * laid into the grid yet.
 */
export interface ImportSummary {
  fileName: string;
  sheets: readonly GradeSheetParseResult[];
  activeSheetName: string;
  /** Sheet → evaluation, of the sheets that lie in the grid: there they may have been corrected. */
  targets: Readonly<Record<string, string>>;
}

/**
 * The first parse yields both the sheet names and the rows of sheet one; each further sheet is
 * parsed on its own, one after the other. Three sheets make three parses.
 */
async function readSheets(file: File, { roll, kkm }: GradeBook): Promise<GradeSheetParseResult[]> {
  const buffer = await file.arrayBuffer();
  const students = (roll.data ?? []).map(({ nis, nama }) => ({ nis, nama: nama ?? '' }));
  const first = await parseExcelInWorker(buffer);
  // Without names there is still one entry, so the result is not empty; tellUnusable relies on
  // that when it falls back to the first sheet.
  const names = first.sheetNames.length > 0 ? first.sheetNames : ['Sheet1'];
  const sheets: GradeSheetParseResult[] = [];
  for (const [index, name] of names.entries()) {
    const { rows } = index === 0 ? first : await parseExcelInWorker(buffer, index);
    // The name serves as the key in targets, so an empty one is replaced by its position: the
    // second sheet becomes "Sheet2".
    const sheetName = name || `Sheet${index + 1}`;
    sheets.push(parseNilaiExcelSheet({ rows, sheetName, students, defaultKkm: kkm }));
  }
  return sheets;
}

/** Why none of a workbook's sheets can be used. */
function tellUnusable(sheets: readonly GradeSheetParseResult[], kelas: string): void {
  // Takes the first sheet that has any problem rows, or else the first sheet, which then ends in
  // the message about empty scores.
  const { unmatchedRows, ambiguousRows, mixedRows, invalidRows } =
    sheets.find(sheet =>
      [sheet.unmatchedRows, sheet.ambiguousRows, sheet.mixedRows, sheet.invalidRows].some(
        rows => rows.length > 0,
      ),
    ) ?? sheets[0]!;
  // One message is shown, for the first kind of problem in this order, even if the sheet has
  // several.
  if (unmatchedRows.length > 0) {
    const text = `Ditemukan ${unmatchedRows.length} baris nilai pada file Excel, tetapi NIS/Nama tidak cocok dengan daftar siswa Kelas ${kelas}. Pastikan Anda mengunggah template untuk kelas yang sesuai.`;
    void dialogService.fire('Siswa Tidak Cocok', text, 'warning');
  } else if (ambiguousRows.length > 0) {
    const text = `Beberapa siswa Kelas ${kelas} bernama ${ambiguousRows[0]!.nama}. Isi kolom NIS pada file Excel, lalu unggah lagi.`;
    void dialogService.fire('Nama Siswa Tidak Unik', text, 'warning');
  } else if (mixedRows.length > 0) {
    const text = `Pada ${mixedRows.length} baris, NIS dan nama milik dua siswa berbeda. Mungkin nama dan nilai diurutkan tanpa NIS-nya. Betulkan file Excel, lalu unggah lagi.`;
    void dialogService.fire('NIS dan Nama Tertukar', text, 'warning');
  } else if (invalidRows.length > 0) {
    const text = `Ditemukan ${invalidRows.length} baris dengan format nilai di luar rentang 0-100.`;
    void dialogService.fire('Format Nilai Tidak Valid', text, 'warning');
  } else {
    const text = 'Belum ada nilai siswa (0-100) yang terisi di dalam file Excel tersebut.';
    void dialogService.fire('Nilai Masih Kosong', text, 'info');
  }
}

async function confirmSubject(other: string, mapel: string): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Mata Pelajaran Berbeda',
    html: (
      <>
        <p>
          File Excel ini tercatat untuk mapel "<b>{other}</b>", sedangkan Anda sedang memilih mapel "
          <b>{mapel}</b>".
        </p>
        <p className="mt-3">
          Tetap lanjutkan import ke mapel <b>{mapel}</b>?
        </p>
      </>
    ),
    confirmButtonText: 'Ya, Lanjutkan Import',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

/** The name to import under, or null when the user leaves it at that. Asks only when the name is taken. */
async function resolveImportTarget(
  { known, scope, names }: GradeBook,
  name: string,
  targets: ImportSummary['targets'],
): Promise<string | null> {
  // Looks among the evaluations of other classes too, since known includes those that some
  // students brought along.
  const existing = findSavedEvaluation(known, name);
  const sheets = Object.entries(targets).map(([sheetName, jenis]) => ({ sheetName, jenis }));
  // Covers the sheets already laid into the grid. They may not be saved yet, so a search among the
  // saved evaluations could miss them.
  const sheet = findSavedEvaluation(sheets, name);
  // A sheet of the same file goes before a saved evaluation, and the dialog then warns about the
  // two sheets instead of the database.
  const taken = sheet ?? existing;
  if (!taken) return name;
  const { isConfirmed, isDenied } = await dialogService.fire({
    icon: 'question',
    title: sheet ? 'Dua Sheet Bernama Sama' : 'Evaluasi Sudah Ada di Database',
    html: sheet ? (
      <p>
        Sheet "<b>{sheet.sheetName}</b>" juga berisi evaluasi "<b>{sheet.jenis}</b>". Bila ditimpa, siswa yang
        ada di kedua sheet mendapat nilai dari sheet ini.
      </p>
    ) : (
      <>
        <p>
          Evaluasi "<b>{taken.jenis}</b>" sudah tersimpan di database untuk <b>{existing?.count}</b> siswa
          pada mapel{' '}
          <b>
            {scope.mapel} ({scope.kelas})
          </b>
          .
        </p>
        <p className="mt-3">Pilih tindakan untuk nilai hasil import ini:</p>
      </>
    ),
    confirmButtonText: 'Timpa / Update Nilai',
    showDenyButton: true,
    denyButtonText: 'Ganti Nama Evaluasi',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Answers with the spelling in use, not the one in the file: "uh 1" goes into an existing "UH
  // 1". applyImportedSheet compares names exactly, so another spelling would not be recognised as
  // the open evaluation.
  if (isConfirmed) return taken.jenis;
  // Denying means choosing another name; anything else that is no confirmation ends the import of
  // this sheet.
  if (!isDenied) return null;
  // The suggestion skips names of both saved evaluations and sheets: with "UH 1" and "UH 1 2"
  // taken it is "UH 1 3".
  const renamed = await dialogService.fire<string>({
    title: 'Ganti Nama Evaluasi Baru',
    input: 'text',
    inputValue: nextFreeName([...known, ...sheets], taken.jenis),
    inputLabel: `Masukkan nama evaluasi baru untuk ${scope.mapel} • ${scope.kelas}`,
    // The suggestion can be overwritten, so the typed name is checked again against both lists.
    inputValidator: text => {
      if (!text.trim()) return 'Nama evaluasi wajib diisi.';
      if (findSavedEvaluation(sheets, text)) return `Evaluasi "${text.trim()}" sudah ada di file ini.`;
      return findSavedEvaluation(known, text)
        ? `Evaluasi "${text.trim()}" sudah ada di database. Gunakan nama lain.`
        : null;
    },
    confirmButtonText: 'Gunakan Nama Baru',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!renamed.isConfirmed || !renamed.value) return null;
  names.addCustomEvaluation(renamed.value.trim());
  return renamed.value.trim();
}

/** Brings a workbook into the grid, sheet by sheet, and saves its sheets together. */
export function useGradeImport(book: GradeBook) {
  const { scope, drafts, known } = book;
  const [isImporting, setImporting] = useState(false);
  const [opened, setOpened] = useState<{ place: string; summary: ImportSummary } | null>(null);
  // A workbook belongs to the class, subject and period that it was chosen for.
  const place = JSON.stringify(scope);
  // Derived on each render instead of being cleared: changing the class hides the workbook, and
  // going back shows it again. The scope is compared as text because it is a new object each time.
  const summary = opened?.place === place ? opened.summary : null;

  /** Lays a sheet into the grid of its evaluation. */
  function applyImportedSheet(
    sheet: GradeSheetParseResult,
    from: Omit<ImportSummary, 'activeSheetName'>,
    target: string,
  ) {
    // If the evaluation is open, its unsaved scores stay for students whom the sheet lacks, and
    // the sheet wins for the rest: 70 for A and 80 for B, with 90 for B in the sheet, gives A 70
    // and B 90.
    const isOpen = target === book.jenis;
    drafts.put(draftKey(scope, target), { ...(isOpen && book.draft.scores), ...sheet.scoresByNis });
    book.openEvaluation(target);
    const targets = { ...from.targets, [sheet.sheetName]: target };
    setOpened({ place, summary: { ...from, targets, activeSheetName: sheet.sheetName } });
  }

  async function importWorkbook(file: File): Promise<void> {
    const sheets = await readSheets(file, book);
    // Sheets without a matched student are left out here, so they appear neither in the summary
    // nor in the save.
    const filled = sheets.filter(sheet => sheet.matchedStudents.length > 0);
    const [first] = filled;
    if (!first) return tellUnusable(sheets, scope.kelas);
    const other = otherSubject(first, scope.mapel);
    if (other && !(await confirmSubject(other, scope.mapel))) return;
    // The targets are empty because a new file has nothing in the grid yet; only saved evaluations
    // can clash. If the user backs out, a workbook opened before stays as it was.
    const target = await resolveImportTarget(book, importTargetName(first, book.jenis), {});
    if (target) applyImportedSheet(first, { fileName: file.name, sheets: filled, targets: {} }, target);
  }

  async function handleImportExcel(file: File): Promise<void> {
    const text = 'Fitur import nilai tidak tersedia dalam mode Pemantau.';
    // The flag keeps a second file from being read while the first one is still parsed or waits
    // for an answer.
    if (isImporting || refuseToWatcher(book.isReadOnly, text)) return;
    setImporting(true);
    try {
      await importWorkbook(file);
    } catch (error) {
      void dialogService.fire(
        'Gagal Import Excel',
        messageOf(error) || 'File Excel tidak dapat dibaca.',
        'error',
      );
    } finally {
      setImporting(false);
    }
  }

  async function showSheet(sheet: GradeSheetParseResult): Promise<void> {
    if (!summary) return;
    const known = summary.targets[sheet.sheetName];
    if (known) {
      // It lies in its grid already, with whatever was corrected there.
      book.openEvaluation(known);
      setOpened({ place, summary: { ...summary, activeSheetName: sheet.sheetName } });
      return;
    }
    // Passing the current targets lets a clash with a sheet shown earlier come up before its
    // scores are overwritten.
    const target = await resolveImportTarget(book, importTargetName(sheet, book.jenis), summary.targets);
    if (target) applyImportedSheet(sheet, summary, target);
  }

  /** What would be saved of a sheet: as corrected in the grid, where it has been shown there. */
  function planOf({ sheetName, detectedJenis, scoresByNis }: GradeSheetParseResult) {
    const target = summary?.targets[sheetName];
    // A sheet not shown yet goes by the name found in it, or "UH 1" if there is none.
    const name = target ?? (detectedJenis.trim() || 'UH 1');
    const existing = findSavedEvaluation(known, name);
    const typed = target ? drafts.get(draftKey(scope, target)).scores : scoresByNis;
    // Rows without a score are left out, so a first score for such a student counts as a change.
    // With no saved evaluation the map is empty and every score is new.
    const stored = new Map(existing?.rows.flatMap(({ nis, skor }) => (skor === null ? [] : [[nis, skor]])));
    // Counts all readable scores, while rows come from the changes alone: 30 scores of which 28
    // are stored alike give 30 here and 2 changes.
    const scores = Object.values(typed).flatMap(text => wholeScore(text) ?? []);
    const jenis = existing?.jenis ?? name;
    return { sheetName, jenis, stored, scores, rows: gradeRows(book, jenis, changedScores(typed, stored)) };
  }

  async function saveAllImportedSheets(): Promise<void> {
    if (!summary || book.saver.isSaving || refuseToWatcher(book.isReadOnly)) return;
    const plans = summary.sheets.map(planOf);
    const total = plans.reduce((sum, { scores }) => sum + scores.length, 0);
    const rows = plans.flatMap(plan => plan.rows);
    // Decided before the newest scores are fetched, so a file that brings nothing new costs no
    // request.
    if (rows.length === 0) {
      void dialogService.fire('Tidak Ada Perubahan', 'Semua nilai di file ini sudah tersimpan.', 'info');
      return;
    }
    // The scores may have been changed elsewhere since they were loaded. The answer can be null,
    // and the dialog is then told that the comparison is not known.
    const now = await newestEvaluations(scope);
    const replaced = plans.flatMap(plan => enteredElsewhere(now, plan));
    const { isConfirmed } = await dialogService.fire({
      icon: 'question',
      title: `Simpan ${plans.length} Evaluasi Sekaligus?`,
      html: (
        <>
          <p>
            Sistem mendeteksi {plans.length} sheet evaluasi ({total} total nilai) untuk <b>{scope.mapel}</b> •
            Kelas <b>{scope.kelas}</b>:
          </p>
          <ul className="mt-3 list-disc space-y-1 pl-5 text-left">
            {plans.map(({ sheetName, jenis, stored, scores }, at) => {
              // Finds the nearest earlier sheet with the same name: for "UH 1", "UH 2" and "uh 1",
              // the third names the first as the one it replaces.
              const earlier = plans.slice(0, at).findLast(plan => isSameName(plan.jenis, jenis));
              // An evaluation can exist without any stored score, or have been added elsewhere
              // since, so the newest list is asked as well.
              const isStored = stored.size > 0 || findSavedEvaluation(now ?? [], jenis);
              return (
                <li key={sheetName}>
                  <b>{jenis}</b>: {scores.length} siswa (Rata-rata: {showNumber(meanScore(scores))}) —{' '}
                  {earlier ? (
                    <b className="text-attention">
                      Menggantikan nilai sheet "{earlier.sheetName}", yang bernama sama
                    </b>
                  ) : isStored ? (
                    'Timpa / Update Data Lama'
                  ) : (
                    'Evaluasi Baru'
                  )}
                </li>
              );
            })}
          </ul>
          <Replaced names={replaced} isKnown={now !== null} />
        </>
      ),
      confirmButtonText: `Ya, Simpan Semua (${total} Nilai)`,
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Drafts and workbook are let go only after a successful save; cancelling or failing keeps the
    // corrections for another try.
    if (!isConfirmed || !(await book.saver.save(rows))) return;
    for (const target of Object.values(summary.targets)) drafts.drop(draftKey(scope, target));
    setOpened(null);
  }

  /** An evaluation has got another name before it was saved. */
  function follow(from: string, to: string): void {
    if (!summary) return;
    // Every sheet under the old name moves along. A target left behind would make planOf look for
    // the corrected scores under a draft key that no longer holds them.
    const entries = Object.entries(summary.targets).map(([sheet, name]) => [
      sheet,
      name === from ? to : name,
    ]);
    setOpened({ place, summary: { ...summary, targets: Object.fromEntries(entries) } });
  }

  return {
    isImporting,
    summary,
    follow,
    handleImportExcel,
    showSheet,
    saveAllImportedSheets,
    // Puts away the workbook alone; scores already laid into the grid stay there as drafts.
    close: () => setOpened(null),
  };
}

export type GradeImport = ReturnType<typeof useGradeImport>;
