/*
 * Turns a school plan into staff, students and login accounts, and into the table rows for them.
 * Staff are completed first, because their rows reuse the number worked out there; students are
 * enrolled class by class and then given personal data. Random draws are keyed by school, purpose
 * and person or class, so a repeated run gives the same people. Within one key the order of draws
 * matters: an extra draw changes everything drawn after it.
 */
import { addDays } from '../../src/core/lib/dates.ts';
import { moment, type Period } from './clock.ts';
import { type Family, family, type Gender } from './names.ts';
import { type Random, random, uuid } from './random.ts';
import type { Row, Rows } from './rows.ts';
import { type ClassPlan, KINDS, type SchoolPlan, type StaffPlan } from './schools.ts';

/** What `akun.password` holds in place of a password. */
const PASSWORD_MARKER = '[HYMNSXZSO_GWBJODJF_SIER]';

export interface Staff extends StaffPlan {
  username: string;
  nip: string;
}

export interface Student {
  nis: string;
  nama: string;
  jk: Gender;
  agama: string;
  kelas: string;
}

/** Never a number that rings somewhere. */
const phone = (next: Random) => `08000000${String(next.int(0, 9999)).padStart(4, '0')}`;

const two = (value: number) => String(value).padStart(2, '0');
/**
 * Days stop at 28, so every month yields a valid date.
 */
const birthday = (next: Random, year: number) => `${year}-${two(next.int(1, 12))}-${two(next.int(1, 28))}`;

/**
 * Repeats act as weights: Bogor comes up in three of nine cases.
 */
const PLACES = ['Bogor', 'Bogor', 'Bogor', 'Depok', 'Jakarta', 'Bandung', 'Sukabumi', 'Cianjur', 'Bekasi'];
const STREETS = [
  'Melati',
  'Mawar',
  'Anggrek',
  'Pandu Raya',
  'Pajajaran Dalam',
  'Bincarung',
  'Ciremai',
  'Dahlia',
];
const VILLAGES = ['Babakan', 'Sukasari', 'Tegallega', 'Baranangsiang', 'Bantarjati', 'Cimahpar', 'Katulampa'];

const address = (next: Random) =>
  `Jl. ${next.pick(STREETS)} No. ${next.int(1, 120)}, RT ${two(next.int(1, 9))}/RW ${two(next.int(1, 12))}, Kel. ${next.pick(VILLAGES)}, Kota Bogor`;

/** An 18-digit civil servant's number, or the number that the foundation gives its own staff. */
function staffNumber(next: Random, person: StaffPlan, born: string, order: number): string {
  const since = person.lahir + 25;
  // Born in 1988 and second in the list: 2013070002.
  if (!person.pns) return `${since}07${String(order).padStart(4, '0')}`;
  // Eight digits of birth date, six for year and month of entry, one for gender, then three more.
  // A woman born on 1971-05-09 gets 19710509, 199603, 2 and, say, 004.
  return `${born.replaceAll('-', '')}${since}03${person.jk === 'L' ? 1 : 2}00${next.int(1, 9)}`;
}

export function staffOf(school: SchoolPlan): Staff[] {
  return school.staf.map((person, i) => {
    // staffRows starts a generator with this same key. Both must draw the birthday first, or the
    // date inside the number would differ from tanggal_lahir.
    const next = random(school.id, 'staf', person.nama);
    const nip = staffNumber(next, person, birthday(next, person.lahir), i + 1);
    // A homeroom class that the plan does not contain is dropped, so a plan that spreads another
    // one cannot point to a class it lacks.
    const wali = school.kelas.some(kelas => kelas.nama === person.wali) ? person.wali : undefined;
    return { ...person, wali, nip, username: person.username ?? nip };
  });
}

