/*
 * Counts a month of duty entries into totals, a line for each teacher and a line for each class,
 * and sorts the permits into groups. One pass over the entries fills the lines in place; the
 * totals are then taken from the same entries. The caller chooses the month, as no date is checked
 * here.
 */
import { isFilled, isLate, lateMinutes } from '../../shared/dutyDay';

export interface MonthEntry {
  tanggal: string;
  kelas: string;
  status_guru: string | null;
  guru_pengampu: string | null;
  guru_inval: string | null;
}

export interface MonthPermit {
  status: string;
  kategori_izin: string | null;
}

export interface TeacherMonth {
  nama: string;
  terlambat: number;
  menit: number;
  kosong: number;
  inval: number;
}

export interface ClassMonth {
  kelas: string;
  kosong: number;
  inval: number;
  terlambat: number;
}

/** Finds or adds the line of a name; lines keep the order in which they were added. */
function lines<Line>(make: (name: string) => Line) {
  const found = new Map<string, Line>();
  const of = (name: string): Line => {
    // Setting a name that is already there keeps its place in the Map, so the order of first
    // appearance holds.
    const line = found.get(name) ?? make(name);
    found.set(name, line);
    return line;
  };
  return { of, all: () => [...found.values()] };
}

const isMissed = (status: string | null) => Boolean(status) && status !== 'Hadir' && !isLate(status);

/** A month of the duty journal, by teacher and by class, with the students who had permits. */
export function monthlyFigures(entries: readonly MonthEntry[], permits: readonly MonthPermit[]) {
  const teachers = lines<TeacherMonth>(nama => ({ nama, terlambat: 0, menit: 0, kosong: 0, inval: 0 }));
  const classes = lines<ClassMonth>(kelas => ({ kelas, kosong: 0, inval: 0, terlambat: 0 }));
  for (const { kelas, status_guru, guru_pengampu, guru_inval } of entries) {
    const teacher = teachers.of(guru_pengampu || '-');
    const room = classes.of(kelas || '-');
    if (isLate(status_guru)) {
      teacher.terlambat++;
      // A late lesson whose minutes can't be told still counts as late, but adds 0 minutes.
      teacher.menit += lateMinutes(status_guru) ?? 0;
      room.terlambat++;
    } else if (status_guru !== 'Hadir') {
      teacher.kosong++;
      if (status_guru) room.kosong++;
    }
    if (isFilled(guru_inval)) {
      // The cover counts for the substitute, whose line is added here if no entry has brought it
      // yet. One entry can thus touch two teachers: missed for one, covered by the other.
      teachers.of(guru_inval.trim()).inval++;
      room.inval++;
    }
  }
  const late = entries.filter(({ status_guru }) => isLate(status_guru));
  // Finds the word anywhere in the category, whatever its case. A null category gives undefined,
  // which filter takes as no.
  const about = (word: string) => (permit: MonthPermit) => permit.kategori_izin?.toLowerCase().includes(word);
  // Teachers and classes with the most late and missed lessons together come first: 2 late and 3
  // missed go before 4 late. Equal sums keep the order in which the entries brought the names.
  return {
    hari: new Set(entries.map(({ tanggal }) => tanggal)).size,
    terlambat: late.length,
    menit: late.reduce((sum, { status_guru }) => sum + (lateMinutes(status_guru) ?? 0), 0),
    kosong: entries.filter(({ status_guru }) => isMissed(status_guru)).length,
    inval: entries.filter(({ guru_inval }) => isFilled(guru_inval)).length,
    guru: teachers.all().sort((a, b) => b.terlambat + b.kosong - a.terlambat - a.kosong),
    kelas: classes.all().sort((a, b) => b.terlambat + b.kosong - a.terlambat - a.kosong),
    izin: permits.length,
    keluar: permits.filter(
      permit =>
        !permit.kategori_izin ||
        about('keluar')(permit) ||
        // Whoever leaves class to go home is counted below.
        (permit.kategori_izin === 'Meninggalkan Kelas' && permit.status !== 'Pulang'),
    ).length,
    sakit: permits.filter(about('sakit')).length,
    pulang: permits.filter(permit => permit.status === 'Pulang' || about('pulang')(permit)).length,
  };
}

export type MonthFigures = ReturnType<typeof monthlyFigures>;
