/**
 * Who may open what. `system_owner` and `super_admin` pass everywhere, "staf" is everybody but students and parents, and
 * an empty list admits any signed-in user.
 */
export interface PageRule {
  frame: 'module' | 'office';
  roles: readonly string[];
  /** Whom the page keeps, where it sends others home: nothing leads them there. */
  keeps?: readonly string[];
}

const TEACHING = ['admin_akademik', 'guru', 'kepala_sekolah'];
const OFFICE = ['admin_tu', 'staf_tu', 'kepala_sekolah'];
const MANAGEMENT = ['admin_akademik', 'admin_tu', 'kepala_sekolah'];
const OWNERS = ['system_owner', 'super_admin'];

const module = (...roles: string[]): PageRule => ({ frame: 'module', roles });
const office = (...roles: string[]): PageRule => ({ frame: 'office', roles });

export const PAGES = {
  '/': module(),
  '/absensi': module('staf'),
  '/absensi/pengaturan': module(...MANAGEMENT),
  '/tatib': module('admin_akademik', 'tatib', 'guru_bk', 'guru_piket', 'guru', 'kepala_sekolah'),
  '/piket': module('admin_akademik', 'guru_piket', 'guru', 'kepala_sekolah'),
  '/ibadah': module('admin_akademik', 'guru', 'wali_kelas', 'kepala_sekolah', 'siswa'),
  '/keuangan': module('admin_keuangan', 'kasir', 'kepala_sekolah'),
  '/eraport': module('admin_akademik', 'guru', 'wali_kelas', 'kepala_sekolah'),
  '/p5': module(...TEACHING),
  '/bk': module('guru_bk', 'kepala_sekolah'),
  '/bk/sesi': module('guru_bk', 'kepala_sekolah'),
  '/inventaris': module('sarpras', 'admin_tu', 'staf_tu', 'guru', 'kepala_sekolah'),
  '/inventaris/lapor-rusak': module('staf'),
  '/command-center': module('admin_akademik', 'kepala_sekolah'),
  '/games': module(),
  '/bank-soal': module(...TEACHING),
  '/bank-soal/editor': module(...TEACHING),
  '/ljk': module(...OWNERS, 'admin_akademik', 'guru', 'wali_kelas', 'kepala_sekolah'),
  '/e-office': office(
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
  '/snbp': office('admin_akademik', 'wali_kelas', 'kepala_sekolah'),
  '/kalender': office(),
  '/idcard': office('admin_tu', 'staf_tu', 'tatib', 'kepala_sekolah'),
  '/pegawai': office(...OFFICE),
  '/jabatan': office(...MANAGEMENT),
  '/jadwal-master': office('admin_akademik', 'admin_tu', 'staf_tu', 'kepala_sekolah'),
  '/akun': office('super_admin', 'system_owner'),
  '/pengaturan': { ...office(...OWNERS, ...MANAGEMENT), keeps: ['admin_akademik', 'kepala_sekolah'] },
  '/penugasan': office(...OWNERS, ...TEACHING),
  '/tugas': office(...OWNERS, ...TEACHING),
  '/pengumuman': office('admin_tu', 'admin_akademik', 'kepala_sekolah'),
} satisfies Record<string, PageRule>;

export type PagePath = keyof typeof PAGES;
