import { normalizeRoles, OWNER_ROLES } from '@/core/session/roles';
import { normalizeKelasName } from './neloText';

export type NeloRole =
  | 'kepala_sekolah'
  | 'admin_keuangan'
  | 'waka_kurikulum'
  | 'waka_kesiswaan'
  | 'guru_bk'
  | 'staf_tu'
  | 'wali_kelas'
  | 'pegawai'
  | 'guru_mapel';

/** One of the duties through which a user looks at the school day. */
export interface RoleLens {
  role: NeloRole;
  label: string;
  shortLabel: string;
  badge: string;
  scopeDescription: string;
  /** From, to. */
  color: readonly [string, string];
  /** The homeroom class; of the lens `wali_kelas` alone. */
  targetKelas?: string;
}

export interface NeloLensResolution {
  primaryRole: NeloRole;
  /** Never empty. */
  availableRoles: RoleLens[];
  defaultTargetKelas: string | null;
}

/** What tells a user's duties: the session's record, or any with the same fields. */
export interface LensUser {
  role?: string | null;
  jabatan?: string | null;
  jabatan_struktural?: string | null;
  mapel?: string | readonly string[] | null;
  wali_kelas?: string | null;
  waliKelas?: string | null;
}

/** A member of staff, as the register has them. */
export interface LensStaff {
  jabatan?: string | null;
  jabatan_struktural?: string | null;
  tugas_tambahan?: string | null;
}

const lens = (
  role: NeloRole,
  [label, shortLabel, badge]: readonly [string, string, string],
  color: RoleLens['color'],
  scopeDescription: string,
): RoleLens => ({ role, label, shortLabel, badge, scopeDescription, color });

const FINANCE_SCOPE =
  'Pengawasan arus kas riil, likuiditas tunai vs bank, piutang SPP, pagu belanja RAPBS, dan audit pembukuan.';

/** Whoever leads the school looks at every duty from above. */
const PRINCIPAL_LENSES = [
  lens(
    'kepala_sekolah',
    ['Kepala Sekolah (Manajerial)', 'Kepala Sekolah', 'Seluruh Sekolah'],
    ['blue', 'indigo'],
    'Ringkasan eksekutif seluruh sekolah, kehadiran guru, iklim KBM, dan evaluasi strategis.',
  ),
  lens(
    'admin_keuangan',
    ['Admin Keuangan (Audit Finansial)', 'Akuntan Keuangan', 'Audit & Cashflow'],
    ['teal', 'cyan'],
    FINANCE_SCOPE,
  ),
  lens(
    'waka_kurikulum',
    ['Waka Kurikulum (KBM & Akademik)', 'Kurikulum', 'Fokus KBM'],
    ['teal', 'emerald'],
    'Pengawasan efektivitas jam mengajar, kelas kosong, distribusi inval, dan jurnal materi.',
  ),
  lens(
    'waka_kesiswaan',
    ['Waka Kesiswaan (Kedisiplinan)', 'Kesiswaan', 'Fokus Karakter'],
    ['amber', 'orange'],
    'Pemantauan presensi siswa, keterlambatan, poin tata tertib, dan pembiasaan ibadah.',
  ),
  lens(
    'guru_bk',
    ['Bimbingan Konseling (Layanan BK)', 'Konseling BK', 'Fokus Siswa At-Risk'],
    ['purple', 'fuchsia'],
    'Deteksi siswa rentan, rekap kasus konseling, dan rekomendasi intervensi psikologis.',
  ),
  lens(
    'staf_tu',
    ['Tata Usaha & Administrasi (Layanan TU)', 'Tata Usaha', 'Buku Induk & Surat'],
    ['amber', 'emerald'],
    'Pengawasan administrasi sekolah, buku induk siswa, persuratan dinas, dan presensi pegawai.',
  ),
];

