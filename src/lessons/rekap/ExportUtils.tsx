/*
 * Turns recap rows into Excel files and printouts. The Excel handlers build a workbook task, have
 * it generated, offer it for download and announce success only if the download reports true. The
 * print handlers compose the report first and then open a preview, without waiting for it to be
 * closed. Every exported handler starts with the same check and stops with a hint when there are
 * no rows. No rows are loaded here: callers must hand in what is to be exported.
 */
import { dialogService } from '@/core/app/dialogService';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { fetchMasterKopConfig } from '@/core/documents/masterKop';
import { previewThenPrint } from '@/core/documents/previewThenPrint';
import type { SessionUser } from '@/core/session/sessionRecord';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import type { WorkbookTask } from '@/core/spreadsheet/workbookTask';
import { attendanceMatrixReport, gradeMatrixReport, type PrintSource, recapReport } from './prints';
import { ALL, type ClassRecapRow, type ClassRecapStats, type LessonRow } from './recapRows';
import { attendanceMatrixSheet, gradeMatrixSheet, recapWorkbook } from './workbooks';

type Rows = readonly ClassRecapRow[];

/** Says so when there is nothing to take along. */
function hasRows(rows: Rows): boolean {
  // The hint is not awaited, so the handler returns while it is still open.
  if (rows.length === 0) void dialogService.fire('Info', 'Tarik data terlebih dahulu.', 'warning');
  return rows.length > 0;
}

/** File names can't hold all that names of classes and subjects can. */
const fileName = (...parts: string[]) =>
  `${parts
    .map(part => part.replace(/[\\/:*?"<>|]+/g, '-').replace(/\s+/g, '_'))
    .join('_')}_${Date.now()}.xlsx`;

/**
 * Generating comes first and may reject, in which case no download starts. The boolean is the
 * download's own answer, and the callers let their success message depend on it.
 */
const download = async (task: WorkbookTask, name: string): Promise<boolean> =>
  hybridDownloadBlob(await generateExcelInWorker(task), name);

/**
 * A list rather than a string, so that spreading it adds no part to the file name when all
 * subjects are meant. An empty string would leave a stray underscore.
 */
const ofSubject = (mapel: string) => (mapel === ALL ? [] : [mapel]);

export async function handleExportExcel(
  rows: Rows,
  kelas: string,
  periode: string,
  mapel = ALL,
): Promise<void> {
  if (!hasRows(rows)) return;
  // For class '7A' and subject 'IPA / Fisika' the slash becomes a hyphen and the spaces
  // underscores: Rekap_Kelas_7A_IPA_-_Fisika, followed by the time stamp and the extension.
  const name = fileName('Rekap_Kelas', kelas, ...ofSubject(mapel));
  // Without a finished download the handler ends quietly, since the dialog below says that the
  // file has arrived.
  if (!(await download(recapWorkbook(rows, kelas, periode, mapel), name))) return;
  void dialogService.fire({
    icon: 'success',
    title: 'Excel Siap Digunakan!',
    html: (
      <>
        <p>
          File Excel <b>Rekap_Kelas_{kelas}</b> telah diunduh dengan visual berwarna & rapi:
        </p>
        <ol className="mt-2 list-inside list-decimal space-y-1 text-left">
          <li>
            📑 <b>Rincian Umum</b>: Rekapitulasi absensi & nilai dengan highlight warna status.
          </li>
          <li>
            📅 <b>Absensi Detail</b>: Matriks kehadiran per tanggal (H/T/I/S/A berwarna).
          </li>
          <li>
            📊 <b>Nilai Detail</b>: Matriks nilai per tugas dengan indikator tuntas (hijau/merah).
          </li>
        </ol>
      </>
    ),
    confirmButtonText: 'Selesai',
  });
}

const PLAIN_FILE = 'File Matriks berhasil dibuat dalam format Excel murni (.xlsx).';

export async function handleExportMatriks(rows: Rows, kelas: string, mapel = ALL): Promise<void> {
  if (!hasRows(rows)) return;
  const name = fileName('Matriks_Nilai_Kelas', kelas, ...ofSubject(mapel));
  if (await download(gradeMatrixSheet(rows, kelas, mapel), name))
    dialogService.toast('Matriks Nilai Diunduh!', 'success', PLAIN_FILE);
}

/**
 * `bulan`, `lessons` and `days` arrive separately and must describe the same month; they go into
 * the sheet as they are.
 */
export async function handleExportMatriksAbsenExcel(
  rows: Rows,
  kelas: string,
  bulan: string,
  lessons: readonly LessonRow[],
  days: readonly number[],
): Promise<void> {
  if (!hasRows(rows)) return;
  const name = fileName('Matriks_Absensi_Kelas', kelas);
  if (await download(attendanceMatrixSheet(rows, kelas, bulan, lessons, days), name))
    dialogService.toast('Matriks Absensi Diunduh!', 'success', PLAIN_FILE);
}

/**
 * Called only after the row check, so an empty recap never gets as far as asking for the
 * configuration. The user who prints is also the signer.
 */
const printSource = async (user: SessionUser): Promise<PrintSource> => ({
  kop: await fetchMasterKopConfig(user.id_sekolah),
  signer: user,
});

export async function handleExportPDF(
  rows: Rows,
  kelas: string,
  mapel: string,
  kkm: number,
  user: SessionUser,
  stats: ClassRecapStats,
): Promise<void> {
  if (!hasRows(rows)) return;
  // The inner await is finished before `previewThenPrint` is called, so the preview opens with a
  // complete report. If fetching the configuration fails, the handler itself rejects and no
  // preview opens.
  void previewThenPrint({
    title: 'Pratinjau Cetak Laporan',
    html: recapReport(await printSource(user), rows, { kelas, mapel, kkm }, stats),
    confirm: 'Lanjutkan Cetak',
    printTitle: `Laporan_Rekap_Kelas_${kelas}`,
  });
}

export async function handleExportMatriksNilaiPDF(
  rows: Rows,
  kelas: string,
  kkm: number,
  user: SessionUser,
  mapel = ALL,
): Promise<void> {
  if (!hasRows(rows)) return;
  // A caller that leaves `mapel` out gets the report for all subjects.
  void previewThenPrint({
    title: 'Pratinjau Cetak Matriks Nilai',
    html: gradeMatrixReport(await printSource(user), rows, { kelas, mapel, kkm }),
    confirm: 'Cetak PDF',
    printTitle: `Matriks_Nilai_Kelas_${kelas}`,
    landscape: true,
  });
}

export async function handleExportMatriksAbsenPDF(
  rows: Rows,
  kelas: string,
  bulan: string,
  lessons: readonly LessonRow[],
  days: readonly number[],
  user: SessionUser,
): Promise<void> {
  if (!hasRows(rows)) return;
  // The same rule holds as for the Excel sheet: days and lessons have to belong to `bulan`.
  void previewThenPrint({
    title: 'Pratinjau Cetak Matriks Absensi',
    html: attendanceMatrixReport(await printSource(user), rows, { kelas, bulan, days }, lessons),
    confirm: 'Cetak PDF',
    printTitle: `Matriks_Absensi_Kelas_${kelas}`,
    landscape: true,
  });
}
