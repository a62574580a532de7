import type { MapelScores } from '@/grades/shared/bobotUtils';
import { generateCatatanWaliKelas } from '../rules/deskripsiRapor';
import type { PtsConfig } from '../rules/ptsConfig';
import { reportGrade, resolveKkmRapor } from '../rules/scores';
import { detectJenjang, type Jenjang } from '../shared/jenjangRaporUtils';
import { isMapelPilihan, sortMapelRapor } from '../shared/mapelRapor';
import type { RaporRecap, RaporRequest, RaporSettings, ReportCardPageData } from './loadRaporData';

/** The report in mid-semester, or the one at its end. */
export type RaporMode = 'PTS' | 'SEMESTER';

/** What the print screen lets people choose; the same for all cards of a batch. */
export interface CardView {
  mode: RaporMode;
  format: PtsConfig['format'];
  jenjang: 'AUTO' | Jenjang;
  /** Place and day of signing. */
  tanggal: string;
  /** Wins over the school's pass marks. */
  kkm: number | null;
  withEkskul: boolean;
  withTtd: boolean;
}

export type CardContext = Pick<RaporRequest, 'user' | 'selectedSemester' | 'selectedTahun' | 'kurikulum'> & {
  settings: RaporSettings;
};

/** Classes of several levels may be printed together: each card finds its own. */
export function levelOfCard(
  { student }: ReportCardPageData,
  { user, settings }: CardContext,
  chosen: CardView['jenjang'],
): Jenjang {
  if (chosen !== 'AUTO') return chosen;
  const school = settings.kop.namaSekolah || user.nama_sekolah;
  return detectJenjang(student.kelas, school, user.id_sekolah || student.id_sekolah);
}

export interface SubjectRow {
  mapel: string;
  scores: MapelScores;
  /** The grade of this report. */
  nilai: number;
  kkm: number;
}

/** The subjects of a card in their order, with the grade that this report shows. */
export function subjectRows(
  { nilai, student }: ReportCardPageData,
  { kkmMap, pts }: RaporSettings,
  jenjang: Jenjang,
  { mode, kkm: override }: Pick<CardView, 'mode' | 'kkm'>,
): SubjectRow[] {
  return sortMapelRapor(nilai, pts.urutanMapel).map(scores => ({
    mapel: scores.mapel,
    scores,
    nilai: reportGrade(scores, mode, pts.sumberNilai),
    kkm: resolveKkmRapor(scores.mapel, jenjang, student.kelas, { kkmMap, override }),
  }));
}

export interface SubjectGroup {
  title: string | null;
  rows: SubjectRow[];
}

/** Upper secondary schools list the subjects that students choose apart. */
export function groupSubjects(rows: SubjectRow[], jenjang: Jenjang): SubjectGroup[] {
  const chosen = rows.filter(({ mapel }) => isMapelPilihan(mapel));
  if (jenjang !== 'SMA' || chosen.length === 0) return [{ title: null, rows }];
  return [
    { title: 'A. Mata Pelajaran Umum', rows: rows.filter(({ mapel }) => !isMapelPilihan(mapel)) },
    { title: 'B. Mata Pelajaran Pilihan / Peminatan', rows: chosen },
  ].filter(group => group.rows.length > 0);
}

/** The homeroom teacher's own words, else a note that fits the marks. */
export function homeroomNote(
  rekap: RaporRecap,
  rows: readonly SubjectRow[],
  jenjang: Jenjang,
  mode: RaporMode,
): string {
  const isDivided = 'catatan_pts' in rekap || 'catatan_semester' in rekap;
  const written = isDivided ? rekap[mode === 'PTS' ? 'catatan_pts' : 'catatan_semester'] : rekap.catatan;
  if (written?.trim()) return written;
  return generateCatatanWaliKelas({
    nilaiList: rows.map(({ nilai, kkm }) => ({ nilai_akhir: nilai, kkm })),
    alpha: Number(rekap.alpha) || 0,
    jenjang,
    tipeRapor: mode,
  });
}

/** Activities beside the lessons; older recaps had room for two, and Scouting was everybody's. */
export function activitiesOf(rekap: RaporRecap): { nama: string; predikat: string; keterangan: string }[] {
  const listed = Array.isArray(rekap.ekskul_list) ? rekap.ekskul_list : [];
  const older = [
    { nama: rekap.ekskul_1_nama || 'Pramuka', predikat: rekap.ekskul_1_nilai },
    { nama: rekap.ekskul_2_nama, predikat: rekap.ekskul_2_nilai },
  ];
  const activities: { nama?: string | null; predikat?: string | null; keterangan?: string }[] =
    listed.length > 0 ? listed : older;
  return activities
    .filter(({ nama }) => nama?.trim())
    .map(({ nama, predikat, keterangan }) => ({
      nama: nama!,
      predikat: predikat || 'Baik',
      keterangan: keterangan?.trim() ?? '',
    }));
}

export const achievementsOf = ({ prestasi_list: list }: RaporRecap) =>
  (Array.isArray(list) ? list : []).filter(({ jenis, keterangan }) => jenis?.trim() || keterangan?.trim());

/** Whether the card says who moves up: that of the school year's end alone. */
export const isYearEnd = (mode: RaporMode, semester: string) => mode === 'SEMESTER' && semester === 'Genap';

/** Whether the student moves up, once somebody has decided it. */
export const decisionOf = ({ keputusan_akhir }: RaporRecap, mode: RaporMode, semester: string) =>
  (isYearEnd(mode, semester) && keputusan_akhir?.trim()) || null;
