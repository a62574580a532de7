/*
 * Holds the generated letters as data: each entry of LETTER_KINDS brings its form fields, its
 * texts, a function that lays out the printed parts and one that gives the values for a Word
 * template. A Letter, meaning the person, number, date and typed fields, is judged against its
 * kind by isComplete and refusalOf. It then goes one of two ways: through parts to the PDF, or
 * through letterWords to a template. Missing details become '-' by way of `or`, so a gap shows on
 * the paper instead of "undefined". No state is kept, and today's date enters only as a default
 * argument.
 */
import { dayKey, formatLongDate, parseDay, weekdayName } from '@/core/lib/dates';
import { isEnrolled } from '@/core/lib/students';
import type { LetterSettings } from './letterSettings';

/** Whom a letter is about: a student or a member of staff. */
export interface LetterPerson {
  id: string;
  nama: string;
  nis?: string | null;
  kelas?: string | null;
  tempat_lahir?: string | null;
  tanggal_lahir?: string | null;
  /** Of a student: enrolled, or how he left. */
  status?: string | null;
  /**
   * These four are read only by the assignment letter; the two birth fields above only by the
   * enrolment certificate.
   */
  nip_nik?: string | null;
  status_pegawai?: string | null;
  jabatan_struktural?: string | null;
  jenis_ptk?: string | null;
}

export interface Letter {
  person: LetterPerson;
  /** Empty for one that is numbered by hand. */
  nomor: string;
  /** YYYY-MM-DD; empty for today. */
  tanggal: string;
  /**
   * What was typed, under the `key` of the kind's form fields. A key may be absent, so whoever
   * reads one supplies a fallback.
   */
  fields: Record<string, string>;
}

/** The parts of a printed letter below its title, from top to bottom, each at its height in millimetres. */
export type LetterPart = { y: number; text: string } | { y: number; label: string; value: string };

/**
 * One input of a kind's form. Its key is also the place of the typed value in Letter.fields, so
 * `parts`, `words` and isComplete depend on the same spelling.
 */
interface LetterField {
  key: string;
  label: string;
  placeholder?: string;
  isDay?: boolean;
  /** Without it there is nothing to print. */
  required?: boolean;
}

/**
 * All that sets one letter apart from another. letterPdf and letterWords read it from here and
 * never branch on `key`, so a new letter is a new entry, with its names added to the unions of
 * `key` and `code`.
 */
export interface LetterKind {
  key: 'aktif_siswa' | 'mutasi_siswa' | 'tugas_pendidik';
  about: 'siswa' | 'pegawai';
  /** Name of the template's slot. */
  slot: string;
  button: string;
  title: string;
  previewTitle: string;
  note: string;
  /**
   * The property of LetterSettings that holds the code for this kind's numbers. The two must keep
   * the same names.
   */
  code: 'kodeSuratAktif' | 'kodeSuratMutasi' | 'kodeSuratTugas';
  blankCode: string;
  numberExample: string;
  fields: readonly LetterField[];
  /** Only for students who are at the school now. */
  certifiesEnrolment?: boolean;
  /** The letter's heading, and its subject in the register. */
  heading: string;
  /**
   * It can differ from the heading: the assignment is printed as SURAT TUGAS but has SURAT TUGAS
   * PENDIDIK as its subject.
   */
  subject: string;
  fileName: string;
  done: { pdf: string; word: string };
  /**
   * The list must run from top to bottom, because letterPdf adds the height of a wrapped value to
   * whatever comes later in the list, not to whatever stands lower.
   */
  parts: (letter: Letter, settings: LetterSettings) => LetterPart[];
  /** Height of the signature. */
  signature: number;
  /** What a Word template's codes stand for, beside the number and the date. */
  words: (letter: Letter) => Record<string, string>;
  /** The code of the letter's date. */
  dateWord: 'tanggal' | 'tanggal_surat';
}

/**
 * The first value that isn't blank, otherwise '-'. Blankness is judged on the trimmed text but the
 * value comes back as it was: or(' ', 'Guru') gives 'Guru', or(' X ') gives ' X '.
 */
const or = (...values: (string | null | undefined)[]) => values.find(value => value?.trim()) ?? '-';

/**
 * 2010-01-05 becomes "5 Januari 2010". Text in which dayKey finds no day comes back unchanged,
 * which lets the '-' from `or` pass through and print as a dash.
 */
export const longDay = (stored: string): string => {
  const key = dayKey(stored);
  return key ? formatLongDate(parseDay(key)) : stored;
};

/**
 * 2026-01-05 becomes "Senin, 5 Januari 2026"; what is no day comes back as it is, without a
 * weekday.
 */
const dayWithName = (stored: string) => {
  const key = dayKey(stored);
  return key ? `${weekdayName(parseDay(key))}, ${longDay(key)}` : stored;
};

/**
 * Shared by both student letters. It starts at 90, which leaves 15 mm before their first labelled
 * row at 105.
 */