export function staffRows(school: SchoolPlan, staff: Staff[]): Rows {
  return {
    pegawai: staff.map(person => {
      const next = random(school.id, 'staf', person.nama);
      const born = birthday(next, person.lahir);
      // Subjects and homeroom duty share one column, as in "Matematika, Bahasa Indonesia, Wali
      // Kelas 10 AKL 1".
      const duties = [...(person.mapel ?? []), ...(person.wali ? [`Wali Kelas ${person.wali}`] : [])];
      return {
        id: uuid(school.id, 'pegawai', person.nip),
        id_sekolah: school.id,
        nip_nik: person.nip,
        nama: person.nama,
        jk: person.jk === 'L' ? 'Laki-laki' : 'Perempuan',
        tempat_lahir: next.pick(PLACES),
        tanggal_lahir: born,
        alamat: address(next),
        no_hp: phone(next),
        mata_pelajaran: duties.join(', '),
        jabatan_struktural: person.jabatan ?? 'Guru Mata Pelajaran',
        tanggal_masuk: `${person.lahir + 25}-07-15`,
        status_aktif: !person.pergi,
        status_pegawai: person.pns ? 'Pembina / IV-a' : 'Guru Tetap Yayasan',
      };
    }),
  };
}

/**
 * Weights are relative and need not be whole: a father is a Dokter in 0.4 of 24.4 cases, about 1.6
 * percent.
 */
const JOBS: Record<Gender, [string, number][]> = {
  L: [
    ['Karyawan Swasta', 8],
    ['Wiraswasta', 6],
    ['Pedagang', 3],
    ['PNS', 2],
    ['Pengemudi Ojek Online', 2],
    ['Buruh Harian', 2],
    ['Guru', 1],
    ['Dokter', 0.4],
  ],
  P: [
    ['Ibu Rumah Tangga', 12],
    ['Karyawan Swasta', 4],
    ['Pedagang', 3],
    ['Guru', 2],
    ['Perawat', 1],
    ['PNS', 1],
  ],
};

/** Names as lists and searches meet them sooner or later. */
const AWKWARD: Partial<Record<string, { jk: Gender; nama: string }>> = {
  'X-1 2': { jk: 'P', nama: "Nur'aini Salsabila" },
  'X-1 5': { jk: 'L', nama: "Ma'ruf Hidayat" },
  'XI-IPA-1 3': { jk: 'P', nama: 'R. Ayu Kinanti Sastrawijaya Kusumadiningrat' },
};

/**
 * Draws families until the student's name is new to the set, and records it there. The loop has no
 * limit, so the supply of names must exceed the number of students who share one set.
 */
function newFamily(next: Random, jk: Gender, taken: Set<string>): Family {
  for (;;) {
    const found = family(next, jk);
    const parts = found.nama.split(' ');
    // Rejects a name in which one word begins with another, such as "Dewi Dewinta", or in which a
    // word occurs twice.
    const echoes = parts.some((part, i) => parts.some((other, j) => i !== j && other.startsWith(part)));
    if (taken.has(found.nama) || echoes) continue;
    taken.add(found.nama);
    return found;
  }
}

interface Enrolled extends Student {
  family: Family;
  tahunLahir: number;
  tahunMasuk: number;
}

/**
 * Fills every class of the plan for the school year that starts in the given year. The cohort
 * words only extend the random key: without them last year's leavers would be drawn just like the
 * present final class.
 */
