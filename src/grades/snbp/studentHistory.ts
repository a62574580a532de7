import { canonicalMapelName, type SubjectKey, subjectKey } from '@/core/lib/subjects';
import { computeNilaiAkhirMap, type ScoredRow } from '../shared/bobotUtils';
import { parseJsonOr } from '../shared/eraportUtils';
import { levelOfClass, type Tingkat } from './classNames';
import {
  comparePeriodKeys,
  makePeriodKey,
  mean,
  normalizeSemester,
  normalizeTahunAjaran,
  parsePeriodKey,
  round2,
  type Semester,
} from './periods';

interface Mark {
  mapel: string;
  nilai: number;
}

/** Marks by subject, each with the name that it was given last. */
export type MarkMap = ReadonlyMap<SubjectKey, Mark>;

export const meanOfMarks = (marks: MarkMap): number => mean([...marks.values()].map(({ nilai }) => nilai));

/** Marks as an archive keeps them. */
export const storedMarks = (marks: MarkMap): Record<string, number> =>
  Object.fromEntries([...marks.values()].map(({ mapel, nilai }) => [mapel, nilai]));

/** One semester of a student. */
export interface SnbpSemester {
  key: string;
  /** "2024/2025 Ganjil" */
  label: string;
  tahunAjaran: string;
  semester: Semester;
  /** "-" when there is none. */
  kelas: string;
  tingkat: Tingkat;
  rataRata: number;
  detailMapel: MarkMap;
  /** From the archive of closed semesters, or from the grade book as it stands now. */
  sumber: 'Arsip' | 'Aktif';
  /** Nobody noted the class of that time: it may be a later one. */
  isClassGuessed?: true;
}

/** A period as the archive in the student's record keeps it; other screens keep further members in it. */
export interface ArchivedPeriod extends Record<string, unknown> {
  kelas?: string | null;
  tahun_ajaran?: string | null;
  semester?: string | null;
  ringkasan_nilai?: ({ rata_rata?: unknown; detail_mapel?: unknown } & Record<string, unknown>) | null;
}

type Archive = Record<string, ArchivedPeriod>;

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The archive in a student's record: older ones are JSON text. */
export function readArchive(stored: unknown): Archive {
  const archive = parseJsonOr<unknown>(stored, {});
  return isRecord(archive) ? (archive as Archive) : {};
}

/** The keys of an archive that hold periods, in order of time; others, such as a note that waits, begin with "__". */
export const archivePeriodKeys = (archive: Archive): string[] =>
  Object.keys(archive)
    .filter(key => !key.startsWith('__') && isRecord(archive[key]) && 'ringkasan_nilai' in archive[key])
    .sort(comparePeriodKeys);

/** The marks among what is stored by subject: numbers above 0, under the names that report cards print. */
export function cleanMarkMap(stored: unknown): MarkMap {
  const marks = new Map<SubjectKey, Mark>();
  if (!isRecord(stored)) return marks;
  for (const [name, value] of Object.entries(stored)) {
    const mark = Number(value);
    const mapel = canonicalMapelName(name);
    if (mapel && Number.isFinite(mark) && mark > 0)
      marks.set(subjectKey(mapel), { mapel, nilai: round2(mark) });
  }
  return marks;
}

/** The stored mean of a semester, else that of its marks; 0 when it has neither. */
function semesterMean(stored: unknown, marks: MarkMap): number {
  const value = Number(stored);
  return round2(Number.isFinite(value) && value > 0 ? value : meanOfMarks(marks));
}

const named = (kelas: string | null | undefined) => {
  const name = kelas?.trim();
  return name && name !== '-' ? name : null;
};

const hasLevel = ({ tingkat, isClassGuessed }: SnbpSemester) => tingkat !== 'Lainnya' && !isClassGuessed;

/** In order of time. A year that was repeated takes the place of the failed one. */
function inOrder(found: Iterable<SnbpSemester>): SnbpSemester[] {
  const semesters = [...found].sort((a, b) => comparePeriodKeys(a.key, b.key));
  const lastYears = new Map(
    semesters.filter(hasLevel).map(({ tingkat, tahunAjaran }) => [tingkat, tahunAjaran]),
  );
  return semesters.filter(
    semester => !hasLevel(semester) || lastYears.get(semester.tingkat) === semester.tahunAjaran,
  );
}

