/**
 * Apostrophes, hyphens and commas are written in many ways, or left out. Letters of other scripts stay, and so do the signs
 * that tell "C++" from "C#": two subjects with one key would overwrite each other's marks.
 */
const lettersOf = (mapel: string) =>
  mapel
    .toLowerCase()
    .replaceAll('&', ' dan ')
    .replace(/\btl\b/g, 'tingkat lanjut')
    .replace(/[^a-z0-9+#\u0590-\u1fff\u3040-\ud7ff]/g, '')
    .replace(
      /^(b|bhs)(?=indonesia|inggris|arab|jawa|sunda|madura|bali|daerah|jepang|jerman|mandarin|prancis|perancis|korea)/,
      'bahasa',
    )
    .replace(/^mtk/, 'matematika');

/** What report cards print, by the letters of the ways to write it. The database has the same names. */
export const SUBJECT_NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    'Bahasa Indonesia': ['bahasaindonesia', 'bahasaindonesaia', 'bindo'],
    'Bahasa Inggris': ['bahasainggris'],
    'Bahasa Arab': ['bahasaarab'],
    Matematika: ['matematika'],
    'Pendidikan Agama Islam': ['pendidikanagamaislam', 'pai'],
    'Pendidikan Jasmani Olahraga dan Kesehatan': [
      'pendidikanjasmaniolahragadankesehatan',
      'pjok',
      'penjasorkes',
      'penjaskes',
      'penjas',
    ],
    "Al-Qur'an Hadis": ['quran', 'alquran'].flatMap(quran =>
      ['hadis', 'hadits', 'hadist'].map(hadis => quran + hadis),
    ),
    'Seni Rupa': ['senirupa'],
    'Pendidikan Pancasila': ['pendidikanpancasila', 'pancasila'],
  }).flatMap(([name, written]) => written.map(letters => [letters, name] as const)),
);

/** Short and long names of one subject, of which cards print whichever was written. */
export const SAME_SUBJECTS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    ilmupengetahuanalam: ['ipa'],
    ilmupengetahuansosial: ['ips'],
    ilmupengetahuanalamdansosial: ['ipas'],
    pendidikanagamaislam: ['pendidikanagamaislamdanbudipekerti', 'paidanbudipekerti', 'paibp', 'paidanbp'],
    // Its name until the newer curriculum.
    pendidikanpancasila: [
      'pendidikanpancasiladankewarganegaraan',
      'ppkn',
      'pkn',
      'pendidikankewarganegaraan',
    ],
    sejarahkebudayaanislam: ['ski'],
    akidahakhlak: ['aqidahakhlak'],
    fikih: ['fiqih', 'fiqh'],
    teknologiinformasidankomunikasi: ['tik'],
    prakaryadankewirausahaan: ['pkwu'],
    senibudayadanprakarya: ['sbdp'],
  }).flatMap(([key, written]) => written.map(letters => [letters, key] as const)),
);

/** One name for a subject that teachers write in several ways: "PJOK" and its long form are one line of the report. */
export function canonicalMapelName(mapel: string | null | undefined): string {
  const written = mapel ?? '';
  const known = reportNames.get(written);
  if (known !== undefined) return known;
  const name = SUBJECT_NAMES.get(lettersOf(written)) ?? written.trim();
  reportNames.set(written, name);
  return name;
}

/** A school has a few dozen names, on a hundred thousand marks. */
const reportNames = new Map<string, string>();

declare const key: unique symbol;

/** What all ways to write a subject have in common. Only `subjectKey` makes one: a map or filter by it takes no plain name. */
export type SubjectKey = string & { readonly [key]: true };

const subjectKeys = new Map<string, SubjectKey>();

/** The key by which a subject is found, also in the column `kunci_mapel` of all tables that name one. */
export function subjectKey(mapel: string | null | undefined): SubjectKey {
  const written = mapel ?? '';
  const known = subjectKeys.get(written);
  if (known !== undefined) return known;
  const name = canonicalMapelName(mapel);
  const letters = lettersOf(name);
  const found = (SAME_SUBJECTS.get(letters) ?? (letters || name.toLowerCase())) as SubjectKey;
  subjectKeys.set(written, found);
  return found;
}

/** Gives each subject one name, the first that it is met under: a list by name then has one line for it. */
export function subjectNamer(): (mapel: string | null | undefined) => string {
  const names = new Map<SubjectKey, string>();
  return mapel => {
    const name = names.get(subjectKey(mapel)) ?? mapel?.trim() ?? '';
    names.set(subjectKey(mapel), name);
    return name;
  };
}

/** What is kept for a subject under any of its names. */
export function entryOfSubject<Entry>(
  entries: Readonly<Record<string, Entry>> | null | undefined,
  mapel: string,
): Entry | undefined {
  const wanted = subjectKey(mapel);
  return Object.entries(entries ?? {}).find(([name]) => subjectKey(name) === wanted)?.[1];
}

/** Written out, the second looks like a fuller name of the first. */
const APART = ['Sejarah', 'SKI'].map(subjectKey);

/** Journals, timetables and attendance name a subject more or less fully, "Matematika" or "Matematika Wajib"; no name means any. */
export function isLikelySubject(a: string | null | undefined, b: string | null | undefined): boolean {
  const [one, other] = [subjectKey(a), subjectKey(b)];
  const isApart = APART.every(key => key === one || key === other);
  return !isApart && (one.includes(other) || other.includes(one));
}