const homeroomLens = (kelas: string): RoleLens => ({
  ...lens(
    'wali_kelas',
    [`Wali Kelas ${kelas}`, `Kelas ${kelas}`, `Kelas ${kelas}`],
    ['emerald', 'cyan'],
    `Kondisi harian kelas ${kelas} dan pesan broadcast ke WhatsApp orang tua.`,
  ),
  targetKelas: kelas,
});

const EMPLOYEE_LENS = lens(
  'pegawai',
  ['Pegawai & Tenaga Kependidikan', 'Pegawai', 'Presensi & Layanan Mandiri'],
  ['slate', 'indigo'],
  'Presensi mandiri kerja harian, agenda kalender sekolah, pengumuman kepegawaian, dan informasi kerja operasional.',
);

/** For whoever has none of the duties that the assistant knows. */
const FALLBACK_LENS: RoleLens = {
  ...EMPLOYEE_LENS,
  scopeDescription:
    'Presensi mandiri kerja harian, kalender agenda sekolah, dan informasi kepegawaian operasional.',
};

interface Duties {
  /** Role, position and additional duties in one lower-cased text. */
  text: string;
  roleText: string;
  roles: readonly string[];
  hasSubjects: boolean;
  kelas: string | null;
  isFinanceWanted: boolean;
}

const holds = (roles: readonly string[], ...wanted: string[]) => wanted.some(role => roles.includes(role));

/** The lenses of everybody else, each with the duties that give it, in the order in which they are offered. */
const STAFF_LENSES: readonly (readonly [RoleLens | typeof homeroomLens, (duties: Duties) => boolean])[] = [
  [
    lens(
      'admin_keuangan',
      ['Admin Keuangan & Bendahara', 'Akuntan Pribadi', 'Akuntan Pintar'],
      ['teal', 'cyan'],
      FINANCE_SCOPE,
    ),
    ({ text, roles, isFinanceWanted }) =>
      isFinanceWanted || holds(roles, 'admin_keuangan') || /keuangan|bendahara|kasir/.test(text),
  ],
  [
    lens(
      'waka_kurikulum',
      ['Waka Kurikulum (KBM & Akademik)', 'Waka Kurikulum', 'KBM & Akademik'],
      ['teal', 'emerald'],
      'Pengawasan efektivitas jam belajar, guru inval, kelas kosong, dan jurnal guru.',
    ),
    ({ text }) => /kurikulum|akademik/.test(text),
  ],
  [
    lens(
      'waka_kesiswaan',
      ['Waka Kesiswaan (Kedisiplinan & Karakter)', 'Waka Kesiswaan', 'Kedisiplinan'],
      ['amber', 'orange'],
      'Monitoring presensi siswa, pelanggaran tatib, izin keluar piket, dan pembiasaan ibadah.',
    ),
    ({ text }) => text.includes('kesiswaan'),
  ],
  [
    lens(
      'guru_bk',
      ['Guru BK (Bimbingan Konseling)', 'Guru BK', 'Konseling & Advokasi'],
      ['purple', 'fuchsia'],
      'Deteksi siswa at-risk, tindak lanjut kasus, dan pendampingan psikologis siswa.',
    ),
    // By the role alone: without its rights the cases stay hidden, and the lens would say that there are none.
    ({ roles }) => holds(roles, 'guru_bk'),
  ],
  [homeroomLens, ({ kelas }) => kelas !== null],
  [
    lens(
      'staf_tu',
      ['Tata Usaha & Administrasi Resmi', 'Tata Usaha', 'Buku Induk & Persuratan'],
      ['amber', 'emerald'],
      'Layanan administrasi resmi sekolah, buku induk siswa, persuratan dinas, arsip mutasi, dan presensi kerja.',
    ),
    ({ text, roleText, roles }) =>
      holds(roles, 'staf_tu', 'admin_tu') ||
      /staf_tu|admin_tu/.test(roleText) ||
      /tata usaha|staf tu|kepala tu/.test(text),
  ],
  [
    EMPLOYEE_LENS,
    ({ text, roleText, roles }) =>
      holds(roles, 'sarpras', 'pustakawan') ||
      roleText.includes('pegawai') ||
      /tendik|tenaga kependidikan|satpam|kebersihan|laboran|penjaga|driver|keamanan/.test(text),
  ],
  [
    lens(
      'guru_mapel',
      ['Guru Mata Pelajaran', 'Guru Mapel', 'KBM Pribadi'],
      ['sky', 'blue'],
      'Jadwal mengajar dan pengisian jurnal KBM mandiri hari ini.',
    ),
    ({ text, roleText, hasSubjects }) => roleText === '' || text.includes('guru') || hasSubjects,
  ],
];

