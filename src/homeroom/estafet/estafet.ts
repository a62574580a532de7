import { archiveOf, type WithArchive } from '../archive';
import type { RoomStudent } from '../queries';

export interface OwedSubject {
  mapel: string;
  nilai: number;
  kkm: number;
  /** The score that has made it good since. */
  tuntas_susulan?: unknown;
}

interface Draft {
  catatan_serah_terima?: string;
  kelas_asal?: string;
  wali_pengirim?: string;
}

/** The message of the running semester waits here until the semester is closed. */
const DRAFT = '__estafet_draft';

/** What earlier homeroom teachers hand over about one student. */
export interface EstafetEntry {
  nis: string;
  nama: string;
  /** The newest closed period, as the archive names it; empty when there is none. */
  latestKey: string;
  latestLabel: string;
  asalKelas: string;
  waliPengirim: string;
  catatanSerahTerima: string;
  unresolvedKkm: OwedSubject[];
  resolvedKkmCount: number;
}

const listOf = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : []);

type Archived = Pick<RoomStudent, 'nis' | 'nama' | 'kelas' | 'arsip_akademik'>;

const closedPeriods = (student: WithArchive) => Object.keys(archiveOf(student)).filter(key => key !== DRAFT);

/** Where no semester has been closed, nobody knows what was left open. */
export const hasClosedPeriod = (students: readonly WithArchive[]): boolean =>
  students.some(student => closedPeriods(student).length > 0);

function entryOf(student: Archived): EstafetEntry | null {
  const { nis, nama, kelas } = student;
  const archive = archiveOf(student);
  const latestKey = closedPeriods(student).sort().at(-1) ?? '';
  const latest = archive[latestKey] ?? {};
  const draft = (archive[DRAFT] ?? {}) as Draft;
  const left = latest.estafet_wali ?? {};
  // The name belongs to the message that is shown.
  const note = draft.catatan_serah_terima?.trim() ? draft : left;
  const catatanSerahTerima = note.catatan_serah_terima?.trim() ?? '';
  const owed = listOf<OwedSubject>(latest.ringkasan_nilai?.belum_kkm);
  if (!catatanSerahTerima && owed.length === 0 && listOf(left.perhatian_khusus).length === 0) return null;
  const unresolvedKkm = owed.filter(({ tuntas_susulan }) => !tuntas_susulan);
  return {
    nis,
    nama,
    latestKey,
    catatanSerahTerima,
    unresolvedKkm,
    latestLabel: latestKey.replaceAll('-', '/').replace('_', ' • ') || 'Draft Semester Aktif',
    asalKelas: latest.kelas || draft.kelas_asal || kelas || '-',
    waliPengirim: note.wali_pengirim || latest.wali_kelas || 'Wali Kelas Sebelumnya',
    resolvedKkmCount: owed.length - unresolvedKkm.length,
  };
}

/** Whoever owes most subjects comes first. */
export const estafetEntries = (students: readonly Archived[]): EstafetEntry[] =>
  students
    .flatMap(student => entryOf(student) ?? [])
    .sort((a, b) => b.unresolvedKkm.length - a.unresolvedKkm.length);

export const needsCare = ({ unresolvedKkm, catatanSerahTerima }: EstafetEntry): boolean =>
  unresolvedKkm.length > 0 || catatanSerahTerima !== '';

/** Null when a make-up score clears a subject, else why not. */
export function refuseMakeUp(typed: string, { kkm }: OwedSubject): string | null {
  const score = typed.trim() === '' ? Number.NaN : Number(typed);
  return score >= kkm && score <= 100 ? null : `Nilai perbaikan minimal ${kkm} hingga 100`;
}
