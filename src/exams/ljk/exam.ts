import type { Database, Json } from '@/core/backend/database.types';
import type { AcademicPeriod } from '@/core/lib/period';
import { subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';
import { DEFAULT_GRID_CONFIG, defaultColumnsFor, overlayGridConfigs } from '../engine/layout';
import { scoreAnswers } from '../engine/score';
import type { AnswerMap, GridConfig, TemplateMode } from '../engine/types';

type Tables = Database['public']['Tables'];

/** An exam package: whom it is for, how its sheet looks and what is right. */
export type AnswerSheetExam = Tables['ljk_ujian']['Row'];
/** What one student's sheet of an exam says. */
export type AnswerSheetResult = Tables['ljk_hasil']['Row'];

/** What changes in an exam: of its key and its grid only the entries given, and null takes one away. */
export type ExamChange = Partial<
  Omit<AnswerSheetExam, 'id' | 'id_sekolah' | 'pembuat_username' | 'created_at'>
>;

/** Whether an exam belongs to a semester. One that names none is shown in each, and never lost. */
export const isExamOf =
  ({ tahun_ajaran, semester }: AcademicPeriod) =>
  (exam: Pick<AnswerSheetExam, 'tahun_ajaran' | 'semester'>): boolean =>
    !exam.tahun_ajaran || (exam.tahun_ajaran === tahun_ajaran && exam.semester === semester);

const merged = (entries: Json | undefined, changes: Json | undefined) =>
  Object.fromEntries(
    Object.entries({ ...(entries as object | null), ...(changes as object | null) }).filter(
      ([, value]) => value !== null,
    ),
  ) as Json;

/** The exam as the backend will have it after the change. */
export const withChange = (exam: AnswerSheetExam, change: ExamChange): AnswerSheetExam => ({
  ...exam,
  ...change,
  kunci_jawaban: merged(exam.kunci_jawaban, change.kunci_jawaban),
  grid_config: merged(exam.grid_config, change.grid_config),
});

/** How an exam's answers are arranged, and the classes that sit it. */
export type ExamGrid = GridConfig & { targetClasses: string[] };

/** The names without blanks and repeats, in the order given. */
export const uniqueNames = (names: readonly unknown[]): string[] => [
  ...new Set(names.map(name => String(name ?? '').trim()).filter(Boolean)),
];

const storedGrid = (exam: Pick<AnswerSheetExam, 'grid_config'>) =>
  (exam.grid_config ?? {}) as Partial<ExamGrid>;

export const templateModeOf = (exam: Pick<AnswerSheetExam, 'template_mode'> | null): TemplateMode =>
  exam?.template_mode === 'external_grid' ? 'external_grid' : 'tavinelo_qr';

export function getUjianTargetClasses(
  exam: Pick<AnswerSheetExam, 'grid_config' | 'kelas'> | null | undefined,
): string[] {
  if (!exam) return [];
  const { targetClasses } = storedGrid(exam);
  const named = Array.isArray(targetClasses) ? uniqueNames(targetClasses) : [];
  return named.length > 0 ? named : uniqueNames([exam.kelas]);
}

const LABEL_LENGTH = 50;

/** The classes as one short text, which the exam is listed under. */
export function formatKelasLabel(classes: readonly string[]): string {
  const names = uniqueNames(classes);
  const all = names.join(', ');
  if (names.length > 1 && all.length > LABEL_LENGTH)
    return `${names[0]} +${names.length - 1} kelas`.slice(0, LABEL_LENGTH);
  return all.slice(0, LABEL_LENGTH) || 'X-1';
}

type Shaped = Pick<AnswerSheetExam, 'grid_config' | 'jumlah_soal'>;

/** Columns and rows of the answers: as stored, else as the system's own sheet has them. */
export function computeGridSize(exam: Shaped): { cols: number; rows: number } {
  const { columns, rowsPerCol } = storedGrid(exam);
  const cols = columns || defaultColumnsFor(exam.jumlah_soal);
  return { cols, rows: rowsPerCol || Math.ceil(exam.jumlah_soal / cols) };
}

/** The exam's arrangement, complete: what isn't stored takes its default. */
export function gridOf(exam: Shaped & Pick<AnswerSheetExam, 'opsi_jawaban'>): GridConfig {
  const { cols, rows } = computeGridSize(exam);
  const stored = overlayGridConfigs(storedGrid(exam));
  return {
    ...DEFAULT_GRID_CONFIG,
    ...stored,
    columns: cols,
    rowsPerCol: rows,
    optionCount: exam.opsi_jawaban,
  };
}

/** "UH 1 Matematika • 20 Soal (2×10) • X-1, X-2" */
export function formatUjianOption(exam: AnswerSheetExam): string {
  const { cols, rows } = computeGridSize(exam);
  const classes = getUjianTargetClasses(exam);
  const named =
    classes.length > 2
      ? `${classes.length} Kls (${classes[0]}–${classes.at(-1)})`
      : classes.join(', ') || exam.kelas;
  return `${exam.judul} • ${exam.jumlah_soal} Soal (${cols}×${rows}) • ${named}`;
}

/** Which evaluation in the book of grades an exam's scores belong to. */
export const evaluationKey = (
  exam: Pick<AnswerSheetExam, 'mapel' | 'jenis_evaluasi' | 'tahun_ajaran' | 'semester'>,
): string =>
  JSON.stringify([subjectKey(exam.mapel), plain(exam.jenis_evaluasi), exam.tahun_ajaran, exam.semester]);

/** Who has no name in the lists: a sheet that was only tried out. */
export const TEST_PARTICIPANT = 'Peserta Uji Scan';

/** A sheet that was drawn by the system, or belongs to nobody: its score is no grade. */
export const isTrial = ({ metode_scan, nama_siswa }: Pick<AnswerSheetResult, 'metode_scan' | 'nama_siswa'>) =>
  metode_scan === 'omr_simulation' || nama_siswa === TEST_PARTICIPANT;

/**
 * Results by the key as it is now: it may be corrected after scanning, and what a sheet scores follows from its answers.
 * Another score than the stored one hasn't reached the book of grades.
 */
export const scoredAnew = (
  exam: AnswerSheetExam,
  results: readonly AnswerSheetResult[],
): AnswerSheetResult[] =>
  results.map(result => {
    const { benar, salah, kosong, skorAkhir } = scoreAnswers((result.jawaban_siswa ?? {}) as AnswerMap, exam);
    return {
      ...result,
      jumlah_benar: benar,
      jumlah_salah: salah,
      jumlah_kosong: kosong,
      skor_akhir: skorAkhir,
      is_synced_nilai: result.is_synced_nilai && skorAkhir === Number(result.skor_akhir),
    };
  });

const METHODS: readonly (readonly [words: RegExp, label: string, short: string])[] = [
  [/^$/, 'OMR', 'OMR'],
  [/simulat/, 'Simulasi', 'Simulasi'],
  [/upload|photo|foto/, 'Foto LJK', 'Foto'],
  [/qr/, 'Auto QR', 'QR'],
  [/manual/, 'Manual', 'Manual'],
  [/camera|auto/, 'Kamera Live', 'Kamera'],
];

const methodOf = (method: string | null) => {
  const name = plain(method);
  return METHODS.find(([words]) => words.test(name));
};

/** How a sheet was read, in words. */
export const scanMethodLabel = (method: string | null) => methodOf(method)?.[1] ?? method;
export const scanMethodShortLabel = (method: string | null) => methodOf(method)?.[2] ?? method;
