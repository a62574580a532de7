/*
 * Makes the project rows of one school and the marks that its students received for them. Classes
 * are first split into the youngest grade and the rest, which decides who takes which project;
 * empty projects then drop out, and the remaining ones are marked student by student. Every draw
 * is keyed by student and project, so the marks of one class do not depend on those of another.
 */
import { addDays } from '../../src/core/lib/dates.ts';
import type { P5Project } from '../../src/p5/rules/capaian.ts';
import { P5_DIMENSIONS } from '../../src/p5/rules/reference.ts';
import { P5_SAMPLE_PROJECTS } from '../../src/p5/rules/samples.ts';
import { moment } from './clock.ts';
import { random, uuid } from './random.ts';
import type { Row, Rows } from './rows.ts';
import type { School } from './school.ts';

type Plan = Pick<P5Project, 'nama_projek' | 'tema' | 'deskripsi' | 'target_elemen' | 'target_ppra'>;

const MARKET_DAY: Plan = {
  nama_projek: 'Pasar Kreasi: Dari Ide Menjadi Usaha',
  tema: 'Kewirausahaan',
  deskripsi:
    'Peserta didik merancang produk sederhana, menghitung modal dan harga jual, lalu menjualnya pada hari pasar sekolah.',
  target_elemen: {
    mandiri: ['Regulasi diri: Menyusun rencana kerja dan menepatinya'],
    kreatif: ['Menghasilkan produk yang orisinal dan bermanfaat'],
  },
  target_ppra: [],
};

/**
 * The order of the samples counts: the first is marked in all its classes, the second only in
 * some. The cast asserts that there are at least two.
 */
const [WASTE, TRADITION] = P5_SAMPLE_PROJECTS as [P5Project, P5Project];

const NOTES = [
  'Berinisiatif membagi tugas dan mengajak teman yang pasif ikut berpendapat.',
  'Mulai berani menyampaikan gagasan di depan kelompok.',
  'Teliti mencatat hasil pengamatan. Perlu lebih percaya diri saat presentasi.',
];

/**
 * Two projects for the youngest classes and one for the others. The first is marked, the second only begun: in every
 * second class.
 */
export function p5Rows({ id_sekolah, plan, classes, staff, period, from, until }: School): Rows {
  // Classes of grade 0 or below take no part. With none above 0 the minimum is Infinity, no name
  // matches, and no project is made.
  const youngest = Math.min(...plan.kelas.map(({ tingkat }) => tingkat).filter(tingkat => tingkat > 0));
  const namesOf = (isYoung: boolean) =>
    plan.kelas
      .filter(({ tingkat }) => tingkat > 0 && (tingkat === youngest) === isYoung)
      .map(({ nama }) => nama);
  const projects = [
    { ...WASTE, kelas_target: namesOf(true), begun: false },
    { ...TRADITION, kelas_target: namesOf(true), begun: true },
    { ...MARKET_DAY, kelas_target: namesOf(false), begun: false },
  ].filter(({ kelas_target }) => kelas_target.length > 0);

  const p5_projek: Row<'p5_projek'>[] = [];
  const p5_nilai: Row<'p5_nilai'>[] = [];
  // The position is taken after the filter and feeds both the id and the draws, so a project that
  // drops out shifts those behind it.
  for (const [at, { begun, kelas_target, target_elemen, ...project }] of projects.entries()) {
    const id = uuid('p5', id_sekolah, at);
    const { nama_projek, tema, deskripsi, target_ppra } = project;
    p5_projek.push({
      id,
      id_sekolah,
      ...period,
      nama_projek,
      tema,
      deskripsi,
      kelas_target,
      target_elemen,
      target_ppra,
      created_at: moment(from, '08:00', at),
    });
    // Places count from 0: of three classes a begun project is marked in the second only, and
    // where the youngest grade has a single class it has no marks yet.
    for (const kelas of kelas_target.filter((_, place) => !begun || place % 2 === 1)) {
      const updated_by = staff.find(({ wali_kelas }) => wali_kelas === kelas)?.username ?? '';
      for (const { nis } of classes.get(kelas) ?? []) {
        const next = random('p5', nis, at);
        const level = () =>
          next.weighed([
            ['BB', 1],
            ['MB', 5],
            ['BSH', 12],
            ['SB', 5],
          ]);
        // A dimension that the project does not target gets a row too, with an empty detail and a
        // level of its own.
        for (const { key } of P5_DIMENSIONS) {
          const marked = (target_elemen[key] ?? []).map(element => [element, level()] as const);
          // The overall level is that of the last targeted element, not an average.
          p5_nilai.push({
            id_sekolah,
            ...period,
            nis,
            projek_id: id,
            dimensi: key,
            capaian: marked.at(-1)?.[1] ?? level(),
            capaian_detail: Object.fromEntries(marked),
            catatan: next.chance(0.05) ? next.pick(NOTES) : '',
            updated_by,
            // Whoever opens the new school before nine must be able to mark.
            updated_at: moment(addDays(until, -1), '09:00'),
          });
        }
      }
    }
  }
  return { p5_projek, p5_nilai };
}
