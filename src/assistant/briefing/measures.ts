import { foldAttendanceDay, readAttendance } from '@/core/lib/attendance';
import { groupBy } from '@/core/lib/groupBy';
import { plain } from '@/core/lib/text';
import { classifyTeacherAttendance, groupOf, isTeacher } from '@/executive/shared/teacherRadar';
import { formatJamRekap } from '@/teacher-attendance/shared/recapRules';
import { rowFinder } from '@/teacher-attendance/shared/staffRows';
import { formatTanggalPanjang, normalizeKelasName } from '../shared/neloText';
import type { AbsenceNote, ConductNote, EmptyPeriod, TeacherDay } from './briefing';
import type { NeloScopedData } from './scopedData';

type DayRow = NeloScopedData['absensiSiswa'][number];

/** One row a student, with what the day counts as over all lessons. */
function dayRows(marks: readonly DayRow[]) {
  const lessons = groupBy(
    marks.filter(({ nis, nama, status }) => (nis || nama) && readAttendance(status)),
    ({ nis, nama }) => nis || nama,
  );
  return Array.from(lessons.values(), rows => ({
    ...rows[0]!,
    status: foldAttendanceDay(rows.map(({ status }) => readAttendance(status))),
  }));
}

function studentsOf({ jumlahSiswa, jumlahHadir, absensiSiswa }: NeloScopedData) {
  const rows = dayRows(absensiSiswa);
  const notes: AbsenceNote[] = rows.flatMap(({ nama, nis, kelas, status }) =>
    status === 'Hadir' ? [] : [{ nama, nis, kelas, status }],
  );
  const count = (wanted: AbsenceNote['status']) => notes.filter(({ status }) => status === wanted).length;
  const hadir = rows.filter(({ status }) => status === 'Hadir');
  const late = count('Terlambat');
  // Late is there, as on the dashboards and in the class recap; the notes name who it was.
  const present = jumlahHadir ?? hadir.length + late;
  const studentTotal = jumlahSiswa || rows.length || 1;
  return {
    isRollTaken: rows.length > 0,
    studentTotal,
    present,
    sick: count('Sakit'),
    leave: count('Izin'),
    absent: count('Alpha'),
    late,
    rate: Math.round((present * 100) / studentTotal),
    daftarHadir: hadir,
    absenceNotes: notes,
    atRisk: rows.filter(({ status }) => status === 'Alpha' || status === 'Terlambat'),
  };
}

const timeOf = (stored: string | null) => (stored ? formatJamRekap(stored) : null);

/** Who of the staff has come, by the rules of the attendance module: official duty is work. */
function teachersOf({ akunGuru, absensiGuru }: NeloScopedData) {
  const accounts = akunGuru.filter(isTeacher);
  // A personal lens reads its user's own rows and no accounts.
  const teachers = (akunGuru.length > 0 ? accounts : absensiGuru).map(person => ({
    username: person.username,
    nama: ('nama' in person ? person.nama : person.nama_guru) || person.username,
  }));
  const find = rowFinder(
    absensiGuru,
    teachers.map(({ username }) => username),
  );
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
    daftarGuru: rows,
  };
}

/** Two ways to write a class have one key; classes of another make keep their own name. */
export const classKey = (kelas: string | null): string => normalizeKelasName(kelas) || plain(kelas);

/** Journals and timetables name a subject more or less fully. */
export const isSameSubject = (a: string | null, b: string | null): boolean =>
  plain(a).includes(plain(b)) || plain(b).includes(plain(a));

const isGiven = (text: string | null) => !['', '-'].includes(text?.trim() ?? '');

const hasCover = ({ guru_inval, tugas_pengganti }: NeloScopedData['jurnalPiket'][number]) =>
  isGiven(guru_inval) || isGiven(tugas_pengganti);

/** The day's lessons in their order. */
export const slotsToday = ({ jadwalMaster, hariIni }: NeloScopedData) =>
  jadwalMaster
    .filter(({ hari }) => plain(hari) === plain(hariIni))
    .sort((a, b) => a.jam_ke - b.jam_ke || plain(a.jam_mulai).localeCompare(plain(b.jam_mulai)));