function enrol(school: SchoolPlan, year: number, ...cohort: string[]): Enrolled[] {
  // Entry year counts back from here: for grade 12 in 2025, with 10 as the first grade, it is
  // 2023.
  const youngest = KINDS[school.sapaan].first;
  const taken = new Set<string>();
  // Running numbers per entry year, shared by parallel classes, so that two classes of one grade
  // never hand out the same nis.
  const counts = new Map<number, number>();
  return school.kelas.flatMap(kelas => {
    const next = random(school.id, 'siswa', kelas.nama, ...cohort);
    const size = school.siswaPerKelas > 10 ? school.siswaPerKelas + next.int(-2, 2) : school.siswaPerKelas;
    // Kindergarten takes two years of its own.
    const tahunMasuk = year - kelas.tingkat + (kelas.tingkat < youngest ? -1 : youngest);
    const people = Array.from({ length: size }, (_, i) => {
      // The index is the place in the order of drawing, before the sort by name.
      const known = AWKWARD[`${kelas.nama} ${i}`];
      const jk: Gender = known?.jk ?? (next.chance(0.5) ? 'L' : 'P');
      const found = newFamily(next, jk, taken);
      // The fixed name replaces the drawn one afterwards, so the parents remain those of the drawn
      // family.
      return { jk, family: known ? { ...found, nama: known.nama, agama: 'Islam' } : found };
    });
    return people
      .sort((a, b) => a.family.nama.localeCompare(b.family.nama, 'id'))
      .map(person => {
        // Numbers are given after sorting, so within a class they follow the alphabet.
        const order = (counts.get(tahunMasuk) ?? 0) + 1;
        counts.set(tahunMasuk, order);
        return {
          ...person,
          nis: school.nis(tahunMasuk, order),
          nama: person.family.nama,
          agama: person.family.agama,
          kelas: kelas.nama,
          tahunLahir: year - kelas.tingkat - 6,
          tahunMasuk,
        };
      });
  });
}

function studentRow(school: SchoolPlan, student: Enrolled) {
  const next = random(school.id, 'data siswa', student.nis);
  // The birth year also goes into the nisn: born in 2009 with nis 525007 gives 0090005007, ten
  // digits.
  const born = birthday(next, student.tahunLahir);
  return {
    id: uuid(school.id, 'siswa', student.nis),
    id_sekolah: school.id,
    nis: student.nis,
    nisn: `0${born.slice(2, 4)}000${student.nis.slice(-4).padStart(4, '0')}`,
    nama: student.nama,
    kelas: student.kelas,
    jk: student.jk,
    status: 'Aktif',
    no_hp: school.sapaan === 'SD' ? null : phone(next),
    no_telp: phone(next),
    alamat: address(next),
    tempat_lahir: next.pick(PLACES),
    tanggal_lahir: born,
    agama: student.agama,
    nama_ayah: student.family.ayah,
    pekerjaan_ayah: next.weighed(JOBS.L),
    nama_ibu: student.family.ibu,
    pekerjaan_ibu: next.weighed(JOBS.P),
    tgl_masuk: `${student.tahunMasuk}-07-15`,
    sekolah_asal: student.kelas.startsWith('TK')
      ? null
      : `${KINDS[school.sapaan].before} ${next.pick(['Negeri 1', 'Negeri 4', 'Negeri 12', 'Bina Bangsa', 'Mekar Sari'])} Bogor`,
    berkas_kk: next.chance(0.95),
    berkas_ijazah: next.chance(0.9),
    berkas_akta: next.chance(0.97),
  };
}

/** Some who have left: one moved away this year, a few graduates of last year. */
function formerStudents(school: SchoolPlan, period: Period, today: string) {
  const year = Number(period.tahun_ajaran.slice(0, 4));
  const { first, last } = KINDS[school.sapaan];
  const taken = new Set<string>();
  return Array.from({ length: 7 }, (_, i) => {
    const next = random(school.id, 'keluar', i);
    const jk: Gender = i % 2 ? 'L' : 'P';
    const found = newFamily(next, jk, taken);
    const moved = i === 0;
    // A graduate entered a full course ago: for grades 10 to 12 and 2025 that is 2022.
    const tahunMasuk = moved ? year : year - (last - first + 1);
    // Numbers from 900 keep clear of those that enrol counts up from 1 for the same entry year, as
    // long as fewer than 900 students entered in it.
    const nis = school.nis(tahunMasuk, 900 + i);
    const row = studentRow(school, {
      nis,
      jk,
      nama: found.nama,
      agama: found.agama,
      kelas: moved ? (school.kelas[0]?.nama ?? '-') : 'Lulus',
      family: found,
      tahunLahir: tahunMasuk - first - 6,
      tahunMasuk,
    });
    // The row says Aktif at first; the fields after the spread turn it into that of a leaver.
    return {
      ...row,
      status: moved ? 'Mutasi Keluar' : 'Lulus',
      tgl_mutasi: moved ? addDays(today, -25) : `${year}-06-15`,
      sekolah_tujuan: moved ? `${school.sapaan} Negeri 3 Sukabumi` : null,
      alasan_mutasi: moved ? 'Mengikuti orang tua pindah tugas' : null,
    };
  });
}

