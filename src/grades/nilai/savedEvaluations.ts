import { compareNatural, plain } from '@/core/lib/text';

interface StoredScore {
  id: string;
  nis: string | null;
  nama: string | null;
  jenis: string | null;
  skor: number | null;
  tanggal: string | null;
}

export interface SavedScore {
  id: string;
  nis: string;
  nama: string;
  /** Null for whoever still has to sit the test. */
  skor: number | null;
  tanggal: string;
}

/** One evaluation of a class, subject and period that has scores already. */
export interface SavedEvaluation {
  jenis: string;
  rows: SavedScore[];
  count: number;
  avg: number;
  lastDate: string;
  /** Of another class: some students have brought their scores along. */
  isForeign?: boolean;
}

const oneDecimal = (value: number) => Math.round(value * 10 + 1e-9) / 10;

/** The mean to one decimal; 0 without scores. */
export const meanScore = (scores: readonly number[]): number =>
  scores.length > 0 ? oneDecimal(scores.reduce((sum, score) => sum + score, 0) / scores.length) : 0;

/** Scores by evaluation, in the order in which the evaluations first appear. */
export function groupEvaluations(stored: readonly StoredScore[]): SavedEvaluation[] {
  const groups = new Map<string, SavedScore[]>();
  for (const { id, nis, nama, jenis, skor, tanggal } of stored) {
    const name = jenis?.trim() || 'Ujian';
    const rows = groups.get(name) ?? [];
    rows.push({ id, nis: nis ?? '', nama: nama || 'Siswa', skor, tanggal: tanggal ?? '' });
    groups.set(name, rows);
  }
  return [...groups].map(([jenis, group]) => {
    const rows = group.sort((a, b) => compareNatural(a.nama, b.nama));
    return {
      jenis,
      rows,
      count: rows.length,
      avg: meanScore(rows.flatMap(({ skor }) => skor ?? [])),
      lastDate: rows.find(({ tanggal }) => tanggal)?.tanggal ?? '',
    };
  });
}

export const isSameName = (a: string, b: string): boolean => plain(a) === plain(b);

/** The saved evaluation that a typed name means, whatever the case of its letters. */
export const findSavedEvaluation = <Evaluation extends Pick<SavedEvaluation, 'jenis'>>(
  saved: readonly Evaluation[],
  jenis: string,
): Evaluation | undefined =>
  saved.find(evaluation => evaluation.jenis === jenis.trim()) ??
  saved.find(evaluation => isSameName(evaluation.jenis, jenis));

/** A free name after the one that is taken: "UH 1 2". */
export function nextFreeName(saved: readonly Pick<SavedEvaluation, 'jenis'>[], taken: string): string {
  let number = 2;
  while (findSavedEvaluation(saved, `${taken} ${number}`)) number++;
  return `${taken} ${number}`;
}
