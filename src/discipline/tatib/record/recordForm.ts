/*
 * Holds the choices, texts and catalogue lookups behind the record form. The paradigm decides
 * which kinds are offered, and the kind then narrows the catalogue to its rules, from which the
 * categories and finally a single rule are taken. The lookups are pure functions without state, so
 * the form, the confirmation and the save step arrive at the same wording for the same kind and
 * paradigm.
 */
import { type ConductKind, kindOf } from '../../shared/points';
import type { ChosenStudent } from '../../shared/StudentField';
import type { Paradigm } from '../paradigm';
import type { ConductRule } from '../rules/queries';

/**
 * Lateness stands beside the conduct kinds because it is recorded without a catalogue rule.
 */
export type RecordKind = 'telat' | ConductKind;

/**
 * Both lists must keep 'telat', since `offeredKind` falls back to it without checking. For
 * example, 'penghargaan' under 'konvensional' becomes 'telat', while under 'sra' it stays.
 */
export const KINDS: Record<Paradigm, { value: RecordKind; label: string }[]> = {
  sra: [
    { value: 'telat', label: 'Telat' },
    { value: 'pelanggaran', label: 'Binaan' },
    { value: 'penghargaan', label: 'Apresiasi' },
    { value: 'restitusi', label: 'Restitusi' },
  ],
  konvensional: [
    { value: 'telat', label: 'Lapor Telat' },
    { value: 'pelanggaran', label: 'Pelanggaran' },
  ],
};

/** After a change of paradigm the kind that was being recorded may be gone. */
export const offeredKind = (kind: RecordKind, paradigm: Paradigm): RecordKind =>
  KINDS[paradigm].some(({ value }) => value === kind) ? kind : 'telat';

/** What is being written down about one child. */
export const EMPTY_RECORD = {
  student: null as ChosenStudent | null,
  reason: '',
  kategori: null as string | null,
  form: null as string | null,
  note: '',
  photo: null as File | null,
};

/**
 * Derived from the empty value, so a field added there joins the type by itself. The casts there
 * are needed because a bare `null` would not admit the later string, student or file.
 */
export type OpenRecord = typeof EMPTY_RECORD;

/** Whether more than the child has been entered. */
export const isBegun = ({ student, ...entered }: OpenRecord): boolean =>
  student !== null && Object.values(entered).some(Boolean);

/**
 * The part that lateness and conduct share, so the form can show heading, button and success text
 * without knowing which of the two it has.
 */
interface Wording {
  heading: string;
  save: string;
  /**
   * Shown only when the record was sent; a waiting record gets another message.
   */
  saved: string;
}

interface ConductWording extends Wording {
  category: string;
  /** What is missing from an empty catalogue. */
  missing: string;
  form: string;
  note: string;
  placeholder: string;
  /** Stored when no note was written. */
  usualNote: string;
  /**
   * Adds sign and unit for display only. The number passed in is the one from the rule.
   */
  points: (poin: number) => string;
}

export const LATE_WORDING: Wording = {
  heading: 'Catat Keterlambatan',
  save: 'Simpan Keterlambatan',
  saved: 'Keterlambatan dicatat & masuk ke Absensi Kelas!',
};

/**
 * Shared by both paradigms, which differ for a violation only in heading, button, success text and
 * the name used for an empty catalogue.
 */
const VIOLATION = {
  category: 'Kategori Kasus',
  form: 'Bentuk Perilaku',
  note: 'Tindak Lanjut / Kronologi',
  placeholder: 'Jelaskan kronologi singkat atau pembinaan...',
  usualNote: 'Tercatat di sistem pembinaan',
  points: (poin: number) => `+${poin} Poin`,
};

/**
 * The key 'pelanggaran' is replaced by the two paradigms, because only violations are worded per
 * paradigm. The `Record` type makes the compiler demand a wording for each conduct kind and each
 * paradigm, so a new one can't be forgotten.
 */
const CONDUCT_WORDING: Record<Exclude<ConductKind, 'pelanggaran'> | Paradigm, ConductWording> = {
  sra: {
    ...VIOLATION,
    heading: 'Catat Pembinaan Siswa',
    missing: 'Pembinaan',
    save: 'Simpan Catatan Pembinaan',
    saved: 'Catatan pembinaan berhasil disimpan!',
  },
  konvensional: {
    ...VIOLATION,
    heading: 'Catat Pelanggaran',
    missing: 'Pelanggaran',
    save: 'Simpan Pelanggaran',
    saved: 'Catatan pelanggaran berhasil disimpan!',
  },
  penghargaan: {
    heading: 'Catat Apresiasi Karakter',
    category: 'Kategori Prestasi / Karakter',
    missing: 'Apresiasi Karakter',
    form: 'Bentuk Apresiasi',
    note: 'Catatan Apresiasi',
    placeholder: 'Contoh: Siswa menunjukkan inisiatif luar biasa...',
    usualNote: 'Diberikan apresiasi karakter',
    save: 'Simpan Apresiasi Karakter',
    saved: 'Apresiasi karakter berhasil dicatat!',
    points: poin => `+${poin} Poin Karakter`,
  },
  restitusi: {
    heading: 'Catat Aksi Restitusi',
    category: 'Kategori Restitusi',
    missing: 'Aksi Restitusi',
    form: 'Bentuk Restitusi',
    note: 'Rencana Aksi Pemulihan',
    placeholder: 'Contoh: Siswa sepakat membersihkan taman kelas sebagai wujud tanggung jawab...',
    usualNote: 'Aksi pemulihan restitusi',
    save: 'Simpan Catatan Restitusi',
    saved: 'Tindakan restitusi berhasil dicatat!',
    // A rule with `poin` 10 reads "-10 Poin Pemulihan". The minus exists only in this text; the
    // row is saved with the rule's own number.
    points: poin => `-${poin} Poin Pemulihan`,
  },
};

/**
 * 'pelanggaran' under 'sra' takes the `sra` entry, while 'restitusi' takes its own entry whatever
 * the paradigm is.
 */
export const wordingOf = (kind: ConductKind, paradigm: Paradigm): ConductWording =>
  CONDUCT_WORDING[kind === 'pelanggaran' ? paradigm : kind];

/** The rules that can be recorded as this kind. */
export const rulesFor = (kind: ConductKind, rules: readonly ConductRule[]): ConductRule[] =>
  rules.filter(rule => kindOf(rule.tipe) === kind);

/** Distinct, in the catalogue's order. */
export const categoriesOf = (rules: readonly ConductRule[]): string[] => [
  ...new Set(rules.flatMap(({ kategori }) => kategori || [])),
];

/** The same name may stand in two categories with different points. */
export const findRule = (
  rules: readonly ConductRule[],
  kategori: string | null,
  form: string | null,
): ConductRule | undefined =>
  rules.find(rule => rule.kategori === kategori && rule.jenis_pelanggaran === form);
