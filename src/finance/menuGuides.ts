/** The portal's tabs, by which their guides are found too. */
export type MenuId =
  'analytics' | 'kasir' | 'tunggakan' | 'tabungan' | 'rapbs' | 'bku' | 'penggajian' | 'laporan';

/** What a menu is for and how one works with it. */
export interface MenuGuide {
  /**
   * The full name of the menu, which need not resemble its id: `analytics` is titled 'Command
   * Center Keuangan'. Other guides speak of menus by names typed into their own sentences, not
   * taken from here. The till is titled 'Kasir Pembayaran Siswa', yet the texts call it 'Kasir
   * Utama', so a menu that gets a new name needs a search through the texts as well, not just a
   * new title.
   */
  title: string;
  /**
   * A few words that place the menu in the school's bookkeeping, without a full stop. It is fixed
   * text, so nothing that changes, such as a count or a warning, belongs in it. A badge can hold a
   * rule too: 'Rekening Titipan (Liability)' says that savings are owed to the students, which
   * `definisi` and `integrasiData` of the same guide spell out, and the three must keep agreeing.
   */
  badge: string;
  /**
   * One short phrase closed with a full stop, unlike `title` and `badge`, which have none. It
   * tells what the user gets or does before any explanation, as in 'Cari siswa, pilih tagihan,
   * terima uang, cetak struk.' for the till. That one also follows the order of the work, so a
   * change in the order of the till's steps reaches this line as well as `alurKerja`.
   */
  tagline: string;
  /**
   * What the menu is and where its limits lie, in one or two sentences. Here a guide can draw the
   * line between menus: `bku` says that student payments enter by themselves while other income
   * and spending are entered there, and `tabungan` says that the balance is no income. Users act
   * on such sentences when they book money, so the text must change together with the behaviour it
   * describes.
   */
  definisi: string;
  /** "Name: one sentence". */
  fiturUtama: string[];
  /**
   * Steps in the order in which they are done. The texts carry no numbers, so the place in the
   * array is the only record of that order: in `bku`, spending is noted first, then approved and
   * paid out, and the cash is counted last. Each guide has three steps, though the type allows
   * another length, even none. Name and explanation are separate fields here, whereas `fiturUtama`
   * joins them in one string.
   */
  alurKerja: { title: string; desc: string }[];
  /**
   * Where the menu's figures come from, and in some guides also where they go or where they are
   * corrected. A flow can be told from both ends: `kasir` says that payments fill Buku Kas Umum,
   * and `bku` says that it receives them, so a changed flow means editing both. `bku` also marks a
   * link that is not automatic: the treasurer enters salaries as spending after they are paid.
   */
  integrasiData: string;
  /**
   * One piece of advice, often with its reason. Some tips lean on words or steps from elsewhere:
   * the till's tip quotes the button 'Konfirmasi Bayar', and the report's tip counts on the cash
   * having been closed, which is the last step in `bku`. Renaming a button or moving a step
   * therefore touches these sentences too. The payroll tip explains a figure: a net salary of Rp 0
   * usually means that the rates are not filled in.
   */
  tipsPro: string;
}

/**
 * The `Record` type demands a guide for each `MenuId` and refuses other keys, so a new tab does
 * not pass the type check until its guide is written, and a lookup by `MenuId` needs no test for a
 * missing guide. A plain string must be narrowed to a `MenuId` first. Each entry of `fiturUtama`
 * has exactly one colon: in 'Saldo Nyata: menampilkan saldo kas...' the name ends there, and a
 * second colon would blur where the sentence starts. Importers share this one object, so changing
 * it at run time would change it for all of them.
 */
