/*
 * Writes a school's `absensi_guru` rows for one day, at most one for each staff member. Who is
 * there and who is away has been decided before, in `staffPresence`; `staffAttendanceRows` leaves
 * out those who get no row and hands the others to `leave` or `checkIn`, which return the same
 * columns.
 */
import { later, moment } from './clock.ts';
import { isAway, LEFT_TO_TRY, type StaffPresence } from './presence.ts';
import { random, uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { StaffMember } from './school.ts';
import type { SchoolDay } from './schoolDay.ts';

/**
 * Keyed by `status`; `leave` writes `-` for one that has no entry.
 */
const REASONS: Record<string, string[]> = {
  Sakit: [
    'Demam sejak semalam, sudah periksa ke klinik.',
    'Sakit gigi, dijadwalkan cabut gigi pagi ini.',
    'Diare.',
  ],
  Izin: ['Mengantar orang tua kontrol ke rumah sakit.', 'Mengurus administrasi kependudukan.', 'Anak sakit.'],
  'Dinas Luar': ['Rapat MGMP tingkat kota.', 'Mendampingi siswa lomba di Dinas Pendidikan.'],
};

const TASKS = [
  'Kerjakan latihan di buku paket bab ini nomor 1–10, kumpulkan ke ketua kelas.',
  'Baca materi bab berikutnya dan buat rangkuman satu halaman.',
  'Lanjutkan tugas kelompok pertemuan lalu.',
];

/** The last of the day's requests still waits for the principal. */
const isWaiting = ({ isToday, staffPresence }: SchoolDay, username: string) =>
  isToday && [...staffPresence].findLast(([, found]) => isAway(found))?.[0] === username;

/**
 * Somebody away has no clock times and no position, so `masuk` only dates the request, in
 * `created_at`. The person's own lessons of the day go along, each with a task for the class; one
 * in periods 3 and 4 reads `3 - 4`.
 */
function leave(school: SchoolDay, person: StaffMember, { status, masuk }: StaffPresence) {
  const next = random('izin guru', person.username, school.day);
  return {
    status: isWaiting(school, person.username) ? `Pending - ${status}` : status,
    keterangan: next.pick(REASONS[status] ?? ['-']),
    jam_masuk: null,
    jam_pulang: null,
    data_inval: school.lessons
      .filter(lesson => lesson.username_guru === person.username)
      .map(lesson => ({
        kelas: lesson.kelas,
        jam_ke: `${lesson.jam_ke} - ${lesson.jam_ke_akhir}`,
        mapel: lesson.mapel,
        tugas: next.pick(TASKS),
        file_url: null,
      })),
    lat_masuk: null,
    lng_masuk: null,
    created_at: moment(school.day, masuk, next.int(0, 59)),
  };
}

/**
 * `jam_pulang` stays null while the time of going home lies outside the span, and now and then
 * even inside it.
 */
function checkIn(school: SchoolDay, person: StaffMember, { status, masuk }: StaffPresence) {
  const next = random('absen guru', person.username, school.day);
  // The end of the whole school's day, not of this person's lessons. Sorting as text works because
  // the times are written `HH:MM`.
  const ends =
    school.lessons
      .map(lesson => lesson.jam_selesai)
      .sort()
      .at(-1) ?? '13:00';
  const home = later(ends, next.int(1, 50));
  const at = moment(school.day, masuk, next.int(0, 59));
  // For a draw between 0 and 1 this is at most 0.00025 degrees either way, some 28 metres of
  // latitude.
  const near = () => (next.draw() - 0.5) * 0.0005;
  return {
    status,
    keterangan: null,
    jam_masuk: at,
    jam_pulang: school.has(home) && !next.chance(0.06) ? moment(school.day, home, next.int(0, 59)) : null,
    data_inval: null,
    lat_masuk: school.titik && school.titik.lat + near(),
    lng_masuk: school.titik && school.titik.lng + near(),
    created_at: at,
  };
}

export function staffAttendanceRows(school: SchoolDay): Rows {
  const { day, id_sekolah, period } = school;
  return {
    absensi_guru: school.staff.flatMap(person => {
      // Found for everybody, since `presenceOn` builds the map from this same staff list.
      const presence = school.staffPresence.get(person.username)!;
      // Today's attendance of these accounts is left open.
      const left = school.isToday && LEFT_TO_TRY.accounts.includes(person.username);
      // `has` excludes the start of the span and includes its end, so two spans that meet don't
      // both write the row.
      if (!school.has(presence.masuk) || left || random('lupa absen', person.username, day).chance(0.015))
        return [];
      return {
        id: uuid(id_sekolah, 'absensi_guru', person.username, day),
        id_sekolah,
        username: person.username,
        tanggal: day,
        ...period,
        ...(isAway(presence) ? leave : checkIn)(school, person, presence),
      };
    }),
  };
}
