/*
 * Writes what the duty desk notes on a school day: late arrivals, permits, calls for students and
 * lessons without their teacher. Who is absent, late or going home is already settled in the
 * presence maps; this code turns that into rows and adds rare errands and calls. It goes through
 * the classes student by student, then through the lessons for the journal, with one duty officer
 * for the whole day. Rows whose time the day hasn't reached are left out, so a day in progress
 * shows only its beginning.
 */
import { later, moment } from './clock.ts';
import type { Student } from './people.ts';
import { isAway, LEFT_TO_TRY, type StudentPresence } from './presence.ts';
import { type Random, random, uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { SchoolDay } from './schoolDay.ts';

const LATE = [
  'Macet di Jalan Pajajaran',
  'Bangun kesiangan',
  'Ban motor bocor',
  'Angkot lama datang',
  'Hujan deras',
];
const ERRANDS = ['Mengambil buku yang tertinggal', 'Fotokopi tugas kelompok', 'Mengambil seragam olahraga'];
const HOME = [
  'Pusing dan mual, dijemput orang tua',
  'Demam, dijemput ibu',
  'Kontrol dokter gigi',
  'Ada acara keluarga',
];
const SICK = [
  'Demam dan batuk, istirahat di rumah',
  'Sakit perut sejak malam',
  'Flu, disarankan dokter istirahat',
];
const AWAY = ['Menghadiri pernikahan saudara', 'Acara keluarga di luar kota', 'Nenek meninggal dunia'];
const CALLS = [
  'Mengambil titipan dari orang tua',
  'Pembinaan keterlambatan',
  'Pengarahan lomba olimpiade',
  'Melengkapi berkas beasiswa',
  'Barang tertinggal di pos satpam',
];

/**
 * Adds the seconds and leaves the minutes alone: 07:40 becomes 07:40:00.
 */
const onTheHour = (time: string) => `${time}:00`;

/** The entry of the gate, and the day's attendance row that goes with it. */
function lateArrival(school: SchoolDay, student: Student, time: string, petugas_piket: string) {
  // Both rows share one timestamp, so the gate's list and the attendance tell of the same arrival.
  const { day, id_sekolah, period } = school;
  const next = random('gerbang', student.nis, day);
  const at = moment(day, time, next.int(0, 59));
  // The hour is stored with a dot here, 07.12 for 07:12.
  const jam = time.replace(':', '.');
  const shared = {
    id_sekolah,
    ...period,
    tanggal: day,
    nis: student.nis,
    kelas: student.kelas,
    created_at: at,
  };
  return {
    entry: {
      ...shared,
      id: `TLT_${Date.parse(at)}_${student.nis}`,
      jam_kedatangan: jam,
      nama_siswa: student.nama,
      alasan: next.pick(LATE),
      petugas_piket,
    },
    attendance: {
      ...shared,
      id: `ABS_${student.nis}_${Date.parse(at)}_${next.int(0, 9998)}`,
      nama: student.nama,
      status: 'Terlambat',
      jam,
      updated_at: at,
    },
  };
}

interface Permit {
  waktu: string;
  /**
   * Left out while the student is still away. For somebody who goes home it equals waktu.
   */
  kembali?: string;
  alasan: string;
  /**
   * Decides in permitRow whether a time of leaving is stored.
   */
  kategori: string;
  status: string;
  petugas: string;
}

/** A student who goes home, one on an errand, or one whose parents wrote in the morning. */
function permitOf(
  school: SchoolDay,
  next: Random,
  presence: StudentPresence,
  duty: string,
  wali: string,
): Permit | undefined {
  // Comes first, so a student who goes home gets no errand on top, whatever the attendance says.
  if (presence.pulang) {
    const waktu = presence.pulang;
    const kategori = 'Meninggalkan Kelas';
    return { waktu, kembali: waktu, alasan: next.pick(HOME), kategori, status: 'Pulang', petugas: duty };
  }
  if (presence.status === 'Hadir' && next.chance(0.004)) {
    // Leaves between 08:10 and 11:40 and is back 10 to 35 minutes later.
    const waktu = later('08:10', next.int(0, 210));
    const back = later(waktu, next.int(10, 35));
    // Once the time of return is reached the student is back. Until then, seven in ten count as
    // still out and the rest as just approved.
    const status = school.has(back)
      ? 'Sudah Kembali'
      : next.chance(0.7)
        ? 'Belum Kembali'
        : 'Disetujui Piket';
    return {
      waktu,
      kembali: school.has(back) ? back : undefined,
      alasan: next.pick(ERRANDS),
      kategori: 'Meninggalkan Kelas',
      status,
      petugas: duty,
    };
  }
  // Four in ten absent students have no letter and so get no permit row.
  if ((presence.status === 'Sakit' || presence.status === 'Izin') && next.chance(0.6)) {
    const kategori = presence.status;
    const waktu = later('05:50', next.int(0, 55));
    // Only today's letters can still wait, about half of them; those of other days have been
    // approved by the homeroom teacher.
    const waiting = school.isToday && next.chance(0.5);
    return {
      waktu,
      alasan: next.pick(kategori === 'Sakit' ? SICK : AWAY),
      kategori,
      status: waiting ? 'Diajukan Ortu' : 'Disetujui',
      petugas: waiting ? '' : `Wali Kelas (${wali})`,
    };
  }
  return undefined;
}

/** A parent's request that the homeroom teacher hasn't answered yet. */
const REQUEST: Permit = {
  waktu: '06:20',
  alasan: 'Menghadiri pernikahan kakak, mohon izin pulang setelah istirahat pertama',
  kategori: 'Izin',
  status: 'Diajukan Ortu',
  petugas: '',
};

/**
 * Only somebody who leaves the classroom has a time of leaving. A parent's letter keeps its time
 * in created_at alone. The time is part of the id, so a student can have several permits on one
 * day.
 */
function permitRow({ id_sekolah, day }: SchoolDay, student: Student, permit: Permit) {
  return {
    id: uuid(id_sekolah, 'izin', student.nis, day, permit.waktu),
    id_sekolah,
    tanggal: day,
    waktu_keluar: permit.kategori === 'Meninggalkan Kelas' ? onTheHour(permit.waktu) : null,
    waktu_kembali: permit.kembali ? onTheHour(permit.kembali) : null,
    nis: student.nis,
    nama_siswa: student.nama,
    kelas: student.kelas,
    alasan: permit.alasan,
    kategori_izin: permit.kategori,
    status: permit.status,
    petugas_piket: permit.petugas || null,
    created_at: moment(day, permit.waktu),
  };
}

function callRow({ id_sekolah, day, isToday, lessons }: SchoolDay, student: Student, waktu: string) {
  const next = random('panggilan', student.nis, day);
  // The last lesson of the class that has begun by then. This needs the lessons in order of time,
  // and hours with two digits, since they are compared as text: a call at 09:30 finds the lesson
  // of 08:20, not that of 09:40.
  const lesson = lessons.findLast(({ kelas, jam_mulai }) => kelas === student.kelas && jam_mulai <= waktu);
  // Today's calls still wait, so no teacher has passed them on yet; on other days it was the one
  // who was teaching.
  return {
    id_sekolah,
    tanggal: day,
    waktu: onTheHour(waktu),
    nama_siswa: student.nama,
    kelas: student.kelas,
    alasan_panggilan: next.pick(CALLS),
    status: isToday ? 'Menunggu' : 'Tersampaikan',
    guru_target: isToday ? null : (lesson?.nama_guru ?? null),
  };
}

/** Lessons whose teacher is away or late, period by period, with whoever stood in. */
function dutyJournal(school: SchoolDay, petugas_piket: string) {
  const { day, id_sekolah, lessons, staffPresence, staff } = school;
  const jurnal_piket = [];
  for (const lesson of lessons) {
    const found = staffPresence.get(lesson.username_guru);
    const next = random('kelas kosong', id_sekolah, day, lesson.kelas, lesson.jam_ke);
    const noted = later(lesson.jam_mulai, next.int(5, 15));
    // A teacher who comes late misses only the start of the day, so later lessons aren't noted.
    const late = found?.status === 'Telat' && lesson.jam_ke === 1;
    // Noted 5 to 15 minutes into the lesson. A teacher without an attendance entry is passed over.
    if (!found || !school.has(noted) || !(late || isAway(found))) continue;
    // Teachers who are at school and have no lesson that begins in the same period.
    const free = staff.filter(
      ({ username, role }) =>
        role.includes('guru') &&
        !isAway(staffPresence.get(username)) &&
        !lessons.some(other => other.username_guru === username && other.jam_ke === lesson.jam_ke),
    );
    // A late teacher still comes and needs nobody to stand in. Otherwise a free colleague takes
    // over in 55% of the cases, and without one the class gets an exercise.
    const substitute = !late && free.length > 0 && next.chance(0.55) ? next.pick(free).nama : '';
    // The journal counts an official trip as leave.
    const away = found.status === 'Dinas Luar' ? 'Izin' : found.status;
    const status_guru = late ? `Terlambat (${next.int(5, 20)} mnt)` : away;
    // A lesson over periods 3 and 4 gives two rows. Substitute and status are drawn before the
    // loop so that both say the same.
    for (let jam_ke = lesson.jam_ke; jam_ke <= lesson.jam_ke_akhir; jam_ke++) {
      jurnal_piket.push({
        id: uuid(id_sekolah, 'piket', day, lesson.kelas, jam_ke),
        id_sekolah,
        tanggal: day,
        kelas: lesson.kelas,
        jam_ke,
        mata_pelajaran: lesson.mapel,
        guru_pengampu: lesson.nama_guru,
        status_guru,
        guru_inval: substitute,
        tugas_pengganti:
          late || substitute ? '' : 'Mengerjakan latihan di buku paket, dikumpulkan ke ketua kelas',
        petugas_piket,
      });
    }
  }
  return jurnal_piket;
}

export function dutyDeskRows(school: SchoolDay): Rows {
  const { day, id_sekolah, classes, isToday, staff } = school;
  const onDuty = staff.filter(({ role }) => role.includes('guru_piket'));
  // If nobody has the duty role, anybody on the staff may be picked.
  const duty = random(id_sekolah, 'piket', day).pick(onDuty.length > 0 ? onDuty : staff)?.nama ?? '-';
  const late = [];
  const izin_siswa = [];
  const panggilan_siswa = [];
  for (const [kelas, members] of classes) {
    const wali = staff.find(({ wali_kelas }) => wali_kelas === kelas)?.nama ?? 'Wali Kelas';
    for (const student of members) {
      // Permit and call share this generator, so the order of the two below affects the result.
      const next = random('meja piket', student.nis, day);
      // Every student of a class must have an entry in the presence map; nothing here handles a
      // missing one.
      const presence = school.studentPresence.get(student.nis)!;
      if (presence.terlambat && school.has(presence.terlambat)) {
        late.push(lateArrival(school, student, presence.terlambat, duty));
      }
      const permit = permitOf(school, next, presence, duty, wali);
      if (permit && school.has(permit.waktu)) izin_siswa.push(permitRow(school, student, permit));
      // Drawn for everybody, before it is known whether there is a call at all. It lies between
      // 08:05 and 11:55.
      const called = later('08:05', next.int(0, 230));
      if (presence.status === 'Hadir' && next.chance(0.004) && school.has(called)) {
        panggilan_siswa.push(callRow(school, student, called));
      }
    }
    // Today, in the chosen classes, the first student always has an open request and the second an
    // open call, so there is something to answer. Elsewhere the empty list leaves both undefined
    // and nothing is added.
    const [first, second] = isToday && LEFT_TO_TRY.classes.includes(kelas) ? members : [];
    if (first && school.has(REQUEST.waktu)) izin_siswa.push(permitRow(school, first, REQUEST));
    if (second && school.has('07:40')) panggilan_siswa.push(callRow(school, second, '07:40'));
  }
  return {
    keterlambatan: late.map(({ entry }) => entry),
    absensi: late.map(({ attendance }) => attendance),
    izin_siswa,
    panggilan_siswa,
    jurnal_piket: dutyJournal(school, duty),
  };
}
