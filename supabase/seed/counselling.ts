/*
 * Fills the counsellor's desk: planned sessions for the coming days, and cases, talk records and
 * sessions for days at school. Without a counsellor on the staff neither part produces anything,
 * since the sessions and records carry that person's username. A past day yields at most one case
 * and one session, which are drawn independently and may concern different students. A case that
 * has been dealt with gets a talk record that points back to it by id.
 */
import { addDays } from '../../src/core/lib/dates.ts';
import { moment, weekdayOf } from './clock.ts';
import type { Student } from './people.ts';
import { random, uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { School } from './school.ts';
import type { SchoolDay } from './schoolDay.ts';

/**
 * The service area doubles as the category of a case. The field names matter beyond the code: they
 * become keys of the JSON stored with the talk.
 */
interface Talk {
  bidangLayanan: string;
  komponenProgram: string;
  kondisi: string;
  hasil: string;
  tindakLanjut: string;
}

const TALKS: Talk[] = [
  {
    bidangLayanan: 'Belajar',
    komponenProgram: 'Layanan Responsif',
    kondisi: 'Sulit membagi waktu antara latihan tim dan belajar; nilai dua mata pelajaran turun.',
    hasil: 'Menyusun jadwal belajar mingguan yang realistis.',
    tindakLanjut: 'Melihat kembali jadwal bersama dua minggu lagi.',
  },
  {
    bidangLayanan: 'Karir',
    komponenProgram: 'Layanan Peminatan/Perencanaan Individual',
    kondisi: 'Masih bimbang memilih jurusan kuliah yang sesuai minat.',
    hasil: 'Mengenali tiga pilihan jurusan dan syarat masuknya.',
    tindakLanjut: 'Mengisi tes minat dan berbicara dengan orang tua.',
  },
  {
    bidangLayanan: 'Sosial',
    komponenProgram: 'Layanan Responsif',
    kondisi: 'Merasa kurang diterima di kelompok belajar yang baru.',
    hasil: 'Berani memulai percakapan dan meminta peran dalam kelompok.',
    tindakLanjut: 'Wali kelas mengatur ulang kelompok; bertemu lagi pekan depan.',
  },
  {
    bidangLayanan: 'Pribadi',
    komponenProgram: 'Layanan Dasar',
    kondisi: 'Sering mengantuk di kelas karena tidur terlalu larut.',
    hasil: 'Menetapkan jam tidur dan membatasi gawai di malam hari.',
    tindakLanjut: 'Mencatat jam tidur selama satu minggu.',
  },
];

/**
 * Weights, not percentages: six sessions in nine are individual.
 */
const KINDS = [
  ['individu', 6],
  ['kelompok', 2],
  ['klasikal', 1],
] as const;

/**
 * The first one found, if there are several; undefined if there is none, which both callers check.
 */
const counsellorOf = (staff: School['staff']) => staff.find(({ role }) => role.includes('guru_bk'))?.username;

/**
 * Id and kind depend on school, day and time but not on the student, so a school can hold one
 * session at a given time. Plans at 13:15 and past sessions at 09:45 therefore never share an id.
 */
const session = (
  id_sekolah: string,
  day: string,
  time: string,
  { nis }: Student,
  status_kehadiran: string,
  guru_bk_id: string,
) => {
  const next = random(id_sekolah, 'sesi bk', day, time);
  return {
    id: uuid(id_sekolah, 'sesi bk', day, time),
    id_sekolah,
    siswa_id: nis,
    jenis_sesi: next.weighed(KINDS),
    jadwal: moment(day, time),
    status_kehadiran,
    guru_bk_id,
  };
};

/** What the counsellor has planned for the coming days, also when the school is first opened on a holiday. */
export function counsellingPlans({ id_sekolah, today, students, staff }: School): Rows {
  const counsellor = counsellorOf(staff);
  if (!counsellor) return {};
  // Starts tomorrow and drops a Sunday without replacing it: from a Thursday, the plans fall on
  // Friday, Saturday, Monday and Tuesday.
  const days = [1, 2, 3, 4, 5].map(count => addDays(today, count)).filter(day => weekdayOf(day) !== 'Minggu');
  return {
    bk_sesi: days.map(day =>
      session(id_sekolah, day, '13:15', random('sesi bk', day).pick(students), 'menunggu', counsellor),
    ),
  };
}

/** A talk every few days, a session now and then, and rarely somebody whom the discipline team has sent. */
export function counsellingRows({ id_sekolah, day, today, classes, staff, has }: SchoolDay): Rows {
  const counsellor = counsellorOf(staff);
  // One check for the whole day: although the rows carry times in the morning, they appear
  // together once 14:00 is reached.
  if (!counsellor || !has('14:00')) return {};
  const next = random(id_sekolah, 'bk', day);
  const students = [...classes.values()].flat();
  const bk_kasus = [];
  const bk_kronologis = [];
  const bk_sesi = [];
  const isReferral = next.chance(0.12);
  // A case arises on about 47% of the days: 12% are referrals, and 40% of the remaining 88% are
  // ordinary talks.
  if (isReferral || next.chance(0.4)) {
    const { nis } = next.pick(students);
    const talk = next.pick(TALKS);
    // Made from the school and the day alone, which is enough as long as a day has no more than
    // one case.
    const id = uuid(id_sekolah, 'kasus bk', day);
    const at = moment(day, '10:15', next.int(0, 59));
    // Recent referrals still wait for their first talk.
    const isOpen = isReferral && day >= addDays(today, -35);
    bk_kasus.push({
      id,
      id_sekolah,
      siswa_id: nis,
      kategori: isReferral ? 'Kedisiplinan / Tata Tertib' : talk.bidangLayanan,
      tingkat_urgensi: isReferral ? next.pick(['sedang', 'tinggi']) : 'rendah',
      status: isOpen ? 'baru' : 'selesai',
      sumber_laporan: isReferral ? 'Rujukan Tatib (Petugas Tatib): 2 pelanggaran, 2 telat' : 'guru_bk',
      tanggal_lapor: isReferral ? day : `${day}T10:15`,
      created_at: at,
      updated_at: at,
    });
    // An open case has no record yet, so its status and the absence of a talk agree.
    if (!isOpen) {
      // What is left in words are the condition, the result and the follow-up, which join the
      // other keys at the same level of the JSON text.
      const { bidangLayanan, komponenProgram, ...words } = talk;
      const bentukLayanan = 'Konseling Individual';
      bk_kronologis.push({
        id: uuid(id_sekolah, 'rekam bk', day),
        kasus_id: id,
        tanggal: `${day}T10:15`,
        catatan: JSON.stringify({
          tempat: 'Ruang BK',
          komponenProgram,
          bidangLayanan,
          bentukLayanan,
          ...words,
        }),
        guru_bk_id: counsellor,
        created_at: at,
      });
    }
  }
  if (next.chance(0.3)) {
    const status = next.chance(0.85) ? 'hadir' : 'tidak_hadir';
    bk_sesi.push(session(id_sekolah, day, '09:45', next.pick(students), status, counsellor));
  }
  return { bk_kasus, bk_kronologis, bk_sesi };
}
