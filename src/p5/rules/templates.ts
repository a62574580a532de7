import { type MasterKopConfig, titleOfHead } from '@/core/lib/letterhead';

/** The two official forms of the report sheet: of schools and of madrasahs. */
export const TEMPLATES = {
  dinas: {
    name: 'P5 (Dinas)',
    menuLabel: 'Template Dinas',
    icon: '🏛️',
    title: 'RAPOR PROJEK PENGUATAN PROFIL PELAJAR PANCASILA (P5)',
    regulation: 'Kurikulum Merdeka (Standar Panduan BSKAP Kemendikbudristek No. 009/H/KR/2022)',
    signer: 'Kepala Sekolah',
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
    printTitle: 'Raport P5-PPRA (Kemenag)',
    note: "Catatan Proses Perkembangan Karakter P5 & Internalisasi Nilai Rahmatan Lil 'Alamin:",
  },
} as const;

export type Template = keyof typeof TEMPLATES;

/** What the head signs as: by the form, unless the school has a title of its own, as "Kepala TK". */
export function signerOf(template: Template, kop: MasterKopConfig): string {
  const own = titleOfHead(kop);
  const usual: readonly string[] = Object.values(TEMPLATES).map(({ signer }) => signer);
  return usual.includes(own) ? TEMPLATES[template].signer : own;
}
