/*
 * Reads the worship records of a school and delivers them as an Excel file or as a page to print.
 * The four exported functions share two readers, which answer null when there is nothing to
 * report. That null skips the making of the sheet or paper, and the user gets a notice instead.
 * Paper needs the stationery as well, which is fetched alongside the records.
 */
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { hybridPrintLater } from '@/core/documents/hybridPrint';
import { fetchMasterKopConfig } from '@/core/documents/masterKop';
import { runExport } from '@/core/documents/runExport';
import { compareKelasOrder } from '@/core/lib/classNames';
import { compareNatural } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { buildPrayerRecap, CUSTOM_PERIOD, type RecapPeriod } from './prayerRecap';
import { recorderName } from './prayers';
import {
  type Memorisation,
  type MemorisationFilter,
  type PrayerFilter,
  prayerDays,
  readMemorisations,
} from './queries';
import { formatDmy, memorisationPaper, prayerPaper, type Stationery } from './reportPapers';
import { memorisationSheet, prayerSheet } from './reportSheets';

export interface ReportFrame {
  user: SessionUser;
  /** The last line on paper. */
  footer: string;
}

interface PrayerReport extends ReportFrame {
  filter: PrayerFilter;
  period: RecapPeriod;
  today: string;
}

interface MemorisationReport extends ReportFrame {
  filter: MemorisationFilter;
}

const FAILURE = { title: 'Error', text: '' };

/**
 * The result of the dialog is dropped on purpose, so nothing waits until the notice is closed.
 */
const sayNothing = (nothing: string) => void dialogService.fire('Kosong', nothing, 'info');

/** Null stands for "nothing to report": nobody wants an empty sheet. */
function makeWorkbook(
  loading: string,
  nothing: string,
  build: () => Promise<Blob | null>,
  deliver: (file: Blob) => unknown,
) {
  return runExport({
    loading,
    build,
    // An empty report is no failure: build ends normally with null, and the choice between file
    // and notice falls here.
    deliver: file => (file ? deliver(file) : sayNothing(nothing)),
    failure: FAILURE,
  });
}

async function readRecap({ user, filter, today }: PrayerReport) {
  // The query goes through the shared client, so days that are still fresh in its cache are not
  // read again. A failed read throws and reaches the caller.
  const recap = buildPrayerRecap(await queryClient.fetchQuery(prayerDays(user.id_sekolah, filter, today)));
  // Days decide, not students: a class without a single record still gives rows, but no dates, and
  // counts as nothing to report.
  return recap.dates.length > 0 ? recap : null;
}

/** The newest day first, and on it class by class. */
async function readSorted({ user, filter }: MemorisationReport): Promise<Memorisation[] | null> {
  const rows = await readMemorisations(user.id_sekolah, filter);
  if (rows.length === 0) return null;
  // Sorts in place, so the list must belong to this call. The days compare as text, which needs
  // the year first: '2027-01-05' comes before '2027-01-04'. A missing class or name is compared as
  // empty text.
  return rows.sort(
    (a, b) =>
      b.tanggal.localeCompare(a.tanggal) ||
      compareKelasOrder(a.kelas ?? '', b.kelas ?? '') ||
      compareNatural(a.nama_siswa ?? '', b.nama_siswa ?? ''),
  );
}

async function stationeryFor({ user, footer }: ReportFrame): Promise<Stationery> {
  return { kop: await fetchMasterKopConfig(user.id_sekolah), signer: recorderName(user), footer };
}

const NO_PRAYERS = 'Belum ada data presensi ibadah sesuai filter.';
const NO_MEMORISATION = 'Belum ada data setoran hafalan sesuai filter.';

/**
 * Each white space becomes an underscore of its own, so 'X 1' gives 'X_1'. Other characters stay
 * as they are.
 */
const inFileName = (text: string) => text.replace(/\s/g, '_');

export const exportPrayerRecapWorkbook = (report: PrayerReport) =>
  makeWorkbook(
    'Menyiapkan Rekap Matriks...',
    NO_PRAYERS,
    async () => {
      const recap = await readRecap(report);
      // Without a recap the null is passed on, and the worker is not started.
      return recap && generateExcelInWorker(prayerSheet(recap));
    },
    file => {
      const { kelas, sesi } = report.filter;
      // The moment in the name keeps two exports with the same filter apart.
      return hybridDownloadBlob(
        file,
        `Rekap_Presensi_${inFileName(kelas)}_${inFileName(sesi)}_${Date.now()}.xlsx`,
        [],
      );
    },
  );

export const exportMemorisationWorkbook = (report: MemorisationReport) =>
  makeWorkbook(
    'Menarik Data...',
    NO_MEMORISATION,
    async () => {
      const rows = await readSorted(report);
      return rows && generateExcelInWorker(memorisationSheet(rows));
    },
    file =>
      hybridDownloadBlob(file, `Laporan_Setoran_${inFileName(report.filter.kelas)}_${Date.now()}.xlsx`, []),
  );

/**
 * A custom period is named by its two dates, but just when both are filled in. With one end open
 * the name of the period itself is printed.
 */
function spokenPeriod({ period, filter: { mulai, sampai } }: PrayerReport): string {
  return period === CUSTOM_PERIOD && mulai && sampai
    ? `${formatDmy(mulai)} s.d ${formatDmy(sampai)}`
    : period;
}

export const printPrayerRecap = (report: PrayerReport) =>
  hybridPrintLater({
    loading: 'Menyiapkan Rekap PDF...',
    onNothing: () => sayNothing(NO_PRAYERS),
    build: async () => {
      // Both are fetched at the same time to shorten the wait. The letterhead is therefore read
      // even if the recap turns out empty, and a failure of either one fails the whole print.
      const [recap, stationery] = await Promise.all([readRecap(report), stationeryFor(report)]);
      return recap && prayerPaper(recap, report.filter, spokenPeriod(report), stationery);
    },
    title: 'Cetak Rekap Presensi Ibadah',
    page: 'landscape',
    failure: FAILURE,
  });

export const printMemorisationReport = (report: MemorisationReport) =>
  hybridPrintLater({
    loading: 'Menyiapkan PDF...',
    onNothing: () => sayNothing(NO_MEMORISATION),
    build: async () => {
      // The rows arrive sorted, so the paper has the same order as the workbook.
      const [rows, stationery] = await Promise.all([readSorted(report), stationeryFor(report)]);
      return rows && memorisationPaper(rows, report.filter, stationery);
    },
    title: 'Cetak Setoran Hafalan',
    page: 'portrait',
    failure: FAILURE,
  });
