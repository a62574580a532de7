/*
 * Shows a dialog that reads a workbook of past report marks, previews what was understood and
 * stores it once the user confirms. A chosen file is parsed into rows, which are matched against
 * the students the school already has; where a number belongs to another name, the user is asked
 * and the same rows may be parsed again. The outcome is held in `result`, which feeds both the
 * preview and the save. A save needs at least one valid entry and reports its progress through
 * `done`. When at least one student was stored, the caller is told first and the dialog closes
 * after that.
 */
import { Download, FileSpreadsheet } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { messageOf } from '@/core/lib/text';
import { generateExcelInWorker, parseExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { Figures } from '@/ui/Figures';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { type Column, Table } from '@/ui/Table';
import {
  entriesByStudent,
  type HistoricalImportEntry,
  type HistoricalImportResult,
  IMPORT_TEMPLATE_NAME,
  importedPeriods,
  importTemplate,
  type OtherName,
  parseHistoricalImportRows,
} from './historicalImport';
import { saveHistoricalImport } from './mutations';
import { knownStudents } from './queries';
import type { SnbpStudent } from './ranking';

interface ImportRaporHistorisDialogProps {
  /**
   * Limits the lookup of known students and is handed on to the save, so both work on the same
   * school.
   */
  idSekolah: string;
  /** Who imports, as the archive will name him. */
  petugas: string;
  /** Examples for the workbook to fill in. */
  students: readonly SnbpStudent[];
  /**
   * Goes into the template only. The parse of a chosen file isn't given this list, so it sets no
   * limit there.
   */
  knownMapels: readonly string[];
  onClose: () => void;
  /**
   * Called before `onClose`, and only when a save stored at least one student; a part success
   * counts.
   */
  onImported: () => void;
}

/**
 * These three cap what is drawn, not what is imported: the save takes the whole result. Each cut
 * list is followed by a count of the rest, so 20 valid entries show 8 rows and "+12".
 */
const SHOWN_ENTRIES = 8;
const SHOWN_ERRORS = 15;
const SHOWN_NAMES = 200;

/** Sorted by hand, a list's names and marks move and its numbers don't: the marks would be other children's. */
async function isSamePeople(names: readonly OtherName[]): Promise<boolean> {
  // One answer covers every name passed in, also those past the first 200, which the list only
  // counts.
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Nama Siswa Berbeda',
    html: (
      <>
        <p>
          NIS berikut dimiliki siswa dengan nama lain. Bila orangnya berbeda, pilih "Lewati" lalu betulkan NIS
          di file.
        </p>
        <ul className="mt-3 max-h-60 overflow-y-auto text-left">
          {names.slice(0, SHOWN_NAMES).map(({ nis, written, owner }) => (
            <li key={`${nis} ${written}`} className="break-words">
              {nis}: {owner}, di file <b>{written}</b>
            </li>
          ))}
        </ul>
        {names.length > SHOWN_NAMES && <p>dan {names.length - SHOWN_NAMES} lainnya.</p>}
      </>
    ),
    confirmButtonText: 'Orangnya Sama, Pakai Nilainya',
    showCancelButton: true,
    cancelButtonText: `Lewati ${names.length} Siswa`,
  });
  // Anything but the confirm button counts as a no, and the caller then keeps its first, stricter
  // parse.
  return isConfirmed;
}

