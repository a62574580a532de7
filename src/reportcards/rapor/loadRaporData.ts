import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { loadMasterKopConfig, type MasterKopConfig } from '@/core/documents/masterKop';
import { plainName } from '@/core/lib/classNames';
import { validNipOrEmpty } from '@/core/lib/nip';
import { publicAddress } from '@/core/lib/publicAddress';
import { randomUuid } from '@/core/lib/uuid';
import { readKkmMap } from '@/core/session/kkm';
import type { KkmMap, SessionUser } from '@/core/session/sessionRecord';
import {
  type BobotConfig,
  computeMapelScores,
  ERAPORT_BOBOT_STORAGE_KEY,
  type MapelScores,
  normalizeBobotConfig,
} from '@/grades/shared/bobotUtils';
import type { KehadiranRapor } from '@/grades/shared/eraportUtils';
import { ERAPORT_TP_STORAGE_KEY, writeDeviceCopy } from '../deviceCopies';
import {
  readAbsences,
  readGradeBook,
  readIsClosed,
  readMembers,
  readRecaps,
  type SchoolPeriod,
  type SemesterReportRecap,
} from '../periodReads';
import type { CustomTpConfig } from '../rules/deskripsiRapor';
import { byPersonName } from '../rules/people';
import { ERAPORT_PTS_STORAGE_KEY, normalizePtsConfig, type PtsConfig } from '../rules/ptsConfig';
import { computeDataHash } from '../rules/raporStamp';
import { otherAbsences } from '../rules/recap';
import { ERAPORT_TP_MODE_STORAGE_KEY, normalizeTpMode, type TpMode } from '../shared/jenjangRaporUtils';

export interface RaporStudent {
  nis: string;
  nama: string;
  kelas: string | null;
  nisn?: string | null;
  id_sekolah?: string;
}

/** For whom, for which period and with which settings report cards are made. */
export interface RaporRequest {
  /** In the order of the print. */
  students: readonly RaporStudent[];
  user: SessionUser;
  selectedSemester: string;
  selectedTahun: string;
  kurikulum: 'MERDEKA' | 'K13';
  bobotConfig: unknown;
  kopConfig: MasterKopConfig | null;
  customTpConfig: CustomTpConfig;
  tpMode: TpMode;
  ptsConfig: unknown;
}

/** What a recap says beside the marks; all of it may be missing. */
export interface RaporRecap {
  sakit?: number | string | null;
  izin?: number | string | null;
  alpha?: number | string | null;
  catatan_pts?: string | null;
  catatan_semester?: string | null;
  catatan?: string | null;
  sikap_spiritual?: string | null;
  sikap_sosial?: string | null;
  ekskul_list?: { nama?: string; predikat?: string; keterangan?: string }[] | null;
  ekskul_1_nama?: string | null;
  ekskul_1_nilai?: string | null;
  ekskul_2_nama?: string | null;
  ekskul_2_nilai?: string | null;
  prestasi_list?: { jenis?: string; keterangan?: string }[] | null;
  keputusan_akhir?: string | null;
}

/** Everything that one card says. */
export interface ReportCardPageData {
  student: RaporStudent;
  nilai: MapelScores[];
  rekap: RaporRecap;
  /** The check code. */
  hash: string;
  /** Opens the public check of this card. */
  qrUrl: string;
  waliKelasNama: string;
  waliKelasNip: string;
}

/** The school's settings as they hold for these cards. */
export interface RaporSettings {
  bobot: BobotConfig;
  kkmMap: KkmMap;
  pts: PtsConfig;
  tp: CustomTpConfig;
  tpMode: TpMode;
  kop: MasterKopConfig;
}

export interface ReportPrintLog {
  id_dokumen: string;
  id_sekolah: string;
  nis_siswa: string;
  nama_siswa: string;
  semester: string;
  tahun_ajaran: string;
  data_hash: string;
  dicetak_oleh: string;
  status_valid: true;
}

export interface OtherAbsences extends Pick<RaporStudent, 'nis' | 'nama'> {
  note: string;
}

export interface RaporData {
  cards: ReportCardPageData[];
  settings: RaporSettings;
  /** Whose recaps name other days of absence than the lessons do by now, and which. */
  otherAbsences: OtherAbsences[];
  /** To be stored before anything is printed: without its record a card counts as false. */
  records: ReportPrintLog[];
}

const SETTINGS = ['bobot_nilai', 'kkm', 'tp_kurmer', 'tp_kurmer_mode', 'rapor_pts'] as const;
type StoredSettings = Record<(typeof SETTINGS)[number], unknown> & {
  tahun_ajaran: string | null;
  semester: string | null;
};

