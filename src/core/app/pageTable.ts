import type { Accent } from '@/ui/useAccent';

/**
 * All that sets one page apart from the others. Of its roles: `system_owner` and `super_admin` pass everywhere, "staf" is
 * everybody but students and parents, and an empty list admits any signed-in user.
 */
export interface PageRule {
  frame: 'module' | 'office';
  roles: readonly string[];
  /** Whom the page keeps, where it sends others home: nothing leads them there. */
  keeps?: readonly string[];
  /** The colour of the page and of the curtain in front of it. */
  accent: Accent;
  /** No curtain falls between pages of one section: those with the same first word, unless they name another. */
  section?: string;
  /** A module's own name: on this page the phone's back button asks before it leaves the module. */
  leave?: string;
  /** Where the back button leads from an office page that has several ways in; from others to the office's home. */
  back?: 'history';
}

const TEACHING = ['admin_akademik', 'guru', 'kepala_sekolah'];
const OFFICE = ['admin_tu', 'staf_tu', 'kepala_sekolah'];
const MANAGEMENT = ['admin_akademik', 'admin_tu', 'kepala_sekolah'];
const OWNERS = ['system_owner', 'super_admin'];

const module = (facts: Pick<PageRule, 'accent' | 'section' | 'leave'>, ...roles: string[]): PageRule => ({
  frame: 'module',
  roles,
  ...facts,
});
const office = (...roles: string[]): PageRule => ({
  frame: 'office',
  section: 'office',
  accent: 'blue',
  roles,
});

export const PAGES = {
  '/': module({ accent: 'indigo', section: 'launcher' }),
  '/absensi': module({ accent: 'emerald', leave: 'Absensi' }, 'staf'),
  '/absensi/pengaturan': module({ accent: 'emerald' }, ...MANAGEMENT),
  '/tatib': module(
    { accent: 'rose', leave: 'Buku Tata Tertib' },
    'admin_akademik',
    'tatib',
    'guru_bk',
    'guru_piket',
    'guru',
    'kepala_sekolah',
  ),
  '/piket': module(
    { accent: 'sky', leave: 'Meja Piket' },
    'admin_akademik',
    'guru_piket',
    'guru',
    'kepala_sekolah',
  ),
  '/ibadah': module(
    { accent: 'fuchsia', leave: 'Bina Ibadah' },
    'admin_akademik',
    'guru',
    'wali_kelas',
    'kepala_sekolah',
    'siswa',
  ),
  '/keuangan': module(
    { accent: 'teal', leave: 'Portal Keuangan' },
    'admin_keuangan',
    'kasir',
    'kepala_sekolah',
  ),
  '/eraport': module(
    { accent: 'orange', section: 'rapor', leave: 'E-Raport' },
    'admin_akademik',
    'guru',
    'wali_kelas',
    'kepala_sekolah',
  ),
  '/p5': module({ accent: 'orange', section: 'rapor' }, ...TEACHING),
  '/bk': module({ accent: 'cyan' }, 'guru_bk', 'kepala_sekolah'),
  '/bk/sesi': module({ accent: 'cyan' }, 'guru_bk', 'kepala_sekolah'),
  '/inventaris': module({ accent: 'indigo' }, 'sarpras', 'admin_tu', 'staf_tu', 'guru', 'kepala_sekolah'),
  '/inventaris/lapor-rusak': module({ accent: 'indigo' }, 'staf'),
  '/command-center': module(
    { accent: 'slate', section: '/command-center', leave: 'Command Center' },
    'admin_akademik',
    'kepala_sekolah',
  ),
  '/games': module({ accent: 'indigo', section: '/games' }),
  '/bank-soal': module({ accent: 'indigo' }, ...TEACHING),
  '/bank-soal/editor': module({ accent: 'indigo' }, ...TEACHING),
  '/ljk': module(
    { accent: 'indigo', section: '/ljk' },
    ...OWNERS,
    'admin_akademik',
    'guru',
    'wali_kelas',
    'kepala_sekolah',
  ),
  '/e-office': {
    ...office(
      'admin_akademik',
      'admin_tu',
      'staf_tu',
      'guru',
      'wali_kelas',
      'admin_keuangan',
      'kasir',
      'sarpras',
      'tatib',
      'kepala_sekolah',
    ),
    leave: 'E-Office & RORUZO',
  },
  '/dashboard-guru': office(),
  '/presensi': office(...TEACHING),
  '/jurnal': office(...TEACHING),
  '/siswa': office('admin_akademik', 'admin_tu', 'staf_tu', 'guru', 'kepala_sekolah'),
  '/tu': office(...OFFICE),
  '/mutasi': office(...OFFICE),
  '/surat': office(...OFFICE),
  '/jadwal': office(...TEACHING),
  '/nilai': office(...TEACHING),
  '/walikelas': office('wali_kelas'),
  '/rekap': office(...TEACHING),
  '/evaluasi': office(...TEACHING),
  '/snbp': { ...office('admin_akademik', 'wali_kelas', 'kepala_sekolah'), back: 'history' },
  '/kalender': office(),
  '/idcard': office('admin_tu', 'staf_tu', 'tatib', 'kepala_sekolah'),
  '/pegawai': office(...OFFICE),
  '/jabatan': office(...MANAGEMENT),
  '/jadwal-master': office('admin_akademik', 'admin_tu', 'staf_tu', 'kepala_sekolah'),
  '/akun': office('super_admin', 'system_owner'),
  '/pengaturan': { ...office(...OWNERS, ...MANAGEMENT), keeps: ['admin_akademik', 'kepala_sekolah'] },
  '/penugasan': { ...office(...OWNERS, ...TEACHING), back: 'history' },
  '/tugas': { ...office(...OWNERS, ...TEACHING), back: 'history' },
  '/pengumuman': office('admin_tu', 'admin_akademik', 'kepala_sekolah'),
} satisfies Record<string, PageRule>;

export type PagePath = keyof typeof PAGES;

export const pageAt = (path: string): PageRule | undefined => PAGES[path as PagePath];
