import { computeNilaiAkhirMap, type ScoredRow } from '@/grades/shared/bobotUtils';
import type { KehadiranRapor } from '@/grades/shared/eraportUtils';
import { meanOf } from './means';

/** What a student's grades come to on the report card at the end of the semester. */
export const reportAverage = (
  rows: readonly ScoredRow[] | undefined,
  kurikulum: string,
  bobotConfig: unknown,
  decimals = 2,
): number => meanOf(Object.values(computeNilaiAkhirMap(rows, kurikulum, bobotConfig)), decimals);

export interface Ekskul {
  nama: string;
  predikat: string;
  keterangan: string;
}

export interface Prestasi {
  jenis: string;
  keterangan: string;
}

/** What stands on a report card beside the grades, as the recap stores it. */
export interface RecapDetails {
  sakit: number;
  izin: number;
  alpha: number;
  catatan_pts: string;
  catatan_semester: string;
  /** For readers that know one note only. */
  catatan: string;
  ekskul_list: Ekskul[];
  ekskul_1_nama: string;
  ekskul_1_nilai: string;
  ekskul_2_nama: string;
  ekskul_2_nilai: string;
  prestasi_list: Prestasi[];
  sikap_spiritual: string;
  sikap_sosial: string;
  p5_notes: string;
  keputusan_akhir: string;
}

export interface StoredRecap {
  rata_rata: number;
  detail_mapel: unknown;
}

/** The stored details; older rows lack some, and may hold anything. */
export const detailsOf = (recap: StoredRecap | undefined): Partial<Record<keyof RecapDetails, unknown>> =>
  recap && typeof recap.detail_mapel === 'object' && recap.detail_mapel !== null ? recap.detail_mapel : {};

/** What was decided for each student at the year's end stays; nobody is promoted because a class was synchronised. */
export const KEEP_DECISION = '__KEEP__';

const DAYS = ['sakit', 'izin', 'alpha'] as const;

const describeDays = (counted: Partial<Record<(typeof DAYS)[number], unknown>>): string =>
  DAYS.map(key => `${days(counted[key])}${key[0]!.toUpperCase()}`).join(' / ');

/**
 * Where a recap names other days of absence than the lessons know by now: both, in a few letters. A child of whom the
 * lessons know nothing has those that somebody entered.
 */
export function otherAbsences(
  recap: StoredRecap | undefined,
  counted: KehadiranRapor | undefined,
): string | null {
  const details = detailsOf(recap);
  if (!counted || !DAYS.some(key => key in details)) return null;
  const [own, lessons] = [describeDays(details), describeDays(counted)];
  return own === lessons ? null : `${own} → ${lessons}`;
}

/** A student's details after the class was synchronised: what was written by hand stays, and what no lesson knows. */
export function syncedDetails(
  recap: StoredRecap | undefined,
  absences: KehadiranRapor | undefined,
  decision: string,
) {
  const details = detailsOf(recap);
  const { sakit, izin, alpha } = absences ?? details;
  return {
    ...details,
    sakit: days(sakit),
    izin: days(izin),
    alpha: days(alpha),
    ...(decision !== KEEP_DECISION && { keputusan_akhir: decision }),
  };
}

/** What the editor holds. */
export type RecapForm = Pick<
  RecapDetails,
  | 'sakit'
  | 'izin'
  | 'alpha'
  | 'catatan_pts'
  | 'catatan_semester'
  | 'ekskul_list'
  | 'prestasi_list'
  | 'sikap_spiritual'
  | 'sikap_sosial'
  | 'p5_notes'
  | 'keputusan_akhir'
>;

const text = (value: unknown, fallback = ''): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) || fallback : fallback;
const days = (value: unknown): number => Math.max(0, Math.trunc(Number(value)) || 0);
const listOf = (value: unknown) => (Array.isArray(value) ? (value as Record<string, unknown>[]) : []);

const USUAL_EKSKUL: Ekskul = { nama: 'Pramuka', predikat: 'B', keterangan: '' };

function readEkskul(details: ReturnType<typeof detailsOf>): Ekskul[] {
  const list = listOf(details.ekskul_list).map(entry => ({
    nama: text(entry?.nama),
    predikat: text(entry?.predikat, 'B'),
    keterangan: text(entry?.keterangan),
  }));
  if (list.length > 0) return list;
  const first = {
    ...USUAL_EKSKUL,
    nama: text(details.ekskul_1_nama, USUAL_EKSKUL.nama),
    predikat: text(details.ekskul_1_nilai, 'B'),
  };
  const second = text(details.ekskul_2_nama);
  return second
    ? [first, { nama: second, predikat: text(details.ekskul_2_nilai, 'B'), keterangan: '' }]
    : [first];
}

/** The editor's first state: what is stored, else what a teacher would begin with. */
export function recapForm(recap: StoredRecap | undefined, absences: KehadiranRapor | undefined): RecapForm {
  if (!recap)
    return {
      sakit: days(absences?.sakit),
      izin: days(absences?.izin),
      alpha: days(absences?.alpha),
      catatan_pts: '',
      catatan_semester: '',
      ekskul_list: [USUAL_EKSKUL],
      prestasi_list: [],
      sikap_spiritual: 'Baik',
      sikap_sosial: 'Baik',
      p5_notes: 'Menunjukkan pemahaman yang baik terkait gotong royong dan kebhinekaan global.',
      keputusan_akhir: '',
    };
  const details = detailsOf(recap);
  // A recap that says nothing of absences leaves them to the lessons, on the card as here.
  const hasDays = DAYS.some(key => key in details);
  const { sakit, izin, alpha } = hasDays || !absences ? details : absences;
  return {
    sakit: days(sakit),
    izin: days(izin),
    alpha: days(alpha),
    catatan_pts: text(details.catatan_pts),
    catatan_semester: text(details.catatan_semester) || text(details.catatan),
    ekskul_list: readEkskul(details),
    prestasi_list: listOf(details.prestasi_list).map(entry => ({
      jenis: text(entry?.jenis),
      keterangan: text(entry?.keterangan),
    })),
    sikap_spiritual: text(details.sikap_spiritual, 'Baik'),
    sikap_sosial: text(details.sikap_sosial, 'Baik'),
    p5_notes: text(details.p5_notes, 'Menunjukkan pemahaman yang baik terkait gotong royong.'),
    keputusan_akhir: text(details.keputusan_akhir),
  };
}

/** What is stored of the editor's state: activities need a name, achievements a word. */
export function recapDetails(form: RecapForm): RecapDetails {
  const ekskul_list = form.ekskul_list.filter(({ nama }) => nama.trim());
  const [first, second] = ekskul_list;
  return {
    ...form,
    catatan: form.catatan_semester,
    ekskul_list,
    ekskul_1_nama: first?.nama ?? '',
    ekskul_1_nilai: first?.predikat ?? '',
    ekskul_2_nama: second?.nama ?? '',
    ekskul_2_nilai: second?.predikat ?? '',
    prestasi_list: form.prestasi_list.filter(({ jenis, keterangan }) => `${jenis}${keterangan}`.trim()),
  };
}