/** What the duty desk has noted, then lessons whose teacher is on leave and that nobody has noted or taken over. */
function emptyPeriodsOf(data: NeloScopedData): EmptyPeriod[] {
  const { jurnalPiket, jurnalKbm, absensiGuru, akunGuru } = data;
  const noted = jurnalPiket.filter(row => {
    const status = row.status_guru ?? '';
    return status !== '' && status !== 'Hadir' && !status.startsWith('Terlambat') && !hasCover(row);
  });
  const keyOf = ({ kelas, jam_ke }: { kelas: string; jam_ke: number }) => `${classKey(kelas)}-${jam_ke}`;
  const taken = new Set(noted.map(keyOf));
  const covered = new Set(jurnalPiket.filter(hasCover).map(({ kelas }) => classKey(kelas)));
  const find = rowFinder(
    absensiGuru,
    akunGuru.map(({ username }) => username),
  );
  const found: EmptyPeriod[] = noted.map(({ guru_pengampu, kelas, jam_ke, mata_pelajaran, status_guru }) => ({
    kelas,
    jam_ke,
    mata_pelajaran,
    nama_guru: guru_pengampu,
    status_guru,
  }));
  for (const slot of slotsToday(data)) {
    const { kelas, jam_ke, mapel, nama_guru, username_guru } = slot;
    const key = classKey(kelas);
    if (taken.has(keyOf(slot)) || covered.has(key)) continue;
    const teacher = find({ username: username_guru, nama: nama_guru });
    if (!teacher || groupOf(teacher.status) !== 'sakit') continue;
    const isHeld = jurnalKbm.some(
      entry => classKey(entry.kelas) === key && isSameSubject(entry.mata_pelajaran, mapel),
    );
    if (isHeld) continue;
    taken.add(keyOf(slot));
    found.push({
      kelas,
      jam_ke,
      mata_pelajaran: mapel,
      nama_guru: nama_guru || username_guru,
      status_guru: teacher.status,
    });
  }
  return found;
}

const conductNotesOf = ({ pelanggaran, keterlambatan }: NeloScopedData): ConductNote[] => [
  ...pelanggaran.map(({ nama_siswa, nis, kategori, bentuk_pelanggaran, kelas }) => ({
    nama: nama_siswa || nis,
    kategori: kategori || 'Pelanggaran',
    deskripsi: bentuk_pelanggaran || kategori,
    kelas,
  })),
  ...keterlambatan.map(({ nama_siswa, nis, alasan, kelas }) => ({
    nama: nama_siswa || nis,
    kategori: 'Keterlambatan Gerbang',
    deskripsi: alasan || 'Terlambat masuk sekolah',
    kelas,
  })),
];

/** The day's figures, the same for every lens; what a lens hasn't read is 0. */
export function measure(data: NeloScopedData, day: string) {
  const emptyPeriods = emptyPeriodsOf(data);
  const conductNotes = conductNotesOf(data);
  const { jurnalKbm, kasusBK } = data;
  return {
    ...studentsOf(data),
    ...teachersOf(data),
    date: formatTanggalPanjang(day, { withDay: true }),
    /** No lesson can be missing from a timetable that nobody has made. */
    isUnplanned: !data.adaJadwal && !data.isHoliday && !data.isWeekend,
    emptyPeriods,
    empty: emptyPeriods.length,
    sessions: jurnalKbm.length,
    filled: jurnalKbm.filter(({ materi_kegiatan }) => (materi_kegiatan?.trim().length ?? 0) > 3).length,
    conductNotes,
    notes: conductNotes.length,
    gateLate: data.keterlambatan.length,
    violations: data.pelanggaran.length,
    permits: data.izinKeluarPiket,
    dhuha: data.ibadah.dhuha,
    dzuhur: data.ibadah.dzuhur,
    activeCases: kasusBK.filter(({ status }) => plain(status) !== 'selesai').length,
    urgentCases: kasusBK.filter(({ tingkat_urgensi }) => /^(?:tinggi|darurat)$/.test(tingkat_urgensi ?? ''))
      .length,
  };
}

export type BriefingMeasures = ReturnType<typeof measure>;
