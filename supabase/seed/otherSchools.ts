/*
 * Derives two small school plans from a larger one passed in as the template. Each builder spreads
 * the template, then the shared small-school settings, then its own identity, so a field it does
 * not name keeps the template's value. Classes, subjects and staff are tied together by plain
 * strings: a teacher's class must be spelled exactly as the class list spells it.
 */
import type { ClassPlan, SchoolPlan, StaffPlan } from './schools.ts';

/** An office of one, who also teaches, and a teacher for the other class. */
const staff = (head: StaffPlan, office: StaffPlan, teacher: StaffPlan): StaffPlan[] => [
  { ...head, peran: 'kepala_sekolah', pns: true },
  { ...office, jabatan: 'Guru dan Tata Usaha', beban: 42 },
  { ...teacher, peran: 'guru', beban: 42 },
];

/**
 * Gives each subject the same value: five subjects at 4 make 20 for a class, which fits into the
 * 28 that the days in SMALL.jam add up to.
 */
const week = (mapel: string[]) => Object.fromEntries(mapel.map(name => [name, 4]));

/**
 * An explicit undefined still overwrites in a spread, so the template's branding does not leak
 * into these schools. With 8 per class, enrol in people.ts takes the size as it is, without its
 * random spread of two.
 */
const SMALL = {
  jam: { Senin: 6, Selasa: 6, Rabu: 6, Kamis: 6, Jumat: 4 },
  siswaPerKelas: 8,
  hari: 10,
  branding: undefined,
};

/** A vocational school, whose classes bear numbers and majors. */
export function vocationalSchool(like: SchoolPlan): SchoolPlan {
  // The order matters: the staff below take their subjects by position, the office the last three
  // and the teacher the first two.
  const subjects = ['Matematika', 'Bahasa Indonesia', 'Akuntansi Dasar', 'Praktik Akuntansi', 'Projek IPAS'];
  const kelas = [10, 12].map(
    (tingkat): ClassPlan => ({ nama: `${tingkat} AKL 1`, tingkat, mapel: week(subjects) }),
  );
  return {
    ...like,
    ...SMALL,
    id: 'SMK_KARYA_MANDIRI',
    nama: 'SMK Karya Mandiri',
    sapaan: 'SMK',
    alamat: 'Jl. Industri No. 5, Kel. Tanah Baru, Kec. Bogor Utara',
    telepon: '(0251) 000105',
    domain: 'smk-karya.example',
    kelas,
    // Entry year 2025 and order 7 give 525007.
    nis: (tahun, urutan) => `5${tahun % 100}${String(urutan).padStart(3, '0')}`,
    kkm: { default: 75, '12': 78 },
    staf: staff(
      { nama: 'Sri Hartati, M.M.', jk: 'P', peran: '', jabatan: 'Kepala Sekolah', lahir: 1971 },
      {
        nama: 'Galih Permana, S.Ak.',
        jk: 'L',
        lahir: 1988,
        username: 'smk',
        wali: '12 AKL 1',
        peran: 'admin_akademik, admin_tu, admin_keuangan, guru',
        mapel: subjects.slice(2),
      },
      {
        nama: 'Wening Astuti, S.Pd.',
        jk: 'P',
        peran: '',
        lahir: 1993,
        wali: '10 AKL 1',
        mapel: subjects.slice(0, 2),
      },
    ),
  };
}

/** A madrasah of the lower secondary years, whose numerals and class letters are written as one word. */
export function madrasah(like: SchoolPlan): SchoolPlan {
  const subjects = ["Al-Qur'an Hadis", 'Fikih', 'Bahasa Arab', 'Matematika', 'IPA'];
  // Grades 7 and 9 become VIIA and IXA, the names that the staff below repeat in wali.
  const kelas = [7, 9].map(
    (tingkat): ClassPlan => ({ nama: tingkat === 7 ? 'VIIA' : 'IXA', tingkat, mapel: week(subjects) }),
  );
  return {
    ...like,
    ...SMALL,
    id: 'MTS_MAARIF',
    nama: "MTs Ma'arif Al-Hikmah",
    sapaan: 'MTs',
    yayasan: "Lembaga Pendidikan Ma'arif",
    alamat: 'Jl. Pesantren No. 12, Kel. Cimahpar, Kec. Bogor Utara',
    telepon: '(0251) 000112',
    domain: 'mts-maarif.example',
    kelas,
    nis: (tahun, urutan) => `7${tahun % 100}${String(urutan).padStart(3, '0')}`,
    kkm: { default: 72, IX: 75 },
    staf: staff(
      { nama: 'H. Abdul Ghofur, M.Ag.', jk: 'L', peran: '', jabatan: 'Kepala Madrasah', lahir: 1968 },
      {
        nama: 'Siti Khadijah, S.Pd.I.',
        jk: 'P',
        lahir: 1986,
        username: 'mts',
        wali: 'IXA',
        peran: 'admin_tu, admin_akademik, admin_keuangan, guru',
        mapel: subjects.slice(0, 3),
      },
      {
        nama: 'Fajar Sidik, S.Si.',
        jk: 'L',
        peran: '',
        lahir: 1991,
        wali: 'VIIA',
        mapel: subjects.slice(3),
      },
    ),
  };
}
