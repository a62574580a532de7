/*
 * Supplies the ready-made rule sheets for each paradigm, as plain data without any logic. The
 * table is keyed by paradigm, so a new one doesn't compile until it has its sheets. One set is
 * divided by kind (violations, awards, restitution), the other holds violations alone, divided by
 * weight. Since the import reads these sheets back, their wording matters: names of sheets and
 * heads help to decide what a row becomes, and the tests count the rows.
 */
import type { Paradigm } from '../paradigm';
import type { PaletteName } from './palettes';

/**
 * A tuple, so position gives the meaning. Points are positive for every kind: 5 for coming late
 * and 25 for winning a contest look alike, and the sheet tells them apart. The petunjuk has no
 * field in ConductRule, so it guides whoever reads the sheet and isn't among the stored columns.
 * Two rows with the same category and name, capitals aside, would come back from an import as one,
 * with the points of the last.
 */
export type TemplateRow = [kategori: string, nama: string, poin: number, petunjuk: string];

/**
 * The kind or weight belongs to the sheet, not to its rows. "Perilaku", for example, occurs under
 * both "Pelanggaran Sedang" and "Pelanggaran Berat", so a row moved to another sheet changes its
 * meaning although its text stays the same.
 */
export interface TemplateSheet {
  /**
   * Excel allows at most 31 characters and none of : \ / ? * [ ] in it. The import also falls back
   * on this name for a row's kind when the row states none.
   */
  sheetName: string;
  /**
   * Must be a key of PALETTES; it affects the looks and has no part in the points.
   */
  palette: PaletteName;
  title: string;
  /**
   * Where it mentions a range of points, that is fixed text which nothing computes. "5 - 10 Poin"
   * fits rows of 5, 5, 5 and 10; a row of 15 added there would contradict it.
   */
  subtitle: string;
  /**
   * Heads the column of rule names. It varies by sheet, as in "Jenis Pelanggaran" or "Bentuk
   * Apresiasi / Prestasi", and the import has to recognise each wording, or the rows come back
   * without a name and are skipped.
   */
  nameHeader: string;
  rows: TemplateRow[];
}

