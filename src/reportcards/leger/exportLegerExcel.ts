import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { readAbsences, readGradeBook, readJoined, readRecaps, type SchoolPeriod } from '../periodReads';
import { buildLeger, type LegerData, type LegerRules } from '../rules/leger';
import { type LegerMeta, legerFileName, legerSheet } from './legerSheet';

/** Reads what the class has in the semester, whole, and makes its ledger. Throws with a message for the user. */
export async function buildLegerData(
  period: SchoolPeriod & { kelas: string },
  rules: LegerRules,
): Promise<LegerData> {
  const nis = rules.students.map(student => student.nis).filter(Boolean);
  if (nis.length === 0) throw new Error('Tidak ada data siswa untuk dimuat.');
  const [{ scores }, recaps, absences, joined] = await Promise.all([
    readGradeBook(period, nis),
    readRecaps(period, nis),
    readAbsences(period, nis),
    readJoined(period, period.kelas),
  ]);
  return buildLeger(rules, { scores, recaps, absences, joined });
}

/** Hands the ledger on as a workbook, unless marks have changed since it was shown. */
export async function downloadLegerExcel(data: LegerData, meta: LegerMeta) {
  const { generateExcelInWorker } = await import('@/core/spreadsheet/excelWorker');
  const file = await generateExcelInWorker(legerSheet(data, meta));
  if (!(await hybridDownloadBlob(file, legerFileName(meta), [['leger_preview']]))) return null;
  return { totalSiswa: data.rows.length, totalMapel: data.mapelList.length };
}
