/** The two official forms of the report sheet: of schools and of madrasahs. */
export const TEMPLATES = {
  dinas: {
    name: 'P5 (Dinas)',
    menuLabel: 'Template Dinas',
    icon: '🏛️',
    title: 'RAPOR PROJEK PENGUATAN PROFIL PELAJAR PANCASILA (P5)',
    regulation: 'Kurikulum Merdeka (Standar Panduan BSKAP Kemendikbudristek No. 009/H/KR/2022)',
    signer: 'Kepala Sekolah',
    authority: ['PEMERINTAH DAERAH PROVINSI', 'DINAS PENDIDIKAN DAN KEBUDAYAAN'],
    printTitle: 'Raport P5 (Dinas)',
    note: 'Catatan Proses Perkembangan Karakter Profil Pelajar Pancasila:',
  },
  kemenag: {
    name: 'P5-PPRA (Kemenag)',
    menuLabel: 'Template Kemenag',
    icon: '🕌',
    title: 'RAPOR PROJEK PENGUATAN PROFIL PELAJAR PANCASILA DAN PROFIL PELAJAR RAHMATAN LIL ALAMIN (P5-PPRA)',
    regulation: 'Kurikulum Merdeka Madrasah (Keputusan Menteri Agama / KMA No. 347 Tahun 2022)',
    signer: 'Kepala Madrasah',
    authority: ['KEMENTERIAN AGAMA REPUBLIK INDONESIA', 'KANTOR KEMENTERIAN AGAMA KABUPATEN/KOTA'],
    printTitle: 'Raport P5-PPRA (Kemenag)',
    note: "Catatan Proses Perkembangan Karakter P5 & Internalisasi Nilai Rahmatan Lil 'Alamin:",
  },
} as const;

export type Template = keyof typeof TEMPLATES;
