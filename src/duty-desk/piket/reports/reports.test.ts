// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { DEFAULT_MASTER_KOP } from '@/core/lib/letterhead';
import type { TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import type { DutyJournalEntry, Lesson } from '../../shared/dutyDay';
import type { Permit } from '../queries';
import { dailyRows } from './dailyRows';
import { sapaanGuru } from './honorific';
import { monthlyFigures } from './monthlyFigures';
import { dailyPaper } from './papers';
import { type DayReport, whatsappReport } from './whatsappReport';

/**
 * Builds one lesson for the tests. Without a status there is no journal entry, so `own` and
 * `covering` are both undefined; with one, both point to the same entry. `more` is spread last and
 * can override the defaults, such as the empty `guru_inval`.
 */
const lesson = (
  jam_ke: number,
  status?: string,
  more: Partial<DutyJournalEntry> = {},
  isHeld = false,
): Lesson => {
  const own = status
    ? ({ jam_ke, status_guru: status, guru_inval: '', ...more } as DutyJournalEntry)
    : undefined;
  // The period number doubles as the slot id, so ids stay distinct as long as a test doesn't
  // repeat a period.
  const slot = {
    id: jam_ke,
    jam_ke,
    jam_mulai: null,
    kelas: 'X-1',
    mapel: 'Fisika',
    username_guru: 'ani',
    nama_guru: 'Handani, S.Pd.',
  };
  return { slot, own, covering: own, isHeld, deadline: null };
};

it('prints periods of one lesson together when they have the same to tell', () => {
  // Period 5 is as empty as 3 and 4 but has a substitute task, so it must not merge with them.
  // Period 1 is held without an entry, and period 8 is neither held nor noted.
  const lessons = [
    lesson(1, undefined, {}, true),
    lesson(3, 'Kosong'),
    lesson(4, 'Kosong'),
    lesson(5, 'Kosong', { tugas_pengganti: 'LKS' }),
    lesson(7, 'Terlambat (12 mnt)'),
    lesson(8),
  ];
  const { rows, ...figures } = dailyRows(lessons, 'ringkas');
  expect(rows.map(({ jam, note }) => [jam, ...note])).toEqual([
    ['3 - 4', 'Guru belum hadir di kelas'],
    ['5', 'Tugas: LKS'],
    ['7', 'Guru hadir terlambat'],
  ]);
  // Present are period 1 (held) and period 7 (late), so 2 of 6 gives 33. Periods 3, 4 and 5 are
  // empty, and 8 is the unchecked one.
  expect(figures).toEqual({ total: 6, rate: 33, late: 1, empty: 3, unchecked: 1 });
  // The full format adds the periods with nothing to report, 1 and 8, yet still joins 3 and 4.
  expect(dailyRows(lessons, 'lengkap').rows.map(({ jam }) => jam)).toEqual(['1', '3 - 4', '5', '7', '8']);
});

const branding = { printFooter: '', appName: 'TaviNelo', appDescription: '' };
/**
 * Takes partial permits, so each test names just the fields it is about. The date is fixed; months
 * count from 0, so this is 4 January.
 */
const paper = (lessons: Lesson[], permits: Partial<Permit>[] = []) =>
  dailyPaper(
    lessons,
    permits as Permit[],
    'ringkas',
    { kop: DEFAULT_MASTER_KOP, signer: { nama: 'Rina' }, branding },
    new Date(2027, 0, 4),
  );

it('gives the all-clear only for a day on which somebody has looked', () => {
  expect(paper([lesson(1, 'Hadir')])).toContain('SELURUH KBM BERJALAN TERTIB');
  // Lesson 2 has no entry and isn't held, which makes it unchecked and must withhold the
  // all-clear.
  expect(paper([lesson(1, 'Hadir'), lesson(2)])).toContain('1 jam pelajaran belum dicek');
  expect(paper([lesson(1, 'Hadir'), lesson(2)])).not.toContain('TERTIB');
  // A new school has no timetable yet, and somebody fell ill.
  expect(paper([], [{ status: 'Pulang' }])).not.toMatch(/TERTIB|>100%/);
});

it('waits for nobody who never left the school', () => {
  // An approved permit without a time of leaving must not print an open-ended time range; once
  // `waktu_keluar` is set and no return is noted, it must.
  const ill = { status: 'Disetujui', kategori_izin: 'Sakit', waktu_keluar: null, waktu_kembali: null };
  expect(paper([], [ill])).not.toContain('- ...');
  expect(paper([], [{ ...ill, status: 'Belum Kembali', waktu_keluar: '09:15' }])).toContain('09:15 - ...');
});

it('prints what people wrote as text', () => {
  expect(paper([], [{ alasan: '<img src=x onerror=alert(1)>', status: 'Pulang' }])).toContain(
    '&lt;img src=x',
  );
});

it('sums a month by teacher, and counts whoever leaves class once', () => {
  // All entries share one date and one teacher, so `hari` has to come out as 1 however many
  // entries there are.
  const entry = (status_guru: string, guru_inval = '') => ({
    tanggal: '2027-01-04',
    kelas: 'X-1',
    status_guru,
    guru_pengampu: 'Ani',
    guru_inval,
  });
  const permit = (status: string, kategori_izin: string | null) => ({ status, kategori_izin });
  // The substitute ' Budi ' must be trimmed before it is counted, and '-' must not count as a
  // substitute at all.
  const month = monthlyFigures(
    [entry('Terlambat (5 mnt)'), entry('Terlambat (10 mnt)'), entry('Kosong', ' Budi '), entry('Hadir', '-')],
    [
      permit('Sudah Kembali', 'Meninggalkan Kelas'),
      permit('Pulang', 'Meninggalkan Kelas'),
      permit('Disetujui', 'Sakit, minta pulang'),
      permit('Selesai', null),
    ],
  );
  // Ani's minutes are 5 + 10 = 15. Budi gets a row of his own though he appears as a substitute
  // alone.
  expect(month.guru).toEqual([
    { nama: 'Ani', terlambat: 2, menit: 15, kosong: 1, inval: 0 },
    { nama: 'Budi', terlambat: 0, menit: 0, kosong: 0, inval: 1 },
  ]);
  // The last three figures add up to 5 from 4 permits, so they overlap and must not be read as
  // shares of a total.
  expect([month.hari, month.inval, month.keluar, month.sakit, month.pulang]).toEqual([1, 1, 2, 1, 2]);
});

/**
 * Makes a short message with the greeting off. The sex 'L' listed for Handani is what leads to
 * 'Bapak' in the expected texts below.
 */
const message = (lessons: Lesson[], more: Partial<DayReport> = {}) =>
  whatsappReport('ringkas', {
    lessons,
    permits: [],
    staff: [],
    people: [
      { nama: 'Ani', jk: 'Perempuan' },
      { nama: 'Handani, S.Pd.', jk: 'L' },
    ],
    school: 'SMA A',
    officer: 'Rina',
    appName: 'TaviNelo',
    withGreeting: false,
    now: new Date(2027, 0, 4),
    ...more,
  });
/**
 * The username matches that of the slots built by `lesson`, which ties this row to their teacher
 * even though the row has no name.
 */
const staff = (status: string) =>
  [{ username: 'ani', status, nama_guru: null, keterangan: '' }] as TeacherAttendance[];

// Each case gives lessons, staff rows and a piece of the expected message. With nothing held, an
// unchecked lesson counts as missed too (3 JP); after one held lesson just the empty one does (1
// JP). The namesake has another username, so his illness must not be put down to this teacher.
it.each<[string, Lesson[], TeacherAttendance[], string]>([
  [
    'ill, nothing held',
    [lesson(1, 'Sakit'), lesson(2, 'Sakit'), lesson(3)],
    staff('Sakit'),
    '*🏥 SAKIT:*\n1. Bapak Handani, S.Pd. (3 JP)',
  ],
  ['ill after the first lesson', [lesson(1, 'Hadir'), lesson(2, 'Sakit')], staff('Sakit'), '(1 JP)'],
  ['missing without a word', [lesson(1, 'Kosong')], [], '*❓ TANPA KETERANGAN (TK):*\n1. Bapak Handani'],
  [
    'late to class',
    [lesson(1, 'Terlambat (7 mnt)')],
    [],
    '*⏰ HADIR TERLAMBAT:*\n1. Bapak Handani, S.Pd. (Terlambat 7 menit)',
  ],
  ['late at the gate alone', [lesson(1, 'Hadir')], staff('Telat'), '(Terlambat)'],
  ['all there', [lesson(1, 'Hadir')], [], '✅ Seluruh guru hadir tepat waktu'],
  [
    'a namesake ill',
    [lesson(1, 'Hadir')],
    [{ ...staff('Sakit')[0]!, username: 'handani2', nama_guru: 'Handani' }, ...staff('Tepat')],
    '✅ Seluruh guru hadir tepat waktu',
  ],
  ['nobody has looked', [lesson(1)], [], '⚠️ 1 jam pelajaran belum dicek'],
  ['one class looked into', [lesson(1, 'Hadir'), lesson(2)], [], '⚠️ 1 jam pelajaran belum dicek'],
  ['no timetable', [], [], 'Tidak ada jadwal pelajaran untuk hari ini.'],
])('tells the teachers: %s', (_, lessons, rows, said) => {
  expect(message(lessons, { staff: rows })).toContain(said);
});

// A recorded sex outweighs what the name suggests: 'Handani' alone gives 'Ibu', with 'L' it gives
// 'Bapak'.
it.each([
  ['Bu Rina', null, 'Ibu Rina'],
  ['Drs. Tono', null, 'Bapak Drs. Tono'],
  ['Handani', null, 'Ibu Handani'],
  ['Handani', 'L', 'Bapak Handani'],
  ['Budi', 'Perempuan', 'Ibu Budi'],
  ['', null, '-'],
])('%s (%s) is addressed as %s', (name, sex, said) => {
  expect(sapaanGuru(name, sex)).toBe(said);
});
