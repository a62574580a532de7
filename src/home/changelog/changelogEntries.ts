/**
 * Holds the release notes as plain data, one object for each change, and the shape they must have.
 * releaseNotes reads the array by default, picks the entries of one version by comparing strings,
 * and keeps their order. That order carries meaning: the first four entries of a version become
 * its tiles, whether or not they have short texts, so the entries written for tiles must stand
 * before the rest. All entries here spread RELEASE for their version and date, and add their own
 * type and texts.
 */
export interface ChangelogEntry {
  /**
   * Matched for exact equality with the running version, so '2.2' would not be found for '2.2.0'.
   * Write it without a leading 'v', which the dialog adds. A test expects at least one entry for
   * the running version, so raising that version calls for notes to go with it.
   */
  version: string;
  /** The release day, YYYY-MM-DD. */
  date: string;
  /**
   * Decides the badge and the chip of a note. 'security' has neither a look nor a counter of its
   * own: it is drawn as a fix and listed only while all types are shown. For version 2.2.0 the
   * entries below give 22 notes in all, 19 features and 3 improvements, and no chip for fixes.
   */
  type: 'feature' | 'improvement' | 'fix' | 'security';
  /**
   * Used as it is when given; otherwise the module is guessed from words in the title and the
   * description. The spelling must match the tables of labels and highlights exactly, since it is
   * looked up there as a key. A name without a label, such as 'Sistem', gets the general one.
   */
  module?: string;
  /**
   * Also serves as the React key in the dialog, alone for the running version and together with
   * the version for older notes, so two notes of one release must not share a title. On a tile it
   * stands in for a missing shortDesc.
   */
  title: string;
  /**
   * Shown in full in the list of notes. Without a module it is searched too, in lower case: a
   * mention of 'siswa' files the note under Kesiswaan unless a word of an earlier row, such as
   * 'presensi', occurs as well.
   */
  desc: string;
  /** The three together, on at most four entries of a release: its tiles at the top of the dialog. */
  shortTitle?: string;
  /**
   * Cut to two lines on the tile, like the short title, so keep both brief. A tile without a
   * shortTitle shows the module in its place.
   */
  shortDesc?: string;
  /**
   * Chooses the icon and accent of a tile but does not make an entry a tile; its place in the list
   * does. 'ljk' has no row of its own in the dialog's table, so that entry gets its scanner icon
   * through the module 'Modul LJK'. With another module that has no row either, it would get the
   * star.
   */
  highlightKey?: 'banner' | 'sarpras' | 'rapor' | 'ljk' | 'wa' | 'jurnal';
}