const lower = (text: string | null | undefined) => text?.toLowerCase() ?? '';

/** The class as the account holds it; any text but "-" and "null" names one. */
function homeroomOf({ wali_kelas, waliKelas }: LensUser): string | null {
  const kelas = wali_kelas || waliKelas;
  return typeof kelas === 'string' && kelas !== '-' && kelas !== 'null' ? kelas.trim() || null : null;
}

/**
 * The classes as records may name them. Callers hand over the class as the account holds it ("X-1", or several) or the
 * key alone ("X.1"), which the account then spells out.
 */
export function classFilter(targetKelas: string | null | undefined, user: LensUser): string[] {
  const split = (text: string | null | undefined) =>
    (text ?? '')
      .split(',')
      .map(kelas => kelas.trim())
      .filter(Boolean);
  const wanted = split(targetKelas);
  const keys = wanted.map(normalizeKelasName).filter(Boolean);
  const own = split(homeroomOf(user)).filter(kelas => keys.includes(normalizeKelasName(kelas)));
  const classes = [...new Set([...wanted, ...keys, ...own])];
  return classes.length > 0 ? classes : ['-'];
}

/** A user's lenses, the one to begin with, and the homeroom class. A preferred lens comes first if the user holds it. */
export function resolveNeloRoleLens(user: LensUser, preferred?: string | null): NeloLensResolution;
export function resolveNeloRoleLens(
  user: LensUser,
  staff?: LensStaff | null,
  preferred?: string | null,
): NeloLensResolution;
export function resolveNeloRoleLens(
  user: LensUser,
  second?: LensStaff | string | null,
  third?: string | null,
): NeloLensResolution {
  const [staff, preferred] = typeof second === 'string' ? [null, second] : [second, third];
  const roleText = lower(user.role);
  const position = lower(
    user.jabatan || user.jabatan_struktural || staff?.jabatan_struktural || staff?.jabatan,
  );
  const subjects = lower(typeof user.mapel === 'string' ? user.mapel : user.mapel?.join(' '));
  const roles = normalizeRoles(user.role);
  const kelas = homeroomOf(user);
  const isFinanceWanted = preferred === 'admin_keuangan';

  const duties: Duties = {
    text: `${roleText} ${position} ${lower(staff?.tugas_tambahan)}`,
    roleText,
    roles,
    hasSubjects: !['', '-', 'null'].includes(subjects.trim()),
    kelas,
    isFinanceWanted,
  };
  const isPrincipal =
    holds(roles, 'kepala_sekolah', ...OWNER_ROLES) || /kepala sekolah|kepsek/.test(position);
  const given = isPrincipal
    ? [...PRINCIPAL_LENSES, ...(kelas ? [homeroomLens(kelas)] : [])]
    : STAFF_LENSES.filter(([, isGiven]) => isGiven(duties)).map(([found]) =>
        typeof found === 'function' ? found(kelas!) : found,
      );
  const isFirst = ({ role }: RoleLens) => isFinanceWanted && role === 'admin_keuangan';
  const lenses = given.length > 0 ? given : [FALLBACK_LENS];
  const availableRoles = [...lenses.filter(isFirst), ...lenses.filter(found => !isFirst(found))];
  return {
    primaryRole: (lenses.find(({ role }) => role === preferred) ?? availableRoles[0]!).role,
    availableRoles,
    defaultTargetKelas: kelas,
  };
}
