/*
 * Turns staff into a workbook and workbook rows back into staff. On the way out, one table of
 * columns gives the heads, widths and values of the list. On the way in, staffRecords finds the
 * heads and cuts the rows below them into records, and planStaffImport sorts those into rows to
 * add and rows refused with a reason. Nothing here reads or writes the register: the caller says
 * which numbers are known and stores the result.
 */
import { todayWib } from '@/core/lib/dates';
import { readSex } from '@/core/lib/students';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import {
  cellDay,
  cellPhone,
  hasLostDigits,
  headStyles,
  importTemplate,
  recordsBelow,
  rowsAboveHeads,
  type SheetRecord,
  solidFill,
  thinBorder,
  titleStyle,
  UNKNOWN_HEADS,
} from '@/core/spreadsheet/importSheet';
import type { CellValue, SheetContent, SheetTask } from '@/core/spreadsheet/workbookTask';
import type { StaffMember } from './staffMember';

/**
 * The index counts from 0 in the list as given, and serves the running number.
 */
type Value = (member: StaffMember, index: number) => CellValue;

/**
 * The order here is the order of the columns. A header is also the key of its value in the row, so
 * two columns must not share one. Apart from the running number, these headers also stand in
 * HEADS, which lets an exported list be read as an import; a header renamed here needs its new
 * name there.
 */
const EXPORTED: readonly (readonly [header: string, width: number, value: Value])[] = [
  ['No', 5, (_, index) => index + 1],
  ['NIP/NIK', 20, member => member.nip_nik],
  ['Nama Lengkap', 30, member => member.nama],
  ['Jenis Kelamin', 15, member => member.jk],
  ['Tempat Lahir', 20, member => member.tempat_lahir],
  ['Tanggal Lahir', 15, member => member.tanggal_lahir],
  ['Jabatan', 20, member => member.jabatan_struktural],
  ['Mata Pelajaran', 25, member => member.mata_pelajaran || '-'],
  ['No HP', 20, member => member.no_hp],
  ['Alamat', 40, member => member.alamat],
  ['Tanggal Masuk', 15, member => member.tanggal_masuk],
  ['Status', 15, member => (member.status_aktif === false ? 'Non-Aktif' : 'Aktif')],
];
/**
 * Matched against the header texts in EXPORTED, so a renamed header has to be renamed here as well
 * or its column turns left-aligned.
 */
const CENTRED = ['No', 'Jenis Kelamin', 'Status'];
/**
 * Sheet rows count from 1: the title is row 1, the blank row 2, the heads row 3, and the first
 * member row 4. Another header row would move this number too, or the styles would land on the
 * wrong rows.
 */
const FIRST_ROW = 4;

/** The staff list as a workbook. */
export function staffSheet(members: readonly StaffMember[]): SheetTask {
  // Cell styles are addressed by sheet position and not by key, hence the additions: the member at
  // index 1 is styled in row 5, and the column at index 0 is column 1. Odd indexes get the grey
  // fill, so shading begins with the second member.
  return {
    sheetName: 'Data Pegawai',
    headerRows: [{ values: ['DATA PEGAWAI NON-AKUN / STAF'], style: titleStyle(16) }, { values: [] }],
    columns: EXPORTED.map(([header, width]) => ({ header, width, key: header })),
    rows: members.map((member, index) =>
      Object.fromEntries(EXPORTED.map(([header, , value]) => [header, value(member, index)])),
    ),
    merges: [{ startRow: 1, startCol: 1, endRow: 1, endCol: EXPORTED.length }],
    styles: [
      ...headStyles(FIRST_ROW - 1, EXPORTED.length, 'FF10B981'),
      ...members.flatMap((_, index) =>
        EXPORTED.map(([header], column) => ({
          row: FIRST_ROW + index,
          col: column + 1,
          alignment: {
            horizontal: CENTRED.includes(header) ? ('center' as const) : ('left' as const),
            vertical: 'middle' as const,
            wrapText: true,
          },
          border: thinBorder('FFD1D5DB'),
          fill: index % 2 === 1 ? solidFill('FFF9FAFB') : undefined,
        })),
      ),
    ],
  };
}

/** Nobody's number and name: most people write below the example and leave it standing. */
const EXAMPLE = { nip_nik: '198001012005011001', nama: 'Budi Santoso, S.Pd.' };

