import type { PhaseObjectives } from './types';

/** Subjects that all schools teach. */
export const FASE_UMUM = {
  matematika: {
    A: [
      'membilang, membaca, dan membandingkan bilangan cacah sampai 100 dengan bantuan benda konkret',
      'menjumlahkan dan mengurangkan bilangan cacah sampai 20 dalam permasalahan sehari-hari',
      'mengenal ciri segitiga, segi empat, dan lingkaran serta menyusunnya menjadi bentuk baru',
      'mengukur panjang dan berat benda dengan satuan tidak baku serta mencatat hasilnya dengan turus',
    ],
    B: [
      'memahami nilai tempat bilangan cacah sampai 10.000 serta menjumlahkan dan mengurangkannya',
      'mengalikan dan membagi bilangan cacah sampai 100 untuk menyelesaikan masalah pengelompokan benda',
      'membandingkan pecahan berpenyebut sama dan pecahan senilai dengan gambar dan garis bilangan',
      'mengukur panjang dan berat dengan satuan baku serta membaca data pada diagram gambar dan diagram batang',
    ],
    C: [
      'melakukan operasi hitung bilangan cacah sampai 1.000.000 serta menentukan KPK dan FPB',
      'menjumlahkan, mengurangkan, dan mengalikan pecahan serta mengubahnya ke bentuk desimal dan persen',
      'menentukan keliling dan luas segitiga, segi empat, dan gabungan bangun datar',
      'menafsirkan data pada tabel dan diagram batang serta memperkirakan kemungkinan suatu kejadian',
    ],
    D: [
      'menerapkan operasi bilangan bulat, pecahan, dan bilangan berpangkat dalam pemecahan masalah',
      'menyelesaikan persamaan dan pertidaksamaan linear satu variabel dari situasi kontekstual',
      'menerapkan teorema Pythagoras dan sifat kesebangunan untuk menentukan panjang serta jarak',
      'menganalisis data dengan rata-rata, median, dan modus serta menentukan peluang kejadian sederhana',
    ],
    E: [
      'menerapkan sifat eksponen dan logaritma dalam menyelesaikan masalah pertumbuhan dan peluruhan',
      'menyelesaikan sistem persamaan linear tiga variabel dan sistem pertidaksamaan linear dua variabel',
      'menerapkan perbandingan trigonometri pada segitiga siku-siku untuk menentukan tinggi dan jarak',
      'menafsirkan sebaran data melalui histogram dan diagram kotak serta menghitung peluang kejadian majemuk',
    ],
    F: [
      'menentukan komposisi fungsi dan fungsi invers serta menafsirkannya dalam masalah kontekstual',
      'melakukan operasi matriks dan menggunakan invers matriks untuk menyelesaikan sistem persamaan linear',
      'menerapkan sifat sudut, busur, juring, dan garis singgung lingkaran dalam pemecahan masalah',
      'menganalisis hubungan dua variabel dengan diagram pencar dan regresi linear serta menghitung peluang bersyarat',
    ],
  },
  bahasa_indonesia: {
    A: [
      'menyimak cerita dan instruksi sederhana serta menceritakan kembali isinya dengan kalimat sendiri',
      'membaca suku kata dan kata yang dikenal sehari-hari dengan lafal yang jelas dan tepat',
      'menulis kalimat sederhana tentang diri, keluarga, dan lingkungan dengan huruf yang rapi',
      'memahami isi teks pendek bergambar dan menjawab pertanyaan tentang tokoh serta peristiwanya',
    ],
    B: [
      'menemukan gagasan pokok dan informasi penting pada teks narasi dan teks informasi',
      'menyampaikan pendapat dan tanggapan secara santun dalam percakapan serta diskusi kelompok',
      'menulis paragraf deskripsi dan narasi dengan urutan yang runtut serta ejaan yang benar',
      'membaca nyaring cerita dan puisi anak dengan lafal, intonasi, dan ekspresi yang sesuai',
    ],
    C: [
      'menjelaskan ide pokok, ide pendukung, dan makna kosakata baru dalam teks informasi',
      'mempresentasikan hasil pengamatan dengan bahasa yang runtut dan sikap yang percaya diri',
      'menulis teks eksplanasi dan laporan sederhana berdasarkan fakta dari berbagai sumber',
      'menganalisis watak tokoh, alur, dan amanat cerita anak serta mengaitkannya dengan pengalaman',
    ],
    D: [
      'mengidentifikasi informasi, struktur, dan ciri kebahasaan teks deskripsi, prosedur, dan berita',
      'menulis teks laporan hasil observasi dengan data yang akurat dan kalimat yang efektif',
      'menafsirkan unsur intrinsik cerita pendek, fabel, dan puisi rakyat yang dibaca atau didengar',
      'menyampaikan gagasan dan tanggapan dalam diskusi atau pidato dengan alasan yang logis',
    ],
    E: [
      'mengevaluasi gagasan dan keakuratan informasi dalam teks laporan hasil observasi dan eksposisi',
      'menulis teks anekdot yang mengkritik persoalan sosial dengan bahasa yang santun dan jenaka',
      'menganalisis nilai kehidupan dan unsur pembangun hikayat, cerita pendek, dan puisi',
      'menyampaikan argumen dalam negosiasi dan debat dengan data pendukung serta etika berbahasa',
    ],
    F: [
      'mengevaluasi argumen, asumsi, dan keberpihakan penulis dalam teks editorial dan artikel opini',
      'menulis karya ilmiah dengan rumusan masalah, kutipan, dan daftar pustaka yang tepat',
      'mengapresiasi novel dan drama Indonesia dari segi latar sosial, sudut pandang, dan gaya bahasa',
      'menciptakan dan mengalihwahanakan karya sastra ke bentuk pementasan atau media digital',
    ],
  },
  bahasa_inggris: {
    A: [
      'merespons sapaan dan perkenalan diri dalam bahasa Inggris dengan lafal yang dapat dipahami',
      'menyebutkan nama anggota keluarga, warna, dan benda di kelas dalam bahasa Inggris',
      'memahami instruksi kelas yang singkat dalam bahasa Inggris melalui gerak dan gambar',
      'menyanyikan lagu dan menirukan ungkapan bahasa Inggris tentang hewan, buah, dan bilangan',
    ],
    B: [
      'menanyakan dan menyebutkan identitas, kegemaran, serta kepemilikan dalam bahasa Inggris',
      'memahami kosakata bahasa Inggris tentang anggota tubuh, pakaian, dan ruangan di rumah',
      'menceritakan kegiatan harian dengan kalimat bahasa Inggris sederhana dan keterangan waktu',
      'menulis kata dan frasa bahasa Inggris untuk melengkapi gambar, label, atau kartu ucapan',
    ],
    C: [
      'berdialog dalam bahasa Inggris tentang kebiasaan, hobi, dan letak suatu tempat',
      'membaca teks deskriptif pendek berbahasa Inggris dan menemukan informasi rincinya',
      'menceritakan pengalaman yang telah berlalu dengan kalimat bahasa Inggris yang sederhana',
      'menulis kalimat bahasa Inggris tentang cuaca, makanan, dan rencana liburan dengan contoh terbimbing',
    ],
    D: [
      'memahami gagasan utama dan informasi rinci pada teks deskriptif dan prosedur berbahasa Inggris',
      'menggunakan simple present tense untuk menjelaskan kebiasaan, orang, dan tempat secara lisan',
      'menceritakan kembali pengalaman dan dongeng berbahasa Inggris dengan urutan peristiwa yang jelas',
      'menulis teks recount pendek dengan simple past tense dan kata penghubung waktu yang tepat',
    ],
    E: [
      'menganalisis struktur dan tujuan teks deskriptif serta recount berbahasa Inggris tentang tokoh publik',
      'menyampaikan pendapat dan saran dalam diskusi berbahasa Inggris tentang topik remaja',
      'menafsirkan pesan moral dan alur teks naratif berbahasa Inggris dari berbagai budaya',
      'menyusun teks prosedur dan report berbahasa Inggris dengan kosakata serta tata bahasa yang sesuai',
    ],
    F: [
      'mengevaluasi argumen dan bukti dalam teks eksposisi analitis berbahasa Inggris',
      'mempresentasikan isu sosial dan lingkungan dalam bahasa Inggris secara lancar dan terstruktur',
      'menulis teks diskusi dan eksplanasi berbahasa Inggris dengan paragraf yang padu',
      'menyusun surat lamaran kerja dan menanggapi wawancara dalam bahasa Inggris dengan sopan',
    ],
  },
  pendidikan_pancasila: {
    A: [
      'mengenal simbol sila Pancasila pada lambang negara Garuda Pancasila dan menceritakan maknanya',
      'menerapkan aturan di rumah dan di sekolah dengan tertib serta penuh tanggung jawab',
      'menghargai perbedaan jenis kelamin, hobi, bahasa, dan agama teman di lingkungan sekitar',
      'mempraktikkan sikap tolong-menolong dan kerja sama di rumah serta di dalam kelas',
    ],
    B: [
      'memahami hubungan antarsila Pancasila dan memberi contoh penerapannya di lingkungan sekitar',
      'melaksanakan hak dan kewajiban sebagai anggota keluarga dan warga sekolah secara seimbang',
      'mengenali keragaman suku, budaya, dan adat istiadat di daerah tempat tinggal dengan bangga',
      'menjelaskan peran RT, RW, kelurahan, dan kecamatan sebagai bagian dari wilayah NKRI',
    ],
    C: [
      'menceritakan perumusan Pancasila oleh para pendiri bangsa dan meneladani sikap mereka',
      'menganalisis bentuk norma, hak, dan kewajiban sebagai warga negara dalam kehidupan masyarakat',
      'menunjukkan sikap menghormati keragaman budaya dalam bingkai Bhinneka Tunggal Ika',
      'mempraktikkan musyawarah untuk mufakat dan gotong royong dalam menjaga keutuhan wilayah NKRI',
    ],
    D: [
      'menganalisis sejarah kelahiran Pancasila serta kedudukannya sebagai dasar negara dan pandangan hidup',
      'menjelaskan fungsi UUD Negara Republik Indonesia Tahun 1945 dan tata urutan peraturan perundang-undangan',
      'mengidentifikasi keberagaman suku, agama, ras, dan antargolongan sebagai kekuatan bangsa',
      'menerapkan hak dan kewajiban warga negara serta kebebasan berpendapat secara bertanggung jawab',
    ],
    E: [
      'menganalisis cara pandang para pendiri negara tentang rumusan Pancasila dan penerapannya kini',
      'menerapkan norma dan peraturan lalu lintas, digital, serta lingkungan sebagai warga negara yang taat hukum',
      'mengkaji nilai kearifan lokal dan prinsip gotong royong dalam masyarakat yang majemuk',
      'menguraikan sistem pertahanan dan keamanan negara serta peran Indonesia dalam hubungan antarbangsa',
    ],
    F: [
      'mengkaji peluang dan tantangan penerapan Pancasila dalam kehidupan global dan era digital',
      'menganalisis kasus pelanggaran hak dan pengingkaran kewajiban warga negara beserta penyelesaiannya',
      'merancang kegiatan yang mempromosikan harmoni dalam keberagaman dan mencegah konflik sosial',
      'mengevaluasi praktik demokrasi, pemilihan umum, dan otonomi daerah berdasarkan UUD NRI Tahun 1945',
    ],
  },
  ipas: {
    B: [
      'mengidentifikasi bagian tubuh tumbuhan dan fungsinya serta menjelaskan proses fotosintesis secara sederhana',
      'mengamati wujud benda dan perubahannya karena pengaruh panas dalam kehidupan sehari-hari',
      'menjelaskan pengaruh gaya terhadap gerak benda dan contoh perubahan bentuk energi di rumah',
      'menceritakan keragaman budaya, kearifan lokal, dan kegiatan jual beli di daerah tempat tinggal',
    ],
    C: [
      'menjelaskan sistem pernapasan, pencernaan, dan peredaran darah manusia serta cara menjaganya',
      'menganalisis hubungan makhluk hidup dalam ekosistem melalui rantai dan jaring-jaring makanan',
      'menyelidiki sifat cahaya dan bunyi serta memanfaatkan energi listrik secara hemat dan aman',
      'mengaitkan kondisi geografis Indonesia dengan kegiatan ekonomi dan warisan budaya masyarakatnya',
    ],
  },
  informatika: {
    C: [
      'mengenali fungsi perangkat keras komputer dan mengoperasikan aplikasi pengolah kata sederhana',
      'menyusun langkah penyelesaian masalah sehari-hari secara runtut sebagai latihan berpikir komputasional',
      'mencari informasi di internet secara aman dengan kata kunci yang tepat dan didampingi orang dewasa',
      'menerapkan etika berkomunikasi daring dan menjaga kerahasiaan kata sandi serta data pribadi',
    ],
    D: [
      'menerapkan berpikir komputasional untuk menguraikan masalah dan menemukan pola penyelesaiannya',
      'menggunakan aplikasi pengolah kata, lembar kerja, dan presentasi secara terpadu untuk membuat laporan',
      'menjelaskan cara kerja jaringan lokal dan internet serta melindungi perangkat dari program jahat',
      'membuat program visual dengan variabel, perulangan, dan percabangan untuk animasi atau permainan',
    ],
    E: [
      'menerapkan algoritma pencarian dan pengurutan serta struktur data tumpukan dan antrean',
      'menganalisis data dengan fungsi lembar kerja, tabel pivot, dan visualisasi yang informatif',
      'mengembangkan program prosedural dengan fungsi, percabangan, dan perulangan dalam bahasa pemrograman tekstual',
      'mengkaji dampak sosial informatika, hak kekayaan intelektual, dan keamanan akun di ruang digital',
    ],
    F: [
      'merancang solusi komputasi yang efisien dengan strategi algoritma greedy, rekursi, dan pemrograman dinamis',
      'mengolah kumpulan data besar untuk menemukan pola dan menarik kesimpulan yang dapat dipertanggungjawabkan',
      'mengembangkan aplikasi berorientasi objek secara berkelompok dengan pengujian dan dokumentasi',
      'menganalisis topologi, protokol, dan keamanan jaringan komputer pada sebuah organisasi',
    ],
  },
  pjok: {
    A: [
      'mempraktikkan gerak dasar berjalan, berlari, dan melompat melalui permainan sederhana',
      'menjaga kebersihan diri dan memilih jajanan sehat sebagai kebiasaan hidup sehari-hari',
      'mempraktikkan gerak melempar, menangkap, dan menendang bola bersama teman dengan sportif',
      'menirukan gerak keseimbangan, meliuk, dan mengayun mengikuti irama ketukan atau musik',
    ],
    B: [
      'mempraktikkan variasi gerak lari, lompat, dan lempar dalam permainan tradisional',
      'menjelaskan manfaat istirahat, gizi seimbang, dan pemanasan bagi kebugaran tubuh',
      'mempraktikkan kombinasi gerak menggiring, mengoper, dan memukul dalam permainan bola',
      'melakukan rangkaian senam lantai dan gerak berirama sederhana dengan memperhatikan keselamatan',
    ],
    C: [
      'menerapkan kombinasi gerak dasar dalam permainan bola voli, sepak bola, dan kasti yang dimodifikasi',
      'melakukan latihan kelincahan, kelenturan, dan daya tahan sesuai kemampuan tubuh masing-masing',
      'mempraktikkan gerak dasar renang atau atletik nomor lari jarak pendek dengan teknik yang benar',
      'menjelaskan bahaya merokok dan minuman keras serta cara menjaga diri dari sentuhan tidak pantas',
    ],
    D: [
      'mempraktikkan keterampilan gerak spesifik bola besar dan bola kecil dalam pertandingan sederhana',
      'mengukur tingkat kebugaran jasmani dan menyusun program latihan pribadi yang sesuai',
      'melakukan rangkaian senam lantai, pencak silat, dan aktivitas gerak berirama dengan terkontrol',
      'menerapkan pola hidup aktif, pencegahan pergaulan bebas, dan pertolongan pertama pada cedera ringan',
    ],
    E: [
      'menganalisis dan mempraktikkan teknik permainan bola basket, voli, atau bulu tangkis secara taktis',
      'merancang latihan kebugaran terkait kesehatan dengan prinsip frekuensi, intensitas, waktu, dan jenis',
      'mempraktikkan keterampilan atletik nomor lari, lompat, dan lempar berdasarkan analisis gerak',
      'mengevaluasi dampak narkoba dan gaya hidup pasif terhadap kesehatan remaja serta cara mencegahnya',
    ],
    F: [
      'mengevaluasi strategi menyerang dan bertahan dalam permainan beregu lalu menerapkannya saat bertanding',
      'menyusun dan memantau program latihan kebugaran jangka panjang berdasarkan hasil tes pribadi',
      'merancang rangkaian gerak senam dan aktivitas ritmik kelompok yang kreatif serta serasi',
      'menerapkan prosedur penyelamatan di air dan pertolongan pertama pada keadaan gawat darurat',
    ],
  },
  koding_ai: {
    C: [
      'menyusun urutan perintah dan perulangan sederhana dalam permainan koding tanpa komputer',
      'membuat animasi cerita pendek dengan balok kode yang disusun secara runtut',
      'membedakan benda yang memakai kecerdasan artifisial dari mesin biasa di lingkungan sekitar',
      'menggunakan aplikasi berbasis kecerdasan artifisial secara aman dengan pendampingan orang dewasa',
    ],
    D: [
      'merancang algoritma dengan diagram alir lalu mengubahnya menjadi program berbasis balok kode',
      'menguji program dan memperbaiki kesalahan logika pada percabangan serta perulangannya',
      'menjelaskan cara mesin belajar dari data melalui pelatihan model pengenal gambar sederhana',
      'mengenali bias, kekeliruan, dan konten buatan kecerdasan artifisial sebelum membagikannya',
    ],
    E: [
      'menulis program tekstual dengan variabel, fungsi, dan struktur data daftar untuk mengolah informasi',
      'menyusun instruksi yang jelas kepada kecerdasan artifisial generatif dan menilai mutu jawabannya',
      'melatih dan menguji model klasifikasi sederhana dengan data yang dikumpulkan sendiri',
      'mengkaji persoalan hak cipta, privasi, dan integritas akademik dalam pemakaian kecerdasan artifisial',
    ],
    F: [
      'mengembangkan aplikasi yang memanfaatkan pustaka dan layanan kecerdasan artifisial siap pakai',
      'mengolah dan membersihkan data sebelum dipakai untuk melatih model pembelajaran mesin',
      'mengevaluasi kinerja model dengan ukuran akurasi, presisi, dan matriks konfusi',
      'merancang solusi kecerdasan artifisial bagi masalah masyarakat dengan prinsip etis dan transparan',
    ],
  },
  bk: {
    D: [
      'mengenali minat, bakat, kekuatan, dan keterbatasan diri untuk menumbuhkan rasa percaya diri',
      'mengelola waktu belajar dan kegiatan harian secara seimbang di lingkungan sekolah yang baru',
      'mengungkapkan perasaan dan menyelesaikan perselisihan dengan teman sebaya tanpa kekerasan',
      'menjelajahi pilihan sekolah lanjutan yang sesuai dengan minat dan kemampuan pribadi',
    ],
    E: [
      'merumuskan tujuan hidup dan kebiasaan belajar mandiri sesuai tuntutan sekolah menengah atas',
      'mengendalikan emosi dan tekanan akademik dengan cara yang sehat serta mencari bantuan bila perlu',
      'membandingkan kelompok mata pelajaran pilihan dengan minat, bakat, dan rencana karier',
      'membangun pertemanan yang sehat dan menolak perundungan, baik secara langsung maupun daring',
    ],
    F: [
      'menyusun rencana studi lanjut atau karier berdasarkan informasi jurusan dan peluang kerja',
      'mengambil keputusan pribadi dengan mempertimbangkan risiko, nilai, dan pandangan keluarga',
      'mempersiapkan diri menghadapi seleksi perguruan tinggi dan dunia kerja secara mental dan akademik',
      'mengembangkan kemandirian, pengelolaan keuangan pribadi, dan tanggung jawab sosial sebagai orang dewasa muda',
    ],
  },
} satisfies Record<string, PhaseObjectives>;
