/*
 * Binds one recap to the export actions a screen can offer, as workbooks or prints. They share one
 * path that notes the export, loads the code that makes the files and turns a failure into a
 * dialog. The two month exports get their lessons when called, because those are loaded apart from
 * the recap, and go through a check that they have arrived.
 */
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { daysOfMonth } from './monthGrid';
import type { RecapScope } from './queries';
import type { ClassRecapRow, ClassRecapStats, LessonRow, RecapPeriod } from './recapRows';

interface Recap {
  teacher: SessionUser;
  scope: RecapScope;
  periode: RecapPeriod;
  rows: readonly ClassRecapRow[];
  stats: ClassRecapStats;
  kkm: number;
}

/**
 * A type-only import, so naming the module here doesn't load it; that waits until the first
 * export.
 */
type Units = typeof import('./ExportUtils');

/** What can be taken along from a recap. Each export is noted in the audit log first. */
export function recapExports({ teacher, scope, periode, rows, stats, kkm }: Recap) {
  const { kelas, mapel } = scope;

  // A failed load of the module is caught as well as a failed export, so callers needn't handle a
  // rejection from either.
  async function start(details: string, run: (units: Units) => Promise<void>) {
    // Not awaited, so a slow log doesn't hold up the file. An export that fails afterwards has
    // been noted all the same.
    void logActivity('DATA_EXPORT', 'Keamanan', details);
    try {
      await run(await import('./ExportUtils'));
    } catch (error) {
      console.error('Gagal membuat berkas rekap:', error);
      void dialogService.fire('Gagal', `File rekap gagal dibuat: ${messageOf(error)}`, 'error');
    }
  }

  /** A month that could not be read must not look like one without lessons. */
  function withMonth(lessons: readonly LessonRow[] | undefined, run: (rows: readonly LessonRow[]) => void) {
    // Only undefined stops the export. An empty list is a month that was read and has no lessons,
    // and it goes through.
    if (lessons) run(lessons);
    else void dialogService.fire('Info', 'Absensi bulan ini belum selesai dimuat.', 'info');
  }

  return {
    recapWorkbook: () =>
      start(`Mengekspor Rekap Data Excel untuk kelas ${kelas} (Mapel: ${mapel})`, units =>
        units.handleExportExcel(rows, kelas, periode, mapel),
      ),
    recapPrint: () =>
      start(`Mengekspor Laporan Rekap PDF untuk kelas ${kelas}`, units =>
        units.handleExportPDF(rows, kelas, mapel, kkm, teacher, stats),
      ),
    gradeWorkbook: () =>
      start(`Mengekspor Matriks Nilai Excel untuk kelas ${kelas} (Mapel: ${mapel})`, units =>
        units.handleExportMatriks(rows, kelas, mapel),
      ),
    gradePrint: () =>
      start(`Mengekspor Matriks Nilai PDF untuk kelas ${kelas} (Mapel: ${mapel})`, units =>
        units.handleExportMatriksNilaiPDF(rows, kelas, kkm, teacher, mapel),
      ),
    monthWorkbook: (bulan: string, lessons: readonly LessonRow[] | undefined) => {
      // Asked at the moment of the click, so a resized window counts. Narrow screens are turned
      // away before anything is logged.
      if (matchMedia('(width < 48rem)').matches) {
        void dialogService.fire(
          'Khusus PC View',
          'Fitur ekspor Excel hanya dapat digunakan melalui layar lebar (Laptop/PC) untuk pengolahan data yang maksimal.',
          'info',
        );
        return;
      }
      // Logging starts inside the check, so a month that is still loading leaves no entry for an
      // export that never ran.
      withMonth(lessons, read => {
        void start(`Mengekspor Matriks Absen Excel untuk kelas ${kelas}`, units =>
          units.handleExportMatriksAbsenExcel(rows, kelas, bulan, read, daysOfMonth(bulan)),
        );
      });
    },
    monthPrint: (bulan: string, lessons: readonly LessonRow[] | undefined) =>
      withMonth(lessons, read => {
        void start(`Mengekspor Matriks Absen PDF untuk kelas ${kelas}`, units =>
          units.handleExportMatriksAbsenPDF(rows, kelas, bulan, read, daysOfMonth(bulan), teacher),
        );
      }),
  };
}

/**
 * Derived from the returned object, so a new export shows up in the type by itself.
 */
export type RecapExports = ReturnType<typeof recapExports>;
