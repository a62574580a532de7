/*
 * Builds the workbook in which a week's lessons are entered and turns the filled sheet back into
 * lesson slots. The template has one row per active day and period and two columns per class,
 * subject then teacher, beside a hidden sheet that feeds the teacher dropdowns. Reading walks the
 * same grid, so both directions rest on the row and column constants here; changing the layout on
 * one side alone would put lessons under the wrong class or period. Unknown days and clashes are
 * gathered over the whole walk before anything is thrown for them.
 */
import { knownClass, newClassName } from '@/core/lib/classNames';
import { normalizeNamaPegawai, plain } from '@/core/lib/text';
import type { CellStyle, SheetContent, SheetTask, WorkbookTask } from '@/core/spreadsheet/workbookTask';
import { getDayProfile, type PeriodSettings, readDay, slotTimes } from '../shared/periods';
import type { NewSlot } from './mutations';
import type { TeacherAccount } from './queries';

/** The sheet in which a whole week is typed, all classes side by side: written here, filled in a spreadsheet, read here. */

const GUIDE = [
  '1. Isi MAPEL dengan mengetikkan nama mata pelajaran secara manual.',
  '2. Kolom GURU sudah dilengkapi Dropdown, klik panah ke bawah untuk memilih guru.',
  '3. JANGAN MENGUBAH BARIS HEADER (Baris ke-9 dan ke-10). Mulai isi di baris 11.',
  '4. Anda bisa mengganti NAMA KELAS di header jika diperlukan.',
  '5. PENTING: Sistem akan menolak upload jika satu guru mengajar di dua kelas pada jam yang sama!',
];
/**
 * Rows count from 1, as in a spreadsheet. The title, five guide lines and two blank rows fill rows
 * 1 to 8, which puts the class names on row 9, the MAPEL and GURU PENGAJAR heads on row 10 and the
 * first period on row 11. One more guide line would shift them, and the guide text names these
 * rows too.
 */
const CLASS_ROW = 9;
const FIRST_ROW = 11;
const FIRST_CLASS = 3;
const GUIDE_WIDTH = 10;
/**
 * Serves as the sheet's name and as the start of the dropdown range, so both must use the same
 * string.
 */
const TEACHERS = 'Data_Referensi';

const fill = (argb: string): CellStyle => ({
  fill: { type: 'pattern', pattern: 'solid', fgColor: { argb } },
});
const edges = (style: 'hair' | 'thin'): CellStyle => ({
  border: { top: { style }, left: { style }, bottom: { style }, right: { style } },
});
const CENTRED: CellStyle = { alignment: { horizontal: 'center', vertical: 'middle' } };
const WHITE = { argb: 'FFFFFFFF' };
const TITLE: CellStyle = {
  font: { name: 'Arial', size: 14, bold: true, color: WHITE },
  ...fill('FF0284C7'),
  ...CENTRED,
};
const GUIDE_LINE: CellStyle = {
  font: { size: 11, italic: true, color: { argb: 'FF333333' } },
  ...fill('FFF0F9FF'),
  alignment: { horizontal: 'left', vertical: 'middle', wrapText: true },
};
const CLASS_HEAD: CellStyle = {
  font: { size: 12, bold: true, color: WHITE },
  ...fill('FF0369A1'),
  ...CENTRED,
  ...edges('thin'),
};
const PAIR_HEAD: CellStyle = {
  font: { bold: true, color: WHITE },
  ...fill('FF0EA5E9'),
  ...CENTRED,
  ...edges('thin'),
};

export function templateWorkbook(
  classes: readonly string[],
  accounts: readonly TeacherAccount[],
  settings: PeriodSettings,
): WorkbookTask {
  // A day whose maxJam is 8 gives eight rows, jam 1 to 8, and the day is repeated on each of them.
  const rows = settings.hariAktif.flatMap(hari =>
    Array.from({ length: getDayProfile(hari, settings).maxJam }, (_, at) => ({ hari, jam: at + 1 })),
  );
  const endRow = FIRST_ROW + rows.length - 1;
  // Class 0 takes columns 3 and 4, class 1 takes 5 and 6.
  const columnOf = (at: number) => FIRST_CLASS + 2 * at;
  const across = (row: number, from: number, to: number) => ({
    startRow: row,
    startCol: from,
    endRow: row,
    endCol: to,
  });
  const styles: SheetTask['styles'] = classes.flatMap((_, at) =>
    [columnOf(at), columnOf(at) + 1].flatMap(col => [
      { row: CLASS_ROW, col, ...CLASS_HEAD },
      { row: CLASS_ROW + 1, col, ...PAIR_HEAD },
      ...rows.map((_row, line) => ({ row: FIRST_ROW + line, col, ...edges('hair') })),
    ]),
  );
  // The styles above start at column 3, so the HARI and JAM KE heads get theirs here.
  for (const col of [1, 2]) styles.push({ row: CLASS_ROW, col, ...CLASS_HEAD });

  const week: SheetTask = {
    sheetName: 'Jadwal Master',
    headerRows: [
      { values: ['PANDUAN UPLOAD JADWAL MATRIKS (ANTI-BENTROK)'], style: TITLE },
      ...GUIDE.map(line => ({ values: [line], style: GUIDE_LINE })),
      { values: [] },
      { values: [] },
      { values: ['HARI', 'JAM KE', ...classes.flatMap(name => [name, ''])] },
    ],
    columns: [
      { header: '', key: 'hari', width: 12 },
      { header: '', key: 'jam', width: 10 },
      ...classes.flatMap((_, at) => [
        { header: 'MAPEL', key: `mapel${at}`, width: 20 },
        { header: 'GURU PENGAJAR', key: `guru${at}`, width: 30 },
      ]),
    ],
    rows,
    merges: [
      ...Array.from({ length: GUIDE.length + 1 }, (_, at) => across(at + 1, 1, GUIDE_WIDTH)),
      ...classes.map((_, at) => across(CLASS_ROW, columnOf(at), columnOf(at) + 1)),
    ],
    styles,
    heights: { 1: 30, [CLASS_ROW]: 30 },
    freezeRow: CLASS_ROW + 1,
    freezeCol: 2,
    choices: classes.map((_, at) => ({
      col: columnOf(at) + 1,
      startRow: FIRST_ROW,
      endRow,
      list: `${TEACHERS}!$A$2:$A$1000`,
    })),
  };
  const teachers: SheetTask = {
    sheetName: TEACHERS,
    hidden: true,
    columns: [{ header: 'DAFTAR GURU (JANGAN DIHAPUS)', key: 'guru', width: 40 }],
    rows: accounts.map(({ nama, username }) => ({ guru: `${nama ?? ''} (@${username})` })),
  };
  return [teachers, week];
}

