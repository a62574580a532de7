import { spokenName } from '@/core/lib/classNames';
import { coverageOf } from '@/core/lib/coverage';
import { todayWib } from '@/core/lib/dates';
import { rollsPart } from '@/core/lib/dayRoll';
import { groupBy } from '@/core/lib/groupBy';
import { isLikelySubject } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';
import { givenReason } from '@/discipline/shared/points';
import { kelasKosongList, lessonState, runningLesson, teacherOf } from '@/duty-desk/shared/dutyDay';
import { classifyTeacherAttendance, isTeacher } from '@/executive/shared/teacherRadar';
import { formatJamRekap } from '@/teacher-attendance/shared/recapRules';
import { NOT_BEGUN } from '@/teacher-attendance/shared/staffDay';
import { rowFinder } from '@/teacher-attendance/shared/staffRows';
import { nearestPeriod } from '@/timetable/shared/lessonClock';
import type { NeloRole } from '../shared/neloRoleAccess';
import { formatTanggalPanjang } from '../shared/neloText';
import type { AbsenceNote, ConductNote, EmptyPeriod, TeacherDay } from './briefing';
import type { NeloScopedData } from './scopedData';
import type { DataOf } from './scopedReads';

type Part<Name extends keyof NeloScopedData> = Pick<NeloScopedData, Name>;

type Roll = Part<'jumlahSiswa' | 'absensiSiswa' | 'presensiKelas'>;

function studentsOf({
  jumlahSiswa,
  absensiSiswa: rows,
  presensiKelas,
  keterlambatan,
}: Roll & Part<'keterlambatan'>) {
  const notes: AbsenceNote[] = rows.flatMap(({ nama, nis, kelas, status }) =>
    status === 'Hadir' ? [] : [{ nama, nis, kelas, status }],
  );
  const count = (wanted: AbsenceNote['status']) => notes.filter(({ status }) => status === wanted).length;
  const hadir = rows.filter(({ status }) => status === 'Hadir');
  const late = count('Terlambat');
  // Late is there, as on the dashboards and in the class recap; the notes name who it was.
  const present = hadir.length + late;
  // Whoever was marked belonged to the school on that day, also if he has left it since.
  const studentTotal = Math.max(jumlahSiswa, rows.length);
  return {
    isRollTaken: presensiKelas.recorded > 0,
    /** Whether each of them was marked. */
    rolls: coverageOf(rollsPart(presensiKelas), {
      recorded: rows.length,
      expected: jumlahSiswa,
      gap: missing => `${missing} siswa belum tercatat`,
    }),
    studentTotal,
    present,
    sick: count('Sakit'),
    leave: count('Izin'),
    absent: count('Alpha'),
    late,
    rate: Math.round((present * 100) / (studentTotal || 1)),
    daftarHadir: hadir,
    absenceNotes: notes,
    atRisk: rows.filter(({ status }) => status === 'Alpha' || status === 'Terlambat'),
    /** At the gate or in class: whoever was late in both is one. */
    lateStudents: countStudents([...keterlambatan, ...notes.filter(({ status }) => status === 'Terlambat')]),
  };
}

const timeOf = (stored: string | null) => (stored ? formatJamRekap(stored) : null);

/** Who of the staff has come, by the rules of the attendance module: official duty is work. */
function teachersOf({ akunGuru, absensiGuru }: Part<'akunGuru' | 'absensiGuru'>) {
  const accounts = akunGuru.filter(isTeacher);
  // A personal lens reads its user's own rows and no accounts.
  const teachers = (akunGuru.length > 0 ? accounts : absensiGuru).map(person => ({
    username: person.username,
    nama: ('nama' in person ? person.nama : person.nama_guru) || person.username,
  }));
  const find = rowFinder(absensiGuru, teachers);
  const rows: TeacherDay[] = teachers.flatMap(teacher => {
    const row = find(teacher);
    if (!row) return [];
    const { status, keterangan, jam_masuk, jam_pulang } = row;
    const times = { jam_masuk_formatted: timeOf(jam_masuk), jam_pulang_formatted: timeOf(jam_pulang) };
    return [{ ...teacher, status, keterangan, ...times }];
  });
  const groups = classifyTeacherAttendance(absensiGuru, teachers);
  return {
    teacherTotal: teachers.length,
    teachersPresent: groups.hadir.length + groups.terlambat.length,
    teachersLate: groups.terlambat.length,
    /** Whether it is known of each when he came. */
    arrivals: coverageOf({
      recorded: rows.length,
      expected: teachers.length,
      gap: missing => `${missing} guru belum tercatat`,
    }),
    daftarGuru: rows,
  };
}

