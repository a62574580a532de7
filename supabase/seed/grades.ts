import { addDays } from '../../src/core/lib/dates.ts';
import { mark } from './ability.ts';
import { moment, type Period, slashedShort } from './clock.ts';
import type { Student } from './people.ts';
import { random } from './random.ts';
import type { Rows } from './rows.ts';
import type { School } from './school.ts';
import { type ClassPlan, KINDS, type SchoolPlan } from './schools.ts';

export const EVALUATIONS = ['Formatif 1', 'Formatif 2', 'Sumatif 1', 'STS', 'Sumatif 2', 'SAS'];

/** What has been marked so far, and how many days ago. */
const MARKED: [jenis: string, ago: number][] = [
  ['Formatif 1', 36],
  ['Sumatif 1', 24],
  ['STS', 13],
  ['Formatif 2', 4],
];

/** The same for a closed semester, counted from its last day. */
const CLOSED: [jenis: string, ago: number][] = [
  ['Formatif 1', 130],
  ['Sumatif 1', 105],
  ['STS', 80],
  ['Formatif 2', 55],
  ['Sumatif 2', 32],
  ['SAS', 12],
];

/** Marks of every class and subject: all evaluations of a closed semester, the first ones of the present. */
export function gradeRows({ id_sekolah, plan, terms, period: present }: School): Rows {
  const nilai = [];
  for (const { period, until, classes, lessons } of terms) {
    const isPresent = period === present;
    for (const kelas of plan.kelas) {
      if (kelas.tingkat < 1) continue;
      const members = classes.get(kelas.nama) ?? [];
      for (const mapel of Object.keys(kelas.mapel)) {
        const next = random(id_sekolah, 'penilaian', kelas.nama, mapel);
        const nama_guru =
          lessons.find(lesson => lesson.kelas === kelas.nama && lesson.mapel === mapel)?.nama_guru ??
          'Guru Mapel';
        for (const [jenis, ago] of isPresent ? MARKED : CLOSED) {
          // The newest evaluation isn't corrected everywhere yet.
          if (isPresent && ago < 7 && next.chance(0.4)) continue;
          const day = addDays(until, -ago - next.int(0, 3));
          const at = moment(day, '13:50', next.int(0, 59));
          for (const [i, { nis, nama }] of members.entries()) {
            nilai.push({
              id: `NILAI_${Date.parse(at) + i}_${nilai.length}`,
              id_sekolah,
              nis,
              nama,
              kelas: kelas.nama,
              mapel,
              jenis,
              // Whoever was away that day still has to sit the test.
              skor: next.chance(0.01)
                ? null
                : isPresent
                  ? mark(nis, mapel, jenis)
                  : markIn(period, nis, mapel, jenis),
              tanggal: slashedShort(day),
              nama_guru,
              ...period,
              created_at: at,
              updated_at: at,
            });
          }
        }
      }
    }
  }
  return { nilai };
}

const markIn = ({ tahun_ajaran, semester }: Period, nis: string, mapel: string, jenis: string) =>
  mark(nis, mapel, `${jenis} ${tahun_ajaran} ${semester}`);

/** What the evaluations of a closed semester came to. */
function reportMark(nis: string, mapel: string, period: Period): number {
  const sum = CLOSED.reduce((total, [jenis]) => total + markIn(period, nis, mapel, jenis), 0);
  return Math.max(70, Math.round(sum / CLOSED.length));
}

/** The semesters that a student has behind them at this school, newest last. */
function closedSemesters(
  { tahun_ajaran, semester }: Period,
  yearsHere: number,
  hasLeft: boolean,
): [number, Period['semester']][] {
  const year = Number(tahun_ajaran.slice(0, 4));
  const closed: [number, Period['semester']][] = [];
  for (let back = yearsHere; back > 0; back--) closed.push([year - back, 'Ganjil'], [year - back, 'Genap']);
  if (semester === 'Genap' && !hasLeft) closed.push([year, 'Ganjil']);
  return closed;
}

