import type { GradeObjectives } from './types';

/** Subjects that belong to some of the grades. */
export const TINGKAT_LAIN = {
  ipas: {
    3: [
      'membandingkan ciri makhluk hidup dan benda tak hidup melalui pengamatan di halaman sekolah',
      'menjelaskan siklus hidup hewan dengan metamorfosis sempurna dan tidak sempurna',
      'mengidentifikasi sumber energi dan perubahannya pada peralatan yang dipakai sehari-hari',
      'membaca denah sederhana dan menceritakan kenampakan alam di sekitar tempat tinggal',
    ],
    4: [
      'mengaitkan bentuk akar, batang, daun, dan bunga dengan fungsinya bagi tumbuhan',
      'menyelidiki peristiwa mencair, membeku, menguap, dan mengembun melalui percobaan',
      'menunjukkan pengaruh gaya otot, gesek, magnet, dan gravitasi terhadap gerak benda',
      'membedakan kebutuhan dan keinginan serta menjelaskan fungsi uang dalam kegiatan jual beli',
    ],
    5: [
      'menyelidiki sifat cahaya dan bunyi serta kaitannya dengan cara kerja mata dan telinga',
      'menyusun jaring-jaring makanan dan menjelaskan akibat hilangnya satu makhluk hidup',
      'merangkai listrik seri dan paralel sederhana serta menguji benda yang bersifat magnetis',
      'menjelaskan letak geografis Indonesia dan pengaruhnya terhadap mata pencaharian penduduk',
    ],
    6: [
      'menjelaskan kerja rangka, otot, dan saraf manusia serta cara menjaga kesehatannya',
      'mengenali perubahan tubuh pada masa pubertas dan cara menyikapinya dengan baik',
      'menjelaskan susunan tata surya serta akibat rotasi dan revolusi bumi bagi kehidupan',
      'membandingkan kondisi alam dan kerja sama Indonesia dengan negara tetangga di ASEAN',
    ],
  },
  ipa: {
    7: [
      'merancang percobaan sederhana dengan variabel bebas dan terikat sesuai metode ilmiah',
      'menjelaskan perubahan wujud, massa jenis, dan pemisahan campuran dengan model partikel',
      'mengukur suhu dan menganalisis perpindahan kalor serta pemuaian pada benda di sekitar',
      'menganalisis interaksi makhluk hidup dengan lingkungan serta dampak pencemaran',
    ],
    8: [
      'membandingkan sel hewan dan tumbuhan serta menjelaskan fungsi setiap organelnya',
      'menganalisis kerja sistem pencernaan, peredaran darah, dan pernapasan manusia',
      'menerapkan konsep usaha, energi, dan pesawat sederhana dalam kegiatan sehari-hari',
      'menyelidiki sifat getaran, gelombang, dan cahaya serta pembentukan bayangan pada cermin',
    ],
    9: [
      'menjelaskan sistem reproduksi, koordinasi, dan perkembangan manusia serta cara merawatnya',
      'menganalisis tekanan zat padat, cair, dan gas serta penerapannya pada teknologi',
      'menghitung arus, hambatan, dan pemakaian energi listrik pada rangkaian rumah tangga',
      'menjelaskan pewarisan sifat menurut Mendel dan pemanfaatan bioteknologi secara bijak',
    ],
  },
  ips: {
    7: [
      'membaca peta dengan skala, arah, dan simbol untuk menjelaskan lokasi suatu wilayah',
      'menjelaskan proses sosialisasi dan pembentukan nilai dalam keluarga serta masyarakat',
      'menceritakan kehidupan masyarakat praaksara dan peninggalannya di Indonesia',
      'menganalisis kelangkaan, kebutuhan manusia, dan tindakan ekonomi yang bertanggung jawab',
    ],
    8: [
      'menganalisis pengaruh letak geografis terhadap iklim, sumber daya alam, dan jalur rempah',
      'menjelaskan perkembangan kerajaan Hindu, Buddha, dan Islam serta warisan budayanya',
      'menguraikan perlawanan terhadap kolonialisme dan tumbuhnya semangat kebangsaan',
      'menjelaskan pembentukan harga pasar serta peran lembaga keuangan dalam perekonomian',
    ],
    9: [
      'menganalisis perubahan sosial budaya akibat perkembangan teknologi dan globalisasi',
      'menjelaskan perdagangan antarnegara, ekspor, impor, dan manfaat kerja sama regional',
      'menceritakan upaya mempertahankan kemerdekaan dan pembangunan bangsa sesudahnya',
      'merancang gagasan usaha kreatif yang memanfaatkan potensi ekonomi digital setempat',
    ],
  },
  pjok: {
    1: [
      'mempraktikkan gerak berjalan, berlari, dan melompat ke berbagai arah dengan seimbang',
      'menjaga kebersihan gigi, kuku, dan rambut sebagai bagian dari hidup sehat',
      'menggulirkan, melempar, dan menangkap bola besar bersama teman dalam permainan',
      'menirukan gerak hewan serta mengikuti irama tepuk tangan dengan gembira',
    ],
    2: [
      'memadukan gerak lari dan lompat dalam permainan menghindari rintangan sederhana',
      'memilih makanan bergizi dan menjelaskan manfaat sarapan sebelum berangkat sekolah',
      'mempraktikkan gerak mengayun, menekuk, dan memutar tubuh sesuai hitungan',
      'mengenali bagian tubuh yang perlu dijaga dan cara menolak sentuhan yang tidak nyaman',
    ],
    3: [
      'mempraktikkan kombinasi gerak berjalan, berlari, dan melompat dalam permainan gobak sodor',
      'melakukan pemanasan serta pendinginan dengan urutan gerakan yang benar',
      'memukul, menendang, dan menahan bola kecil serta bola besar menuju sasaran',
      'mempraktikkan sikap lilin, guling depan, dan keseimbangan dengan bantuan guru',
    ],
    4: [
      'mempraktikkan menggiring dan mengoper bola dalam permainan beregu yang disederhanakan',
      'melatih kekuatan dan kelenturan tubuh melalui permainan sirkuit yang menyenangkan',
      'menerapkan start, lari, dan memasuki garis akhir dalam lomba lari jarak pendek',
      'menjelaskan cara mencegah cedera dan menolong luka ringan saat berolahraga',
    ],
    5: [
      'menerapkan servis bawah dan passing dalam permainan bola voli yang dimodifikasi',
      'mengukur denyut nadi serta menjelaskan hubungannya dengan intensitas latihan',
      'mempraktikkan meluncur dan gerak kaki gaya dada atau latihan pengganti di darat',
      'mengenali bahaya rokok dan minuman keras bagi paru-paru, hati, dan masa depan',
    ],
    6: [
      'menerapkan taktik menyerang dan bertahan sederhana dalam sepak bola atau kasti',
      'menyusun jadwal latihan kebugaran mingguan dan mencatat kemajuannya sendiri',
      'merangkai gerak senam irama dengan langkah dan ayunan lengan yang serasi',
      'menjelaskan cara menjaga kebersihan alat reproduksi dan kesehatan pada masa pubertas',
    ],
  },
  seni_budaya: {
    1: [
      'mengamati karya di sekitar dan menyebutkan bagian yang paling menarik perhatian',
      'mengikuti contoh sederhana dari guru untuk membuat karya pertama bersama teman',
      'mengungkapkan hal yang disukai melalui karya bebas dengan gembira dan berani',
      'merawat alat dan tempat berkarya sehingga kegiatan berlangsung aman dan tertib',
    ],
    2: [
      'membandingkan dua karya sederhana dan menyebutkan persamaan serta perbedaannya',
      'membuat karya tentang keluarga atau hewan kesayangan dengan langkah yang urut',
      'memadukan dua unsur yang berbeda dalam satu karya sesuai dengan selera sendiri',
      'menceritakan proses berkarya di depan kelas dengan kalimat yang mudah dipahami',
    ],
    3: [
      'mengulang unsur yang sama menjadi pola yang teratur dalam karya buatan sendiri',
      'menirukan teknik dasar dengan tepat melalui latihan yang berulang dan sabar',
      'berkarya secara berpasangan dengan membagi tugas dan saling mendengarkan gagasan',
      'memilih media yang sesuai untuk karya bertema lingkungan dan menjelaskan alasannya',
    ],
    4: [
      'mengenal karya daerah setempat serta cerita atau kebiasaan yang melatarbelakanginya',
      'membuat rancangan singkat sebelum berkarya dan mengikutinya sampai selesai',
      'menerapkan kontras dan keseimbangan agar bagian penting dalam karya lebih menonjol',
      'memperbaiki karya berdasarkan masukan teman dan guru dengan sikap terbuka',
    ],
    5: [
      'mengembangkan cerita atau suasana tertentu menjadi karya yang mudah ditangkap orang lain',
      'membandingkan karya dari beberapa daerah di Indonesia dan menghargai keragamannya',
      'berkarya dalam kelompok dengan peran yang jelas sehingga hasilnya padu',
      'memanfaatkan sarana yang mudah diperoleh untuk menghasilkan karya yang berguna',
    ],
    6: [
      'menampilkan ciri pribadi dalam karya melalui pilihan unsur dan teknik yang konsisten',
      'menyiapkan penyajian karya akhir tahun mulai dari latihan sampai hari pelaksanaannya',
      'menilai karya sendiri dengan kriteria yang disepakati dan merencanakan perbaikannya',
      'menciptakan karya bertema Nusantara yang menggabungkan unsur tradisi dan gagasan baru',
    ],
  },
  quran_hadis: {
    1: [
      'mengenal dan melafalkan huruf hijaiyah berharakat fathah, kasrah, dan damah',
      'menghafal surah Al-Fatihah dan An-Nas dengan bacaan yang jelas serta berurutan',
      'menghafal surah Al-Falaq dan Al-Ikhlas melalui kegiatan menyimak dan menirukan',
      'menyebutkan hadis tentang kebersihan serta membiasakan diri membuang sampah pada tempatnya',
    ],
    2: [
      'membaca huruf hijaiyah bersambung dengan tanda sukun, tasydid, dan tanwin',
      'menghafal surah Al-Lahab dan An-Nasr dengan makhraj yang semakin tepat',
      'menulis huruf hijaiyah di awal, tengah, dan akhir kata sesuai bentuknya',
      'memahami hadis tentang berbakti kepada orang tua dan menerapkannya di rumah',
    ],
    3: [
      'menghafal surah Al-Kafirun dan Al-Kausar serta menjelaskan artinya secara sederhana',
      "mengenali bacaan mad tabi'i pada surah pendek dan melafalkannya dua harakat",
      'menghafal hadis tentang salat berjemaah beserta keutamaannya dibanding salat sendiri',
      'menyalin surah pendek dengan huruf dan harakat yang lengkap serta rapi',
    ],
    4: [
      "menjelaskan isi surah Al-Ma'un dan Quraisy serta mengaitkannya dengan rasa peduli",
      "menerapkan bacaan gunnah serta alif lam syamsiyah dan qamariyah saat membaca Al-Qur'an",
      'memahami hadis tentang niat dan silaturahmi serta memberi contoh pengamalannya',
      "menghafal surah Al-Fil dan Al-'Asr dengan tartil serta menjelaskan pesannya",
    ],
    5: [
      'menerapkan bacaan izhar, idgam, iqlab, dan ikhfa pada ayat-ayat pilihan',
      "menghafal surah At-Takasur dan Al-Qari'ah serta menjelaskan isi pokoknya",
      'memahami hadis tentang menyantuni anak yatim dan menerapkannya dalam kepedulian sosial',
      "menjelaskan pesan surah Al-Qadr tentang kemuliaan malam diturunkannya Al-Qur'an",
    ],
    6: [
      'menghafal surah Ad-Duha dan At-Tin dengan menerapkan tajwid serta tanda wakaf',
      'menjelaskan isi surah Al-Insyirah tentang kemudahan yang menyertai kesulitan',
      'memahami hadis tentang tanda orang munafik dan menghindari ciri-cirinya',
      'menulis dan mengartikan hadis tentang amal yang terus mengalir pahalanya',
    ],
  },
  fikih: {
    1: [
      'menyebutkan rukun Islam secara berurutan dan menjelaskan maknanya dengan sederhana',
      'mempraktikkan cara membersihkan najis dan beristinja sesuai adabnya',
      'mempraktikkan wudu dengan urutan yang benar dan menghafal doa sesudahnya',
      'menyebutkan nama, waktu, dan jumlah rakaat salat fardu lima waktu',
    ],
    2: [
      'menghafal bacaan salat dari takbiratulihram sampai salam dengan lafal yang benar',
      'mempraktikkan gerakan salat fardu secara tertib bersama guru dan teman',
      'melafalkan azan dan ikamah serta menjawabnya dengan bacaan yang sesuai',
      'mempraktikkan salat berjemaah dengan mengenal posisi imam dan makmum',
    ],
    3: [
      'menjelaskan pengertian, hukum, dan keutamaan salat sunah rawatib',
      'mempraktikkan tayamum dan salat bagi orang sakit sebagai bentuk kemudahan dalam Islam',
      'menjelaskan ketentuan puasa Ramadan dan melatih diri berpuasa sesuai kemampuan',
      'mempraktikkan salat tarawih dan witir serta menyebutkan amalan sunah bulan Ramadan',
    ],
    4: [
      'menjelaskan tanda balig bagi laki-laki dan perempuan serta kewajiban sesudahnya',
      'mempraktikkan mandi wajib dan menjelaskan hal-hal yang menyebabkannya',
      'menjelaskan syarat, rukun, dan sunah salat Jumat serta adab menyimak khotbah',
      'mempraktikkan salat duha dan salat Id serta menjelaskan ketentuan khitan',
    ],
    5: [
      'menghitung besar zakat fitrah dan menyebutkan delapan golongan yang berhak menerimanya',
      'membedakan infak, sedekah, dan hadiah serta mempraktikkannya dengan ikhlas',
      'menjelaskan ketentuan kurban dan akikah, mulai dari hewan sampai pembagian dagingnya',
      'menyebutkan rukun, wajib, dan larangan haji serta mengenal tempat pelaksanaannya',
    ],
    6: [
      'menggolongkan makanan dan minuman halal serta haram berdasarkan dalil dan akibatnya',
      'menjelaskan ketentuan binatang yang halal serta haram dan syarat penyembelihannya',
      'mempraktikkan jual beli yang memenuhi syarat serta rukun dengan sikap jujur',
      'menjelaskan ketentuan pinjam-meminjam, barang temuan, dan larangan mengambil hak orang',
    ],
  },
  bahasa_arab: {
    1: [
      'mengucapkan salam dan memperkenalkan nama dalam bahasa Arab dengan ungkapan ismi',
      'menyebutkan nama peralatan sekolah dalam bahasa Arab sambil menunjuk bendanya',
      'menyebutkan warna dan buah dalam bahasa Arab melalui lagu serta kartu gambar',
      'menirukan bilangan satu sampai sepuluh dalam bahasa Arab dengan lafal yang benar',
    ],
    2: [
      'menyebutkan anggota keluarga dalam bahasa Arab dan memperkenalkannya kepada teman',
      'menggunakan haza dan hazihi untuk menunjuk benda yang dekat di dalam kelas',
      'menyebutkan anggota tubuh dalam bahasa Arab sambil memperagakan gerakannya',
      'menjawab pertanyaan ma haza dan man anta dengan jawaban yang singkat serta tepat',
    ],
    3: [
      'menyebutkan nama ruangan dan perabot rumah dalam kalimat bahasa Arab sederhana',
      "menggunakan kata depan fi, 'ala, dan tahta untuk menjelaskan letak suatu benda",
      'menyebutkan nama hari dan kegiatan di madrasah dalam bahasa Arab secara berurutan',
      'menyalin kosakata bahasa Arab tentang hewan dan tumbuhan dengan huruf bersambung',
    ],
    4: [
      'menanyakan dan menyebutkan alamat serta nomor rumah dalam bahasa Arab',
      'menyebutkan profesi anggota keluarga dengan bentuk muzakar dan muanas yang sesuai',
      'menyatakan cita-cita dalam bahasa Arab dengan ungkapan uridu an akuna secara lisan',
      'menyusun kalimat bahasa Arab dari kata acak tentang keadaan di ruang kelas',
    ],
    5: [
      'menceritakan kegiatan di perpustakaan dan kantin dengan kata kerja bahasa Arab',
      'menggunakan kata sifat bahasa Arab yang sesuai dengan jenis benda yang disifati',
      'memahami teks pendek berbahasa Arab tentang kebun, taman, dan kegiatan di sana',
      'membedakan kata ganti huwa, hiya, anta, dan anti dalam percakapan berbahasa Arab',
    ],
    6: [
      'menyatakan jam dan waktu kegiatan harian dalam bahasa Arab dengan tepat',
      "mengubah fi'il mudari sesuai kata ganti pelaku dalam kalimat sederhana",
      'menceritakan rekreasi dan hari libur dalam bahasa Arab dengan alur yang runtut',
      'menulis paragraf pendek berbahasa Arab tentang diri sendiri dari contoh yang diberikan',
    ],
  },
  bahasa_daerah: {
    1: [
      'memperkenalkan diri dalam bahasa daerah dengan kalimat pendek dan suara yang jelas',
      'menyebutkan nama benda di rumah dan di kelas dalam bahasa daerah setempat',
      'melagukan lagu permainan tradisional sambil mempraktikkan gerak permainannya',
      'menyimak cerita binatang berbahasa daerah dan menyebutkan tokoh yang disukai',
    ],
    2: [
      'menggunakan ungkapan meminta izin dan meminta tolong dalam bahasa daerah yang halus',
      'menyebutkan nama hewan dan anaknya dalam bahasa daerah melalui permainan tebak kata',
      'membaca kalimat sederhana berbahasa daerah dengan lafal dan jeda yang tepat',
      'menceritakan pengalaman bermain dengan beberapa kalimat bahasa daerah yang berurutan',
    ],
    3: [
      'membedakan kata bahasa daerah untuk diri sendiri dan untuk orang yang dihormati',
      'menemukan isi bacaan berbahasa daerah tentang kegiatan gotong royong di desa',
      'mengenal huruf dasar aksara daerah dan melafalkannya satu per satu dengan benar',
      'menulis kalimat berbahasa daerah berdasarkan gambar kegiatan di sawah atau pasar',
    ],
    4: [
      'bercakap-cakap dengan guru dalam bahasa daerah ragam hormat mengenai kegiatan sekolah',
      'menceritakan asal-usul nama tempat di daerah sendiri berdasarkan cerita rakyat',
      'membaca dan menulis kata beraksara daerah dengan tanda vokal yang sesuai',
      'mendeskripsikan permainan dan makanan tradisional dalam paragraf berbahasa daerah',
    ],
    5: [
      'menulis surat atau undangan berbahasa daerah dengan sapaan dan penutup yang sopan',
      'menjelaskan watak tokoh wayang atau cerita rakyat yang patut diteladani',
      'membaca puisi atau geguritan berbahasa daerah dengan penghayatan dan lafal yang jelas',
      'menulis kalimat beraksara daerah dengan memakai tanda penutup suku kata',
    ],
    6: [
      'menyampaikan sambutan singkat berbahasa daerah dalam acara kelas dengan tata krama',
      'menafsirkan peribahasa daerah dan menggunakannya secara tepat dalam kalimat',
      'melagukan tembang tradisional sesuai notasi serta menguraikan isi setiap baitnya',
      'mengubah paragraf pendek berhuruf Latin menjadi tulisan beraksara daerah',
    ],
  },
} satisfies Record<string, GradeObjectives>;
