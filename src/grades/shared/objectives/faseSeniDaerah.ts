import type { PhaseObjectives } from './types';

/** Arts, crafts and the languages of the regions. */
export const FASE_SENI_DAERAH = {
  seni_budaya: {
    A: [
      'mengenal garis, bentuk, dan warna serta menggunakannya untuk menggambar pengalaman pribadi',
      'menyanyikan lagu anak dengan ketukan yang ajek sambil bertepuk atau memainkan alat musik ritmis',
      'menirukan gerak tari sederhana berdasarkan gerak hewan dan alam di sekitar',
      'membuat karya kolase atau mosaik dari bahan alam dengan rapi dan kreatif',
    ],
    B: [
      'menggambar objek dengan memperhatikan ukuran, komposisi, dan gradasi warna',
      'memainkan pola irama dan melodi sederhana dengan alat musik yang ada di sekitar',
      'memperagakan tari daerah dengan pola lantai, tempo, dan ekspresi yang sesuai',
      'membuat karya anyaman atau kerajinan dari bahan bekas yang bermanfaat',
    ],
    C: [
      'menggambar cerita atau poster dengan penguasaan ruang, perspektif, dan keseimbangan',
      'menyanyikan lagu daerah dan lagu wajib dengan tangga nada serta dinamika yang tepat',
      'menyusun rangkaian gerak tari kreasi yang bersumber dari tradisi daerah setempat',
      'memerankan tokoh dalam pementasan pendek dengan vokal, gerak, dan properti yang mendukung',
    ],
    D: [
      'menggambar flora, fauna, dan alam benda dengan teknik arsir serta proporsi yang baik',
      'memainkan lagu secara ansambel dengan memperhatikan harmoni dan kekompakan kelompok',
      'menampilkan tari tradisi dengan unsur ruang, waktu, dan tenaga yang terkendali',
      'merancang produk kerajinan atau olahan pangan lokal mulai dari gagasan sampai penyajiannya',
    ],
    E: [
      'menciptakan karya rupa dua dimensi yang menanggapi isu di lingkungan sekitar',
      'mengapresiasi musik tradisi dan musik populer berdasarkan unsur serta fungsi sosialnya',
      'merancang koreografi kelompok berdasarkan makna dan simbol dalam tari tradisional',
      'menyusun rencana usaha produk rekayasa atau budi daya dengan memperhitungkan biaya produksi',
    ],
    F: [
      'menciptakan karya seni rupa dengan eksplorasi media dan gagasan yang orisinal',
      'mengkritik karya seni secara tertulis melalui deskripsi, analisis, tafsir, dan penilaian',
      'menyelenggarakan pergelaran musik, tari, atau teater dengan pembagian tugas yang jelas',
      'mengelola pemasaran produk kreatif dan mengevaluasi keuntungan usaha yang dijalankan',
    ],
  },
  bahasa_daerah: {
    A: [
      'menggunakan ungkapan salam, terima kasih, dan permisi dalam bahasa daerah dengan santun',
      'menyebutkan nama anggota tubuh dan keluarga dalam bahasa daerah dengan lafal yang benar',
      'menyanyikan tembang dolanan atau lagu anak berbahasa daerah sambil bermain bersama',
      'menyimak dongeng binatang berbahasa daerah dan menceritakan tokoh-tokohnya',
    ],
    B: [
      'menerapkan tingkat tutur bahasa daerah ketika berbicara dengan teman dan orang tua',
      'membaca teks pendek berbahasa daerah tentang kegiatan di desa atau pasar tradisional',
      'mengenal bentuk dasar aksara daerah dan menuliskannya menjadi kata yang sederhana',
      'menceritakan kembali legenda setempat dalam bahasa daerah dengan alur yang runtut',
    ],
    C: [
      'menulis karangan pendek berbahasa daerah tentang pengalaman dengan pilihan kata yang tepat',
      'memahami makna peribahasa dan ungkapan tradisional dalam bahasa daerah',
      'membaca dan menulis kalimat beraksara daerah dengan tanda bunyi yang lengkap',
      'melagukan tembang atau puisi tradisional serta menjelaskan pesan moral di dalamnya',
    ],
    D: [
      'berdialog dalam bahasa daerah sesuai unggah-ungguh atau tata krama yang berlaku',
      'menelaah struktur dan nilai luhur cerita wayang, babad, atau cerita rakyat setempat',
      'menulis teks berita dan laporan berbahasa daerah tentang tradisi di lingkungan sekitar',
      'mengalihaksarakan paragraf dari huruf Latin ke aksara daerah dengan kaidah yang benar',
    ],
    E: [
      'menganalisis isi dan kaidah tembang atau puisi tradisional serta kaitannya dengan masa kini',
      'menyampaikan pidato pendek berbahasa daerah dengan ragam hormat dan sikap yang wajar',
      'mengkaji upacara adat, kuliner, dan busana tradisional melalui teks eksposisi berbahasa daerah',
      'menulis cerita pendek berbahasa daerah yang mengangkat kehidupan remaja setempat',
    ],
    F: [
      'mempraktikkan tugas pewara dalam acara adat atau resmi dengan ragam bahasa daerah yang halus',
      'mengevaluasi nilai filosofis karya sastra klasik daerah dan relevansinya bagi generasi muda',
      'menulis artikel dan naskah drama berbahasa daerah untuk melestarikan budaya setempat',
      'menyunting teks beraksara daerah dan memublikasikannya melalui media digital',
    ],
  },
} satisfies Record<string, PhaseObjectives>;
