import type { Database } from '@/core/backend/database.types';
import type { DayRecord, Rolls } from '@/core/lib/dayRoll';
import type { Lesson } from '@/duty-desk/shared/dutyDay';

type Tables = Database['public']['Tables'];
type Columns<Table extends keyof Tables, Column extends keyof Tables[Table]['Row']> = Pick<
  Tables[Table]['Row'],
  Column
>;
type Procedures = Database['public']['Functions'];

/** The cash book and what the school is owed and keeps, as the finance pages sum them. */
export interface FinanceData {
  /** The day's calendar year. */
  tahun: Procedures['rekap_bku']['Returns'];
  hari: Procedures['rekap_bku']['Returns'];
  /** By class, the largest first. */
  tunggakan: Procedures['tunggakan_spp']['Returns'];
  tabungan: number;
  /** Expenses that wait for approval, whenever they were asked for. */
  menunggu: number;
}

/** What one lens sees of one day; what it doesn't look at is empty. */
export interface NeloScopedData {
  /** Enrolled students of the school, or of the homeroom class. */
  jumlahSiswa: number;
  /** The office's register: also whoever has moved away. */
  siswa: Columns<'siswa', 'nis' | 'nama' | 'kelas' | 'status'>[];
  /** Everybody who was marked, also at the gate. */
  absensiSiswa: DayRecord[];
  /** How many classes have their attendance: late arrivals at the gate tell nothing of the others. */
  presensiKelas: Rolls;
  pegawai: Columns<'pegawai', 'status_aktif'>[];
  akunGuru: Columns<'akun', 'username' | 'nama' | 'role'>[];
  absensiGuru: Columns<
    'absensi_guru',
    'username' | 'nama_guru' | 'status' | 'keterangan' | 'jam_masuk' | 'jam_pulang' | 'created_at'
  >[];
  /** `materi_kegiatan` as people read it, without the marks of the stored text. */
  jurnalKbm: Columns<'jurnal_akademik', 'kelas' | 'mata_pelajaran' | 'nama_guru' | 'materi_kegiatan'>[];
  /** The school's lessons of the day as the duty desk knows them. */
  pelajaran: Lesson[];
  /** Violations alone: awards and restitution are no trouble. */
  pelanggaran: Columns<'pelanggaran', 'nis' | 'nama_siswa' | 'kelas' | 'kategori' | 'bentuk_pelanggaran'>[];
  keterlambatan: Columns<'keterlambatan', 'nis' | 'nama_siswa' | 'kelas' | 'alasan'>[];
  /** How many students prayed at school. */
  ibadah: { dhuha: number; dzuhur: number };
  /** Those that are open, the last changed first. */
  kasusBK: Columns<'bk_kasus', 'siswa_id' | 'status' | 'tingkat_urgensi' | 'kategori' | 'tanggal_lapor'>[];
  /** A teacher's own week. */
  jadwalMaster: Columns<
    'jadwal_master',
    'hari' | 'jam_ke' | 'jam_mulai' | 'jam_selesai' | 'kelas' | 'mapel' | 'nama_guru' | 'username_guru'
  >[];
  /** Whether the semester has been planned at all: without a timetable a day without lessons says nothing. */
  adaJadwal: boolean;
  /** How many students have leave to go out. */
  izinKeluarPiket: number;
  surat: { keluar: number; masuk: number };
  /** Whether teachers come every day or for their lessons. */
  tipeKehadiran: 'tetap' | 'dinamis';
  /** "Senin". */
  hariIni: string;
  /** Sunday; a Saturday without lessons is a holiday. */
  isWeekend: boolean;
  isHoliday: boolean;
  /** Empty on working days. */
  holidayName: string;
  /** Of the finance lens alone. */
  keuangan: FinanceData | null;
}

const NOTHING: NeloScopedData = {
  jumlahSiswa: 0,
  siswa: [],
  absensiSiswa: [],
  presensiKelas: { recorded: 0, expected: 0 },
  pegawai: [],
  akunGuru: [],
  absensiGuru: [],
  jurnalKbm: [],
  pelajaran: [],
  pelanggaran: [],
  keterlambatan: [],
  ibadah: { dhuha: 0, dzuhur: 0 },
  kasusBK: [],
  jadwalMaster: [],
  adaJadwal: true,
  izinKeluarPiket: 0,
  surat: { keluar: 0, masuk: 0 },
  tipeKehadiran: 'tetap',
  hariIni: 'Senin',
  isWeekend: false,
  isHoliday: false,
  holidayName: '',
  keuangan: null,
};

/** For tests and other callers that have only parts of a day. */
export const scopedData = (parts: Partial<NeloScopedData>): NeloScopedData => ({ ...NOTHING, ...parts });
