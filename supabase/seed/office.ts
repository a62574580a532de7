/*
 * Supplies the administrative side of a school: its master data and settings, its letters and the
 * audit log of a day. One letterhead is built from the plan and the principal and then reused for
 * the school row, the report cards and the correspondence settings, so that names and addresses
 * agree everywhere. Letters are dated back from today, whereas the audit log is drawn at random
 * for each school day and cut to the times that day covers.
 */
import { readFileSync } from 'node:fs';
import { addDays } from '../../src/core/lib/dates.ts';
import { DEFAULT_BOBOT_CONFIG } from '../../src/grades/shared/bobotUtils.ts';
import { later, moment, type Period } from './clock.ts';
import { EVALUATIONS } from './grades.ts';
import type { Staff } from './people.ts';
import { random, uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { School } from './school.ts';
import type { SchoolDay } from './schoolDay.ts';
import type { SchoolPlan } from './schools.ts';

/**
 * Embeds the picture in the row itself, read from the `images` folder beside this module. The read
 * is synchronous and throws if the file is missing, so a wrong name stops the seeding.
 */
const image = (name: string) =>
  `data:image/png;base64,${readFileSync(`${import.meta.dirname}/images/${name}.png`, 'base64')}`;

/**
 * Anchored at both ends, so a deputy such as `Wakil Kepala Sekolah` doesn't match. Without a
 * principal the result is undefined, which callers turn into empty text.
 */
const principalOf = <Person extends { jabatan?: string | null }>(staff: Person[]) =>
  staff.find(person => /^Kepala (Sekolah|Madrasah)$/.test(person.jabatan ?? ''));

/**
 * The address keeps the full city name, while `kota` loses its prefix: `Kota Bogor` becomes
 * `Bogor`. Only one school has a stamp; the others get an empty string instead of a picture.
 */
function letterhead(school: SchoolPlan, staff: Staff[]) {
  const principal = principalOf(staff);
  return {
    mode: 'builder',
    bannerUrl: '',
    bannerWidthMode: 'content',
    kopUrl: image('logo-yayasan'),
    kopUrl2: image(school.sapaan === 'SD' ? 'logo-sd' : 'logo-sma'),
    baris1: school.yayasan,
    baris2: 'Terakreditasi A',
    namaSekolah: school.nama,
    alamatSekolah: `${school.alamat}, ${school.kota} ${school.kodePos}`,
    teleponSekolah: school.telepon,
    emailSekolah: `tu@${school.domain}`,
    websiteSekolah: `www.${school.domain}`,
    kodePos: school.kodePos,
    garisPembatas: 'double',
    namaKepsek: principal?.nama ?? '',
    nipKepsek: principal?.nip ?? '',
    kota: school.kota.replace('Kota ', ''),
    sebutanKepala: principal?.jabatan ?? 'Kepala Sekolah',
    ttdKepsekUrl: image('tanda-tangan'),
    stempelUrl: school.id === 'SMA_NUSANTARA' ? image('stempel') : '',
    ttdScale: 1,
    stempelScale: 1,
  };
}

/**
 * `master_evaluasi` is stored as JSON text, unlike the settings beside it, which are plain
 * objects. The default weights are spread into a new object so that the row doesn't share the
 * imported constant. The gate settings are dated 15 July of the year the school year begins, so
 * `2025/2026` gives 2025-07-15.
 */
export function schoolRows(school: SchoolPlan, staff: Staff[], period: Period): Rows {
  const kop = letterhead(school, staff);
  const principal = principalOf(staff);
  // The plan holds the coordinates as latitude first, then longitude; swapping them would move the
  // centre of the attendance radius.
  const [lat, lng] = school.titik;
  return {
    sekolah: [
      {
        id_sekolah: school.id,
        nama_sekolah: school.nama,
        alamat: kop.alamatSekolah,
        telepon: school.telepon,
        email: kop.emailSekolah,
        website: kop.websiteSekolah,
        kota: kop.kota,
        white_label: school.branding ?? null,
      },
    ],
    config: [
      {
        id_sekolah: school.id,
        ...period,
        master_evaluasi: JSON.stringify(EVALUATIONS),
        pengaturan_akademik: {
          kurikulum: 'Merdeka',
          kkm: school.kkm,
          bobot_nilai: { ...DEFAULT_BOBOT_CONFIG },
          tatib_mode: 'sra',
          absensi: {
            jam_masuk: '07:00',
            jam_pulang: school.sapaan === 'SD' ? '11:00' : '13:45',
            radius_meter: 100,
            lat,
            lng,
            anti_titip_absen: true,
            tipe_kehadiran: 'tetap',
            toleransi_menit: 10,
            menit_pengingat_dinamis: 10,
          },
          master_kop: kop,
          kop_rapor: kop,
        },
        pengaturan_persuratan: {
          namaSekolah: school.nama,
          alamatSekolah: kop.alamatSekolah,
          teleponSekolah: school.telepon,
          emailSekolah: kop.emailSekolah,
          namaKepsek: principal?.nama ?? '',
          nipKepsek: principal?.nip ?? '',
          kodeSuratAktif: '421.3',
          kodeSuratTugas: '800',
          kodeSuratMutasi: '421.3',
          baris1: kop.baris1,
          baris2: kop.baris2,
          templates: {},
        },
        pengaturan_piket: {
          pin_gerbang: '2468',
          updated_at: moment(addDays(`${period.tahun_ajaran.slice(0, 4)}-07-15`, 0), '07:00'),
        },
        pengaturan_keuangan: {
          dompet: ['Yayasan / Komite', 'Dana BOS'],
          unitKerja: ['Umum', 'Kesiswaan', 'Kurikulum', 'Sarpras'],
          budgetLock: false,
        },
      },
    ],
  };
}

/**
 * The position of a letter goes into its id and, for outgoing ones, into its number. The outgoing
 * letters are listed oldest first, so their numbers rise with their dates.
 */
const LETTERS: [jenis: string, kode: string, asal: string, perihal: string, ago: number][] = [
  ['Masuk', '005/1187-Disdik', 'Dinas Pendidikan Kota Bogor', 'Undangan rapat koordinasi kepala sekolah', 3],
  ['Masuk', '118/PMI-BGR', 'PMI Kota Bogor', 'Permohonan tempat donor darah', 9],
  ['Keluar', '800', 'Panitia Olimpiade Sains Kota', 'Surat tugas pendamping lomba', 15],
  ['Keluar', '421.3', 'Puskesmas Bogor Tengah', 'Permohonan pemeriksaan kesehatan siswa', 7],
];

/**
 * An outgoing number is made of code, running number, school form and year: the third letter
 * (index 2) of an `SD` in 2025 is `800/043/SD/2025`. An incoming one keeps the sender's code and
 * only gains the year. That year is the letter's own, which differs from today's in early January.
 */
export function letterRows({ id_sekolah, plan, staff, today }: School): Rows {
  const principal = principalOf(staff)?.nama ?? '';
  return {
    surat: LETTERS.map(([jenis, kode, asal_tujuan, perihal, ago], i) => {
      const tanggal = addDays(today, -ago);
      const year = tanggal.slice(0, 4);
      // Only outgoing letters carry the JSON note naming the principal as the one who verifies
      // them; for incoming ones it is null.
      const outgoing = jenis === 'Keluar';
      return {
        id: uuid(id_sekolah, 'surat', i),
        id_sekolah,
        jenis,
        nomor_surat: outgoing ? `${kode}/0${41 + i}/${plan.sapaan}/${year}` : `${kode}/${year}`,
        tanggal,
        asal_tujuan,
        perihal,
        keterangan: outgoing
          ? JSON.stringify({ verifikator: principal, jabatan: 'Kepala Sekolah', lampiran: '-' })
          : null,
        created_by: staff.find(person => person.role.includes('admin_tu'))?.nama ?? 'Sistem',
        created_at: moment(tanggal, '10:15', i),
      };
    }),
  };
}

/**
 * The first element must equal one of the roles in a person's role list, otherwise the action
 * never appears. `{kelas}` is replaced by a class name when the entry is made.
 */
const ACTIONS: [peran: string, action: string, entity: string, details: string][] = [
  ['admin_tu', 'UPDATE', 'Buku Induk', 'Memperbarui data siswa kelas {kelas}'],
  ['admin_tu', 'CREATE', 'Surat', 'Mencatat surat masuk dari Dinas Pendidikan Kota Bogor'],
  ['admin_akademik', 'UPDATE', 'Pengaturan', 'Memperbarui KKM per tingkat'],
  ['admin_akademik', 'DATA_EXPORT', 'Nilai', 'Mengekspor rekap nilai kelas {kelas}'],
  ['guru', 'UPDATE', 'Nilai', 'Menyimpan nilai Sumatif 1'],
  ['tatib', 'CREATE', 'Tata Tertib', 'Mencatat pembinaan siswa'],
  ['admin_keuangan', 'DATA_EXPORT', 'Keuangan', 'Mengunduh laporan kas bulanan'],
  ['sarpras', 'DELETE', 'Inventaris', 'Menghapus data aset ganda'],
];

/** Who did what, and now and then somebody who mistyped the password. */
export function auditRows({ id_sekolah, day, staff, classes, has }: SchoolDay): Rows {
  // Sign-ins and work share this generator, so a change to the sign-in draws also changes the work
  // entries of the day.
  const next = random(id_sekolah, 'audit', day);
  const names = [...classes.keys()];
  // Time, user and action are part of the id, so one person can have several entries on a day. The
  // seconds are random and not part of it.
  const entry = (time: string, username: string, action: string, entity: string, details: string) => ({
    id: uuid(id_sekolah, 'audit', day, time, username, action),
    id_sekolah,
    username,
    action,
    entity,
    details,
    created_at: moment(day, time, next.int(0, 59)),
  });
  // Up to four different people sign in, as the list is shuffled and then cut.
  const signIns = next
    .shuffled(staff)
    .slice(0, 4)
    .map(({ username }) => {
      // 06:35 plus at most 200 minutes, so no later than 09:55. About one attempt in eight fails.
      const time = later('06:35', next.int(0, 200));
      return next.chance(0.12)
        ? entry(
            time,
            username,
            'FAILED_LOGIN',
            'Security',
            'Upaya login gagal: Username atau kata sandi salah, atau akun belum dimigrasi.',
          )
        : entry(time, username, 'LOGIN', 'Autentikasi', 'Berhasil login ke dalam sistem aplikasi');
    });
  // Three different actions between 07:30 and 13:00. If nobody has the required role, the empty
  // array makes `flatMap` drop the action, so a day may have fewer.
  const work = next
    .shuffled(ACTIONS)
    .slice(0, 3)
    .flatMap(([peran, action, entity, details]) => {
      // Compares whole roles: `guru, guru_piket` matches `guru`, but `guru_bk` alone doesn't, as
      // it would in a plain text search.
      const able = staff.filter(({ role }) => role.split(', ').includes(peran));
      return able.length > 0
        ? entry(
            later('07:30', next.int(0, 330)),
            next.pick(able).username,
            action,
            entity,
            details.replace('{kelas}', next.pick(names)),
          )
        : [];
    });
  // Characters 11 to 15 of the timestamp are hour and minute, for example `07:42`. Filtering comes
  // after all the draws, so a day that is only partly over yields the same entries as the full
  // day, minus the later ones.
  return { audit_log: [...signIns, ...work].filter(row => has(row.created_at.slice(11, 16))) };
}
