/*
 * Supplies the school's conduct rules and, for each school day, the entries that students get
 * under them. Both come from one table, and an entry copies the rule's words and points instead of
 * pointing to its id. A student gets at most one entry a day, drawn from a generator of their own,
 * so one student's entry doesn't depend on the others. Whether somebody is prone to trouble is
 * drawn without the day and therefore stays the same all year.
 */
import { later, moment } from './clock.ts';
import { random, uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { School } from './school.ts';
import type { SchoolDay } from './schoolDay.ts';

type Tipe = 'pelanggaran' | 'penghargaan' | 'restitusi';

/**
 * The name makes the id of a rule and so must be unique. Points have to be above zero, since the
 * daily draw divides by them, and each type needs at least one rule to choose from.
 */
const RULES: [tipe: Tipe, kategori: string, nama: string, poin: number, tindakLanjut: string][] = [
  ['pelanggaran', 'Kedisiplinan', 'Terlambat masuk kelas setelah istirahat', 5, 'Teguran lisan'],
  ['pelanggaran', 'Kedisiplinan', 'Tidak mengikuti upacara tanpa keterangan', 10, 'Diingatkan wali kelas'],
  ['pelanggaran', 'Kerapian', 'Seragam tidak sesuai hari', 5, 'Diminta melengkapi besok'],
  ['pelanggaran', 'Kerapian', 'Rambut melewati kerah', 5, 'Diberi waktu tiga hari untuk merapikan'],
  [
    'pelanggaran',
    'Sikap & Perilaku',
    'Memakai ponsel saat pelajaran tanpa izin',
    10,
    'Ponsel dititipkan sampai pulang',
  ],
  ['pelanggaran', 'Sikap & Perilaku', 'Meninggalkan kelas tanpa izin', 15, 'Bimbingan bersama wali kelas'],
  ['pelanggaran', 'Sikap & Perilaku', 'Berkata kasar kepada teman', 15, 'Dimediasi dan saling meminta maaf'],
  ['pelanggaran', 'Ketertiban', 'Mencoret meja atau dinding', 20, 'Membersihkan sendiri sepulang sekolah'],
  ['pelanggaran', 'Ketertiban', 'Merokok di lingkungan sekolah', 50, 'Orang tua dipanggil, pendampingan BK'],
  ['penghargaan', 'Prestasi', 'Juara lomba tingkat kota', 25, 'Diumumkan saat upacara'],
  [
    'penghargaan',
    'Karakter',
    'Menemukan dan mengembalikan barang milik orang lain',
    10,
    'Apresiasi di depan kelas',
  ],
  ['penghargaan', 'Kepemimpinan', 'Petugas upacara yang sigap', 10, 'Apresiasi pembina upacara'],
  ['restitusi', 'Lingkungan Sekolah', 'Merawat taman sekolah selama sepekan', 10, 'Didampingi petugas taman'],
  [
    'restitusi',
    'Literasi Karakter',
    'Membaca dan merangkum buku karakter',
    15,
    'Rangkuman diperiksa guru BK',
  ],
];

/**
 * The follow-up stays out of the rule book; it shows up only in the daily entries.
 */
export const conductRules = ({ id_sekolah }: School): Rows => ({
  master_tatib: RULES.map(([tipe, kategori, jenis_pelanggaran, poin]) => ({
    id: uuid(id_sekolah, 'tatib', jenis_pelanggaran),
    id_sekolah,
    jenis_pelanggaran,
    kategori,
    tipe,
    poin,
  })),
});

/** Mostly small things, and mostly the same few students. */
export function conductRows({
  id_sekolah,
  day,
  period,
  classes,
  studentPresence,
  staff,
  has,
}: SchoolDay): Rows {
  const reporters = staff.filter(({ role }) => role.includes('tatib') || role.includes('guru_piket'));
  const pelanggaran = [];
  for (const student of [...classes.values()].flat()) {
    const next = random('tatib', student.nis, day);
    // About 6% of the students. A generator without the day keeps them the same on every date.
    const restless = random('perilaku', student.nis).chance(0.06);
    // Between 07:20 and 12:50.
    const time = later('07:20', next.int(0, 330));
    // In a school of 600, some 36 restless students bring about 1.6 entries a day and the other
    // 564 about 2.
    if (!next.chance(restless ? 0.045 : 0.0035) || !has(time)) continue;
    // Whoever isn't marked present, or has no attendance at all, can't have done anything at
    // school.
    if (studentPresence.get(student.nis)?.status !== 'Hadir') continue;
    // Restless students get violations in 9 of 11 cases and otherwise make amends, never an award.
    // The others get an award in 3 of 8 cases.
    const tipe = next.weighed<Tipe>([
      ['pelanggaran', restless ? 9 : 5],
      ['penghargaan', restless ? 0 : 3],
      ['restitusi', restless ? 2 : 0],
    ]);
    const fitting = RULES.filter(rule => rule[0] === tipe);
    // The weight is one over the points, so a rule of 5 points comes up ten times as often as one
    // of 50.
    const [, kategori, bentuk_pelanggaran, poin, tindak_lanjut] = next.weighed(
      fitting.map(rule => [rule, 1 / rule[3]] as const),
    );
    const at = moment(day, time, next.int(0, 59));
    pelanggaran.push({
      id: `PLG_${Date.parse(at)}_${student.nis}`,
      id_sekolah,
      ...period,
      tanggal: day,
      nis: student.nis,
      nama_siswa: student.nama,
      kelas: student.kelas,
      kategori,
      bentuk_pelanggaran,
      poin,
      tipe,
      tindak_lanjut,
      pelapor: reporters.length > 0 ? next.pick(reporters).nama : '-',
      created_at: at,
    });
  }
  return { pelanggaran };
}