/** Brings report marks of semesters that the system has not seen into the students' archives. */
export function ImportRaporHistorisDialog(props: ImportRaporHistorisDialogProps) {
  const { knownMapels, onClose } = props;
  const [fileName, setFileName] = useState('');
  // Null until a first read has ended. A failed read gives a result too, with its reason among the
  // errors.
  const [result, setResult] = useState<HistoricalImportResult | null>(null);
  const [isReading, setReading] = useState(false);
  // Read at the moment of saving, not while parsing, so it can be changed after a file is chosen
  // without reading it again.
  const [replace, setReplace] = useState(false);
  /** Students stored so far; null while nothing is being saved. */
  const [done, setDone] = useState<number | null>(null);
  const chooser = useRef<HTMLInputElement>(null);
  // Compared with null because 0 already means that a save has begun; a plain truth test would
  // leave the dialog open to dismissal until the first student is stored.
  const isSaving = done !== null;
  // Empty before the first read and after a failed one, which keeps the save button disabled in
  // both cases.
  const valid = result?.valid ?? [];
  // Counts students, not entries: one student with three semesters adds 3 to `valid` but 1 here.
  // The progress text measures `done` against this number.
  const students = entriesByStudent(valid).length;

  // Building the workbook and handing it over share one catch, so a failure in either ends in the
  // same error dialog.
  async function downloadHistoricalImportTemplate() {
    try {
      const file = await generateExcelInWorker(importTemplate(props.students, knownMapels));
      await hybridDownloadBlob(file, IMPORT_TEMPLATE_NAME, []);
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error) || 'Gagal membuat template Excel', 'error');
    }
  }

  // Takes a file from raw bytes to `result`. It parses up to twice, and the second time only if
  // the user says that differing names are the same people.
  async function read(file: File) {
    setFileName(file.name);
    setReading(true);
    try {
      // The file's bytes are awaited while this array is being built; after that the parse and the
      // student lookup run side by side. If either is rejected, the catch below turns the reason
      // into a result.
      const [{ rows }, known] = await Promise.all([
        parseExcelInWorker(await file.arrayBuffer()),
        knownStudents(props.idSekolah),
      ]);
      const found = parseHistoricalImportRows(rows, known);
      // Without differing names the left side is false and no question is asked.
      const isByNumber = found.otherNames.length > 0 && (await isSamePeople(found.otherNames));
      // The third argument accepts the rows whose number matches under another name. They are
      // parsed from the same `rows` and `known`, so the file isn't read twice.
      setResult(isByNumber ? parseHistoricalImportRows(rows, known, true) : found);
    } catch (error) {
      const reason = messageOf(error) || 'File Excel tidak dapat dibaca.';
      // A failure takes the shape of a normal result, so `Findings` lists it like a skipped row,
      // and the empty `valid` blocks saving.
      setResult({ valid: [], errors: [reason], mapels: [], otherNames: [] });
    } finally {
      // The name question is awaited inside the try, so the file button stays busy until it is
      // answered.
      setReading(false);
    }
  }

  async function save() {
    // Besides stopping an empty or repeated save, this narrows `result` from null for the call
    // below.
    if (!result || valid.length === 0 || isSaving) return;
    setDone(0);
    const { idSekolah, petugas } = props;
    // `setDone` is itself the progress callback, so a reported 12 appears in the footer as
    // "Menyimpan 12 / 40 siswa..." when 40 students are in the file.
    const options = { idSekolah, petugas, fileName, replace, onProgress: setDone };
    const { saved, failures } = await saveHistoricalImport(result, options);
    // Cleared before the closing message, so the panel is no longer in its saving state while that
    // message is open.
    setDone(null);
    if (failures.length > 0)
      await dialogService.fire({
        icon: 'warning',
        title: 'Sebagian Gagal',
        html: (
          <>
            <p>
              {saved} siswa tersimpan, {failures.length} gagal.
            </p>
            {failures.slice(0, 5).map(failure => (
              <p key={failure}>{failure}</p>
            ))}
          </>
        ),
      });
    else
      await dialogService.fire(
        'Import Berhasil',
        `${valid.length} entri semester untuk ${saved} siswa berhasil disimpan ke arsip rapor.`,
        'success',
      );
    // With nothing stored the dialog stays open and keeps its result, so the user can try again or
    // choose another file.
    if (saved === 0) return;
    props.onImported();
    onClose();
  }

  // The order of the two tests matters: `read` sets the file name before it starts, so during a
  // read both hold and the reading text must win.
  let choose = 'Klik untuk pilih file Excel (.xlsx / .xls / .csv)';
  if (isReading) choose = 'Membaca file Excel...';
  else if (fileName) choose = `File dipilih: ${fileName} (klik untuk ganti)`;

  return (
    <Panel
      open
      size="lg"
      dismissible={!isSaving}
      onClose={onClose}
      title="Import Nilai Rapor Historis"
      note="Tambah nilai semester lama (kelas X–XII) ke arsip siswa tanpa menimpa semester lain."
      footer={
        <>
          {isSaving && (
            <p role="status" className="mr-auto self-center text-muted text-sm tabular-nums">
              Menyimpan {done} / {students} siswa...
            </p>
          )}
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button variant="primary" busy={isSaving} disabled={valid.length === 0} onClick={save}>
            {isSaving ? 'Menyimpan...' : `Simpan ${valid.length} Entri`}
          </Button>
        </>
      }
    >
      <div className="space-y-4">
        <div className="flex flex-wrap items-start gap-3 rounded-card bg-sunken p-4 text-sm">
          <div className="min-w-0 flex-1 basis-72">
            <p className="font-semibold">Format Kolom Excel (.xlsx / .csv):</p>
            <p className="mt-1 text-muted">
              Wajib: <b>NIS</b>, <b>Tahun Ajaran</b> (2024/2025), <b>Semester</b> (Ganjil/Genap) dan{' '}
              <b>Kelas</b> (X IPA 1), diikuti kolom per nama mata pelajaran (nilai 0–100).
            </p>
          </div>
          <Button icon={Download} onClick={downloadHistoricalImportTemplate}>
            Unduh Template
          </Button>
        </div>
        <Button
          wide
          icon={FileSpreadsheet}
          busy={isReading}
          disabled={isSaving}
          size="lg"
          className="border-dashed"
          onClick={() => chooser.current?.click()}
        >
          {choose}
        </Button>
        <input
          ref={chooser}
          type="file"
          accept=".xlsx,.xls,.csv"
          aria-label="File nilai rapor"
          className="hidden"
          onChange={event => {
            // A cancelled choice gives no file, and nothing is read. The file is taken out before
            // the value is reset, because the reset empties the input's list.
            const [file] = event.target.files ?? [];
            // The same file can be chosen again once it is mended.
            event.target.value = '';
            if (file) void read(file);
          }}
        />
        <Checkbox
          checked={replace}
          disabled={isSaving}
          onChange={setReplace}
          label={
            <>
              Timpa seluruh daftar mapel pada semester yang sama (default: <b>gabung</b> mapel baru dengan
              arsip mapel yang sudah ada; data absensi/ibadah/estafet tetap aman).
            </>
          }
        />
        {result && <Findings result={result} students={students} />}
      </div>
    </Panel>
  );
}

