/**
 * Holds the words the chat shows or suggests for each lens: ready questions, the greeting, and the
 * titles of its two faces. quickPromptsForLens looks up a lens in PROMPTS, calls the entry with
 * the class, and turns the pairs into objects of this shape. Lenses without an entry get the
 * general questions, and greetingFor likewise ends in a general greeting. Everything here is fixed
 * text apart from the class and the form of address.
 */
export interface NeloQuickPrompt {
  label: string;
  prompt: string;
}

/**
 * A function and not a plain list, because some questions name the class. Each pair holds the
 * label first and the prompt second; swapping them would still type-check, as both are strings.
 */
type Texts = (kelas: string) => [label: string, prompt: string][];

/**
 * Shared by the three leadership lenses at the end of PROMPTS, so an edit here changes all three.
 * It ignores the class, as these questions concern the whole school.
 */
const management: Texts = () => [
  ['📊 Evaluasi KBM Hari Ini', 'Rangkumkan evaluasi efektivitas KBM dan kehadiran guru hari ini.'],
  ['🚨 Cek Kelas Kosong', 'Apakah ada kelas kosong atau guru inval yang belum tertangani hari ini?'],
  ['📈 Capaian Nilai Akademik', 'Bagaimana evaluasi rata-rata capaian akademik nilai siswa antar kelas?'],
  ['📋 Presensi Global Sekolah', 'Bagaimana rekapitulasi kehadiran siswa dan guru sekolah hari ini?'],
];

/**
 * Keyed by plain strings, so the compiler doesn't notice a misspelt lens: its people would quietly
 * get the questions of `others`.
 */
const PROMPTS: Record<string, Texts> = {
  // The same key is compared in greetingFor and in NeloChatWidget. Renaming it in one place would
  // mix the finance lens with general words.
  admin_keuangan: () => [
    [
      '💰 Posisi Kas & Saldo',
      'Bagaimana posisi saldo kas bersih, kas tunai brankas bendahara, dan saldo rekening bank saat ini?',
    ],
    ['📊 Arus Kas Masuk & Keluar', 'Rangkumkan penerimaan kas masuk dan pengeluaran belanja BKU bulan ini.'],
    ['⚠️ Radar Tunggakan SPP', 'Siapa saja siswa atau kelas yang memiliki tunggakan SPP tertinggi?'],
    [
      '🔥 Rasio Burn Rate Belanja',
      'Berapa rasio burn rate belanja dan apakah kapasitas keuangan sekolah masih aman?',
    ],
    ['🔍 Rekomendasi Akuntansi', 'Apa saja rekomendasi akuntansi dan langkah pengawasan kas hari ini?'],
  ],
  // No question here depends on a class. The one on the person's own attendance has the same
  // wording as in `others`.
  staf_tu: () => [
    ['🏢 Layanan Administrasi', 'Bagaimana ringkasan layanan administrasi dan buku induk siswa hari ini?'],
    [
      '✉️ Persuratan Terakhir',
      'Tampilkan catatan surat keluar dan surat masuk terakhir di sistem persuratan.',
    ],
    ['👥 Data Siswa & Rombel', 'Berapa total siswa aktif dan pembagian rombel di buku induk saat ini?'],
    ['📅 Agenda Sekolah', 'Apa saja agenda kegiatan atau kalender akademik sekolah terdekat?'],
    ['⏰ Presensi Saya', 'Bagaimana status presensi kehadiran kerja saya hari ini?'],
  ],
  // An empty class becomes "saya", so the sentence still reads well: "di kelas X-1" turns into "di
  // kelas saya". The first question says "saya" itself and only appends the class.
  wali_kelas: kelas => [
    ['📊 Nilai Kelas Binaan', `Berapa rata-rata nilai siswa di kelas binaan saya ${kelas}?`],
    ['⚠️ Siswa Remedial', `Siapa saja siswa di kelas ${kelas || 'saya'} yang butuh remedial?`],
    ['👥 Daftar Siswa', `Tampilkan daftar nama siswa di kelas ${kelas || 'saya'}.`],
    ['📋 Presensi Hari Ini', `Bagaimana rekap kehadiran siswa kelas ${kelas || 'saya'} hari ini?`],
    ['🏆 Nilai Tertinggi', `Siapa siswa dengan nilai tertinggi di kelas ${kelas || 'saya'}?`],
  ],
  // Here the whole sentence changes and not one word, because without a class the question is
  // about the teacher's subject instead. With "X-1" the remedial question asks for students "di
  // kelas X-1", without it "pada mata pelajaran saya". The other three questions are the same in
  // both cases.
  guru_mapel: kelas => [
    [
      '📊 Rata-Rata Nilai',
      kelas
        ? `Berapa rata-rata nilai mata pelajaran saya di kelas ${kelas}?`
        : 'Berapa nilai rata-rata mata pelajaran yang saya ampu?',
    ],
    [
      '⚠️ Siswa Remedial',
      kelas
        ? `Siapa saja siswa di bawah KKM di kelas ${kelas}?`
        : 'Siapa saja siswa di bawah KKM pada mata pelajaran saya?',
    ],
    ['⏰ Jadwal Hari Ini', 'Cek jadwal mengajar dan kelas yang perlu saya ajar hari ini.'],
    [
      '🏆 Nilai Tertinggi',
      kelas
        ? `Siapa siswa nilai tertinggi di kelas ${kelas}?`
        : 'Siapa siswa dengan nilai tertinggi pada mata pelajaran saya?',
    ],
    ['📝 Jurnal Terakhir', 'Tampilkan catatan jurnal mengajar terakhir saya.'],
    ['👥 Siswa Tidak Hadir', 'Siapa saja siswa tidak hadir di kelas yang saya ajar?'],
  ],
  // The last of these asks for a draft letter, not for recorded data.
  guru_bk: () => [
    ['🛡️ Kasus Tatib', 'Ringkaskan rekap kasus tatib dan kedisiplinan siswa hari ini.'],
    ['⚠️ Siswa Rentan', 'Siapa saja siswa yang tercatat sering alpa atau butuh pendampingan konseling?'],
    ['📋 Undangan Konseling', 'Buatkan draf surat undangan konseling orang tua yang santun dan profesional.'],
  ],
  kepala_sekolah: management,
  waka_kurikulum: management,
  waka_kesiswaan: management,
};

