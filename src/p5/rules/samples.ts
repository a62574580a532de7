/*
 * Supplies an invented student, two projects and the levels to go with them, so that a sheet can
 * be filled without stored data. `projectSection` takes its levels from here when it is given null
 * in place of a mark reader.
 */
import type { P5Mark, P5Project } from './capaian';
import type { DimensionKey } from './reference';

/** Shows how a sheet looks where a class has no students yet. */
export const P5_SAMPLE_STUDENT = {
  nis: '20241001',
  nama: 'ANANDA PUTRI LESTARI',
  nisn: '0081234567',
  kelas: 'X-A',
};

/**
 * With no target classes, `projectsOf` finds these for no class. Between them the two projects
 * have elements in all six dimensions, each dimension in one project only.
 */
export const P5_SAMPLE_PROJECTS: readonly P5Project[] = [
  {
    id: 'sample-p1',
    nama_projek: 'Gaya Hidup Berkelanjutan: Pengolahan Sampah Terpadu',
    tema: 'Gaya Hidup Berkelanjutan',
    deskripsi:
      'Peserta didik meneliti sampah yang dihasilkan sekolahnya, memilah sampah organik dan anorganik, lalu bersama-sama mengolah sampah organik menjadi kompos untuk taman sekolah.',
    kelas_target: [],
    target_elemen: {
      beriman: [
        'Akhlak terhadap alam: Merawat kelestarian lingkungan hidup sekitar',
        'Integritas menjaga kebersihan alam ciptaan Tuhan',
      ],
      'bergotong-royong': [
        'Kolaborasi: Kerjasama tim multi-disiplin dalam pembuatan komposter',
        'Kepedulian sosial terhadap kebersihan lingkungan bersama',
      ],
      'bernalar-kritis': ['Memperoleh dan memproses informasi: Menganalisis perbandingan jenis limbah'],
    },
    target_ppra: ['taaddub', 'qudwah', 'tawassuth', 'tathawwur'],
  },
  {
    id: 'sample-p2',
    nama_projek: 'Kearifan Lokal: Revitalisasi Seni dan Budaya Tradisi Nusantara',
    tema: 'Kearifan Lokal',
    deskripsi:
      'Peserta didik menelusuri, mengapresiasi, dan mendokumentasikan tradisi di daerahnya, kemudian menciptakan karya seni baru yang berakar pada tradisi tersebut.',
    kelas_target: [],
    target_elemen: {
      berkebinekaan: [
        'Mengenal dan menghargai budaya daerah',
        'Komunikasi interkultural antartradisi nusantara',
      ],
      kreatif: [
        'Menghasilkan gagasan dan karya seni kriya orisinal',
        'Keluwesan berpikir dalam mencari alternatif media karya',
      ],
      mandiri: ['Tanggung jawab atas proses dan hasil karya projek'],
    },
    target_ppra: ['muwathanah', 'tasamuh', 'syura'],
  },
];

/**
 * One falls in each sample project, so both show two different levels.
 */
const STRONG: readonly DimensionKey[] = ['bergotong-royong', 'kreatif'];

/**
 * With no details, elements take over the level of their dimension: both under `kreatif` show
 * "SB". The empty note leaves the remarks out.
 */
export const sampleMark = (dimensi: DimensionKey): P5Mark => ({
  capaian: STRONG.includes(dimensi) ? 'SB' : 'BSH',
  capaian_detail: {},
  catatan: '',
});

/**
 * Answers in codes of `PPRA_SCALE`, where "SAB" is the top.
 */
export const samplePpraMark = (value: string): string =>
  ['qudwah', 'syura', 'tathawwur'].includes(value) ? 'SAB' : 'BSH';
