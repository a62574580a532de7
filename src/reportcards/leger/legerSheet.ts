/*
 * Describes the class ledger as a worksheet task and names its file; the workbook itself is built
 * elsewhere. Columns, student lines and the closing row of averages are tied together by shared
 * column keys, while styles, merges and heights address cells by number. Both views rest on the
 * same constants for the heading row and the name columns, so a change to the layout has to be
 * made in all of them together. Students keep the order in which they are passed in.
 */
import { solidFill, thinBorder } from '@/core/spreadsheet/importSheet';
import type { CellStyle, CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';
import type { LegerData } from '../rules/leger';
import { meanOf } from '../rules/means';
import type { Scope } from '../rules/readiness';

export interface LegerMeta {
  namaSekolah: string;
  kelas: string;
  semester: string;
  tahunAjaran: string;
  kurikulum: string;
  scope?: Scope;
}

const INK = 'FF0F172A';
const font = (size: number, argb = INK, others: CellStyle['font'] = {}): CellStyle['font'] => ({
  name: 'Calibri',
  size,
  color: { argb },
  ...others,
});
const BOLD = { bold: true };
const at = (horizontal: 'left' | 'center' | 'right', wrapText?: boolean): CellStyle['alignment'] => ({
  horizontal,
  vertical: 'middle',
  ...(wrapText && { wrapText }),
});
const FOOT_LINE = { style: 'medium', color: { argb: 'FF94A3B8' } } as const;

/**
 * Has to stay one more than the number of entries in `headerRows`, because styles, heights and the
 * frozen row are all counted from it.
 */
const HEAD_ROW = 5;
/**
 * The number of columns before the first subject. It offsets the subject lookup and sets the width
 * of the merged label and the frozen part.
 */
const NAMES = 3;

/** The ledger as a sheet; the students stand as `data.rows` has them. */
export function legerSheet(data: LegerData, meta: LegerMeta): SheetTask {
  const { mapelList, rows, kkmByMapel, kkmDefault } = data;
  const { kelas, semester, tahunAjaran, kurikulum, scope } = meta;
  // Subject columns are keyed by position, and `lines` and `foot` must use the same keys. The
  // width is the name's length plus 2, held between 10 and 18: Fisika would need 8 and gets 10,
  // while a name of 20 letters gets 18.
  const columns = [
    { header: 'No', key: 'no', width: 5 },
    { header: 'NIS', key: 'nis', width: 13 },
    { header: 'Nama Lengkap', key: 'nama', width: 30, grows: true },
    ...mapelList.map((mapel, index) => ({
      header: mapel,
      key: `mapel${index}`,
      width: Math.min(18, Math.max(10, mapel.length + 2)),
    })),
    { header: 'Jumlah', key: 'jumlah', width: 9 },
    { header: 'Rata-Rata', key: 'rataRata', width: 10 },
    { header: 'Rank', key: 'peringkat', width: 7 },
    { header: 'S', key: 'sakit', width: 5 },
    { header: 'I', key: 'izin', width: 5 },
    { header: 'A', key: 'alpha', width: 5 },
  ];
  const lastColumn = columns.length;
  // Sheet rows count from 1. With five students the lines fill rows 6 to 10 and the averages stand
  // in row 11.
  const footRow = HEAD_ROW + rows.length + 1;
  const school = [
    meta.namaSekolah || 'Sekolah',
    `Semester ${semester}`,
    `Tahun Ajaran ${tahunAjaran}`,
    `Kurikulum ${kurikulum === 'MERDEKA' ? 'Merdeka' : '2013'}`,
  ].join(' • ');

  // A subject score of 0 is kept, as `??` replaces just a missing one. An average of 0 means no
  // grades and becomes a dash.
  const lines = rows.map(
    ({ scores, ...row }, index): Record<string, CellValue> => ({
      ...Object.fromEntries(mapelList.map((mapel, place) => [`mapel${place}`, scores[mapel] ?? '-'])),
      no: index + 1,
      nis: row.nis,
      nama: row.nama,
      jumlah: row.jumlah,
      rataRata: row.rataRata || '-',
      peringkat: row.peringkat,
      sakit: row.sakit,
      izin: row.izin,
      alpha: row.alpha,
    }),
  );
  // The label sits in the first column because the merge over the name columns keeps the content
  // of its first cell.
  const foot: Record<string, CellValue> = {
    no: 'RATA-RATA KELAS',
    rataRata: data.classAvg || '-',
  };
  for (const [place, mapel] of mapelList.entries()) {
    // A missing grade yields an empty list and drops out, so the mean is taken over the graded
    // students and not dragged down by gaps.
    const grades = rows.flatMap(row => row.scores[mapel] ?? []);
    foot[`mapel${place}`] = grades.length > 0 ? meanOf(grades, 1) : '-';
  }

  const styles: NonNullable<SheetTask['styles']> = [
    { row: 1, col: 1, font: font(14, INK, BOLD), alignment: at('center') },
    { row: 2, col: 1, font: font(10, 'FF475569', { italic: true }), alignment: at('center') },
  ];
  for (const [index, { key }] of columns.entries()) {
    const col = index + 1;
    const alignment = at(key === 'nama' ? 'left' : 'center');
    styles.push({
      row: HEAD_ROW,
      col,
      font: font(10, 'FFFFFFFF', BOLD),
      fill: solidFill('FF1E293B'),
      alignment: at(key === 'nama' ? 'left' : 'center', true),
      border: thinBorder('FFCBD5E1'),
    });
    // Undefined for the name columns and for those after the last subject, which keeps their cells
    // out of the comparison below. Column index 3 gives the first subject.
    const mapel = mapelList[index - NAMES];
    for (const [line, row] of rows.entries()) {
      // A missing grade counts as infinitely high, so its dash is not painted red. A grade equal
      // to the limit is not below it.
      const isBelow = mapel && (row.scores[mapel] ?? Infinity) < (kkmByMapel[mapel] ?? kkmDefault);
      const isBold = isBelow || key === 'rataRata' || key === 'peringkat';
      styles.push({
        row: HEAD_ROW + 1 + line,
        col,
        font: font(10, isBelow ? 'FFDC2626' : INK, isBold ? BOLD : {}),
        ...(line % 2 === 1 && { fill: solidFill('FFF8FAFC') }),
        alignment,
        border: thinBorder('FFE2E8F0'),
      });
    }
    styles.push({
      row: footRow,
      col,
      font: font(10, INK, BOLD),
      fill: solidFill('FFFFEDD5'),
      alignment: at(col <= NAMES ? 'right' : 'center'),
      border: { ...thinBorder('FFCBD5E1'), top: FOOT_LINE, bottom: FOOT_LINE },
    });
  }
  // Excel allows 31 characters in a sheet name, so the cut comes last, after the prefix has been
  // added.
  return {
    // Names of sheets may not hold these.
    sheetName: `Leger ${kelas.replace(/[\\/?*[\]:]/g, '-')}`.slice(0, 31),
    headerRows: [
      { values: [`LEGER NILAI RAPOR ${scope === 'PTS' ? 'PTS ' : ''}— KELAS ${kelas}`] },
      { values: [school] },
      { values: [] },
      { values: [] },
    ],
    columns,
    rows: [...lines, foot],
    merges: [
      { startRow: 1, startCol: 1, endRow: 1, endCol: lastColumn },
      { startRow: 2, startCol: 1, endRow: 2, endCol: lastColumn },
      { startRow: footRow, startCol: 1, endRow: footRow, endCol: NAMES },
    ],
    styles,
    freezeRow: HEAD_ROW,
    freezeCol: NAMES,
    heights: {
      1: 24,
      3: 8,
      [HEAD_ROW]: 28,
      ...Object.fromEntries(rows.map((_, line) => [HEAD_ROW + 1 + line, 20])),
      [footRow]: 22,
    },
  };
}

/**
 * Keeps ASCII letters, digits, underscores and hyphens. Spaces, slashes and accented letters are
 * each replaced by `by`.
 */
const safe = (part: string, by: string) => part.replace(/[^\w-]/g, by);

/**
 * Class XI/IPA 1 becomes XI_IPA_1 and the year 2026/2027 becomes 2026-2027. The semester is
 * inserted unchanged, so it has to be fit for a file name already.
 */
export const legerFileName = ({ kelas, semester, tahunAjaran, scope }: LegerMeta): string =>
  `Leger_Nilai_${scope === 'PTS' ? 'PTS_' : ''}Kelas_${safe(kelas, '_')}_${semester}_${safe(tahunAjaran, '-')}.xlsx`;
