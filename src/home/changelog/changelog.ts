/*
 * Prepares the changelog entries for display. releaseNotes splits the list by version, gives each
 * note a module through resolveChangelogModule, and derives the highlights and the counts from the
 * current notes. getModuleLabel later turns that module into the text on a badge. Nothing here
 * keeps state, so the result depends only on the arguments and the constant tables.
 */
import { CHANGELOG_ENTRIES, type ChangelogEntry } from './changelogEntries';

export type NoteType = 'feature' | 'improvement' | 'fix';

/**
 * Narrows the optional module of an entry to a required one, so the dialog needs no fallback for
 * it.
 */
export interface ReleaseNote extends ChangelogEntry {
  module: string;
}

/** Words that tell the module of a note without one; the first row that fits counts. */
const MODULE_WORDS: [module: string, words: RegExp][] = [
  ['Nelo AI', /nelo|briefing|digest/],
  ['E-Raport', /rapor|eraport|pts|sts|bobot/],
  ['Akademik', /presensi|jurnal|jadwal|kbm|absen/],
  ['Kesiswaan', /tatib|bk|ibadah|hafalan|siswa/],
  ['Keuangan', /keuangan|spp|tabungan|mutasi/],
  ['Sarpras', /piket|surat|aset|inventaris/],
];

export function resolveChangelogModule({ module, title, desc }: ChangelogEntry): string {
  const text = `${title} ${desc}`.toLowerCase();
  // An empty module is searched for like a missing one. The patterns also fit inside longer words,
  // so 'raport' counts as 'rapor'.
  return module || (MODULE_WORDS.find(([, words]) => words.test(text))?.[0] ?? 'Sistem');
}

const MODULE_LABELS: Record<string, string> = {
  'Inventaris Sarpras': '📦 Inventaris Sarpras',
  'Launcher & Ekosistem': '🚀 Launcher & Ekosistem',
  'Performa & Sistem': '⚡ Performa & Sistem',
  Sarpras: '🏫 Piket & Gerbang',
  'E-Raport': '📊 E-Raport',
  'Detektor Remedial': '💬 Detektor Remedial',
  'Riwayat Jurnal': '📘 Riwayat Jurnal',
  'Nelo AI': '🤖 Asisten Pintar',
  Keuangan: '💰 Keuangan',
  Akademik: '🎓 Jadwal & KBM',
  Kesiswaan: '⚖️ Kesiswaan',
  'Ruang Wali Kelas': '👨‍🏫 Ruang Wali Kelas',
  'Modul LJK': '📷 Modul Baru • Scanner LJK',
  'Menu Nilai': '📊 Menu Nilai • Template & Kelola',
  'Menu Nilai • Tab Kelas': '📊 Nilai • Upload Excel',
  'Menu Nilai • Tab Kelola & Tur': '🗂️ Nilai • Kelola & Tur',
};

/**
 * Modules without a row, 'Sistem' among them, share the general label.
 */
export const getModuleLabel = (module: string): string => MODULE_LABELS[module] ?? '⚡ Kemudahan Sistem';

const PREVIOUS_NOTES = 7;
const HIGHLIGHTS = 4;

/** What the dialog shows for a version: its own notes, counted by type, and the last ones before it. */
export function releaseNotes(version: string, entries: readonly ChangelogEntry[] = CHANGELOG_ENTRIES) {
  const resolve = (entry: ChangelogEntry): ReleaseNote => ({
    ...entry,
    module: resolveChangelogModule(entry),
  });
  const current = entries.filter(entry => entry.version === version).map(resolve);
  // Takes the first seven entries of other versions, so it relies on the list being newest first.
  const previous = entries.filter(entry => entry.version !== version).slice(0, PREVIOUS_NOTES);
  const countOf = (type: NoteType) => current.filter(entry => entry.type === type).length;
  return {
    current,
    previous: previous.map(resolve),
    highlights: current.slice(0, HIGHLIGHTS),
    counts: { feature: countOf('feature'), improvement: countOf('improvement'), fix: countOf('fix') },
  };
}
