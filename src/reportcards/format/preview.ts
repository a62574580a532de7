/*
 * Works out what mid-term and final marks a fixed set of example grades would get under a school's
 * weights, curriculum and chosen source of marks. The weights are normalised first, then the
 * sample is put into the configured subject order, and from each row come two marks and a label
 * for both. The sample is constant, so a change in the result comes from the arguments.
 */
import { normalizeBobotConfig } from '@/grades/shared/bobotUtils';
import { getPredikatLabel } from '../rules/deskripsiRapor';
import type { PtsConfig } from '../rules/ptsConfig';
import { sortMapelRapor } from '../shared/mapelRapor';

interface SampleRow {
  mapel: string;
  formatif: number;
  sumatif: number;
  pts_murni: number;
  rata_all: number;
  deskripsi: string;
}

const row = (
  mapel: string,
  [formatif, sumatif, pts_murni, rata_all]: [number, number, number, number],
  deskripsi: string,
): SampleRow => ({ mapel, formatif, sumatif, pts_murni, rata_all, deskripsi });

/** Grades of a student who doesn't exist, to show what a choice does to a report card. */
export const PTS_PREVIEW_SAMPLE: readonly SampleRow[] = [
  row('IPAS', [80, 84, 84, 82], 'Menunjukkan penguasaan yang baik dalam memahami konsep IPAS.'),
  row(
    'Matematika',
    [84, 89, 89, 87],
    'Menunjukkan penguasaan yang baik dalam operasi bilangan dan pemecahan masalah.',
  ),
  row(
    'Bahasa Indonesia',
    [88, 92, 92, 90],
    'Menunjukkan penguasaan yang sangat baik dalam membaca dan menyusun teks.',
  ),
  row(
    'Bahasa Inggris',
    [92, 96, 96, 94],
    'Menunjukkan penguasaan yang sangat baik dalam kosakata dan percakapan dasar.',
  ),
  row(
    'Pendidikan Pancasila',
    [86, 90, 90, 88],
    'Menunjukkan penguasaan yang baik dalam menerapkan nilai-nilai Pancasila.',
  ),
  row(
    'PJOK',
    [90, 92, 92, 91],
    'Menunjukkan penguasaan yang sangat baik dalam aktivitas gerak dan kebugaran.',
  ),
  row('Seni Rupa', [80, 82, 82, 81], 'Menunjukkan penguasaan yang baik dalam berkarya seni rupa dasar.'),
  row(
    'Pendidikan Agama Islam',
    [86, 78, 78, 82],
    'Cukup memahami materi ibadah harian, perlu latihan konsisten.',
  ),
  row(
    "Al-Qur'an Hadis",
    [92, 95, 95, 94],
    'Menunjukkan penguasaan yang sangat baik dalam membaca surah pendek.',
  ),
  row('Fikih', [88, 92, 92, 90], 'Menunjukkan penguasaan yang sangat baik dalam memahami tata cara bersuci.'),
];

const LARGEST = 100;

/** The sample's grades as the school would have them. */
export function previewRows(config: PtsConfig, bobotConfig: unknown, kurikulum: string) {
  const { pts, semester } = normalizeBobotConfig(bobotConfig);
  const isK13 = kurikulum === 'K13';
  // Weights are percentages and are not rescaled here, so the parts of one call have to add up to
  // 100. For example, 80 at 40 and 84 at 60 give 82.4, which rounds to 82.
  const weigh = (...parts: [value: number, weight: number][]) =>
    Math.round(parts.reduce((sum, [value, weight]) => sum + value * weight, 0) / 100);
  return sortMapelRapor(PTS_PREVIEW_SAMPLE, config.urutanMapel).map(sample => {
    const { formatif, sumatif, pts_murni, rata_all } = sample;
    // In the sample, `sumatif` equals `pts_murni` in each row, so the two curricula differ here
    // through their weights alone.
    const bobot = isK13
      ? weigh([formatif, pts.k13.uh], [pts_murni, pts.k13.pts])
      : weigh([formatif, pts.merdeka.formatif], [sumatif, pts.merdeka.sumatif]);
    // The keys have to match the values of `sumberNilai`, which picks one of the three marks.
    const tengah = { bobot, pts_murni, rata_rata: rata_all }[config.sumberNilai];
    // The sample holds no final test, so one is made from the mid-term mark plus two: 84 becomes
    // 86, and 99 would stop at 100.
    const finalTest = Math.min(LARGEST, pts_murni + 2);
    // K13 weighs three separate marks, while the other branch starts from the ready average
    // `rata_all`. With weights of 50 and 50, IPAS gets (82 + 86) / 2 = 84.
    const akhir = isK13
      ? weigh([formatif, semester.k13.uh], [pts_murni, semester.k13.pts], [finalTest, semester.k13.pas])
      : weigh([rata_all, semester.merdeka.sumatif], [finalTest, semester.merdeka.sas]);
    return {
      ...sample,
      tengah,
      akhir,
      predikatTengah: getPredikatLabel(tengah, config.predikat),
      predikatAkhir: getPredikatLabel(akhir, config.predikat),
    };
  });
}