/** Below this mark a subject is handed over as unfinished. */
const PASS_MARK = 75;
const HANDOVERS = [
  'Aktif bertanya, tetapi perlu diingatkan mengumpulkan tugas tepat waktu.',
  'Minus mata, sebaiknya duduk di depan. Orang tua mudah dihubungi lewat Ibu.',
  'Sedang menyiapkan lomba sains; mohon kelonggaran pada pekan lomba.',
  'Pendiam di kelas, lebih terbuka bila diajak bicara berdua.',
];

/** What one homeroom teacher leaves to the next; most subjects have been made good since. */
function handover(nis: string, key: string, marks: Record<string, number>) {
  const next = random('estafet', nis, key);
  const below = Object.entries(marks).filter(([, nilai]) => nilai < PASS_MARK);
  return {
    belum_kkm: below.map(([mapel, nilai]) => ({
      mapel,
      nilai,
      kkm: PASS_MARK,
      ...(next.chance(0.7) && { tuntas_susulan: next.int(PASS_MARK, 82) }),
    })),
    estafet_wali: next.chance(0.12) ? { catatan_serah_terima: next.pick(HANDOVERS) } : {},
  };
}

/** Report marks of the closed semesters, as the archive keeps them. */
export function archiveOf(school: SchoolPlan, period: Period) {
  const { first, last } = KINDS[school.sapaan];
  return ({ nis, kelas }: Student, { tingkat }: ClassPlan) => {
    const semesters = closedSemesters(period, Math.max(0, tingkat - first), tingkat > last);
    if (semesters.length === 0 || tingkat < first) return null;
    const year = Number(period.tahun_ajaran.slice(0, 4));
    return Object.fromEntries(
      semesters.map(([from, semester]) => {
        const tahun_ajaran = `${from}/${from + 1}`;
        const then = tingkat - (year - from);
        const group = then === tingkat ? kelas : earlierClass(school, nis, kelas, then);
        const subjects = Object.keys(school.kelas.find(({ nama }) => nama === group)?.mapel ?? {});
        const detail_mapel = Object.fromEntries(
          subjects.map(mapel => [mapel, reportMark(nis, mapel, { tahun_ajaran, semester })]),
        );
        const marks = Object.values(detail_mapel);
        const { belum_kkm, estafet_wali } = handover(nis, `${from}_${semester}`, detail_mapel);
        const next = random('arsip', nis, from, semester);
        const days = next.int(88, 104);
        const [sakit, izin, alpha] = [next.int(0, 4), next.int(0, 2), next.chance(0.2) ? next.int(1, 4) : 0];
        return [
          `${from}-${from + 1}_${semester}`,
          {
            tahun_ajaran,
            semester,
            kelas: group,
            ringkasan_nilai: {
              rata_rata:
                Math.round((marks.reduce((sum, value) => sum + value, 0) / marks.length) * 100) / 100,
              jumlah_tugas: marks.length * 5,
              detail_mapel,
              belum_kkm,
            },
            estafet_wali,
            absensi: { hadir: days - sakit - izin - alpha, sakit, izin, alpha },
            kedisiplinan: { total_poin: 0, jumlah_kasus: 0 },
          },
        ];
      }),
    );
  };
}

/** One of the classes of that year; in upper years of the same branch. */
function earlierClass(school: SchoolPlan, nis: string, kelas: string, tingkat: number): string {
  const branch = /IPA|IPS/.exec(kelas)?.[0];
  const options = school.kelas.filter(option => option.tingkat === tingkat).map(option => option.nama);
  const same = options.filter(option => !/IPA|IPS/.test(option) || option.includes(branch ?? ''));
  // Numbers follow each other, so every class gets its share.
  return same[Number(nis.slice(-3)) % same.length] ?? kelas;
}