/**
 * Serves every lens that PROMPTS lacks, so it assumes no class, subject or special duty.
 */
const others: Texts = () => [
  ['📋 Agenda Hari Ini', 'Bagaimana agenda dan informasi operasional sekolah hari ini?'],
  ['⏰ Presensi Saya', 'Bagaimana status presensi kehadiran kerja saya hari ini?'],
  ['📅 Kalender Sekolah', 'Tampilkan agenda penting sekolah terdekat dari kalender akademik.'],
];

/** The questions that people of a role ask most; `kelas` is the homeroom class, or empty. */
export const quickPromptsForLens = (lens: string, kelas: string): NeloQuickPrompt[] =>
  (PROMPTS[lens] ?? others)(kelas).map(([label, prompt]) => ({ label, prompt }));

/** What the assistant says first. */
export function greetingFor(lens: string, sapaan: string): string {
  // Only finance and administration have a greeting of their own.
  if (lens === 'admin_keuangan')
    return `Halo ${sapaan}! Saya Nelo, Akuntan Pribadi Anda. Saya siap membantu menganalisis pembukuan BKU, saldo kas tunai vs rekening bank, radar tunggakan SPP siswa, rasio burn rate belanja, dan audit likuiditas sekolah hari ini. Ada pos keuangan yang ingin dianalisa?`;
  if (lens === 'staf_tu')
    return `Halo ${sapaan}! Saya Nelo, siap membantu layanan administrasi, persuratan, buku induk siswa, dan agenda sekolah hari ini.`;
  // Reached by all other lenses, leadership and counselling included, and by unknown ones.
  return `Halo ${sapaan}! Saya Nelo, siap membantu agenda mengajar, absensi, atau informasi kelas hari ini.`;
}

/** The assistant is an accountant in the finance lens, and everybody's helper in all others. */
export const FACES = {
  keuangan: {
    title: 'Nelo • Akuntan Pribadi',
    badge: 'Audit Keuangan',
    welcome: 'Akuntan Pribadi Nelo siap menganalisis pembukuan BKU & likuiditas kas sekolah.',
    shortcuts: [
      ['💰', 'Posisi Saldo Kas', 'Tunai vs Rekening Bank'],
      ['⚠️', 'Radar Tunggakan SPP', 'Siswa & kelas tertunda'],
    ],
  },
  umum: {
    title: 'Nelo',
    badge: 'AI',
    welcome: 'Asisten resmi TaviNelo siap menganalisis data riil KBM & akademik.',
    shortcuts: [
      ['📊', 'Analisis Nilai', 'Rata-rata & remedial'],
      ['⏰', 'Jadwal KBM', 'Jam mengajar hari ini'],
    ],
  },
} as const;