/** A student's closed semesters. */
export function buildArchiveHistory(student: {
  kelas?: string | null;
  arsip_akademik?: unknown;
}): SnbpSemester[] {
  const archive = readArchive(student.arsip_akademik);
  const semesters = new Map<string, SnbpSemester>();
  for (const stored of archivePeriodKeys(archive)) {
    const entry = archive[stored]!;
    const detailMapel = cleanMarkMap(entry.ringkasan_nilai?.detail_mapel);
    const rataRata = semesterMean(entry.ringkasan_nilai?.rata_rata, detailMapel);
    if (rataRata === 0) continue;
    const period = parsePeriodKey(stored);
    const tahunAjaran = normalizeTahunAjaran(entry.tahun_ajaran) ?? period.tahunAjaran;
    const semester = normalizeSemester(entry.semester) ?? period.semester;
    const key = tahunAjaran ? makePeriodKey(tahunAjaran, semester) : stored;
    const kelas = named(entry.kelas) ?? named(student.kelas) ?? '-';
    semesters.set(key, {
      key,
      label: tahunAjaran ? `${tahunAjaran} ${semester}` : stored.replaceAll('-', '/').replaceAll('_', ' '),
      tahunAjaran: tahunAjaran || stored,
      semester,
      kelas,
      tingkat: levelOfClass(kelas),
      rataRata,
      detailMapel,
      sumber: 'Arsip',
      ...(!named(entry.kelas) && { isClassGuessed: true }),
    });
  }
  return inOrder(semesters.values());
}

/** A semester worked out from the grade book. */
export interface LiveSemesterRow {
  nis: string;
  tahun_ajaran: string;
  semester: Semester;
  kelas: string;
  rata_rata: number;
  detail_mapel: MarkMap;
}

export interface GradeRow extends ScoredRow {
  nis?: string | null;
  kelas?: string | null;
  tahun_ajaran?: string | null;
  semester?: string | null;
}

/** Report marks by student and semester, under the school's weights. */
export function summarizeNilaiRowsBySemester(
  rows: readonly GradeRow[],
  kurikulum: string,
  bobot: unknown,
): LiveSemesterRow[] {
  const groups = new Map<string, { first: LiveSemesterRow; rows: GradeRow[] }>();
  let group: { first: LiveSemesterRow; rows: GradeRow[] } | undefined;
  let last: GradeRow | undefined;
  for (const row of rows) {
    // Marks come period by period.
    const goesOn =
      last?.nis === row.nis && last?.tahun_ajaran === row.tahun_ajaran && last?.semester === row.semester;
    if (!goesOn) {
      last = row;
      const nis = row.nis?.trim();
      const tahun_ajaran = normalizeTahunAjaran(row.tahun_ajaran);
      const semester = normalizeSemester(row.semester);
      if (nis && tahun_ajaran && semester) {
        const key = `${nis} ${tahun_ajaran} ${semester}`;
        const kelas = row.kelas?.trim() || '-';
        const first = { nis, tahun_ajaran, semester, kelas, rata_rata: 0, detail_mapel: new Map() };
        group = groups.get(key) ?? { first, rows: [] };
        groups.set(key, group);
      } else group = undefined;
    }
    group?.rows.push(row);
  }
  return [...groups.values()].flatMap(({ first, rows: marks }) => {
    const detail_mapel = cleanMarkMap(computeNilaiAkhirMap(marks, kurikulum, bobot, 'SEMESTER'));
    const rata_rata = round2(meanOfMarks(detail_mapel));
    return rata_rata > 0 ? [{ ...first, rata_rata, detail_mapel }] : [];
  });
}

/** A student's semesters with those of the grade book, whose marks count before archived ones of the same period. */
export function mergeSnbpSemesters(
  student: { kelas?: string | null },
  archived: readonly SnbpSemester[],
  live: readonly LiveSemesterRow[],
): readonly SnbpSemester[] {
  if (live.length === 0) return archived;
  const semesters = new Map(archived.map(semester => [semester.key, semester]));
  for (const { tahun_ajaran: tahunAjaran, semester, ...row } of live) {
    const key = makePeriodKey(tahunAjaran, semester);
    const kelas = named(semesters.get(key)?.kelas) ?? named(row.kelas) ?? named(student.kelas) ?? '-';
    semesters.set(key, {
      key,
      label: `${tahunAjaran} ${semester}`,
      tahunAjaran,
      semester,
      kelas,
      tingkat: levelOfClass(kelas),
      rataRata: row.rata_rata,
      detailMapel: row.detail_mapel,
      sumber: 'Aktif',
      ...(!named(row.kelas) && { isClassGuessed: true }),
    });
  }
  return inOrder(semesters.values());
}
