/*
 * Works out whether to address a person as "Bu", "Pak" or both, from the name and two gender
 * fields. The first source that tells something decides: a title before the name, then the
 * recorded gender, then parts of the name typical of women, then those of men. The result is the
 * form of address with the first name.
 */
import { firstName } from '@/core/lib/greeting';

/** Parts of names that women bear, looked for anywhere in the name, and before those of men. */
const FEMALE = `
  siti nurul dewi fitri rahmawati lestari sri ani tri ida nur ayu aisyah aminah amelia aprilia asih
  aulia azizah bunga cindy citra dahlia desi devi diah dinda endah erni fatimah fatma fadilah hana
  hartati hasanah hesti humaira indah indri ining intan juwita kartini khadijah khotimah komala laila
  larasati leni lilis lina linda lusi maimunah mardiana maryam maya mega melati meri mila mira
  munawaroh murni nadia nina ningsih nisa novita oktavia permata pertiwi puspita ratih ratna retno
  rina rini rita rosita rukmini salamah salsabila shinta sumiati susanti syifa tika tuti utami vina
  wahyuni wati widya winarti wulan yanti yuliana yuliati yuniarti zahra zulaikha setya sekar saras
  kirana rosdiana riska rizka fauziah hafsah halimah hilda ismi iis jumiati
`
  .trim()
  .split(/\s+/);

/**
 * Asked only after FEMALE has found nothing, so a name that fits both lists counts as a woman's.
 */
const MALE = `
  ahmad muhammad agus budi eko hendra abdul achmad adi aditya agung akbar andi anton arif aris asep
  bagus bambang basuki cahyo dadang darmawan dedi deni didik dodi faisal farhan fauzi firman gunawan
  guntur hamzah haris hasan heri herman heru hidayat ibrahim ilham imam indra irfan irwan ismail iwan
  joko junaidi kurniawan lukman mulyadi nugroho prasetyo purnomo rahmat rizki rudi saputra setiawan
  slamet sugeng suharto suparman supriyadi surya teguh tono wahyudi wibowo widodo yusuf
`
  .trim()
  .split(/\s+/);

/**
 * The lookahead demands that a title ends there, so "Umidah" isn't read as "Umi" plus "dah". "Hj."
 * needs its point instead.
 */
const FEMALE_TITLE = /^(?:(?:ibu|bu|ustadzah|ustazah|umi|ummi|hajjah)(?![a-z\d_])|hj\.)\s*/i;
const MALE_TITLE = /^(?:(?:bapak|pak|ustadz|ustaz|abi|haji)(?![a-z\d_])|h\.)\s*/i;

/**
 * Compared as whole words in lower case; a record in other words falls through to the name lists.
 */
const FEMALE_WORDS = ['p', 'perempuan', 'wanita', 'female', 'f'];
const MALE_WORDS = ['l', 'laki-laki', 'pria', 'male', 'm'];

/** The session holds "-" where one of its two fields tells nothing. */
export const recordedGender = (...fields: (string | null | undefined)[]): string =>
  fields.map(field => field?.trim() ?? '').find(field => field && field !== '-') ?? '';

/** How the assistant addresses a person: "Bu Siti", "Pak Budi", or both where neither name nor record tells. */
export function getSapaanNama(nama?: string | null, gender?: string | null, jk?: string | null): string {
  if (!nama) return 'Bapak/Ibu Guru';
  // Degrees follow after a comma.
  const name = nama.replace(/,.*$/s, '').trim();
  for (const [title, call] of [
    [FEMALE_TITLE, 'Bu'],
    [MALE_TITLE, 'Pak'],
  ] as const) {
    // A title beats the record: "Hj. Siti Aminah" with "L" is still "Bu Siti". Where the title is
    // all there is, as in "Ustadz", firstName gets the full name as its second argument and the
    // result is "Pak Ustadz".
    if (title.test(name)) return `${call} ${firstName(name.replace(title, ''), name)}`;
  }
  const first = firstName(name);
  // `gender` comes before `jk`, so "L" and "P" give a man, while "-" and "P" give a woman.
  const recorded = recordedGender(gender, jk).toLowerCase();
  const whole = nama.toLowerCase();
  const holds = (parts: readonly string[]) => parts.some(part => whole.includes(part));
  if (FEMALE_WORDS.includes(recorded)) return `Bu ${first}`;
  if (MALE_WORDS.includes(recorded)) return `Pak ${first}`;
  if (holds(FEMALE)) return `Bu ${first}`;
  if (holds(MALE)) return `Pak ${first}`;
  return `Bapak/Ibu ${first}`;
}