/**
 * The heads must be found word for word in HEADS, since that is how a filled template is read
 * back. The example takes its number and name from EXAMPLE, by which planStaffImport recognises
 * the row and leaves it out.
 */
export const staffTemplate = (): SheetTask =>
  importTemplate({
    sheetName: 'Template Pegawai',
    title: 'TEMPLATE IMPORT DATA PEGAWAI',
    warning:
      'PENTING: Jangan ubah baris ke-3 (Header Kolom). Isi data mulai dari baris ke-4. Format tanggal harus Teks (Contoh: 1980-01-01).',
    columns: [
      { header: 'NIP/NIK (Wajib)', width: 25, example: EXAMPLE.nip_nik },
      { header: 'Nama Lengkap (Wajib)', width: 30, example: EXAMPLE.nama },
      { header: 'Jenis Kelamin (L/P)', width: 20, example: 'L' },
      { header: 'Tempat Lahir', width: 20, example: 'Bandung' },
      { header: 'Tanggal Lahir (YYYY-MM-DD)', width: 25, example: '1980-01-01' },
      { header: 'Jabatan', width: 20, example: 'Guru Kelas' },
      { header: 'Mata Pelajaran', width: 25, example: 'Matematika' },
      { header: 'No HP', width: 20, example: '081234567890' },
      { header: 'Alamat', width: 40, example: 'Jl. Merdeka No. 1, Bandung' },
      { header: 'Tanggal Masuk (YYYY-MM-DD)', width: 25, example: '2005-01-01' },
      { header: 'Status (Aktif/Non-Aktif)', width: 20, example: 'Aktif' },
    ],
  });

/** The heads under which each value has stood over the years, in the order in which they are tried. */
const HEADS = {
  nip_nik: ['NIP', 'NIK', 'NIP/NIK', 'NIP_NIK', 'nip_nik', 'NIP/NIK (Wajib)'],
  nama: ['Nama', 'Nama Lengkap', 'nama', 'Nama Lengkap (Wajib)'],
  jk: ['Jenis Kelamin', 'JK', 'jk', 'Jenis Kelamin (L/P)'],
  tempat_lahir: ['Tempat Lahir', 'tempat_lahir'],
  tanggal_lahir: ['Tanggal Lahir', 'tanggal_lahir', 'Tanggal Lahir (YYYY-MM-DD)'],
  mata_pelajaran: ['Mata Pelajaran', 'mata_pelajaran'],
  jabatan_struktural: ['Jabatan', 'Jabatan Struktural', 'jabatan_struktural'],
  alamat: ['Alamat', 'alamat'],
  no_hp: ['No HP', 'no_hp'],
  tanggal_masuk: ['Tanggal Masuk', 'tanggal_masuk', 'Tanggal Masuk (YYYY-MM-DD)'],
  status: ['Status', 'status', 'Status (Aktif/Non-Aktif)'],
};

/** The rows of a staff list below its heads. Throws what is wrong with a file that has none. */
export function staffRecords(rows: SheetContent['rows']): SheetRecord[] {
  // A row counts as the heads when it has a cell for the number and a cell for the name, each
  // spelled exactly as in HEADS. A title such as "Data Guru" above them is therefore passed over.
  const above = rowsAboveHeads(rows, cells =>
    [HEADS.nip_nik, HEADS.nama].every(heads => heads.some(head => cells.includes(head))),
  );
  // A file without any rows gets past this check, so that it is reported as empty below and not as
  // having unknown heads.
  if (rows.length > 0 && above < 0) throw new Error(UNKNOWN_HEADS);
  const records = recordsBelow(rows, above + 1);
  // Reached by an empty file and by one that ends with its heads.
  if (records.length === 0) throw new Error('File Excel kosong atau tidak ada data setelah baris header');
  return records;
}

/**
 * "non" and "tidak" count anywhere in the text, "false" and "0" only as the whole of it. So
 * "Nonaktif" and "0" are inactive, while "10", "Cuti" and a blank are active.
 */
const isInactive = (status: string) => /non|tidak/i.test(status) || /^(false|0)$/i.test(status);

/**
 * The number is required here because the plan finds duplicates by it and the import traces a
 * failed row back to its line with it.
 */
export type StaffRow = RowOf<'pegawai'> & { nip_nik: string };

