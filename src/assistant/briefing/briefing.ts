import type { Coverage } from '@/core/lib/coverage';
import type { NeloRole } from '../shared/neloRoleAccess';
import type { NeloScopedData } from './scopedData';

export type BriefingMood = 'aman' | 'perhatian' | 'kritis';

export type BriefingColor = 'teal' | 'emerald' | 'amber' | 'blue' | 'rose' | 'indigo' | 'purple' | 'slate';

export interface BriefingScorecard {
  label: string;
  value: number | string;
  /** Under the value; may be empty. */
  sub: string;
  color: BriefingColor;
}

/** A student who wasn't in class on time. */
export interface AbsenceNote {
  nama: string | null;
  nis: string | null;
  kelas: string | null;
  status: 'Sakit' | 'Izin' | 'Alpha' | 'Terlambat';
}

/** A teacher's attendance of the day. */
export interface TeacherDay {
  username: string;
  nama: string;
  status: string | null;
  keterangan: string | null;
  /** "07:05"; null without a time. */
  jam_masuk_formatted: string | null;
  jam_pulang_formatted: string | null;
}

/** A period whose teacher is away and that nobody has taken over. */
export interface EmptyPeriod {
  kelas: string;
  jam_ke: number | null;
  mata_pelajaran: string | null;
  nama_guru: string | null;
  status_guru: string | null;
}

export interface ConductNote {
  nama: string | null;
  kategori: string;
  deskripsi: string | null;
  kelas: string | null;
}

export interface NeloFinanceSummary {
  total_kas_masuk: number;
  total_kas_keluar: number;
  saldo_aktif: number;
  saldo_tunai: number;
  saldo_bank: number;
  masuk_hari_ini: number;
  keluar_hari_ini: number;
  /** Percent, unrounded. */
  burn_rate: number;
  total_piutang: number;
  piutang_siswa_count: number;
  /** Whether a fee has been paid this year: a school that asks for none has no arrears either. */
  spp: Coverage;
  top_kelas_piutang: { kelas: string; total: number; count: number } | null;
  pending_approval_count: number;
  total_tabungan: number;
}

/** The figures and rows behind a briefing: what its cards open. */
export interface NeloLiveMetrik {
  nelo_role: NeloRole;
  guru_presensi: {
    total_guru: number;
    hadir: number;
    tepat: number;
    telat: number;
    izin: number;
    sakit: number;
    alpa: number;
    daftar_izin: { username: string; nama: string; status: string; ket: string | null }[];
    daftar_guru: TeacherDay[];
  };
  siswa_summary: {
    total_siswa: number;
    hadir: number;
    sakit: number;
    izin: number;
    alpa: number;
    terlambat: number;
    /** Whether a lesson's attendance was taken. */
    ada_presensi: boolean;
    /** Whether each of them was marked. */
    presensi: Coverage;
    catatan_absen: AbsenceNote[];
    at_risk_list: NeloScopedData['absensiSiswa'];
    daftar_hadir: NeloScopedData['absensiSiswa'];
  };
  kbm_summary: {
    total_sesi: number;
    jurnal_terisi: number;
    kelas_kosong: number;
    daftar_kbm: NeloScopedData['jurnalKbm'];
    daftar_kelas_kosong: EmptyPeriod[];
    /** What an empty list of them means. */
    nihil_kosong: string;
    /** By period. */
    jadwal_hari_ini: NeloScopedData['jadwalMaster'];
    /** Whether the semester has a timetable at all. */
    ada_jadwal: boolean;
    is_libur_mengajar: boolean;
    tipe_kehadiran: NeloScopedData['tipeKehadiran'];
    hari_mengajar_aktif: string[];
    total_jam_mingguan: number;
  };
  tatib_summary: { total_kasus: number; total_terlambat: number; daftar_kasus: ConductNote[] };
  bk_summary: {
    at_risk_count: number;
    at_risk_list: NeloScopedData['absensiSiswa'];
    kasus_aktif: number;
    urgensi_tinggi: number;
    daftar_kasus: NeloScopedData['kasusBK'];
  };
  ibadah: { dhuha_hadir: number; dzuhur_hadir: number };
  /** Of the finance lens alone. */
  keuangan_summary: NeloFinanceSummary | null;
}

/** A day as one lens sees it. */
export interface NeloBriefing {
  headline: string;
  /** Never empty. */
  actionItems: string[];
  /** Sections under headings with a sign; `parseBriefingSections` reads them. */
  ringkasanNarasi: string;
  /** Null while nobody has recorded anything that it could be told from. */
  statusMood: BriefingMood | null;
  /** Four. */
  scorecardCards: BriefingScorecard[];
  liveMetrik: NeloLiveMetrik;
}

/** What the rules of one lens make of the day's figures. */
export type LensBriefing = Omit<NeloBriefing, 'ringkasanNarasi' | 'liveMetrik'> & {
  /** Lines by section. */
  sections: string[][];
  keuangan?: NeloFinanceSummary;
};
