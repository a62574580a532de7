/*
 * Produces the school calendar and the announcements, both dated relative to today so that the
 * sample looks current whenever it is seeded. Events sit at fixed distances from today, while
 * national holidays have fixed dates and are placed into each school year found in the semesters.
 * Announcements go back only as far as the school's own history, with a minimum of four weeks.
 */
import { addDays } from '../../src/core/lib/dates.ts';
import { moment, type Semester, weekdayOf } from './clock.ts';
import { uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { School } from './school.ts';
import type { SchoolPlan } from './schools.ts';

interface Announcement {
  judul: string;
  isi: string;
  level: 'INFO' | 'PERINGATAN' | 'PENTING';
  /**
   * Days before today on which it was posted.
   */
  ago: number;
  /**
   * A missing flag counts as false; teachers see every announcement, so there is no flag for them.
   */
  ortu?: boolean;
  siswa?: boolean;
  arsip?: boolean;
}

/**
 * Ordered from newest to oldest. The id comes from the position after filtering, so with this
 * order a shorter history only cuts the end off, and the remaining notices keep their ids.
 */
const ANNOUNCEMENTS: Announcement[] = [
  {
    judul: 'Batas pengisian nilai Formatif 2',
    isi: 'Bapak/Ibu guru dimohon melengkapi nilai Formatif 2 paling lambat akhir pekan ini.\n\nSiswa yang belum ikut penilaian dapat dijadwalkan susulan bersama wali kelas.',
    level: 'PENTING',
    ago: 1,
  },
  {
    judul: 'Pertemuan orang tua dan wali kelas',
    isi: 'Pertemuan diadakan di kelas masing-masing, pukul 08.00–10.00. Mohon membawa buku penghubung.',
    level: 'INFO',
    ago: 3,
    ortu: true,
  },
  {
    judul: 'Cuaca: siapkan jas hujan',
    isi: 'Hujan deras sering turun pada jam pulang. Siswa yang dijemput menunggu di aula, bukan di tepi jalan.',
    level: 'PERINGATAN',
    ago: 6,
    ortu: true,
    siswa: true,
  },
  {
    judul: 'Pemeriksaan kesehatan berkala',
    isi: 'Puskesmas Bogor Tengah memeriksa tinggi, berat badan, mata dan gigi. Jadwal per kelas ada di ruang UKS.',
    level: 'INFO',
    ago: 10,
    ortu: true,
    siswa: true,
  },
  {
    judul: 'Kerja bakti lingkungan sekolah',
    isi: 'Terima kasih atas kerja sama semua kelas. Taman depan kini siap dipakai untuk belajar di luar kelas.',
    level: 'INFO',
    ago: 28,
    siswa: true,
    arsip: true,
  },
  {
    judul: 'Lomba kebersihan kelas',
    isi: 'Penilaian setiap Jumat pagi oleh tim kesiswaan. Kelas terbaik diumumkan saat upacara.',
    level: 'INFO',
    ago: 71,
    siswa: true,
    arsip: true,
  },
  {
    judul: 'Jaringan internet sekolah diperbaiki',
    isi: 'Hari Sabtu mulai pukul 13.00 jaringan di gedung B dimatikan. Presensi tetap dapat diisi tanpa koneksi.',
    level: 'PERINGATAN',
    ago: 118,
    arsip: true,
  },
  {
    judul: 'Pengenalan lingkungan sekolah',
    isi: 'Siswa baru berkumpul di aula pukul 07.00 dengan seragam sekolah asal. Orang tua boleh mengantar sampai gerbang.',
    level: 'PENTING',
    ago: 169,
    ortu: true,
    siswa: true,
    arsip: true,
  },
  {
    judul: 'Pengambilan rapor semester genap',
    isi: 'Rapor diambil orang tua atau wali di kelas masing-masing, pukul 08.00–11.00.',
    level: 'PENTING',
    ago: 197,
    ortu: true,
    siswa: true,
    arsip: true,
  },
  {
    judul: 'Pekan literasi',
    isi: 'Lima belas menit pertama setiap hari dipakai membaca buku pilihan sendiri.',
    level: 'INFO',
    ago: 262,
    siswa: true,
    arsip: true,
  },
  {
    judul: 'Donor darah bersama PMI',
    isi: 'Terbuka untuk guru, staf, dan orang tua yang sehat dan berusia 17 tahun ke atas. Daftar di ruang UKS.',
    level: 'INFO',
    ago: 315,
    ortu: true,
    arsip: true,
  },
];

/** Day, last day, name and kind, counted from today. */
const EVENTS: [from: number, to: number | null, nama: string, jenis: string][] = [
  [-30, null, 'Upacara dan pembagian tugas pengurus kelas', 'Kegiatan'],
  [-15, -11, 'Sumatif Tengah Semester', 'Ujian'],
  [-3, null, 'Pembinaan guru oleh pengawas', 'Rapat'],
  [2, null, 'Latihan evakuasi gempa', 'Kegiatan'],
  [6, null, 'Pertemuan orang tua dan wali kelas', 'Rapat'],
  [12, 13, 'Pentas seni dan bazar kelas', 'Kegiatan'],
  [19, null, 'Rapat persiapan Sumatif Akhir Semester', 'Rapat'],
  [33, 38, 'Sumatif Akhir Semester', 'Ujian'],
  [52, null, 'Pembagian rapor', 'Kegiatan'],
];

/**
 * Month and day with leading zeros, because these are compared as text and matched against the end
 * of a full date.
 */
const HOLIDAYS = [
  ['08-17', 'Hari Kemerdekaan Republik Indonesia'],
  ['12-25', 'Hari Raya Natal'],
  ['01-01', 'Tahun Baru Masehi'],
  ['05-01', 'Hari Buruh Internasional'],
  ['06-01', 'Hari Lahir Pancasila'],
] as const;

/**
 * Ignores the year: any day ending in `12-25` counts.
 */
export const isHoliday = (day: string): boolean => HOLIDAYS.some(([date]) => day.endsWith(date));

/**
 * Moves a Sunday to the Monday after it; other days, Saturday included, stay as they are.
 */
const onSchoolDay = (day: string) => (weekdayOf(day) === 'Minggu' ? addDays(day, 1) : day);

export function calendarRows(school: SchoolPlan, semesters: Semester[], today: string): Rows {
  // The first four characters of the school year, so `2025/2026` gives 2025. The set matters
  // because two semesters of one year would otherwise produce each holiday twice, with the same
  // id.
  const years = new Set(semesters.map(({ period }) => Number(period.tahun_ajaran.slice(0, 4))));
  // Both ends are moved off Sunday separately. If day 12 is a Sunday, the two-day arts festival
  // starts and ends on Monday, day 13. The position is part of the id, so inserting an event in
  // the middle changes the ids after it.
  const events = EVENTS.map(([from, to, nama, jenis], i) => ({
    id: `KAL_${Date.parse(moment(today, '08:00')) + i}_${i}`,
    id_sekolah: school.id,
    tanggal: onSchoolDay(addDays(today, from)),
    tanggal_akhir: to === null ? null : onSchoolDay(addDays(today, to)),
    nama,
    jenis,
  }));
  const holidays = [...years].flatMap(first =>
    HOLIDAYS.map(([date, nama], i) => {
      // A text comparison splits the school year in July: `08-17` sorts after `07` and stays in
      // the first year, `05-01` sorts before it and falls in the next. For 2025 that gives
      // 2025-08-17 and 2026-05-01.
      const year = date > '07' ? first : first + 1;
      const tanggal = `${year}-${date}`;
      // Labour Day of 2026 becomes `KAL_NAS_2026_0501_3`, the 3 being its position in the list.
      const id = `KAL_NAS_${year}_${date.replace('-', '')}_${i}`;
      return { id, id_sekolah: school.id, tanggal, tanggal_akhir: null, nama, jenis: 'Libur Nasional' };
    }),
  );
  // Whoever opens the sample on a holiday still wants to see a school at work.
  return { kalender: [...events, ...holidays.filter(({ tanggal }) => tanggal !== today)] };
}

/**
 * A school with 10 days of history still gets everything up to 28 days old, which includes one
 * archived notice; with 365 days the whole list qualifies, its oldest entry being 315 days old.
 * The author is the first person with the `admin_akademik` role, or else the first member of
 * staff, so the staff list must not be empty.
 */
export function noticeRows({ id_sekolah, plan, staff, today }: School): Rows {
  const author = staff.find(person => person.role.includes('admin_akademik')) ?? staff[0]!;
  return {
    pengumuman: ANNOUNCEMENTS.filter(({ ago }) => ago <= Math.max(plan.hari, 28)).map(
      ({ judul, isi, level, ago, ortu, siswa, arsip }, i) => ({
        id: uuid(id_sekolah, 'pengumuman', i),
        id_sekolah,
        judul,
        isi,
        target_level: level,
        is_for_guru: true,
        is_for_ortu: ortu ?? false,
        is_for_siswa: siswa ?? false,
        status: arsip ? 'ARSIP' : 'AKTIF',
        pembuat_id: author.username,
        pembuat_nama: author.nama,
        created_at: moment(addDays(today, -ago), '13:20', i),
      }),
    ),
  };
}