/** The staff record of a row, or why there is none. */
function readStaffRow(cells: SheetRecord['cells'], idSekolah: string): StaffRow | string {
  // Takes the cell under the first head, in the order of HEADS, that the record has. The cell
  // comes back raw, because the checks for lost digits and dates need to know whether it was a
  // number or a text.
  const value = (column: keyof typeof HEADS) =>
    HEADS[column].map(head => cells[head]).find(cell => cell !== undefined);
  const text = (column: keyof typeof HEADS) => String(value(column) ?? '').trim();
  // A total below the list is nobody.
  if (!text('nama') || !/\d/.test(text('nip_nik'))) return 'Nama dan NIP/NIK wajib diisi';
  // Looks at the raw cells of the two columns whose long digit strings a spreadsheet likes to turn
  // into numbers. A text such as "1,98001E+17" is caught as well, being what remains after such a
  // number was saved as text.
  const lost = (
    [
      ['nip_nik', 'NIP/NIK'],
      ['no_hp', 'No HP'],
    ] as const
  ).find(([column]) => hasLostDigits(value(column)));
  if (lost) return `${lost[1]} tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks`;
  // A blank date is allowed and passes. One that is filled in but can't be read, such as "Juli
  // 2015", refuses the row, as it would otherwise be stored as missing or, for the entry date, as
  // today.
  const unread = (['tanggal_lahir', 'tanggal_masuk'] as const).find(
    column => text(column) && !cellDay(value(column)),
  );
  if (unread) return `Tanggal "${text(unread)}" tidak terbaca; tulis seperti 1980-01-31`;
  // Blanks get defaults here: no sex becomes "Laki-laki", no entry date becomes today, no state
  // becomes active. A sex that readSex knows is stored as its letter, "wanita" as "P"; any other
  // text is kept as typed.
  return {
    id_sekolah: idSekolah,
    nip_nik: text('nip_nik'),
    nama: text('nama'),
    jk: readSex(text('jk')) ?? (text('jk') || 'Laki-laki'),
    tempat_lahir: text('tempat_lahir'),
    tanggal_lahir: cellDay(value('tanggal_lahir')),
    mata_pelajaran: text('mata_pelajaran'),
    jabatan_struktural: text('jabatan_struktural'),
    alamat: text('alamat'),
    no_hp: cellPhone(value('no_hp')),
    tanggal_masuk: cellDay(value('tanggal_masuk')) ?? todayWib(),
    status_aktif: !isInactive(text('status')),
  };
}

/** A row of the file that is not imported. */
export interface RefusedLine {
  /**
   * The row number as the spreadsheet shows it, so that people can find the line.
   */
  row: number;
  nama: string;
  reason: string;
}

/**
 * The outcome of one pass over the file. The template's example is in none of the three parts.
 */
export interface StaffPlan {
  rows: StaffRow[];
  refused: RefusedLine[];
  /** Where each number stands in the file. */
  lines: Map<string, number>;
}

/** What an import will add, and what it won't. `isKnown` tells the numbers that the register has. */
export function planStaffImport(
  records: readonly SheetRecord[],
  idSekolah: string,
  isKnown: (number: string) => boolean,
): StaffPlan {
  const plan: StaffPlan = { rows: [], refused: [], lines: new Map() };
  for (const { row, cells } of records) {
    // A text is the reason for refusal, an object is a row that can be read.
    const read = readStaffRow(cells, idSekolah);
    const refuse = (nama: string, reason: string) => plan.refused.push({ row, nama, reason });
    if (typeof read === 'string') {
      // The row has no usable record, so its name is looked up again from the cells. It may be
      // missing too, and is then reported as an empty text.
      refuse(String(HEADS.nama.map(head => cells[head]).find(Boolean) ?? ''), read);
      continue;
    }
    // Both number and name must match, so somebody who typed a name over the example keeps their
    // row. This has to come before the number is noted, or that person's row would be refused as a
    // repeat of the example.
    if (read.nip_nik === EXAMPLE.nip_nik && read.nama === EXAMPLE.nama) continue;
    const earlier = plan.lines.get(read.nip_nik);
    if (earlier) refuse(read.nama, `NIP/NIK sama dengan baris ${earlier}`);
    else if (isKnown(read.nip_nik)) refuse(read.nama, 'NIP/NIK sudah terdaftar');
    else plan.rows.push(read);
    // The first line with a number keeps it, even when that line was refused as already
    // registered. With the same number in rows 4, 5 and 6, both later rows therefore point to row
    // 4.
    if (!earlier) plan.lines.set(read.nip_nik, row);
  }
  return plan;
}