/**
 * Shared by all entries of this release, so a change here moves every one of them to the new
 * version. Notes that should remain as older ones need their own version and date. Entries spread
 * it first, which lets a field written after it take precedence.
 */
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
    module: 'E-Raport',
    shortTitle: 'E-Raport',
    shortDesc: 'Cetak sekelas dengan kode QR',
    highlightKey: 'rapor',
    title: 'Rapor lengkap dengan bukti keasliannya',
    desc: 'Nilai, kehadiran, dan catatan wali kelas terkumpul sendiri di rapor. Cetak satu siswa atau satu kelas sekaligus; kode QR di setiap rapor membuktikan keasliannya.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Modul LJK',
    shortTitle: 'Scanner LJK',
    shortDesc: 'Koreksi ujian dengan kamera HP',
    highlightKey: 'ljk',
    title: 'Lembar jawaban dikoreksi dengan kamera HP',
    desc: 'Cetak lembar jawaban dari kertas biasa, isi kunci jawaban, lalu arahkan kamera. Nilainya langsung muncul dan dapat dikirim ke buku nilai.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Inventaris Sarpras',
    shortTitle: 'Inventaris',
    shortDesc: 'Barang, pinjaman, dan perbaikan',
    highlightKey: 'sarpras',
    title: 'Barang sekolah tercatat sampai ke ruangannya',
    desc: 'Tempel label QR pada barang, catat peminjaman dan pengembalian, dan laporkan kerusakan dengan foto. Setiap barang membawa riwayatnya sendiri.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Akademik',
    title: 'Presensi kelas selesai dengan satu jempol',
    desc: 'Geser kartu siswa satu per satu, atau pilih statusnya di daftar. Orang tua menerima kabar saat anaknya hadir, terlambat, izin, atau sakit, dan wali kelas menerima ringkasan kelasnya.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Riwayat Jurnal',
    title: 'Jurnal mengajar ditulis seusai presensi',
    desc: 'Begitu presensi tersimpan, lembar jurnal untuk kelas dan mata pelajaran itu sudah siap diisi. Jurnal dapat diperbaiki selama tujuh hari, dan diunduh sebagai PDF dengan kop sekolah atau sebagai Excel.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Menu Nilai',
    title: 'Nilai sekelas diisi seperti di lembar Excel',
    desc: 'Ketik nilai langsung di tabel, tempel dari Excel, atau unggah templatnya. Siswa yang belum tuntas terlihat di Detektor Remedial.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Akademik',
    title: 'Jadwal pelajaran disusun tanpa bentrok',
    desc: 'Geser pelajaran ke jam atau kelas lain, dan sistem memberi tahu bila guru atau kelasnya sudah terisi. Guru melihat jadwalnya sendiri, lengkap dengan pengingat untuk setiap kelas.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Ruang Wali Kelas',
    title: 'Wali kelas melihat perkembangan setiap siswanya',
    desc: 'Kehadiran, nilai, dan catatan setiap siswa terkumpul di satu halaman. Permohonan izin dari orang tua juga diputuskan di sini.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Sarpras',
    title: 'Meja piket tahu kelas mana yang belum ada gurunya',
    desc: 'Kelas tanpa guru terlihat sejak jam pertama, guru pengganti dicatat di tempat, dan izin keluar siswa diperiksa di gerbang dengan kode QR.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Kesiswaan',
    title: 'Tata tertib, konseling, dan ibadah dalam satu catatan',
    desc: 'Poin pelanggaran dan penghargaan, kasus konseling, presensi salat, serta hafalan tercatat per siswa dan dapat dicetak sebagai laporan.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Keuangan',
    title: 'Pembayaran, tabungan, dan gaji dalam satu buku',
    desc: 'Kasir menerima pembayaran dan mencetak kuitansinya, bendahara mengikuti buku kas, anggaran, dan gaji, dan tunggakan terlihat per kelas.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Nelo AI',
    title: 'Tanya Nelo tentang keadaan sekolah hari ini',
    desc: 'Nelo merangkum hari Anda sesuai peran: siswa yang tidak hadir, kelas yang kosong, atau tagihan yang menunggu. Anda juga dapat bertanya dengan kalimat biasa.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Akademik',
    title: 'Tugas rumah diparaf orang tua',
    desc: 'Tugas rumah muncul di portal orang tua untuk diparaf, guru memeriksa bukunya di kelas, dan hasilnya dapat dikirim ke buku nilai.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Sistem',
    title: 'Surat, kartu, dan buku induk untuk tata usaha',
    desc: 'Buku induk diisi lewat formulir atau Excel, surat mendapat nomor dan kode keaslian, dan kartu siswa serta pegawai siap cetak.',
  },
  {
    ...RELEASE,
    type: 'feature',
    module: 'Nelo AI',
    title: 'Command Center dan asisten untuk pimpinan',
    desc: 'Kepala sekolah melihat hal yang menunggu keputusan hari ini, dan dapat bertanya kepada Nelo tentang kehadiran, nilai, atau keuangan sekolah.',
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
    desc: 'Modul Anda tersimpan di perangkat dan tetap terbuka tanpa koneksi. Presensi dan jurnal yang disimpan saat itu terkirim sendiri begitu sinyal kembali.',
  },
  {
    ...RELEASE,
    type: 'improvement',
    module: 'Performa & Sistem',
    title: 'Lite Mode untuk HP dengan memori kecil',
    desc: 'Animasi dan efek berat dimatikan otomatis pada perangkat yang membutuhkannya. Anda dapat mengubahnya kapan saja di samping jam pada beranda.',
  },
];
