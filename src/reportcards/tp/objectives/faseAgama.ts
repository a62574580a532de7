import type { PhaseObjectives } from './types';

/** Islamic education, at schools and madrasahs. */
export const FASE_AGAMA = {
  pai: {
    A: [
      'mengenal huruf hijaiyah berharakat dan membaca surah Al-Fatihah serta surah-surah pendek',
      'menyebutkan rukun iman dan mengenal Allah Swt. melalui ciptaan-Nya dan asmaulhusna',
      'mempraktikkan tata cara bersuci, berwudu, dan salat fardu dengan urutan yang benar',
      'menceritakan kisah keteladanan para nabi dan membiasakan doa dalam kegiatan sehari-hari',
    ],
    B: [
      "membaca dan menulis ayat Al-Qur'an pilihan serta memahami hadis tentang kewajiban salat",
      'meyakini sifat wajib Allah Swt., kitab-kitab, dan para rasul dalam sikap sehari-hari',
      'memahami tanda balig serta mempraktikkan salat berjemaah, salat Jumat, dan salat sunah',
      'menceritakan masa kecil Nabi Muhammad saw. sampai hijrah dan meneladani kejujurannya',
    ],
    C: [
      'membaca dan menghafal surah pendek dengan tartil serta memahami pesan ayat tentang keragaman',
      'menjelaskan iman kepada hari akhir serta qada dan qadar melalui contoh dalam kehidupan',
      'menjelaskan ketentuan puasa, zakat, infak, dan sedekah serta makanan halal dan haram',
      'meneladani kepemimpinan Khulafaurasyidin dalam sikap jujur, berani, dan dermawan',
    ],
    D: [
      "membaca ayat Al-Qur'an dengan tajwid yang benar serta memahami pesannya tentang pelestarian alam",
      'menerapkan sikap amanah, jujur, dan rendah hati sebagai wujud iman kepada Allah Swt. dan rasul-Nya',
      'menjelaskan ketentuan salat, sujud, zakat, dan muamalah serta hikmahnya bagi kehidupan',
      'menganalisis kemajuan ilmu pengetahuan pada masa Bani Umayyah dan Abbasiyah untuk diteladani',
    ],
    E: [
      'menganalisis ayat dan hadis tentang berlomba dalam kebaikan serta etos kerja yang tinggi',
      'menjelaskan cabang-cabang iman dan penerapannya dalam menghindari sifat tercela',
      'menerapkan ketentuan fikih muamalah pada bank, asuransi, dan koperasi syariah',
      'meneladani cara dakwah Wali Songo yang damai dan menghargai budaya setempat di Nusantara',
    ],
    F: [
      'menganalisis ayat dan hadis tentang berpikir kritis, toleransi, dan memelihara kehidupan manusia',
      'mempraktikkan penyelenggaraan jenazah, khotbah, dan dakwah sesuai ketentuan syariat',
      'menjelaskan ketentuan pernikahan dan pembagian waris dalam Islam beserta hikmahnya',
      'mengevaluasi peran tokoh dan organisasi Islam dalam perjuangan serta pembangunan Indonesia',
    ],
  },
  quran_hadis: {
    A: [
      'melafalkan huruf hijaiyah sesuai makhrajnya dan merangkainya menjadi kata yang sederhana',
      'menghafal surah Al-Fatihah, An-Nas, Al-Falaq, dan Al-Ikhlas dengan bacaan yang fasih',
      'memahami hadis tentang kebersihan dan membiasakannya di rumah serta di madrasah',
      "menyalin potongan ayat Al-Qur'an dengan tanda baca yang benar dan tulisan yang rapi",
    ],
    B: [
      "membaca surah Al-Kausar, Al-Ma'un, dan Al-Fil dengan tartil serta mengartikan isinya",
      "mengenali bacaan mad tabi'i, gunnah, dan qalqalah pada surah-surah pendek",
      'menghafal hadis tentang silaturahmi dan salat berjemaah beserta maknanya',
      'menuliskan ayat dan hadis pilihan dengan kaidah imlak yang sesuai dengan contoh',
    ],
    C: [
      "menerapkan hukum bacaan nun sukun dan tanwin ketika membaca Al-Qur'an dengan tartil",
      "menjelaskan isi pokok surah Ad-Duha dan Al-'Alaq serta pesannya dalam kehidupan",
      'memahami hadis tentang menyayangi anak yatim dan keutamaan memberi kepada sesama',
      'menghafal surah At-Tin, Al-Qadr, dan Al-Insyirah secara runtut dengan bacaan yang benar',
    ],
    D: [
      "menjelaskan kedudukan dan fungsi Al-Qur'an serta hadis sebagai pedoman hidup umat Islam",
      'menerapkan hukum mad, mim sukun, dan tanda wakaf dalam membaca ayat-ayat pilihan',
      'menganalisis ayat dan hadis tentang toleransi, sikap tolong-menolong, dan menuntut ilmu',
      'menghubungkan pesan ayat tentang infak dan kesabaran dengan peristiwa sehari-hari',
    ],
    E: [
      "menjelaskan pengertian, sejarah penurunan, dan pembukuan Al-Qur'an berdasarkan ulumul Qur'an",
      "menganalisis bukti keautentikan dan kemukjizatan Al-Qur'an dari segi bahasa serta isinya",
      'membedakan hadis, sunah, khabar, dan asar serta unsur-unsur yang membentuk hadis',
      'menguraikan pembagian hadis dari segi kuantitas dan kualitas sanad dengan contohnya',
    ],
    F: [
      'menganalisis ayat dan hadis tentang amar makruf nahi mungkar serta adab bermusyawarah',
      'menafsirkan pesan ayat tentang kepemimpinan yang adil dan tanggung jawab terhadap keluarga',
      'mengkaji ayat dan hadis tentang ilmu pengetahuan, etos kerja, dan pelestarian lingkungan',
      'merumuskan penerapan ajaran tentang makanan halal, pola hidup sederhana, dan syukur nikmat',
    ],
  },
  akidah_akhlak: {
    A: [
      'menyebutkan enam rukun iman dan dua kalimat syahadat beserta artinya dengan benar',
      'membiasakan kalimat tayibah basmalah dan hamdalah dalam kegiatan sehari-hari',
      "mengenal asmaulhusna Ar-Rahman, Ar-Rahim, dan As-Sami' melalui contoh di sekitar",
      'menerapkan adab makan, minum, belajar, dan berbicara yang sopan kepada orang tua',
    ],
    B: [
      'menjelaskan iman kepada malaikat Allah Swt. beserta nama dan tugas-tugasnya',
      'membiasakan sikap rendah hati, rukun, dan santun terhadap teman serta tetangga',
      'menjelaskan iman kepada kitab-kitab Allah Swt. dan para rasul yang menerimanya',
      'menghindari sifat iri, kikir, dan berkata kasar dengan meneladani kisah orang saleh',
    ],
    C: [
      'menjelaskan iman kepada hari akhir, tanda-tanda kiamat, dan kehidupan sesudahnya',
      'membiasakan sikap disiplin, teguh pendirian, dan dermawan di lingkungan madrasah',
      'menjelaskan iman kepada qada dan qadar serta hubungannya dengan ikhtiar dan doa',
      'menerapkan adab bertamu, bertetangga, dan bermasyarakat sesuai ajaran Islam',
    ],
    D: [
      'menjelaskan sifat wajib, mustahil, dan jaiz bagi Allah Swt. beserta dalil dan contohnya',
      'menerapkan sikap ikhlas, taat, khauf, dan tobat dalam kehidupan pribadi maupun sosial',
      'menganalisis mukjizat para rasul serta keadaan luar biasa seperti karamah dan maunah',
      'menghindari perilaku ananiah, gadab, gibah, dan namimah dalam pergaulan serta media sosial',
    ],
    E: [
      'menganalisis konsep tauhid dan macam-macam syirik serta cara memurnikan akidah',
      'menerapkan cara mengendalikan hawa nafsu melalui mujahadah, riyadah, dan muhasabah',
      'mengkaji bahaya hubbud dunya, hasad, ujub, dan ria serta upaya untuk menjauhinya',
      'meneladani adab kepada orang tua dan guru serta kisah keteguhan iman orang-orang saleh',
    ],
    F: [
      "membandingkan pemikiran aliran ilmu kalam Khawarij, Muktazilah, Asy'ariyah, dan Maturidiyah",
      'menganalisis ajaran tasawuf tentang syariat, tarekat, hakikat, dan makrifat secara seimbang',
      'menerapkan akhlak terpuji dalam berorganisasi, bekerja, dan memanfaatkan kemajuan teknologi',
      'merumuskan sikap moderat dalam menghadapi perbedaan paham keagamaan di masyarakat',
    ],
  },
  fikih: {
    A: [
      'menyebutkan lima rukun Islam dan mempraktikkan cara bersuci dari hadas serta najis',
      'mempraktikkan wudu dan tayamum secara berurutan beserta bacaan niat dan doanya',
      'mempraktikkan gerakan dan bacaan salat fardu lima waktu dengan tertib',
      'melafalkan azan, ikamah, serta zikir dan doa sesudah salat dengan lancar',
    ],
    B: [
      'menjelaskan ketentuan salat berjemaah dan salat Jumat serta adab di dalam masjid',
      'mempraktikkan salat sunah rawatib, tarawih, dan witir sesuai dengan tata caranya',
      'menjelaskan syarat, rukun, dan hal yang membatalkan puasa Ramadan serta hikmahnya',
      'memahami tanda balig, ketentuan khitan, dan kewajiban mandi setelah haid atau ihtilam',
    ],
    C: [
      'menghitung zakat fitrah serta membedakannya dari infak dan sedekah dalam praktik',
      'menjelaskan ketentuan makanan, minuman, dan binatang yang halal serta yang haram',
      'menguraikan tata cara haji dan umrah secara urut melalui peragaan sederhana',
      'menjelaskan ketentuan kurban, jual beli, dan pinjam-meminjam yang sesuai syariat',
    ],
    D: [
      'mempraktikkan salat jamak, qasar, dan salat dalam keadaan darurat sesuai ketentuannya',
      'menjelaskan ketentuan sujud sahwi, sujud tilawah, dan sujud syukur serta mempraktikkannya',
      'menganalisis ketentuan zakat mal, puasa wajib dan sunah, serta haji dan umrah',
      'menerapkan ketentuan jual beli, utang piutang, dan gadai serta menjelaskan larangan riba',
    ],
    E: [
      'membedakan syariat, fikih, dan ibadah serta menjelaskan tujuan ditetapkannya hukum Islam',
      'mempraktikkan kewajiban terhadap jenazah dari memandikan sampai menguburkannya',
      'menganalisis pengelolaan zakat, wakaf, dan haji menurut syariat serta undang-undang di Indonesia',
      'menerapkan ketentuan kepemilikan, khiyar, syirkah, dan mudarabah dalam kegiatan ekonomi',
    ],
    F: [
      'menganalisis ketentuan jinayat, hudud, dan hikmahnya dalam menjaga keselamatan manusia',
      'menjelaskan ketentuan pernikahan, talak, iddah, dan rujuk menurut fikih serta hukum negara',
      'menghitung pembagian warisan menurut ilmu faraid beserta hak setiap ahli waris',
      'mengkaji prinsip pemerintahan, peradilan, dan musyawarah dalam pandangan fikih siyasah',
    ],
  },
  ski: {
    B: [
      'menceritakan kelahiran Nabi Muhammad saw. dan keadaan masyarakat Arab sebelum Islam',
      'meneladani kejujuran Nabi Muhammad saw. ketika menggembala dan berdagang pada masa muda',
      'menjelaskan peristiwa turunnya wahyu pertama dan dakwah Nabi Muhammad saw. di Makkah',
      'menceritakan hijrah ke Habasyah dan Taif serta ketabahan para sahabat menghadapi ujian',
    ],
    C: [
      'menjelaskan peristiwa hijrah ke Madinah dan cara Nabi Muhammad saw. mempersaudarakan umat',
      'menceritakan peristiwa Fathu Makkah serta sikap pemaaf Nabi Muhammad saw. terhadap musuhnya',
      'meneladani kepemimpinan Abu Bakar, Umar, Usman, dan Ali dalam mengurus kepentingan umat',
      'menceritakan perjuangan Wali Songo menyebarkan Islam melalui budaya dan pendidikan',
    ],
    D: [
      'menganalisis strategi dakwah Nabi Muhammad saw. dan Khulafaurasyidin dalam membangun masyarakat',
      'menjelaskan kemajuan pemerintahan dan kebudayaan pada masa Daulah Umayyah di Damaskus',
      'menguraikan peran ilmuwan muslim masa Daulah Abbasiyah dan kepahlawanan Salahuddin Al-Ayyubi',
      'menganalisis masuknya Islam ke Nusantara serta peran kerajaan Islam dan pesantren',
    ],
    E: [
      'menganalisis substansi dakwah Nabi Muhammad saw. periode Makkah dan tantangan yang dihadapinya',
      'mengkaji Piagam Madinah sebagai dasar kehidupan bersama dalam masyarakat yang majemuk',
      'menganalisis proses pemilihan dan kebijakan Khulafaurasyidin dalam memperluas dakwah Islam',
      'mengevaluasi sebab kemajuan dan kemunduran Daulah Umayyah di Damaskus dan Andalusia',
    ],
    F: [
      'menganalisis perkembangan ilmu pengetahuan di Baitulhikmah pada masa Daulah Abbasiyah',
      'membandingkan kejayaan Turki Usmani, Safawi, dan Mughal serta peninggalan budayanya',
      'mengkaji gagasan tokoh pembaru Islam serta pengaruhnya terhadap gerakan di Indonesia',
      'mengevaluasi peran ulama dan organisasi Islam dalam perjuangan kemerdekaan Republik Indonesia',
    ],
  },
  bahasa_arab: {
    A: [
      'melafalkan salam, sapaan, dan perkenalan diri dalam bahasa Arab dengan makhraj yang tepat',
      'menyebutkan kosakata bahasa Arab tentang peralatan sekolah dan warna di sekitar kelas',
      'menirukan kosakata bahasa Arab tentang anggota keluarga dan anggota tubuh dengan lancar',
      'menunjuk buah dan hewan dengan kata tunjuk haza dan hazihi dalam kalimat pendek',
    ],
    B: [
      'berdialog singkat dalam bahasa Arab tentang rumah, ruangan, dan perabot di dalamnya',
      'menggunakan kata ganti tunggal dan kata tanya dalam kalimat bahasa Arab sederhana',
      'menyebutkan bilangan, hari, dan alamat dalam bahasa Arab melalui tanya jawab',
      'menyalin kata dan kalimat bahasa Arab tentang profesi dengan huruf sambung yang benar',
    ],
    C: [
      'menceritakan kegiatan di sekolah dan di rumah dengan kalimat bahasa Arab yang runtut',
      'memahami bacaan pendek berbahasa Arab tentang kegemaran dan tempat umum',
      'menyatakan waktu dan jam dalam bahasa Arab ketika bercerita tentang kegiatan harian',
      'menyusun kalimat nominal dan verbal bahasa Arab sederhana dari kata-kata yang tersedia',
    ],
    D: [
      'memperkenalkan diri dan menjelaskan fasilitas madrasah dalam bahasa Arab secara lisan',
      'menerapkan susunan mubtada dan khabar serta kata depan dalam kalimat bahasa Arab',
      'memahami teks bahasa Arab tentang hobi, profesi, dan kegiatan keagamaan',
      "menggunakan fi'il madi dan fi'il mudari sesuai pelakunya dalam paragraf pendek",
    ],
    E: [
      'menganalisis informasi teks bahasa Arab tentang kehidupan keluarga dan lingkungan madrasah',
      'menerapkan kaidah isim mufrad, musanna, dan jamak dalam percakapan serta tulisan',
      'menyampaikan pengalaman berbelanja dan menjaga kesehatan dalam bahasa Arab dengan lancar',
      "menyusun paragraf bahasa Arab dengan na'at man'ut dan idafah yang sesuai kaidah",
    ],
    F: [
      'menafsirkan teks bahasa Arab tentang peradaban Islam, teknologi, dan tokoh muslim',
      "menerapkan kaidah i'rab pada fi'il mudari serta isim yang mansub dan majrur",
      'mempresentasikan gagasan tentang toleransi dan pemuda dalam bahasa Arab secara terstruktur',
      'menulis karangan bahasa Arab dengan uslub yang beragam dan kata penghubung yang tepat',
    ],
  },
  ilmu_tafsir: {
    F: [
      'menjelaskan pengertian tafsir, takwil, dan terjemah serta sejarah perkembangan ilmu tafsir',
      "membandingkan metode tahlili, ijmali, muqaran, dan maudu'i beserta contoh kitabnya",
      'menganalisis asbabunnuzul, munasabah, serta ayat muhkam dan mutasyabih dalam penafsiran',
      'menafsirkan ayat tentang kerukunan dan tanggung jawab manusia dengan rujukan kitab tafsir',
    ],
  },
  ilmu_hadis: {
    F: [
      'menjelaskan sejarah penulisan dan pembukuan hadis dari masa Nabi sampai masa tabiin',
      'mengidentifikasi sanad, matan, dan rawi serta cara menerima dan menyampaikan hadis',
      'menganalisis kriteria hadis sahih, hasan, dan daif berdasarkan keadaan sanad serta matannya',
      'menerapkan langkah takhrij sederhana untuk menelusuri hadis pada kitab-kitab induk',
    ],
  },
  ushul_fikih: {
    F: [
      "menjelaskan sumber hukum Islam yang disepakati, yaitu Al-Qur'an, sunah, ijmak, dan qiyas",
      'membandingkan istihsan, maslahah mursalah, istishab, dan urf sebagai dalil yang diperselisihkan',
      "menerapkan kaidah amar, nahi, am, dan khas dalam memahami nas Al-Qur'an serta hadis",
      'menganalisis lima kaidah fikih pokok dan penerapannya pada persoalan masa kini',
    ],
  },
} satisfies Record<string, PhaseObjectives>;
