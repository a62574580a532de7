/*
 * Turns a small school's plan into a large one by multiplying its classes, hiring teachers until
 * the weekly hours of each subject are covered, giving classes without a class teacher one of the
 * new hires, and adding office staff. The order counts: hours follow from the classes, hires from
 * the hours, and class teachers are sought before the office staff, who have no subjects, join the
 * list.
 */
import { family, type Gender } from './names.ts';
import { random } from './random.ts';
import type { ClassPlan, SchoolPlan, StaffPlan } from './schools.ts';

/** Parallel classes of each year and branch; the smaller school's classes stand for their timetable. */
const PARALLEL: [example: string, name: string, count: number][] = [
  ['X-1', 'X', 15],
  ['XI-IPA-1', 'XI-IPA', 8],
  ['XI-IPS-1', 'XI-IPS', 7],
  ['XII-IPA-1', 'XII-IPA', 8],
  ['XII-IPS-1', 'XII-IPS', 7],
];

const OFFICE: [peran: string, jabatan: string, count: number][] = [
  ['guru_bk', 'Guru Bimbingan Konseling', 5],
  ['staf_tu', 'Staf Tata Usaha', 4],
  ['staf_tu', 'Pustakawan', 2],
  ['kasir', 'Kasir', 1],
  ['sarpras', 'Teknisi Sarana Prasarana', 2],
];

/**
 * Weekly hours assumed for a teacher whose plan gives no `beban`, and for each new hire.
 */
const FULL_LOAD = 24;

/** Some of the new teachers also hold the gate, some the discipline book. */
const rolesOf = (order: number) =>
  order % 9 === 4 ? 'guru, guru_piket' : order % 17 === 3 ? 'guru, tatib' : 'guru';

const TITLES = ['S.Pd.', 'S.Pd.', 'S.Pd.', 'M.Pd.', 'S.Si.', 'S.Pd., M.Si.'];

/**
 * The returned function shares `taken` between calls. Each hire adds one name, so the size, and
 * with it the generator's key, differs for every newcomer.
 */
function hire(id: string, taken: Set<string>) {
  return (role: Pick<StaffPlan, 'peran' | 'jabatan' | 'mapel'>): StaffPlan => {
    const next = random(id, 'pegawai baru', taken.size);
    const jk: Gender = next.chance(0.42) ? 'L' : 'P';
    let nama = '';
    while (!nama || taken.has(nama)) nama = family(next, jk).nama;
    taken.add(nama);
    const title = role.jabatan ? '' : `, ${next.pick(TITLES)}`;
    const lahir = next.int(1968, 1999);
    return { ...role, nama: nama + title, jk, lahir, pns: lahir < 1990 && next.chance(0.25) };
  };
}

/** The school with some 1,500 students in 45 classes and a year behind it, and enough teachers for every lesson. */
export function enlarge(school: SchoolPlan): SchoolPlan {
  const kelas = PARALLEL.flatMap(([example, name, count]) => {
    const like = school.kelas.find(({ nama }) => nama === example)!;
    return Array.from({ length: count }, (_, i): ClassPlan => ({ ...like, nama: `${name}-${i + 1}` }));
  });
  const newcomer = hire(school.id, new Set(school.staf.map(({ nama }) => nama)));
  const staf = [...school.staf];
  const hours = new Map<string, number>();
  for (const [mapel, count] of kelas.flatMap(({ mapel }) => Object.entries(mapel))) {
    // Whoever teaches mathematics teaches both kinds.
    const subject = mapel.startsWith('Matematika') ? 'Matematika' : mapel;
    hours.set(subject, (hours.get(subject) ?? 0) + count);
  }
  for (const [subject, needed] of hours) {
    // Teachers hired for an earlier subject are already in the list and count here if they also
    // teach this one.
    const able = staf.filter(({ mapel }) => mapel?.includes(subject));
    const mapel = able.find(person => person.mapel?.length === 1 || subject === 'Matematika')?.mapel ?? [
      subject,
    ];
    // Someone with several subjects gives half the load to each, except in mathematics, where the
    // full load counts. With 60 hours needed and one full teacher, 36 are left, which takes two
    // hires.
    let left =
      needed -
      able.reduce(
        (sum, { beban = FULL_LOAD, mapel = [] }) =>
          sum + (mapel.length > 1 && subject !== 'Matematika' ? beban / 2 : beban),
        0,
      );
    for (; left > 0; left -= FULL_LOAD) staf.push(newcomer({ peran: rolesOf(staf.length), mapel }));
  }
  const led = new Set(staf.map(({ wali }) => wali));
  // Only new hires are candidates, so setting `wali` below leaves the staff objects of the
  // incoming plan untouched.
  const free = staf.slice(school.staf.length);
  for (const { nama, mapel } of kelas) {
    if (led.has(nama)) continue;
    // The teacher must teach a subject of that class and lead no other; if nobody fits, the class
    // stays without one.
    const teacher = free.find(person => !person.wali && person.mapel!.some(subject => mapel[subject]));
    if (teacher) teacher.wali = nama;
  }
  for (const [peran, jabatan, count] of OFFICE) {
    for (let i = 0; i < count; i++) staf.push(newcomer({ peran, jabatan }));
  }
  // 45 classes of 33 make 1,485 students.
  return { ...school, kelas, staf, siswaPerKelas: 33, hari: 365 };
}
