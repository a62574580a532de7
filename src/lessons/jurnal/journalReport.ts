import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import {
  type AttendanceMark,
  type JournalBody,
  namesByStatus,
  parseMateriKegiatan,
} from '../shared/journalBody';
import { ALL } from './journalList';
import type { TeachingJournalEntry } from './queries';

/** What a printed journal was chosen by: a month, class and subject, each of which may be "Semua". */
export interface ReportChoice {
  bulan: string;
  kelas: string;
  mapel: string;
}

interface AttendanceFigures {
  total: string;
  h: string;
  s: string;
  i: string;
  a: string;
  absensiDetail: string;
}

const COUNTED = ['Hadir', 'Sakit', 'Izin', 'Alpha'] as const;

const figures = (counts: readonly number[], total: number, absensiDetail: string): AttendanceFigures => {
  const [h = '-', s = '-', i = '-', a = '-'] = counts.map(String);
  return { total: String(total), h, s, i, a, absensiDetail };
};

/**
 * The attendance figures of one entry:
 * - from the lesson's marks, which may have been corrected since
 * - else from the counts that the entry keeps, which leave the late students out
 * - else hyphens
 */
export function resolveJurnalKehadiran(
  body: JournalBody,
  marks: readonly AttendanceMark[],
): AttendanceFigures {
  if (marks.length > 0) {
    const counts = COUNTED.map(wanted => marks.filter(({ status }) => status === wanted).length);
    const names = namesByStatus(marks, ['Sakit', 'Izin', 'Alpha', 'Terlambat']);
    return figures(counts, marks.length, names || 'Nihil');
  }
  const { kehadiran } = body;
  const unknown = { total: '-', h: '-', s: '-', i: '-', a: '-', absensiDetail: body.absensiDetail || '-' };
  if (!kehadiran) return unknown;
  const found = COUNTED.map(status => new RegExp(`${status}:\\s*(\\d+)`, 'i').exec(kehadiran)?.[1]);
  if (found.every(count => count === undefined)) return { ...unknown, total: kehadiran };
  const counts = found.map(count => Number(count ?? 0));
  return figures(
    counts,
    counts.reduce((sum, count) => sum + count, 0),
    unknown.absensiDetail,
  );
}

/** The columns of the printed journal and of its workbook; widths in millimetres and in characters. */
export const REPORT_COLUMNS = [
  { title: 'No', mm: 10, characters: 5 },
  { title: 'Tanggal', mm: 20, characters: 15 },
  { title: 'Kelas', mm: 16, characters: 10 },
  { title: 'Mata Pelajaran', mm: 24, characters: 20, isText: true },
  { title: 'Topik', mm: 30, characters: 30, isText: true },
  { title: 'Uraian Kegiatan', mm: undefined, characters: 40, isText: true },
  { title: 'Total', mm: 13, characters: 8 },
  { title: 'H', mm: 9, characters: 5 },
  { title: 'S', mm: 9, characters: 5 },
  { title: 'I', mm: 9, characters: 5 },
  { title: 'A', mm: 9, characters: 5 },
  { title: 'Data Siswa Absen', mm: 40, characters: 30, isText: true },
] as const;

/** The cells of one entry, in the order of the columns. */
export type ReportRow = [number, ...string[]];

/** Where the lessons' marks can't be read, each entry's own counts stand in. */
export async function reportRows(
  entries: readonly TeachingJournalEntry[],
  readMarks: (entries: readonly TeachingJournalEntry[]) => Promise<ReadonlyMap<string, AttendanceMark[]>>,
): Promise<ReportRow[]> {
  const marks = await readMarks(entries).catch(() => undefined);
  return entries.map((entry, index): ReportRow => {
    const body = parseMateriKegiatan(entry.materi_kegiatan);
    const { total, h, s, i, a, absensiDetail } = resolveJurnalKehadiran(
      body,
      marks?.get(entry.id_jurnal) ?? [],
    );
    const lesson = [entry.tanggal, entry.kelas, entry.mata_pelajaran].map(text => text ?? '');
    const { topik, uraian } = body;
    return [index + 1, ...lesson, topik || '-', uraian || '-', total, h, s, i, a, absensiDetail.trim()];
  });
}

export function reportSheet(rows: readonly ReportRow[]): SheetTask {
  const textColumns = REPORT_COLUMNS.flatMap((column, index) => ('isText' in column ? [index + 1] : []));
  return {
    sheetName: 'Jurnal',
    columns: REPORT_COLUMNS.map(({ title, characters }, index) => ({
      header: title,
      key: String(index),
      width: characters,
    })),
    rows: rows.map(cells => Object.fromEntries(cells.entries())),
    freezeRow: 1,
    styles: [
      ...REPORT_COLUMNS.map((_, index) => ({ row: 1, col: index + 1, font: { bold: true } })),
      ...rows.flatMap((_, index) =>
        textColumns.map(col => ({
          row: index + 2,
          col,
          alignment: { wrapText: true, vertical: 'top' as const },
        })),
      ),
    ],
  };
}

/** "Jurnal_XI_IPA_1_Siti_Aminah_Mei 2024", without the ending. */
export function reportFileName({ kelas, bulan }: ReportChoice, teacher: string): string {
  const className = kelas === ALL ? 'Semua_Kelas' : kelas.replace(/[^A-Za-z0-9-]/g, '_');
  return `Jurnal_${className}_${teacher.replace(/\s+/g, '_')}_${bulan}`;
}
