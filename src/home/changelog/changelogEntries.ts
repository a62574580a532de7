export interface ChangelogEntry {
  version: string;
  /** The release day, YYYY-MM-DD. */
  date: string;
  type: 'feature' | 'improvement' | 'fix' | 'security';
  module?: string;
  title: string;
  desc: string;
  /** The three together, on at most four entries of a release: its tiles at the top of the dialog. */
  shortTitle?: string;
  shortDesc?: string;
  highlightKey?: 'banner' | 'sarpras' | 'rapor' | 'ljk' | 'wa' | 'jurnal';
}

/** What changed, in the words of the people who use it. Newest first; a release's highlights before its other notes. */
export const CHANGELOG_ENTRIES: readonly ChangelogEntry[] = [
  {
    version: '2.2.0',
    date: '2027-01-01',
    type: 'feature',
    module: 'Launcher & Ekosistem',
    shortTitle: 'Beranda Baru',
    shortDesc: 'Semua modul Anda di satu layar',
    highlightKey: 'banner',
    title: 'Beranda menampilkan modul sesuai peran Anda',
    desc: 'Setelah masuk, Anda langsung melihat modul yang dapat Anda buka. Angka merah pada kartu menunjukkan pekerjaan yang menunggu, dan ikon lonceng membuka pengumuman sekolah.',
  },
];