export const MENU_GUIDES: Record<MenuId, MenuGuide> = {
  analytics: {
    title: 'Command Center Keuangan',
    badge: 'Pusat Eksekutif & Analitik',
    tagline: 'Kesehatan keuangan sekolah dalam satu layar.',
    definisi:
      'Command Center merangkum seluruh uang masuk dan keluar menjadi angka dan grafik. Pimpinan dan bendahara melihat di sini apakah sekolah punya cukup dana sebelum mengambil keputusan.',
    fiturUtama: [
      'Saldo Nyata: menampilkan saldo kas dan bank sesuai transaksi yang sudah dibukukan.',
      'Burn Rate: membandingkan belanja dengan pemasukan, sehingga pemborosan cepat terlihat.',
      'Tren Bulanan: menggambarkan pemasukan dan pengeluaran dari bulan ke bulan.',
      'Distribusi Kategori: membuka rincian transaksi harian di balik setiap kategori.',
    ],
    alurKerja: [
      {
        title: 'Buka Secara Rutin',
        desc: 'Lihat ringkasan setiap pagi sebelum menyetujui pengeluaran baru.',
      },
      { title: 'Pantau Burn Rate', desc: 'Tahan belanja yang bisa menunggu bila rasionya mendekati 100%.' },
      {
        title: 'Drilldown Kategori',
        desc: 'Ketuk kategori yang mencolok untuk melihat transaksi penyebabnya.',
      },
    ],
    integrasiData:
      'Angka berasal dari Kasir Utama dan Buku Kas Umum. Layar ini hanya membaca; koreksi dilakukan di menu asalnya.',
    tipsPro:
      'Bandingkan bulan ini dengan bulan yang sama tahun lalu, bukan dengan bulan sebelumnya: pemasukan sekolah mengikuti tahun ajaran.',
  },
  kasir: {
    title: 'Kasir Pembayaran Siswa',
    badge: 'Operasional Kasir & POS',
    tagline: 'Cari siswa, pilih tagihan, terima uang, cetak struk.',
    definisi:
      'Kasir Utama adalah loket sekolah. Semua pembayaran SPP, tagihan lain, tunggakan tahun lalu, serta setoran dan penarikan tabungan dicatat di sini.',
    fiturUtama: [
      'Pencarian Cepat: menemukan siswa lewat nama, NIS, atau pindai kartu siswa.',
      'Tagihan Otomatis: menyusun tagihan sesuai tingkat kelas dan tahun ajaran siswa.',
      'Cicilan & Pelunasan: menerima pembayaran sebagian maupun lunas tanpa hitung manual.',
      'Kwitansi Resmi: mencetak struk 80 mm dengan kop sekolah atau mengirimnya lewat WhatsApp.',
    ],
    alurKerja: [
      { title: 'Cari Data Siswa', desc: 'Ketik beberapa huruf nama atau NIS, lalu tekan Enter.' },
      {
        title: 'Pilih Pos Tagihan',
        desc: 'Tandai bulan atau tagihan yang dibayar dan sesuaikan nominalnya.',
      },
      {
        title: 'Simpan & Cetak Bukti',
        desc: 'Konfirmasi pembayaran, lalu buka barisnya di riwayat untuk mencetak.',
      },
    ],
    integrasiData:
      'Setiap pembayaran langsung mengisi kartu tagihan siswa, Radar Tunggakan, Tabungan Siswa, dan Buku Kas Umum. Jenis dan nominal tagihan diatur di Pengaturan.',
    tipsPro:
      'Sebutkan nama, kelas, dan total kepada orang tua sebelum menekan Konfirmasi Bayar; dua siswa bisa bernama sama.',
  },
  tunggakan: {
    title: 'Radar Tunggakan Siswa',
    badge: 'Pengawasan Piutang',
    tagline: 'Siapa yang belum membayar, di kelas mana, dan berapa.',
    definisi:
      'Radar Tunggakan memindai kartu tagihan seluruh siswa aktif dan mengelompokkan sisanya per kelas, termasuk sisa dari tahun ajaran sebelumnya.',
    fiturUtama: [
      'Saringan Tagihan: memisahkan tunggakan SPP dari tagihan lain di setiap kelas dan angkatan.',
      'Total Piutang: menjumlahkan seluruh tagihan yang belum diterima sekolah.',
      'Bayar Langsung: membuka kartu tagihan siswa dan menerima pelunasannya dari daftar.',
      'Pengingat Orang Tua: mengirim notifikasi atau pesan WhatsApp berisi rincian tagihan.',
    ],
    alurKerja: [
      {
        title: 'Pilih Target Pemantauan',
        desc: 'Mulai dari kelas bertanda Kritis atau saring jenis tagihannya.',
      },
      { title: 'Verifikasi Nominal', desc: 'Cocokkan sisa tagihan dengan kartu siswa sebelum menagih.' },
      { title: 'Tindak Lanjut Penagihan', desc: 'Kirim pengingat ke orang tua atau terima pembayarannya.' },
    ],
    integrasiData:
      'Data berasal dari kartu tagihan yang diisi Kasir Utama dan dari jenis tagihan di Pengaturan. Nomor WhatsApp diambil dari data siswa.',
    tipsPro:
      'Kirim pengingat pada awal bulan, sesudah tanggal gajian: pesan yang datang di akhir bulan jarang dijawab.',
  },
  tabungan: {
    title: 'Tabungan & Simpanan Siswa',
    badge: 'Rekening Titipan (Liability)',
    tagline: 'Uang titipan siswa, tercatat sampai rupiah terakhir.',
    definisi:
      'Menu ini adalah buku tabungan seluruh siswa. Saldonya milik siswa dan menjadi kewajiban sekolah, bukan pendapatan.',
    fiturUtama: [
      'Setoran & Penarikan: mencatat setiap mutasi yang dilakukan di Kasir Utama.',
      'Buku Mutasi: menampilkan riwayat dan saldo setiap siswa secara berurutan.',
      'Cetak Rekening: mencetak buku mutasi untuk orang tua.',
      'Top Penabung: menampilkan siswa dengan simpanan terbesar, terpisah dari dana operasional.',
    ],
    alurKerja: [
      { title: 'Pilih Siswa', desc: 'Cari nama atau NIS, lalu buka riwayat tabungannya.' },
      {
        title: 'Tentukan Jenis Transaksi',
        desc: 'Setor dan tarik dilakukan di Kasir Utama; koreksi dilakukan di sini.',
      },
      {
        title: 'Simpan & Update Buku',
        desc: 'Periksa saldo baru dan cetak mutasi bila orang tua memintanya.',
      },
    ],
    integrasiData:
      'Mutasi datang dari Kasir Utama, termasuk tagihan yang dibayar dari tabungan. Saldo tabungan tidak dihitung sebagai kas operasional di Buku Kas Umum.',
    tipsPro:
      'Cocokkan Total Tabungan dengan uang yang disimpan terpisah setiap akhir bulan; keduanya harus sama.',
  },
  rapbs: {
    title: 'RAPBS / RKAS',
    badge: 'Pagu & Batas Belanja',
    tagline: 'Rencana belanja setahun dan sisa pagunya.',
    definisi:
      'RAPBS / RKAS menetapkan batas belanja setiap pos anggaran untuk satu tahun ajaran dan menunjukkan seberapa banyak yang sudah terpakai.',
    fiturUtama: [
      'Pagu per Pos: menetapkan batas belanja untuk setiap sumber dana dan kategori.',
      'Kurva Serapan: membandingkan realisasi belanja dengan pagunya.',
      'Peringatan Over Budget: menandai pos yang hampir habis atau sudah terlampaui.',
      'Jejak Revisi: menyimpan setiap perubahan pagu beserta alasannya.',
    ],
    alurKerja: [
      { title: 'Klik Tombol SETEL', desc: 'Buka penyusunan anggaran sebelum tahun ajaran dimulai.' },
      { title: 'Pilih Sumber Dana', desc: 'Isi pos dan nominalnya untuk setiap sumber dana.' },
      { title: 'Pantau Realisasi', desc: 'Periksa serapan setiap bulan dan revisi bila perlu.' },
    ],
    integrasiData:
      'Realisasi dihitung dari pengeluaran di Buku Kas Umum. Bila penguncian anggaran aktif, pengeluaran di luar pagu ditolak.',
    tipsPro: 'Sisakan satu pos tak terduga, agar kebutuhan mendadak tidak memaksa revisi di tengah tahun.',
  },
  bku: {
    title: 'Buku Kas Umum (BKU)',
    badge: 'Jurnal Kas & Pembukuan',
    tagline: 'Setiap rupiah masuk dan keluar, berurutan.',
    definisi:
      'Buku Kas Umum adalah catatan resmi seluruh uang sekolah. Pembayaran siswa masuk dengan sendirinya; pemasukan lain dan pengeluaran dicatat di sini.',
    fiturUtama: [
      'Buku per Sumber Dana: memisahkan kas BOS, yayasan, komite, dan dompet lainnya.',
      'Foto Nota: menyimpan bukti belanja bersama transaksinya.',
      'Alur Persetujuan: meneruskan pengajuan belanja kepada pimpinan sebelum dicairkan.',
      'Ekspor Standar: membuat PDF dan spreadsheet untuk laporan dan pemeriksaan.',
    ],
    alurKerja: [
      {
        title: 'Catat Pengeluaran',
        desc: 'Isi nominal, kategori, dan sumber dana, lalu lampirkan foto nota.',
      },
      { title: 'Proses Approval', desc: 'Tunggu persetujuan pimpinan, kemudian cairkan dananya.' },
      { title: 'Cetak & Tutup Kas', desc: 'Hitung uang fisik, catat selisihnya, dan cetak buku kas.' },
    ],
    integrasiData:
      'Menerima transaksi dari Kasir Utama. Gaji dicatat bendahara sebagai pengeluaran sesudah dibayarkan. Memberi data kepada Command Center, RAPBS, dan Laporan Eksekutif.',
    tipsPro: 'Foto nota pada hari belanja. Nota kertas termal memudar dalam beberapa bulan.',
  },
  penggajian: {
    title: 'Penggajian & Honor Pegawai',
    badge: 'Payroll & Kompensasi SDM',
    tagline: 'Dari tarif dan kehadiran sampai slip gaji resmi.',
    definisi:
      'Menu ini menghitung gaji dan honor seluruh pegawai dari tarif, jam mengajar, dan kehadirannya, lalu mengantar slip sampai disetujui dan dibayarkan.',
    fiturUtama: [
      'Tarif Kompensasi: menyimpan gaji pokok, honor per jam, tunjangan, dan potongan setiap pegawai.',
      'Gaji Massal atau Satuan: memproses semua pegawai sekaligus atau satu orang saja.',
      'Slip Resmi: mencetak dan mengirim slip gaji dengan kop sekolah.',
      'Arsip Gaji: menyimpan slip setiap bulan untuk dicari kembali.',
    ],
    alurKerja: [
      { title: 'Atur Tarif Pegawai', desc: 'Lengkapi tarif setiap pegawai sebelum penggajian pertama.' },
      { title: 'Proses Gaji Bulanan', desc: 'Tarik data kehadiran, periksa angkanya, lalu terbitkan draft.' },
      {
        title: 'Cairkan & Bagikan Slip',
        desc: 'Sesudah disetujui pimpinan, bayarkan gaji dan kirim slipnya.',
      },
    ],
    integrasiData:
      'Kehadiran diambil dari Absensi Guru, jam mengajar dari Jadwal, dan jam pengganti dari Jurnal Piket.',
    tipsPro: 'Periksa pegawai dengan gaji bersih Rp 0 lebih dahulu; biasanya tarifnya belum diisi.',
  },
  laporan: {
    title: 'Laporan Eksekutif & Audit',
    badge: 'Audit & Pelaporan Manajemen',
    tagline: 'Laporan siap cetak untuk pimpinan, yayasan, dan auditor.',
    definisi:
      'Laporan Eksekutif menyusun transaksi setahun menjadi laporan baku yang dapat diperiksa, ditandatangani, dan diarsipkan.',
    fiturUtama: [
      'Surplus & Defisit: menunjukkan selisih pemasukan dan pengeluaran setiap periode.',
      'Arus Kas per Dompet: menelusuri pergerakan uang di setiap sumber dana.',
      'Rekonsiliasi Kas: membandingkan saldo buku dengan uang yang dihitung.',
      'Ekspor Eksekutif: menghasilkan dokumen siap cetak dengan kop sekolah.',
    ],
    alurKerja: [
      { title: 'Pilih Periode Audit', desc: 'Tentukan bulan dan tahun yang akan dilaporkan.' },
      { title: 'Pilih Jenis Laporan', desc: 'Buka arus kas, buku besar, neraca, atau aktivitas kasir.' },
      { title: 'Ekspor / Cetak Resmi', desc: 'Unduh dokumennya dan serahkan kepada pimpinan.' },
    ],
    integrasiData:
      'Semua angka berasal dari Buku Kas Umum dan Kasir Utama; laporan tidak dapat diubah dari layar ini.',
    tipsPro: 'Cetak laporan sesudah Tutup Kas, agar saldo buku dan uang fisik sudah cocok.',
  },
};