async function readSettings(idSekolah: string): Promise<StoredSettings | undefined> {
  const columns = ['tahun_ajaran', 'semester', ...SETTINGS.map(key => `${key}:pengaturan_akademik->${key}`)];
  const rows = rowsOf(await supabase.from('config').select(columns.join()).eq('id_sekolah', idSekolah));
  return rows[0] as unknown as StoredSettings | undefined;
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

function settingsInForce(
  request: RaporRequest,
  stored: StoredSettings | undefined,
  kop: MasterKopConfig,
): RaporSettings {
  const { user, bobotConfig, customTpConfig, tpMode, ptsConfig } = request;
  const school = user.id_sekolah;
  const bobot = normalizeBobotConfig(isObject(stored?.bobot_nilai) ? stored.bobot_nilai : bobotConfig);
  const pts = normalizePtsConfig(isObject(stored?.rapor_pts) ? stored.rapor_pts : ptsConfig);
  const storedTp = isObject(stored?.tp_kurmer) ? (stored.tp_kurmer as CustomTpConfig) : undefined;
  if (isObject(stored?.bobot_nilai)) writeDeviceCopy(ERAPORT_BOBOT_STORAGE_KEY, school, bobot);
  if (isObject(stored?.rapor_pts)) writeDeviceCopy(ERAPORT_PTS_STORAGE_KEY, school, pts);
  if (storedTp) writeDeviceCopy(ERAPORT_TP_STORAGE_KEY, school, storedTp);
  if (stored?.tp_kurmer_mode)
    writeDeviceCopy(ERAPORT_TP_MODE_STORAGE_KEY, school, normalizeTpMode(stored.tp_kurmer_mode));
  return {
    bobot,
    kkmMap: stored?.kkm ? readKkmMap(stored.kkm) : (user.kkm_map ?? {}),
    pts,
    tp: storedTp ?? customTpConfig,
    tpMode: normalizeTpMode(stored?.tp_kurmer_mode ?? tpMode),
    kop,
  };
}

/** Who led each class, and his number. Without them every card would bear the name of whoever prints it. */
async function readPeople({ idSekolah, tahunAjaran, semester }: SchoolPeriod) {
  const period = { p_id_sekolah: idSekolah, p_tahun_ajaran: tahunAjaran, p_semester: semester };
  const staff = supabase.from('pegawai').select('nama,nip_nik').eq('id_sekolah', idSekolah);
  const replies = await Promise.all([
    supabaseFetchAll(supabase.rpc('wali_periode', period, READING).order('kelas')),
    supabaseFetchAll(staff.order('nama').order('id')),
  ]);
  const teachers = new Map(rowsOf(replies[0]).map(teacher => [teacher.kelas, teacher]));
  return {
    teacherOf: (kelas: string | null) => teachers.get(plainName(kelas)),
    numberOf: byPersonName(rowsOf(replies[1]).map(({ nama, nip_nik }) => [nama, nip_nik] as const)),
  };
}

const COUNTED = ['sakit', 'izin', 'alpha'] as const;

/** A recap that names no absences takes them from the lessons. */
function recapWithAbsences(
  recap: SemesterReportRecap | undefined,
  absences: KehadiranRapor | undefined,
): RaporRecap {
  const details = (isObject(recap?.detail_mapel) ? recap.detail_mapel : {}) as RaporRecap;
  if (COUNTED.some(key => key in details)) return { ...details };
  return {
    ...details,
    sakit: absences?.sakit ?? 0,
    izin: absences?.izin ?? 0,
    alpha: absences?.alpha ?? 0,
  };
}

/**
 * Reads and puts together the report cards of a batch. All that stands on a card is read whole or this throws; each
 * call makes new document ids.
 */
export async function loadRaporData(request: RaporRequest): Promise<RaporData> {
  const { students, user, selectedSemester, selectedTahun, kurikulum } = request;
  const { id_sekolah } = user;
  const period: SchoolPeriod = {
    idSekolah: id_sekolah,
    tahunAjaran: selectedTahun,
    semester: selectedSemester,
  };
  const nis = students.map(student => student.nis);
  const [kop, people, members, stored, isClosed, { scores, archive }, recaps, absences] = await Promise.all([
    // The device may still show the letterhead of a principal who has left.
    loadMasterKopConfig(id_sekolah),
    readPeople(period),
    readMembers(period, nis),
    readSettings(id_sekolah),
    readIsClosed(period),
    readGradeBook(period, nis),
    readRecaps(period, nis),
    readAbsences(period, nis),
  ]);
  const settings = settingsInForce(request, stored, kop);
  const isPast =
    isClosed ||
    (!!stored?.tahun_ajaran &&
      !!stored.semester &&
      (stored.tahun_ajaran !== selectedTahun || stored.semester !== selectedSemester));

  const made = await Promise.all(
    students.map(async (listed): Promise<[ReportCardPageData, ReportPrintLog]> => {
      const student = { ...listed, ...members.get(listed.nis) };
      const { kelas } = student;
      // By now the class may have another teacher.
      const archived = isPast ? archive.get(student.nis)?.wali_kelas : null;
      const teacher = people.teacherOf(kelas);
      // An archive keeps the name as it was written then.
      const isNamed = teacher && (!archived || archived === teacher.sebutan);
      const waliKelasNama = (isNamed ? teacher.nama : archived) || user.nama || 'Wali Kelas';
      const waliKelasNip = validNipOrEmpty((isNamed && teacher.nip_nik) || people.numberOf(waliKelasNama));
      const hash = await computeDataHash(student.nis, selectedSemester, selectedTahun, id_sekolah);
      // Nobody can work out this address: the public check shows the marks for it, and not for the code.
      const id_dokumen = randomUuid();
      return [
        {
          student,
          nilai: computeMapelScores(scores.get(student.nis), kurikulum, settings.bobot),
          rekap: recapWithAbsences(recaps.get(student.nis), absences.get(student.nis)),
          hash,
          qrUrl: publicAddress(`/validasi/${id_dokumen}`),
          waliKelasNama,
          waliKelasNip,
        },
        {
          id_dokumen,
          id_sekolah,
          nis_siswa: student.nis,
          nama_siswa: student.nama,
          semester: selectedSemester,
          tahun_ajaran: selectedTahun,
          data_hash: hash,
          dicetak_oleh: user.nama,
          status_valid: true,
        },
      ];
    }),
  );
  return {
    cards: made.map(([card]) => card),
    settings,
    otherAbsences: made.flatMap(([{ student }]) => {
      const { nis, nama } = student;
      const note = otherAbsences(recaps.get(nis), absences.get(nis));
      return note ? [{ nis, nama, note }] : [];
    }),
    records: made.map(([, record]) => record),
  };
}