/** What a workbook holds, and what of it was left out. */
function Findings({ result, students }: { result: HistoricalImportResult; students: number }) {
  // Valid entries and errors can both be present, so the two parts below are shown independently
  // of each other.
  const { valid, errors, mapels } = result;
  return (
    <>
      <Figures
        label="Isi file"
        figures={[
          { key: 'valid', label: `Entri Valid (${students} siswa)`, value: valid.length },
          { key: 'mapel', label: 'Mapel Terdeteksi', value: mapels.length },
          {
            key: 'dilewati',
            label: 'Baris Dilewati',
            value: errors.length,
            tone: errors.length > 0 ? 'trouble' : undefined,
          },
        ]}
      />
      {valid.length > 0 && (
        <>
          <p className="flex flex-wrap items-center gap-1.5 text-sm">
            Periode:
            {importedPeriods(valid).map(period => (
              <Badge key={period} tone="accent">
                {period}
              </Badge>
            ))}
          </p>
          <div className="overflow-hidden rounded-card border border-line">
            <Table
              label="Contoh entri"
              columns={COLUMNS}
              rows={valid.slice(0, SHOWN_ENTRIES)}
              rowKey={({ nis, periodKey }) => `${nis} ${periodKey}`}
            />
          </div>
          {valid.length > SHOWN_ENTRIES && (
            <p className="text-muted text-sm">+{valid.length - SHOWN_ENTRIES} entri lainnya siap disimpan</p>
          )}
        </>
      )}
      {errors.length > 0 && (
        <Notice tone="attention" title="Peringatan / Baris Dilewati:">
          <ul className="space-y-0.5">
            {errors.slice(0, SHOWN_ERRORS).map(error => (
              <li key={error}>{error}</li>
            ))}
          </ul>
          {errors.length > SHOWN_ERRORS && <p>...dan {errors.length - SHOWN_ERRORS} peringatan lainnya.</p>}
        </Notice>
      )}
    </>
  );
}

/**
 * Reads only from the entry itself, so it can stay outside the component. The subject column shows
 * how many subjects the entry holds, not their marks.
 */
const COLUMNS: Column<HistoricalImportEntry>[] = [
  { key: 'nis', title: 'NIS', phone: 'side', cell: entry => entry.nis },
  { key: 'nama', title: 'Nama', phone: 'title', cell: entry => entry.nama },
  { key: 'periode', title: 'Periode', cell: entry => `${entry.tahunAjaran} ${entry.semester}` },
  { key: 'kelas', title: 'Kelas', cell: entry => entry.kelas },
  { key: 'mapel', title: 'Mapel', numeric: true, cell: entry => entry.detailMapel.size },
  { key: 'rata', title: 'Rata²', numeric: true, cell: entry => entry.rataRata.toFixed(2) },
];
