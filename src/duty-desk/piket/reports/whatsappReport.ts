/*
 * Turns the lessons, permits and staff rows of a day into the text of a WhatsApp message, short or
 * full. Both formats first reduce each lesson to a state of present, empty or unchecked, and take
 * their totals from these states. The short one then groups the lessons by teacher and lists who
 * is absent or late; the full one prints the lessons class by class. Praise such as a tick or an
 * all-clear is tied to whether the lessons have been looked into, so a quiet day and an unchecked
 * day read differently. Nothing here reads the clock or a database: the result follows from the
 * report passed in.
 */
import { coverageOf, ifRecorded } from '@/core/lib/coverage';
import { formatLongDate, weekdayName } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { comparePlain, plain } from '@/core/lib/text';
import { rowFinder, type TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import { isFilled, isLate, type Lesson, lateMinutes, personOf, teacherOf } from '../../shared/dutyDay';
import { permitGroup, shortTime } from '../../shared/permits';
import type { Permit } from '../queries';
import type { ReportFormat } from './dailyRows';
import { findSex, nameKey, sapaanGuru } from './honorific';

export interface DayReport {
  lessons: readonly Lesson[];
  permits: readonly Permit[];
  staff: readonly TeacherAttendance[];
  /** Names and sexes of the staff. */
  people: readonly { nama: string | null; jk: string | null }[];
  /**
   * The word 'Sekolah' means that no name is known; the short format then drops the line.
   */
  school: string;
  officer: string;
  appName: string;
  withGreeting: boolean;
  now: Date;
}

/**
 * Present, empty and unchecked exclude each other. Late is a kind of present, so late lessons are
 * counted in both figures.
 */
interface SlotState {
  lesson: Lesson;
  status: string;
  isLate: boolean;
  isEmpty: boolean;
  isPresent: boolean;
}

const UNCHECKED = 'Belum Dicek';

/** Each period by its own entry: a message tells what was noted, not what follows from it. */
function stateOf(lesson: Lesson): SlotState {
  // An entry's status comes first, even if the lesson also counts as held. A missing or blank
  // status falls back to 'Hadir' for a held lesson, otherwise to unchecked.
  const status = lesson.own?.status_guru || (lesson.isHeld ? 'Hadir' : UNCHECKED);
  const late = isLate(status);
  // Whatever is neither late, present nor unchecked counts as empty, so 'Sakit' does as well as
  // 'Kosong', and so would a status word not foreseen here.
  const isEmpty = !late && status !== 'Hadir' && status !== UNCHECKED;
  return { lesson, status, isLate: late, isEmpty, isPresent: late || status === 'Hadir' };
}

type Reason = 'Sakit' | 'Izin' | 'DL' | 'TK';

/**
 * Maps the status in the staff attendance to a section of the message; leave ('Cuti') goes under
 * 'Izin'. A status missing here, such as 'Telat', gives no reason and leaves the matter to the
 * lessons.
 */
const LEAVE_REASONS: Record<string, Reason> = {
  Sakit: 'Sakit',
  Izin: 'Izin',
  Cuti: 'Izin',
  'Dinas Luar': 'DL',
  Alpha: 'TK',
};

/**
 * The order is a ranking. If one lesson says izin and another sakit, the teacher is listed as ill,
 * because that pattern is tried first on all lessons.
 */
const REASON_WORDS: [Reason, RegExp][] = [
  ['Sakit', /sakit/i],
  ['Izin', /izin|cuti/i],
  ['DL', /dinas|dl/i],
];

/**
 * Without a matching word the reason is 'TK': a plain 'Kosong' tells that nobody came, not why.
 */
const reasonOf = (states: readonly SlotState[]): Reason =>
  REASON_WORDS.find(([, words]) => states.some(({ status }) => words.test(status)))?.[0] ?? 'TK';

interface Listed {
  reason: Reason | 'late';
  text: string;
  first: number;
}

/**
 * Gives at most one line per teacher. Absence is settled before lateness, so a teacher who was
 * late once and missed another lesson appears among the absent.
 */
function listTeachers(states: readonly SlotState[], { staff, people }: DayReport): Listed[] {
  // The username is the key where there is one, which keeps namesakes apart; the name serves just
  // for slots without a username.
  const groups = groupBy(
    states,
    ({ lesson: { slot } }) => plain(slot.username_guru) || nameKey(teacherOf(slot)),
  );
  // Slots with neither username nor name share the empty key. They aren't one teacher, so they are
  // left out of the list, though they still count in the totals.
  groups.delete('');
  const findStaff = rowFinder(
    staff,
    states.map(({ lesson }) => personOf(lesson.slot)),
  );
  return [...groups.values()].flatMap((own): Listed[] => {
    const { slot } = own[0]!.lesson;
    const row = findStaff(personOf(slot));
    const name = sapaanGuru(teacherOf(slot), findSex(people, nameKey(teacherOf(slot))));
    // A missing or zero period number becomes 99, which puts the teacher after those with ordinary
    // periods.
    const first = Math.min(...own.map(({ lesson }) => lesson.slot.jam_ke || 99));
    const empty = own.filter(({ isEmpty }) => isEmpty);
    const leave = LEAVE_REASONS[row?.status ?? ''];
    if (leave || empty.length > 0) {
      // With no lesson present, all of the teacher's lessons count as missed, unchecked ones
      // included: ill, ill, unchecked gives 3 JP. Once one was held, just the empty ones count, so
      // present, ill gives 1 JP. The minimum of 1 covers a teacher on leave whose lessons show no
      // gap.
      const missed = own.some(({ isPresent }) => isPresent) ? Math.max(1, empty.length) : own.length;
      // The staff attendance outranks the journal for the reason; the words in the lessons decide
      // only when it gives none.
      return [{ reason: leave ?? reasonOf(empty), text: `${name} (${missed} JP)`, first }];
    }
    const late = own.find(({ isLate }) => isLate);
    // Lateness may be noted in the journal or in the staff attendance, and either is enough. With
    // neither, the teacher needs no line.
    if (!late && !/terlambat|telat/i.test(row?.status ?? '')) return [];
    // The first source that has minutes wins: the journal entry, then the remark in the staff row,
    // then its status. 'Terlambat (7 mnt)' gives 7; if none has a number, the text is a bare
    // 'Terlambat'.
    const minutes = lateMinutes(late?.status) ?? lateMinutes(row?.keterangan) ?? lateMinutes(row?.status);
    const text = minutes === null ? 'Terlambat' : `Terlambat ${minutes} menit`;
    return [{ reason: 'late', text: `${name} (${text})`, first }];
  });
}

/**
 * The order here is the order of the sections in the message. The keys must match the reasons in
 * `Listed`, or those teachers would silently drop out.
 */
const LISTS = [
  ['Sakit', '*🏥 SAKIT:*'],
  ['Izin', '*📝 IZIN:*'],
  ['DL', '*💼 DINAS LUAR (DL):*'],
  ['TK', '*❓ TANPA KETERANGAN (TK):*'],
  ['late', '*⏰ HADIR TERLAMBAT:*'],
] as const;

const SEPARATOR = '━'.repeat(20);
const HELLO = ["Assalamu'alaikum Warahmatullahi Wabarakatuh,", ''];
const GOODBYE = ['', "Wassalamu'alaikum Warahmatullahi Wabarakatuh."];

const isOut = ({ status }: Permit) => permitGroup(status) === 'out';

function countsOf(states: readonly SlotState[]) {
  const total = states.length;
  const present = states.filter(({ isPresent }) => isPresent).length;
  const unchecked = states.filter(({ status }) => status === UNCHECKED).length;
  // The percentage is left off for a day without lessons, which would divide by zero. Two present
  // out of six read '2/6 (33%)'.
  return {
    total,
    presence: `${present}/${total}${total > 0 ? ` (${Math.round((present * 100) / total)}%)` : ''}`,
    late: states.filter(state => state.isLate).length,
    empty: states.filter(({ isEmpty }) => isEmpty).length,
    /** Whether somebody has looked into every lesson. */
    checked: coverageOf({
      recorded: total - unchecked,
      expected: total,
      gap: missing => `${missing} jam pelajaran belum dicek`,
    }),
    unchecked,
  };
}

function teacherLines(states: readonly SlotState[], report: DayReport): string[] {
  const listed = listTeachers(states, report);
  if (listed.length === 0) {
    // Told apart from a good day: without lessons nobody is listed either, but there is nothing to
    // praise.
    if (states.length === 0) return ['Tidak ada jadwal pelajaran untuk hari ini.'];
    const { checked, unchecked } = countsOf(states);
    return [
      ifRecorded(
        checked,
        '✅ Seluruh guru hadir tepat waktu dan KBM berjalan lancar.',
        `⚠️ ${unchecked} jam pelajaran belum dicek oleh petugas piket.`,
      ),
    ];
  }
  // Each section starts with a blank line, and `slice(1)` takes away the very first one. Sections
  // without teachers are skipped, and numbering starts again at 1 in each.
  return LISTS.flatMap(([reason, title]) => {
    // Sorts by each teacher's first period. `filter` has made a new array, so `listed` keeps its
    // order for the next section.
    const items = listed.filter(item => item.reason === reason).sort((a, b) => a.first - b.first);
    return items.length > 0 ? ['', title, ...items.map(({ text }, index) => `${index + 1}. ${text}`)] : [];
  }).slice(1);
}

/**
 * The time and the reason are optional, and each brings its own punctuation, so no empty brackets
 * or quotes remain.
 */
function studentOut({ nama_siswa, kelas, waktu_keluar, alasan }: Permit, index: number): string {
  const time = waktu_keluar ? ` (Keluar ${shortTime(waktu_keluar)})` : '';
  return `${index + 1}. ${nama_siswa} (${kelas})${time}${alasan ? ` - "${alasan}"` : ''}`;
}

function shortReport(report: DayReport): string[] {
  const { permits, school, officer, appName, withGreeting, now } = report;
  const states = report.lessons.map(stateOf);
  const { total, presence, late, empty, checked } = countsOf(states);
  const out = permits.filter(isOut);
  // The zero goes in front of the whole date, which works as long as `formatLongDate` starts with
  // the bare day number; the 4th then reads 04.
  const day = `${weekdayName(now)}, ${now.getDate() < 10 ? '0' : ''}${formatLongDate(now)}`;
  // A count above zero gets the warning. Zero earns its tick only if the lessons have been looked
  // into; otherwise the line stays without a sign.
  const sign = (count: number) => (count > 0 ? ' ⚠️' : ifRecorded(checked, ' ✅', ''));
  return [
    ...(withGreeting ? HELLO : []),
    '*📋 LAPORAN PIKET HARIAN (RINGKAS)*',
    ...(school === 'Sekolah' ? [] : [`*${school}*`]),
    `🗓️ *Hari/Tgl:* ${day}`,
    `👤 *Petugas:* ${officer || 'Petugas Piket'}`,
    SEPARATOR,
    '*📊 REKAPITULASI KBM:*',
    `* Total Jam KBM: *${total} Jam*`,
    `* Tingkat Hadir Guru: *${presence}*`,
    `* Guru Terlambat: *${late} Jam*${sign(late)}`,
    `* Kelas Inval/Kosong: *${empty} Jam*${sign(empty)}`,
    `* Total Izin Siswa: *${permits.length} Siswa* ${out.length > 0 ? `(${out.length} Belum Kembali ⚠️)` : '✅'}`,
    SEPARATOR,
    'Yth. Bapak/Ibu Guru',
    `Berikut kami sampaikan rincian kehadiran guru hari ini, *${day}*:`,
    ...teacherLines(states, report),
    ...(out.length > 0 ? ['', '*⚠️ SISWA BELUM KEMBALI:*', ...out.map(studentOut)] : []),
    '',
    'Apabila terdapat ketidaksesuaian data, silakan konfirmasi ke guru piket agar dapat segera ditindaklanjuti. Terima kasih atas perhatian dan kerja samanya.',
    ...(withGreeting ? GOODBYE : []),
    '',
    `_Pesan ini dikirim otomatis melalui Sistem ${appName || 'TaviNelo'}._`,
  ];
}

function slotLines({ lesson: { slot, own }, status }: SlotState): string[] {
  // The substitute is taken from the lesson's own entry, so an unrecorded lesson shows none.
  const inval = isFilled(own?.guru_inval) ? ` -> Inval: ${own.guru_inval}` : '';
  return [`- Jam ${slot.jam_ke}: ${slot.mapel}`, `  Pengajar: ${teacherOf(slot) || '-'} [${status}]${inval}`];
}

function fullReport({ lessons, permits, school, officer, appName, withGreeting, now }: DayReport): string[] {
  const states = lessons.map(stateOf);
  const { total, presence, late, empty, checked } = countsOf(states);
  const out = permits.filter(isOut);
  // Classes are sorted by name, since the groups come in the order in which the lessons happen to
  // arrive.
  const byClass = [...groupBy(states, ({ lesson }) => lesson.slot.kelas)].sort(([a], [b]) =>
    comparePlain(a, b),
  );
  // The calm wording is a parameter because it differs from line to line. For lessons it passes
  // through `known`, which blanks it while some are unchecked; for permits it is used directly, as
  // they don't depend on the journal.
  const sign = (count: number, calm: string) => (count > 0 ? ' (!)' : calm);
  const known = (calm: string) => ifRecorded(checked, calm, '');
  // `toSorted` copies, so the grouped states aren't reordered. Each lesson yields two lines, hence
  // the flattening.
  const classLines = byClass.flatMap(([kelas, own]) => [
    '',
    `*[ KELAS ${kelas} ]*`,
    ...own.toSorted((a, b) => a.lesson.slot.jam_ke - b.lesson.slot.jam_ke).flatMap(slotLines),
  ]);
  return [
    ...(withGreeting ? HELLO : []),
    '*📋 LAPORAN PIKET HARIAN (LENGKAP)*',
    `*${school}*`,
    `🗓️ *Hari/Tgl:* ${weekdayName(now)}, ${formatLongDate(now)}`,
    `👤 *Petugas:* ${officer}`,
    SEPARATOR,
    '*📊 KONDISI KBM:*',
    `- Total Jadwal KBM: ${total} Jam`,
    `- Tingkat Hadir: ${presence}`,
    `- Guru Terlambat: ${late} Jam${sign(late, known(' (Nihil)'))}`,
    `- Kelas Inval/Kosong: ${empty} Jam${sign(empty, known(' (Aman)'))}`,
    ...(total > 0 ? ['', '*Rincian Seluruh Jurnal KBM:*', ...classLines] : []),
    '',
    SEPARATOR,
    '*PERIZINAN SISWA:*',
    `- Total Siswa Izin: ${permits.length} Siswa`,
    `- Belum Kembali: ${out.length} Siswa${sign(out.length, ' (Aman)')}`,
    ...(out.length > 0
      ? [
          '',
          '*Rincian Siswa Belum Kembali:*',
          ...out.map(
            ({ nama_siswa, kelas, waktu_keluar }) =>
              `- ${nama_siswa} (${kelas}) izin sejak ${shortTime(waktu_keluar)}`,
          ),
        ]
      : []),
    ...(withGreeting ? GOODBYE : []),
    '',
    `_Pesan ini dikirim otomatis melalui Sistem ${appName}._`,
  ];
}

/** The day as a message to the teachers' group. */
export const whatsappReport = (format: ReportFormat, report: DayReport): string =>
  (format === 'ringkas' ? shortReport : fullReport)(report).join('\n');