/** Whether the teacher has written about a lesson; journals name class and subject in their own way. */
export const isJournalled = (
  { kelas, mapel }: Record<'kelas' | 'mapel', string | null>,
  journal: NeloScopedData['jurnalKbm'],
): boolean =>
  journal.some(
    entry =>
      spokenName(entry.kelas ?? '') === spokenName(kelas ?? '') &&
      isLikelySubject(entry.mata_pelajaran, mapel),
  );

/** The day's lessons in their order. */
export const slotsToday = ({ jadwalMaster, hariIni }: Part<'jadwalMaster' | 'hariIni'>) =>
  jadwalMaster
    .filter(({ hari }) => plain(hari) === plain(hariIni))
    .sort((a, b) => a.jam_ke - b.jam_ke || plain(a.jam_mulai).localeCompare(plain(b.jam_mulai)));

type Lessons = Part<'pelajaran' | 'jurnalKbm'>;

/**
 * Which classes have no teacher: today those of the running lesson, as desk and command centre count them; of another
 * day all.
 */
function emptyLessonsOf({ pelajaran, jurnalKbm }: Lessons, day: string, now: Date) {
  const isTaught = jurnalKbm.length > 0 || pelajaran.some(({ isHeld, covering }) => isHeld || covering);
  const running = runningLesson(pelajaran, now);
  const isToday = day === todayWib(now);
  // Of a day that left no trace nothing is known: its records may have gone with their semester.
  const empty = isToday ? running.kosong : isTaught ? kelasKosongList(pelajaran, now) : [];
  const emptyPeriods = empty.map(({ slot, covering, leave }): EmptyPeriod => {
    const { kelas, jam_ke, mapel } = slot;
    const status_guru = covering?.status_guru ?? leave?.status ?? null;
    return { kelas, jam_ke, mata_pelajaran: mapel, nama_guru: teacherOf(slot), status_guru };
  });
  const due = isToday ? pelajaran.filter(({ slot }) => slot.jam_ke <= running.jam) : pelajaran;
  const unchecked = due.filter(lesson => lessonState(lesson, now) === 'waiting').length;
  return {
    emptyPeriods,
    /** Whether it is known of each lesson until now how it stands. */
    teaching: coverageOf({
      recorded: isTaught ? due.length - unchecked : 0,
      expected: due.length,
      gap: missing => `${missing} jam pelajaran belum dicek`,
    }),
    /** Lessons of today that went by without a teacher, as far as anybody has told. */
    missed: isToday ? running.sebelumnya : 0,
    isTeachingKnown: empty.length > 0 || (isTaught && (!isToday || running.isKnown)),
  };
}

/** Lessons that nobody has written about, a double one once. Whoever teaches two periods still has the second one for it. */
function unwrittenLessons({ pelajaran, jurnalKbm }: Lessons, day: string, now: Date) {
  const period = day < todayWib(now) ? Number.POSITIVE_INFINITY : nearestPeriod(now) - 1;
  const open = pelajaran.filter(({ slot }) => slot.jam_ke < period && !isJournalled(slot, jurnalKbm));
  return [...groupBy(open, ({ slot }) => `${slot.kelas} ${slot.mapel}`).values()];
}

type Conduct = Part<'pelanggaran' | 'keterlambatan'>;

const conductNotesOf = ({ pelanggaran, keterlambatan }: Conduct): ConductNote[] => [
  ...pelanggaran.map(({ nama_siswa, nis, kategori, bentuk_pelanggaran, kelas }) => ({
    nama: nama_siswa || nis,
    kategori: kategori || 'Pelanggaran',
    deskripsi: bentuk_pelanggaran || kategori,
    kelas,
  })),
  ...keterlambatan.map(({ nama_siswa, nis, alasan, kelas }) => ({
    nama: nama_siswa || nis,
    kategori: 'Keterlambatan Gerbang',
    deskripsi: givenReason(alasan) ?? 'Terlambat masuk sekolah',
    kelas,
  })),
];