const textOf = (cell: unknown): string => String(cell ?? '').trim();

/**
 * "Siti (@siti)" names an account, and so does a typed name that only one teacher has, whatever degrees stand behind it;
 * any other stands for itself.
 */
function teacherIn(text: string, accounts: readonly TeacherAccount[]) {
  const chosen = /@(.+?)\)/.exec(text)?.[1];
  if (chosen) return { username_guru: chosen, nama_guru: text.split(' (@')[0]! };
  // The two keys are tried in turn, and the first that matches anybody decides. If it matches
  // several teachers, the text stays as typed, since picking one would be a guess.
  const alike = [plain, normalizeNamaPegawai].map(key =>
    accounts.filter(({ nama }) => key(nama ?? '') === key(text)),
  );
  const [account, ...others] = alike.find(({ length }) => length > 0) ?? [];
  // An empty text would equal the key of an account without a name, so it is turned away here.
  if (!text || !account || others.length > 0) return { username_guru: text, nama_guru: text };
  return { username_guru: account.username, nama_guru: account.nama ?? text };
}

/**
 * The lessons of a filled sheet, for the school's `classes` and teachers as it writes them. Throws what is wrong with it,
 * in words for the user.
 */
export function readTemplateRows(
  rows: SheetContent['rows'],
  settings: PeriodSettings,
  classes: readonly string[] = [],
  accounts: readonly TeacherAccount[] = [],
): NewSlot[] {
  if (rows.length < FIRST_ROW) {
    throw new Error('Data Excel kosong atau format tidak sesuai (kehilangan baris data).');
  }
  const slots: NewSlot[] = [];
  const clashes: string[] = [];
  const unknownDays = new Set<string>();
  const head = rows[CLASS_ROW - 1]!;
  let day = '';
  for (const row of rows.slice(FIRST_ROW - 1)) {
    const first = textOf(row[0]);
    // Number('') and Number(null) are both 0, which would pass as a whole period; a blank cell
    // becomes NaN instead.
    const jam_ke = textOf(row[1]) ? Number(row[1]) : Number.NaN;
    const isPeriod = Number.isInteger(jam_ke);
    // Many write a day only once, beside its first period or above it.
    if (first && (isPeriod || readDay(first))) day = first;
    if (!day || !isPeriod) continue;
    // An unreadable day beside a period is kept as an empty string, so that it can be reported
    // once a lesson is found in its row.
    const hari = readDay(day) ?? '';
    const busy = { teachers: new Set<string>(), classes: new Set<string>() };
    // Cells count from 0, so the class pairs begin at index 2. The header row decides how many
    // pairs are read.
    for (let at = FIRST_CLASS - 1; at < head.length; at += 2) {
      const kelas = knownClass(textOf(head[at]), classes) ?? newClassName(textOf(head[at]));
      // Sheets draw an empty cell as a dash.
      const teacher = teacherIn(textOf(row[at + 1]).replace(/^[-–—]$/, ''), accounts);
      // A subject without a teacher is passed over, while a teacher without a subject still makes
      // a lesson, with an empty mapel.
      if (!kelas || !teacher.username_guru) continue;
      if (!hari) {
        unknownDays.add(`"${day}"`);
        continue;
      }
      // The walk goes on after a clash, so the user sees them together. A teacher in three columns
      // of one row gives two messages.
      if (busy.teachers.has(teacher.username_guru)) {
        clashes.push(
          `Bentrok: Guru ${teacher.username_guru} mengajar lebih dari 1 kelas pada ${hari} Jam ke-${jam_ke}.`,
        );
      }
      if (busy.classes.has(kelas)) {
        clashes.push(`Bentrok: Kelas ${kelas} memiliki lebih dari 1 jadwal pada ${hari} Jam ke-${jam_ke}.`);
      }
      busy.teachers.add(teacher.username_guru);
      busy.classes.add(kelas);
      const times = slotTimes(jam_ke, hari, settings);
      slots.push({ hari, jam_ke, kelas, mapel: textOf(row[at]), ruang: '', ...teacher, ...times });
    }
  }
  // Days are reported first, because rows with an unknown day were left out of the clash check.
  if (unknownDays.size > 0) {
    const names = [...unknownDays].join(', ');
    throw new Error(`Nama hari tidak dikenal: ${names}. Tulis Senin sampai Minggu di kolom HARI.`);
  }
  if (clashes.length > 0) throw new Error(['Ditemukan Jadwal Bentrok:', ...clashes].join('\n'));
  if (slots.length === 0) throw new Error('Tidak ada data jadwal valid yang diisi pada template.');
  return slots;
}