const opening = ({ namaSekolah }: LetterSettings): LetterPart => ({
  y: 90,
  text: `Yang bertanda tangan di bawah ini Kepala ${namaSekolah}, menerangkan dengan sesungguhnya bahwa:`,
});

/**
 * The keys are the codes that templates write in braces. A code without a value is filled with
 * '-', so renaming a key here would empty it in templates already in use.
 */
const studentWords = ({ person }: Letter) => ({
  nama: person.nama,
  nis: or(person.nis),
  kelas: or(person.kelas),
});

/**
 * The order matters to whoever takes entries by position, as the tests do with the first and the
 * third.
 */
export const LETTER_KINDS: readonly LetterKind[] = [
  {
    key: 'aktif_siswa',
    about: 'siswa',
    slot: 'Surat Keterangan Aktif Siswa',
    button: 'Ket. Aktif Siswa',
    title: 'Cetak Surat Keterangan',
    previewTitle: 'Pratinjau Surat Aktif',
    note: 'Surat Aktif Belajar Siswa (PDF Otomatis)',
    code: 'kodeSuratAktif',
    blankCode: '421.3',
    numberExample: 'Contoh: 421.3/001/2026',
    fields: [
      {
        key: 'kepentingan',
        label: 'Kepentingan / Keperluan',
        placeholder: 'Contoh: Pembuatan Rekening Bank',
      },
    ],
    certifiesEnrolment: true,
    heading: 'SURAT KETERANGAN AKTIF BELAJAR',
    subject: 'SURAT KETERANGAN AKTIF BELAJAR',
    fileName: 'SK_Aktif',
    done: { pdf: 'Surat Keterangan Aktif', word: 'Surat Keterangan Aktif' },
    // Rows stand 8 mm apart. With both birth fields missing the last row reads "-, -", since each
    // half falls back by itself.
    parts: ({ person, fields }, settings) => [
      opening(settings),
      { y: 105, label: 'Nama Lengkap', value: person.nama },
      { y: 113, label: 'NIS / NISN', value: or(person.nis) },
      { y: 121, label: 'Kelas / Jurusan', value: or(person.kelas) },
      {
        y: 129,
        label: 'Tempat, Tgl Lahir',
        value: `${or(person.tempat_lahir)}, ${longDay(or(person.tanggal_lahir))}`,
      },
      {
        y: 145,
        text: `Adalah benar terdaftar sebagai siswa aktif pada tahun pelajaran ini dan berkelakuan baik. Surat keterangan ini diberikan untuk keperluan: ${fields.kepentingan || 'Administrasi'}. Demikian surat keterangan ini dibuat agar dapat dipergunakan sebagaimana mestinya.`,
      },
    ],
    signature: 180,
    // An empty purpose turns into '-' here, while the printed letter says "Administrasi".
    words: letter => ({ ...studentWords(letter), kepentingan: or(letter.fields.kepentingan) }),
    dateWord: 'tanggal',
  },
  {
    key: 'mutasi_siswa',
    about: 'siswa',
    slot: 'Surat Keterangan Mutasi/Pindah',
    button: 'Mutasi & Pindah',
    title: 'Cetak Surat Pindah',
    previewTitle: 'Pratinjau Surat Pindah',
    note: 'Surat Keterangan Pindah Sekolah (PDF Otomatis)',
    code: 'kodeSuratMutasi',
    blankCode: '421',
    numberExample: 'Contoh: 421/003/2026',
    fields: [
      {
        key: 'sekolah_tujuan',
        label: 'Sekolah Tujuan',
        placeholder: 'Contoh: SMA Harapan Bangsa',
        required: true,
      },
      {
        key: 'alasan_pindah',
        label: 'Alasan Pindah',
        placeholder: 'Contoh: Mengikuti Orang Tua',
        required: true,
      },
    ],
    heading: 'SURAT KETERANGAN PINDAH SEKOLAH',
    subject: 'SURAT KETERANGAN PINDAH SEKOLAH',
    fileName: 'SK_Pindah',
    done: { pdf: 'PDF Surat Pindah', word: 'Surat Keterangan Pindah' },
    // letterPdf doesn't move the signature for a long text part, only for wrapped values. The 35
    // mm between the closing text at 155 and the signature at 190 must therefore hold the whole
    // paragraph.
    parts: ({ person, fields }, settings) => [
      opening(settings),
      { y: 105, label: 'Nama Lengkap', value: person.nama },
      { y: 113, label: 'NIS / NISN', value: or(person.nis) },
      { y: 121, label: 'Kelas', value: or(person.kelas) },
      { y: 129, label: 'Sekolah Tujuan', value: or(fields.sekolah_tujuan) },
      { y: 137, label: 'Alasan Pindah', value: or(fields.alasan_pindah) },
      {
        y: 155,
        text: 'Bahwa nama tersebut di atas adalah benar pernah menjadi siswa/i di sekolah kami dan telah mengajukan pindah sekolah atas permintaan orang tua/wali dengan alasan tersebut di atas. Demikian surat keterangan pindah sekolah ini dibuat agar dapat dipergunakan sebagaimana mestinya.',
      },
    ],
    signature: 190,
    // Both added codes are spelt like the form's keys, so a field and its code in a template share
    // one name.
    words: letter => ({
      ...studentWords(letter),
      sekolah_tujuan: or(letter.fields.sekolah_tujuan),
      alasan_pindah: or(letter.fields.alasan_pindah),
    }),
    dateWord: 'tanggal',
  },
  {
    key: 'tugas_pendidik',
    about: 'pegawai',
    slot: 'Surat Tugas Pendidik',
    button: 'Surat Tugas Pendidik',
    title: 'Cetak Surat Tugas',
    previewTitle: 'Pratinjau Surat Tugas',
    note: 'Penugasan Dinas Luar Pendidik (PDF Otomatis)',
    code: 'kodeSuratTugas',
    blankCode: '800',
    numberExample: 'Contoh: 800/002/2026',
    fields: [
      {
        key: 'kegiatan',
        label: 'Nama Kegiatan / Tugas',
        placeholder: 'Contoh: Pelatihan Kurikulum Merdeka',
        required: true,
      },
      {
        key: 'tempat',
        label: 'Tempat Kegiatan',
        placeholder: 'Contoh: Aula Dinas Pendidikan',
        required: true,
      },
      { key: 'tanggal_kegiatan', label: 'Tanggal Pelaksanaan', isDay: true, required: true },
    ],
    heading: 'SURAT TUGAS',
    subject: 'SURAT TUGAS PENDIDIK',
    fileName: 'Surat_Tugas',
    done: { pdf: 'PDF Surat Tugas', word: 'Surat Tugas' },
    // The position is the structural one, else the kind of staff, else "Guru Mata Pelajaran", so
    // this row never shows a dash. The line at 145 is short enough for the rows to go on 10 mm
    // below it.
    parts: ({ person, fields }, { namaSekolah }) => [
      { y: 90, text: `Kepala ${namaSekolah} dengan ini memberikan tugas kepada:` },
      { y: 105, label: 'Nama', value: person.nama },
      { y: 113, label: 'NIP', value: or(person.nip_nik) },
      { y: 121, label: 'Pangkat/Golongan', value: or(person.status_pegawai) },
      {
        y: 129,
        label: 'Jabatan',
        value: or(person.jabatan_struktural, person.jenis_ptk, 'Guru Mata Pelajaran'),
      },
      { y: 145, text: 'Untuk melaksanakan tugas:' },
      { y: 155, label: 'Kegiatan', value: or(fields.kegiatan) },
      { y: 163, label: 'Tanggal', value: dayWithName(or(fields.tanggal_kegiatan)) },
      { y: 171, label: 'Tempat', value: or(fields.tempat) },
      {
        y: 190,
        text: 'Demikian surat tugas ini diberikan untuk dapat dilaksanakan dengan penuh tanggung jawab, dan setelah selesai agar menyampaikan laporan tertulis.',
      },
    ],
    signature: 220,
    // Unlike the printed letter, this gives '-' when no position is known, and the day of the task
    // without its weekday. As `tanggal_kegiatan` is that day, the letter's own date goes by
    // `tanggal_surat`.
    words: ({ person, fields }) => ({
      nama: person.nama,
      nip: or(person.nip_nik),
      golongan: or(person.status_pegawai),
      jabatan: or(person.jabatan_struktural, person.jenis_ptk),
      kegiatan: or(fields.kegiatan),
      tempat: or(fields.tempat),
      tanggal_kegiatan: longDay(or(fields.tanggal_kegiatan)),
    }),
    dateWord: 'tanggal_surat',
  },
];