const countStudents = (
  rows: readonly {
    nis: string | null;
    kelas: string | null;
    nama?: string | null;
    nama_siswa?: string | null;
  }[],
) => new Set(rows.map(row => row.nis || `${plain(row.nama ?? row.nama_siswa)} ${row.kelas}`)).size;

function lessonsOf(data: Lessons & Part<'adaJadwal' | 'isHoliday' | 'isWeekend'>, day: string, now: Date) {
  const teaching = emptyLessonsOf(data, day, now);
  const unwritten = unwrittenLessons(data, day, now);
  return {
    ...teaching,
    /** Whether somebody has written about each lesson that is over. */
    journal: coverageOf({
      recorded: data.jurnalKbm.length,
      expected: data.jurnalKbm.length + unwritten.length,
      gap: missing => `${missing} sesi KBM belum ada jurnalnya`,
    }),
    /** No lesson can be missing from a timetable that nobody has made. */
    isUnplanned: !data.adaJadwal && !data.isHoliday && !data.isWeekend,
    empty: teaching.emptyPeriods.length,
    // Their attendance shows that lessons were held of which nobody has written.
    sessions: data.jurnalKbm.length + unwritten.filter(lesson => lesson.some(({ isHeld }) => isHeld)).length,
  };
}

const journalsOf = ({ jurnalKbm }: Part<'jurnalKbm'>) => ({
  journals: jurnalKbm.length,
  filled: jurnalKbm.filter(({ materi_kegiatan }) => (materi_kegiatan?.trim().length ?? 0) > 3).length,
});

function conductOf(data: Conduct) {
  const conductNotes = conductNotesOf(data);
  return {
    conductNotes,
    notes: conductNotes.length,
    gateLate: countStudents(data.keterlambatan),
    violations: data.pelanggaran.length,
  };
}

const permitsOf = ({ izinKeluarPiket }: Part<'izinKeluarPiket'>) => ({ permits: izinKeluarPiket });

const prayersOf = ({ ibadah }: Part<'ibadah'>) => ({ dhuha: ibadah.dhuha, dzuhur: ibadah.dzuhur });

const casesOf = ({ kasusBK }: Part<'kasusBK'>) => ({
  activeCases: kasusBK.filter(({ status }) => plain(status) !== 'selesai').length,
  urgentCases: kasusBK.filter(({ tingkat_urgensi }) => /^(?:tinggi|darurat)$/.test(tingkat_urgensi ?? ''))
    .length,
});

/** All figures of a day. What the lens hasn't read is 0 here, so its rules are given `MeasuresOf` it instead. */
export function measure(data: NeloScopedData, day: string, now: Date) {
  return {
    date: formatTanggalPanjang(day, { withDay: true }),
    /** The name of a day without school, unless it was one after all: before a school begins, people only try how it works. */
    holiday:
      data.holidayName === NOT_BEGUN ||
      (data.isHoliday && data.presensiKelas.recorded === 0 && data.jurnalKbm.length === 0)
        ? data.holidayName
        : null,
    ...studentsOf(data),
    ...teachersOf(data),
    ...lessonsOf(data, day, now),
    ...journalsOf(data),
    ...conductOf(data),
    ...permitsOf(data),
    ...prayersOf(data),
    ...casesOf(data),
  };
}

export type BriefingMeasures = ReturnType<typeof measure>;

/** What a function counts, if the lens reads all that it is counted from. */
type Counted<Lens extends NeloRole, Count extends (...given: never[]) => object> =
  DataOf<Lens> extends Parameters<Count>[0] ? ReturnType<Count> : unknown;

/** The figures that a lens can tell of. */
export type MeasuresOf<Lens extends NeloRole> = Pick<BriefingMeasures, 'date' | 'holiday'> &
  Counted<Lens, typeof studentsOf> &
  Counted<Lens, typeof teachersOf> &
  Counted<Lens, typeof lessonsOf> &
  Counted<Lens, typeof journalsOf> &
  Counted<Lens, typeof conductOf> &
  Counted<Lens, typeof permitsOf> &
  Counted<Lens, typeof prayersOf> &
  Counted<Lens, typeof casesOf>;
