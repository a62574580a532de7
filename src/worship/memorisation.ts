/*
 * Carries a recitation from the form to the row that is stored: defaults, the step on to the next
 * verse, the check before saving, the row itself and the line that sums it up. All functions are
 * pure and return new values, leaving the form as it was.
 */
import type { NewEntry } from '@/core/backend/writes';
import { clockWithPoint, localDate } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Tone } from '@/ui/Badge';
import { recorderName, type WorshipStudent } from './prayers';
import {
  hasVerses,
  type MEMORISATION_GRADES,
  type MEMORISATION_KINDS,
  NEW_MEMORISATION,
} from './shared/words';

type Kind = (typeof MEMORISATION_KINDS)[number];
type Grade = (typeof MEMORISATION_GRADES)[number];

/**
 * A missing grade gets the same tone as one that is neither of the two named here.
 */
export const gradeTone = (grade: string | null): Tone => {
  if (grade === 'Lancar') return 'good';
  return grade === 'Kurang Lancar' ? 'attention' : 'trouble';
};

export interface MemorisationForm {
  kind: Kind;
  surah: string;
  fromVerse: number | null;
  toVerse: number | null;
  grade: Grade;
  note: string;
}

export const EMPTY_FORM: MemorisationForm = {
  kind: NEW_MEMORISATION,
  surah: 'Al-Fatihah',
  fromVerse: 1,
  toVerse: 1,
  grade: 'Lancar',
  note: '',
};

/** The verse after the last one. Nobody here knows how long a surah is: the teacher does. */
export function continued(
  form: MemorisationForm,
  last: { surah: string | null; ayat_akhir: number | null },
): MemorisationForm {
  // After verse 5 the form proposes 6 to 6; without a last verse it starts at 1. A missing surah
  // becomes empty, which `formProblem` then refuses. Grade and note are kept from the form.
  const next = (last.ayat_akhir ?? 0) + 1;
  return { ...form, kind: NEW_MEMORISATION, surah: last.surah ?? '', fromVerse: next, toVerse: next };
}

/** What keeps the form from being saved. */
export function formProblem({ kind, surah }: MemorisationForm): string | null {
  if (surah.trim()) return null;
  return hasVerses(kind) ? 'Surah wajib dipilih' : "Nama Do'a / SSKU wajib diisi";
}

/**
 * Turns 3.7 into 3, and null, 0 or 0.5 into 1.
 */
const verse = (typed: number | null) => Math.trunc(typed ?? 1) || 1;

export function memorisationRow(
  user: SessionUser,
  student: WorshipStudent,
  form: MemorisationForm,
  { id, at }: NewEntry,
) {
  const { kind, surah, grade, note } = form;
  // Kinds without verses are stored as 1 to 1, whatever the form still holds from an earlier kind.
  const [ayat_mulai, ayat_akhir] = hasVerses(kind) ? [verse(form.fromVerse), verse(form.toVerse)] : [1, 1];
  return {
    id,
    id_sekolah: user.id_sekolah,
    tanggal: localDate(at),
    nis: student.nis,
    nama_siswa: student.nama,
    kelas: student.kelas,
    jenis_setoran: kind,
    surah,
    ayat_mulai,
    ayat_akhir,
    nilai: grade,
    catatan: note,
    penguji: recorderName(user),
    jam_setor: clockWithPoint(at),
  };
}

export type MemorisationEntry = ReturnType<typeof memorisationRow>;

/**
 * Gives, for instance, "Al-Fatihah (1-7) - Nilai: Lancar"; the filler verses of a kind without any
 * are left out.
 */
export const memorisationNotice = ({
  jenis_setoran,
  surah,
  ayat_mulai,
  ayat_akhir,
  nilai,
}: MemorisationEntry) =>
  `${surah}${hasVerses(jenis_setoran) ? ` (${ayat_mulai}-${ayat_akhir})` : ''} - Nilai: ${nilai}`;
