export interface ChangelogEntry {
  version: string;
  /** The release day, YYYY-MM-DD. */
  date: string;
  type: 'feature' | 'improvement' | 'fix' | 'security';
  module?: string;
  title: string;
  desc: string;
  /** The three together, on at most four entries of a release: its tiles at the top of the dialog. */
  shortTitle?: string;
  shortDesc?: string;
  highlightKey?: 'banner' | 'sarpras' | 'rapor' | 'ljk' | 'wa' | 'jurnal';
}

const RELEASE = { version: '2.2.0', date: '2027-01-01' };

/** What changed, in the words of the people who use it. Newest first; a release's highlights before its other notes. */
export const CHANGELOG_ENTRIES: readonly ChangelogEntry[] = [
  {
    ...RELEASE,
    type: 'feature',
    module: 'Launcher & Ekosistem',
    shortTitle: 'Beranda Baru',
    shortDesc: 'Semua modul Anda di satu layar',
    highlightKey: 'banner',
    title: 'Beranda menampilkan modul sesuai peran Anda',
    desc: 'Setelah masuk, Anda langsung melihat modul yang dapat Anda buka. Angka merah pada kartu menunjukkan pekerjaan yang menunggu, dan ikon lonceng membuka pengumuman sekolah.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Akademik',
    shortTitle: 'Presensi Kelas',
    shortDesc: 'Kabar langsung ke orang tua',
    highlightKey: 'wa',
    title: 'Presensi kelas selesai dengan satu jempol',
    desc: 'Geser kartu siswa satu per satu, atau pilih statusnya di daftar. Orang tua menerima kabar saat anaknya hadir, terlambat, izin, atau sakit, dan wali kelas menerima ringkasan kelasnya.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Riwayat Jurnal',
    shortTitle: 'Jurnal Guru',
    shortDesc: 'Unduh sebagai PDF atau Excel',
    highlightKey: 'jurnal',
    title: 'Jurnal mengajar ditulis seusai presensi',
    desc: 'Begitu presensi tersimpan, lembar jurnal untuk kelas dan mata pelajaran itu sudah siap diisi. Jurnal dapat diperbaiki selama tujuh hari, dan diunduh sebagai PDF dengan kop sekolah atau sebagai Excel.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Sistem',
    shortTitle: 'Ringkasan Hari',
    shortDesc: 'Yang penting hari ini, sekilas',
    highlightKey: 'rapor',
    title: 'Ringkasan harian untuk guru, tata usaha, dan pimpinan',
    desc: 'Halaman pertama E-Office merangkum hari Anda: jadwal mengajar dan siswa yang tidak hadir bagi guru, kehadiran seluruh sekolah bagi pimpinan, dan data siswa bagi tata usaha.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Akademik',
    title: 'Agenda sekolah dan hari libur dalam satu kalender',
    desc: 'Kalender akademik memuat kegiatan sekolah, libur nasional, dan cuti bersama. Ketuk sebuah tanggal untuk melihat rinciannya.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Sistem',
    title: 'Pengumuman untuk guru, orang tua, atau siswa',
    desc: 'Pengumuman sekolah dapat ditujukan kepada yang berkepentingan saja, diberi lampiran, dan ditandai penting agar tidak terlewat.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Sistem',
    title: 'Lonceng E-Office mengingatkan yang belum selesai',
    desc: 'Guru diingatkan bila jurnal hari ini masih kosong, pimpinan bila ada kelas yang belum mengisi presensi atau pegawai yang menunggu persetujuan izin.',
  },
  {
    ...RELEASE,
    type: 'improvement',
    module: 'Sistem',
    title: 'Cari menu atau siswa tanpa berpindah halaman',
    desc: 'Ketik beberapa huruf di kolom pencarian E-Office untuk membuka menu atau melihat kelas dan NIS seorang siswa. Di komputer, tekan Ctrl + K.',
  },
  {
    ...RELEASE,
    type: 'improvement',
    module: 'Performa & Sistem',
    title: 'Tetap bekerja saat sinyal hilang',
    desc: 'Presensi, jurnal, dan pengumuman yang disimpan tanpa koneksi menunggu di perangkat Anda, lalu terkirim sendiri begitu sinyal kembali.',
  },
  {
    ...RELEASE,
    type: 'improvement',
    module: 'Performa & Sistem',
    title: 'Lite Mode untuk HP dengan memori kecil',
    desc: 'Animasi dan efek berat dimatikan otomatis pada perangkat yang membutuhkannya. Anda dapat mengubahnya kapan saja di samping jam pada beranda.',
  },
];