/** Everybody who left with last summer's final year: the records of that year are about them, too. */
function graduates(school: SchoolPlan, year: number): Enrolled[] {
  const last = Math.max(...school.kelas.map(({ tingkat }) => tingkat));
  const kelas = school.kelas.filter(({ tingkat }) => tingkat === last);
  // With the year before, these students also get an earlier entry year, and so other numbers than
  // the present final class.
  return enrol({ ...school, kelas }, year - 1, 'lulus');
}

/**
 * The list holds present students only; the rows also contain those who have left.
 */
export interface StudentBody {
  students: Student[];
  rows: Rows;
}

export function studentBody(
  school: SchoolPlan,
  period: Period,
  today: string,
  archive: (student: Student, kelas: ClassPlan) => Row<'siswa'>['arsip_akademik'],
): StudentBody {
  const year = Number(period.tahun_ajaran.slice(0, 4));
  const students = enrol(school, year);
  const classes = new Map(school.kelas.map(kelas => [kelas.nama, kelas]));
  // Only a plan of more than 200 days gets a whole graduated year; the small schools have just the
  // seven former students.
  const left = school.hari > 200 ? graduates(school, year) : [];
  return {
    students,
    rows: {
      siswa: [
        ...students.map(student => ({
          ...studentRow(school, student),
          arsip_akademik: archive(student, classes.get(student.kelas)!),
        })),
        ...left.map(student => {
          const last = classes.get(student.kelas)!;
          // The archive callback receives a grade one above the last, 13 after class 12, while the
          // row itself shows Lulus.
          return {
            ...studentRow(school, student),
            kelas: 'Lulus',
            status: 'Lulus',
            tgl_mutasi: `${year}-06-15`,
            arsip_akademik: archive(student, { ...last, tingkat: last.tingkat + 1 }),
          };
        }),
        ...formerStudents(school, period, today),
      ],
    },
  };
}

export interface Account {
  username: string;
  nama: string;
  peran: string;
  /** Subjects with the classes in which they are taught. */
  mengajar?: Record<string, string[]>;
  /**
   * When set, this goes into the kelas column as it is; otherwise that column holds mengajar as
   * JSON.
   */
  kelas?: string;
  wali?: string;
  jk: Gender;
}

/** The login e-mail of a username, as the sign-in forms it. */
const loginEmail = (username: string, domain: string) =>
  `${username.toLowerCase().replace(/[^a-z0-9]/g, '')}@${domain}`;

/**
 * Writes each account twice, as a login and as a profile, joined by auth_id. For { Fikih: ['VIIA']
 * } the profile's mapel is "Fikih"; without subjects it is "-".
 */
export function accountRows(
  school: SchoolPlan,
  accounts: Account[],
  login: { domain: string; passwordHash: (username: string) => string; today: string },
): Rows {
  // The school is not part of the key, so usernames must be unique across all schools.
  const idOf = ({ username }: Account) => uuid('login', username);
  return {
    'auth.users': accounts.map(account => ({
      id: idOf(account),
      email: loginEmail(account.username, login.domain),
      encrypted_password: login.passwordHash(account.username),
      raw_app_meta_data: { provider: 'email', providers: ['email'], dibuat_instalasi: true },
    })),
    akun: accounts.map((account, i) => ({
      username: account.username,
      id_sekolah: school.id,
      nama: account.nama,
      role: account.peran,
      kelas: account.kelas ?? JSON.stringify(account.mengajar ?? []),
      mapel: Object.keys(account.mengajar ?? {}).join(', ') || '-',
      wali_kelas: account.wali ?? '-',
      gender: account.jk,
      auth_id: idOf(account),
      password: PASSWORD_MARKER,
      created_at: moment(addDays(login.today, -200), '08:00', i % 60),
    })),
  };
}
