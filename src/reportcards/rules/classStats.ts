/*
 * Turns the scores of a group of students into figures by student, by subject and by need for
 * attention. `computeEraportStats` goes through the students once: it drops rows without a usable
 * score, has one grade per subject computed from the rest, and adds those grades to a map shared
 * by all students. The subject figures can be taken from that map only after the last student,
 * when its lists are complete. `attentionFor` gives a student at most one reason.
 */
import { type SubjectKey, subjectKey } from '@/core/lib/subjects';
import type { KkmMap } from '@/core/session/sessionRecord';
import { computeNilaiAkhirMap, type ScoredRow } from '@/grades/shared/bobotUtils';
import { kkmForClass } from '@/grades/shared/kkm';
import { showNumber } from '@/ui/numbers';
import { meanOf } from './means';

export interface ListedStudent {
  nis: string;
  nisn?: string | null;
  nama: string;
  kelas: string | null;
  jk?: string | null;
}

export type Completeness = 'Lengkap' | 'Belum Lengkap' | 'Belum Ada Nilai';

export interface StudentFigure extends Pick<ListedStudent, 'nis' | 'nisn' | 'nama' | 'kelas'> {
  jenisKelamin: string | null;
  rataRata: number;
  /** Scores, not subjects. */
  jumlahNilai: number;
  status: Completeness;
}

export interface SubjectFigure {
  mapel: string;
  rataRata: number;
  tertinggi: number;
  terendah: number;
  jumlahSiswa: number;
  tuntasPersen: number;
}

export interface AttentionFigure {
  nis: string;
  nama: string;
  kelas: string | null;
  rataRata: number;
  kategori: 'Nilai di Bawah Standar' | 'Belum Ada Nilai' | 'Mapel Kritis';
  alasan: string;
  rekomendasi: string;
}

/** The figures of a class, or of the whole school, in one semester. */
export interface EraportStats {
  totalSiswa: number;
  rataRata: number;
  /** Null while nobody has a mark: nothing is known of anybody yet. */
  perhatian: number | null;
  detailSiswa: StudentFigure[];
  detailMapel: SubjectFigure[];
  detailAtensi: AttentionFigure[];
}

/**
 * Compared with the number of scores in all subjects together, so five marks in a single subject
 * are enough.
 */
const COMPLETE_FROM = 5;

/**
 * Blank has to be ruled out first, because `Number('')` is 0 and would pass for a real score. A
 * number written as text counts.
 */
export const hasScore = ({ skor }: ScoredRow): boolean =>
  String(skor ?? '').trim() !== '' && Number.isFinite(Number(skor));

type Attention = Pick<AttentionFigure, 'kategori' | 'alasan' | 'rekomendasi'>;

/**
 * The first case that fits wins, so the order is the order of urgency: a student whose average is
 * too low is not listed again for single subjects. Null means that nothing is wrong.
 */
function attentionFor(
  count: number,
  average: number,
  classKkm: number,
  below: readonly string[],
): Attention | null {
  if (count === 0)
    return {
      kategori: 'Belum Ada Nilai',
      alasan: 'Belum ada nilai yang diinput guru untuk semester ini.',
      rekomendasi: 'Koordinasikan dengan guru pengampu mata pelajaran untuk penginputan nilai.',
    };
  if (average < classKkm)
    return {
      kategori: 'Nilai di Bawah Standar',
      alasan: `Nilai rata-rata capaian (${showNumber(average)}) berada di bawah standar ketuntasan (KKM ${classKkm}).`,
      rekomendasi: 'Jadwalkan program remedial atau bimbingan khusus wali kelas & BK.',
    };
  if (below.length === 0) return null;
  return {
    kategori: 'Mapel Kritis',
    alasan: `Terdapat nilai belum tuntas KKM pada mata pelajaran: ${below.join(', ')}.`,
    rekomendasi: 'Fokuskan pendampingan pada mata pelajaran yang belum tuntas tersebut.',
  };
}

export interface Grading {
  kurikulum: string;
  bobotConfig: unknown;
  kkmMap: KkmMap;
}

export function computeEraportStats(
  students: readonly ListedStudent[],
  scores: ReadonlyMap<string, readonly ScoredRow[]>,
  { kurikulum, bobotConfig, kkmMap }: Grading,
): EraportStats {
  // Filled while the students are mapped. Spellings that share a `subjectKey` become one subject,
  // shown under the spelling met first.
  const subjects = new Map<SubjectKey, { mapel: string; grades: number[]; passed: number }>();
  const detailAtensi: AttentionFigure[] = [];
  // On a semester's first days nobody has a mark: that is no reason to look after anybody.
  const hasBegun = students.some(({ nis }) => scores.get(nis)?.some(hasScore));
  const detailSiswa = students.map(({ nis, nisn, nama, kelas, jk }): StudentFigure => {
    const rows = (scores.get(nis) ?? []).filter(hasScore);
    // A row may stand for several scores by its `banyak`, and counts as one without it. The sum is
    // rounded to show a whole number.
    const count = Math.round(rows.reduce((sum, { banyak = 1 }) => sum + banyak, 0));
    const grades = Object.entries(computeNilaiAkhirMap(rows, kurikulum, bobotConfig));
    const rataRata = meanOf(
      grades.map(([, grade]) => grade),
      1,
    );
    const below: string[] = [];
    for (const [mapel, grade] of grades) {
      // The pass mark of this subject, while the student's average is measured further down
      // against that of the class alone. With 80 on average against 75, a student can still be
      // listed for Fisika (70/72).
      const kkm = kkmForClass(kelas, kkmMap, mapel);
      const subject = subjects.get(subjectKey(mapel)) ?? { mapel, grades: [], passed: 0 };
      subject.grades.push(grade);
      if (grade >= kkm) subject.passed++;
      else below.push(`${mapel} (${grade}/${kkm})`);
      subjects.set(subjectKey(mapel), subject);
    }
    // False before the first mark of anybody, so that nobody is listed then.
    const attention = hasBegun && attentionFor(count, rataRata, kkmForClass(kelas, kkmMap), below);
    if (attention) detailAtensi.push({ nis, nama, kelas, rataRata, ...attention });
    const status = count >= COMPLETE_FROM ? 'Lengkap' : count > 0 ? 'Belum Lengkap' : 'Belum Ada Nilai';
    return {
      nis,
      nisn: nisn || undefined,
      nama,
      kelas,
      jenisKelamin: jk ?? null,
      rataRata,
      jumlahNilai: count,
      status,
    };
  });
  // An entry is made only together with its first grade, so neither the division nor `Math.max`
  // and `Math.min` meet an empty list.
  const detailMapel = [...subjects.values()]
    .map(
      ({ mapel, grades, passed }): SubjectFigure => ({
        mapel,
        rataRata: meanOf(grades, 1),
        tertinggi: Math.max(...grades),
        terendah: Math.min(...grades),
        jumlahSiswa: grades.length,
        tuntasPersen: Math.round((passed / grades.length) * 100),
      }),
    )
    .sort((a, b) => b.rataRata - a.rataRata);
  // An average of 0 stands for a student without grades. Counted in, 85, 80, 60, 0 and 0 would
  // give 45 instead of 75.
  const averages = detailSiswa.map(student => student.rataRata).filter(average => average > 0);
  return {
    totalSiswa: students.length,
    rataRata: meanOf(averages, 1),
    perhatian: hasBegun ? detailAtensi.length : null,
    detailSiswa,
    detailMapel,
    detailAtensi,
  };
}