/** What schools begin their own rules from. Nothing of it is stored before somebody imports it. */
export const TEMPLATES: Record<Paradigm, TemplateSheet[]> = {
  sra: [
    {
      sheetName: 'Pelanggaran',
      palette: 'violation',
      title: 'PEDOMAN CATATAN PELANGGARAN & PEMBINAAN SISWA',
      subtitle: 'Standar Sekolah Ramah Anak (SRA/MRA) | Panduan Bobot Poin & Kategori Kasus',
      nameHeader: 'Bentuk Pelanggaran / Perilaku',
      rows: [
        ['Kedisiplinan', 'Terlambat Masuk Kelas / Jam Pelajaran', 5, 'Dicatat oleh Guru Piket / Tatib'],
        ['Kerapian', 'Seragam Tidak Sesuai Ketentuan Jadwal', 5, 'Diberikan peringatan lisan & pendampingan'],
        ['Sikap & Perilaku', 'Meninggalkan Kelas Saat KBM Tanpa Izin', 15, 'Bimbingan bersama Wali Kelas'],
        [
          'Sikap & Perilaku',
          'Berkelahi / Melakukan Perundungan (Bullying)',
          50,
          'Penanganan intensif Guru BK & Panggilan Ortu',
        ],
      ],
    },
    {
      sheetName: 'Penghargaan',
      palette: 'award',
      title: 'PEDOMAN APRESIASI KARAKTER & PRESTASI SISWA',
      subtitle: 'Standar Sekolah Ramah Anak (SRA/MRA) | Poin Tambahan untuk Akhlak Mulia & Prestasi',
      nameHeader: 'Bentuk Apresiasi / Prestasi',
      rows: [
        [
          'Prestasi Akademik',
          'Juara 1 Lomba Tingkat Kota/Kabupaten',
          25,
          'Dianugerahi sertifikat & poin prestasi',
        ],
        [
          'Adab & Ibadah',
          'Khatam Al-Quran / Menjadi Imam Sholat Berjamaah',
          15,
          'Apresiasi penguatan karakter religius',
        ],
        [
          'Karakter Mulia',
          'Inisiatif Membantu Teman & Kepedulian Sosial Nyata',
          10,
          'Apresiasi keteladanan sosial',
        ],
        [
          'Kepemimpinan',
          'Petugas Upacara Bendera / Pengurus Kelas Berdedikasi',
          10,
          'Apresiasi kepemimpinan siswa',
        ],
      ],
    },
    {
      sheetName: 'Restitusi',
      palette: 'restitution',
      title: 'PEDOMAN AKSI RESTITUSI & PEMULIHAN KARAKTER',
      subtitle: 'Standar Sekolah Ramah Anak (SRA/MRA) | Pengurangan Poin Beban Melalui Konsekuensi Logis',
      nameHeader: 'Bentuk Aksi Restitusi / Pemulihan',
      rows: [
        [
          'Lingkungan Sekolah',
          'Aksi Bersih Lingkungan Kelas / Sekolah (Pemulihan Poin)',
          10,
          'Konsekuensi logis atas pelanggaran kebersihan',
        ],
        [
          'Literasi Karakter',
          'Membaca & Membuat Resume Buku Karakter di Perpustakaan',
          15,
          'Konsekuensi edukatif terukur',
        ],
        [
          'Sosial & Rekonsiliasi',
          'Mediasi Damai, Meminta Maaf, & Memperbaiki Fasilitas',
          20,
          'Pemulihan hubungan & fasilitas yang rusak',
        ],
      ],
    },
  ],
  konvensional: [
    {
      sheetName: 'Pelanggaran Ringan',
      palette: 'light',
      title: 'DAFTAR PELANGGARAN KATEGORI RINGAN',
      subtitle: 'Sistem Poin Tata Tertib Standar | Bobot Sanksi 5 - 10 Poin',
      nameHeader: 'Jenis Pelanggaran',
      rows: [
        ['Kedisiplinan', 'Terlambat Masuk Jam Pertama', 5, 'Peringatan lisan piket'],
        ['Kerapian', 'Tidak Memakai Dasi / Atribut Upacara Lengkap', 5, 'Pemeriksaan barisan upacara'],
        ['Kerapian', 'Baju / Seragam Tidak Dimasukkan dengan Rapi', 5, 'Teguran kerapian'],
        [
          'Kerapian',
          'Rambut Panjang Melebihi Batas / Dicat Warna-warni',
          10,
          'Batas toleransi 3 hari untuk merapikan',
        ],
      ],
    },
    {
      sheetName: 'Pelanggaran Sedang',
      palette: 'medium',
      title: 'DAFTAR PELANGGARAN KATEGORI SEDANG',
      subtitle: 'Sistem Poin Tata Tertib Standar | Bobot Sanksi 15 - 35 Poin',
      nameHeader: 'Jenis Pelanggaran',
      rows: [
        ['Kedisiplinan', 'Keluar Lingkungan Sekolah Tanpa Izin (Bolos)', 20, 'Pemanggilan oleh Wali Kelas'],
        ['Ketertiban', 'Menggunakan HP / Gadget saat KBM Tanpa Instruksi', 15, 'Penitipan HP di Meja Piket'],
        [
          'Perilaku',
          'Membawa / Menghisap Rokok atau Vape di Sekolah',
          35,
          'Penyitaan barang & surat pembinaan',
        ],
        [
          'Perilaku',
          'Mencoret-coret Meja, Kursi, atau Dinding Fasilitas',
          20,
          'Kewajiban membersihkan fasilitas',
        ],
      ],
    },
    {
      sheetName: 'Pelanggaran Berat',
      palette: 'heavy',
      title: 'DAFTAR PELANGGARAN KATEGORI BERAT & SP',
      subtitle:
        'Sistem Poin Tata Tertib Standar | Bobot Sanksi 50 - 100 Poin (Tindakan Tegas & Panggilan Ortu)',
      nameHeader: 'Jenis Pelanggaran',
      rows: [
        [
          'Pidana & Moral',
          'Perkelahian Antar Pelajar / Terlibat Tawuran',
          75,
          'Surat Peringatan (SP 2) & Pemanggilan Ortu',
        ],
        [
          'Pidana & Moral',
          'Tindakan Asusila / Pelecehan Verbal/Fisik',
          100,
          'Skorsing / Penanganan Khusus Kepala Sekolah',
        ],
        [
          'Pidana & Moral',
          'Membawa Senjata Tajam / Obat Terlarang (Narkoba)',
          100,
          'Tindakan Tegas Sesuai Hukum & Regulasi',
        ],
        [
          'Perilaku',
          'Melakukan Perundungan (Bullying) Fisik / Cyber Berat',
          75,
          'SP 2 & Pendampingan Psikologis BK',
        ],
      ],
    },
  ],
};
