import type { MasterKopConfig } from '@/core/documents/masterKop';
import { titleOfHead } from '@/core/lib/letterhead';

export type CardType = 'siswa' | 'guru';

/** Who the card belongs to, as it is printed. */
export interface Cardholder {
  key: string;
  nama: string;
  /** The number below the name. */
  number: string;
  /** What scanners read: nothing stands before or after it. */
  code: string;
  role: string;
  /** In the list from which one is chosen. */
  note: string;
  foto: string | null;
  theme: CardTheme;
}

/** Three shades: of the band's dark edge and of text, of the band's beginning, and of the paper behind words. */
export interface CardTheme {
  dark: string;
  mid: string;
  soft: string;
}

const BLUE: CardTheme = { dark: '#1e40af', mid: '#2563eb', soft: '#dbeafe' };
const GREEN: CardTheme = { dark: '#065f46', mid: '#059669', soft: '#d1fae5' };
const PURPLE: CardTheme = { dark: '#6b21a8', mid: '#9333ea', soft: '#f3e8ff' };
const INDIGO: CardTheme = { dark: '#3730a3', mid: '#4f46e5', soft: '#e0e7ff' };
const ROSE: CardTheme = { dark: '#9f1239', mid: '#e11d48', soft: '#ffe4e6' };

const LEVELS: [RegExp, CardTheme][] = [
  [/^(X |10 |X$)/, BLUE],
  [/^(XI |11 |XI$)/, GREEN],
  [/^(XII |12 |XII$)/, PURPLE],
];

/** The colour by which a student's year is seen from afar. */
export const classTheme = (kelas: string | null | undefined): CardTheme =>
  kelas ? (LEVELS.find(([level]) => level.test(kelas.toUpperCase()))?.[1] ?? INDIGO) : BLUE;

export const studentCard = (student: {
  id: string;
  nis: string;
  nama: string;
  kelas: string | null;
  foto: string | null;
}): Cardholder => ({
  key: student.id,
  nama: student.nama,
  number: student.nis || '-',
  code: student.nis || 'NO-ID',
  role: 'Siswa / Peserta Didik',
  note: `NIS: ${student.nis || '-'} • Kelas: ${student.kelas || '-'}`,
  foto: student.foto,
  theme: classTheme(student.kelas),
});

interface TeacherAccount {
  username: string;
  nama: string | null;
  role: string | null;
}

/** Number and position are those of the staff record; without one the login and its roles stand in. */
export function teacherCard(
  { username, nama, role }: TeacherAccount,
  staff?: { nip_nik: string | null; jabatan_struktural: string | null },
) {
  const number = staff?.nip_nik || username;
  const words = staff?.jabatan_struktural || role?.replaceAll('_', ' ');
  return {
    key: username,
    nama: nama ?? username,
    number,
    code: number,
    role: words || 'Tenaga Pendidik',
    note: `NIP: ${number} • Jabatan: ${words || '-'}`,
    foto: null,
    theme: ROSE,
  } satisfies Cardholder;
}

/** The school's details on every card. */
export const schoolCardDetails = (kop: MasterKopConfig) => ({
  namaSekolah: kop.namaSekolah || 'INSTITUSI PENDIDIKAN',
  alamat: kop.alamatSekolah,
  namaKepsek: kop.namaKepsek,
  nipKepsek: kop.nipKepsek,
  sebutanKepala: titleOfHead(kop),
  kota: kop.kota,
});

export type SchoolCardDetails = ReturnType<typeof schoolCardDetails>;

/** Where the faces lie on an A4 sheet of the PDF, in mm: three by three, filled along each row first. */
export const placeOnA4 = (face: number) => ({
  x: 15 + 63 * (face % 3),
  y: 15 + 90.6 * Math.floor((face % 9) / 3),
});