/** Whether a letter has all that it can't do without. */
export const isComplete = ({ fields }: LetterKind, letter: Letter): boolean =>
  fields.every(({ key, required }) => !required || letter.fields[key]?.trim());

/** Why this person can't get this letter; null when nothing speaks against it. */
export const refusalOf = (kind: LetterKind, { nama, status }: LetterPerson): string | null =>
  kind.certifiesEnrolment && !isEnrolled(status)
    ? `${nama} bukan siswa aktif lagi (${status}). Surat ini hanya untuk siswa aktif.`
    : null;

/** The day on the letter, as people write it. */
export const letterDate = ({ tanggal }: Letter, today = new Date()): string =>
  tanggal ? longDay(tanggal) : formatLongDate(today);

/** "SK_Aktif_Siti_Rahma.pdf" */
export const letterFile = (start: string, name: string, ending: 'pdf' | 'docx'): string =>
  `${start}_${name.replace(/\s+/g, '_')}.${ending}`;

/** The values for a Word template. */
export function letterWords(kind: LetterKind, letter: Letter, today = new Date()): Record<string, string> {
  // Number and date are set last and would replace an equal key from `words`. A letter numbered by
  // hand has an empty number, which becomes '-'.
  return { ...kind.words(letter), nomor_surat: or(letter.nomor), [kind.dateWord]: letterDate(letter, today) };
}
