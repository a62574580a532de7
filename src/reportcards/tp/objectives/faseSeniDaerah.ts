import type { PhaseObjectives } from './types';

/** Arts, crafts and the languages of the regions. */
export const FASE_SENI_DAERAH = {
  // One subject may be painting, music, dance, theatre or crafts: each sentence holds for all of them.
  seni_budaya: {
    A: [
      'mengenal unsur dasar sebuah karya dan menirukannya dengan cara yang menyenangkan',
      'menuangkan pengalaman dan perasaan sendiri ke dalam karya sederhana dengan percaya diri',
      'mencoba beragam media yang ada di sekitar untuk menghasilkan karya yang sederhana',
      'menunjukkan hasil karya kepada teman dan menceritakan apa yang disukai darinya',
    ],
    B: [
      'mengamati contoh karya dari lingkungan sekitar dan mengenali ciri khasnya',
      'menerapkan teknik dasar secara bertahap sehingga karya selesai dengan baik',
      'mengembangkan gagasan sendiri menjadi karya yang berbeda dari contoh yang diberikan',
      'memberi tanggapan yang santun terhadap karya teman berdasarkan hal yang diamati',
    ],
    C: [
      'merencanakan karya mulai dari gagasan, pilihan media, sampai urutan pengerjaannya',
      'menggabungkan beberapa teknik yang sudah dikuasai dalam satu karya yang utuh',
      'mengenal karya khas Nusantara dan menjadikannya sumber gagasan untuk berkarya',
      'menyajikan karya bersama kelompok dan menjelaskan proses pembuatannya kepada orang lain',
    ],
    D: [
      'menganalisis unsur dan prinsip penyusunan karya untuk memperbaiki karya sendiri',
      'menghasilkan karya dengan teknik yang tepat berdasarkan tradisi daerah setempat',
      'mengembangkan karya yang menanggapi peristiwa atau kebutuhan di lingkungan sekitar',
      'menyajikan karya kepada warga sekolah dan menilai hasilnya bersama teman',
    ],
    E: [
      'menciptakan karya yang menanggapi isu di masyarakat dengan teknik yang dipilih sendiri',
      'mengkaji fungsi dan makna karya tradisi serta kaitannya dengan kehidupan masa kini',
      'mencoba media dan teknik baru untuk memperkaya karya yang sedang dikembangkan',
      'menyusun rencana penyajian karya kepada publik, termasuk waktu, biaya, dan pembagian tugas',
    ],
    F: [
      'menciptakan karya orisinal melalui riset gagasan, percobaan teknik, dan penyempurnaan',
      'menulis ulasan karya yang memuat deskripsi, analisis, tafsir, dan penilaian yang beralasan',
      'menyelenggarakan penyajian karya untuk masyarakat dengan pembagian peran yang jelas',
      'mengevaluasi peluang karya kreatif sebagai usaha dan menghitung kelayakannya',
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
