import { quoted } from '../backend/filters';
import { groupBy } from './groupBy';
import { plain } from './text';

type Text = string | null | undefined;

/** How a record says whose it is. */
export interface Signed {
  username?: Text;
  nama?: Text;
}

export interface Person extends Signed {
  nip_nik?: Text;
}

/**
 * Under what a record stands: its login or staff number decides. The name, which a colleague may bear too, counts only
 * where there is nothing else; imports write it into the login's column as well.
 */
export function recordKey({ username, nama }: Signed): string {
  const [login, name] = [username?.trim(), nama?.trim()];
  return login && login !== name ? `@${plain(login)}` : plain(name);
}

/** Under what somebody's records may stand. */
export function personKeys({ username, nip_nik, nama }: Person): string[] {
  const numbers = [username, nip_nik].map(plain).filter(Boolean);
  return [...new Set([...numbers.map(number => `@${number}`), ...numbers, plain(nama)])].filter(Boolean);
}

/** Whether a record is somebody's. */
export const isOwn = (record: Signed, person: Person): boolean =>
  personKeys(person).includes(recordKey(record));

/** The same for `.or()`, for tables with the columns `username_guru` and `nama_guru`. */
export function ownRows({ username, nama }: { username: string; nama?: Text }): string {
  const name = quoted(nama || username);
  return [
    `username_guru.eq.${quoted(username)}`,
    `and(nama_guru.eq.${name},username_guru.is.null)`,
    `and(nama_guru.eq.${name},username_guru.in.("",${name}))`,
  ].join();
}

/** Names that several people bear, where records carry nothing else: they count for each of them. */
export function sharedNames(people: readonly Person[], records: readonly Signed[]): string[] {
  const used = new Set(records.map(recordKey));
  const alike = groupBy(people, ({ nama }) => plain(nama));
  return [...alike].flatMap(([name, bearers]) =>
    name && bearers.length > 1 && used.has(name) ? [bearers[0]!.nama!.trim()] : [],
  );
}

export const describeShared = (names: readonly string[]): string =>
  names.length === 0
    ? ''
    : `Lebih dari satu orang bernama ${names.join(', ')}. Catatan yang hanya memuat nama terhitung bagi masing-masing, jadi periksa angkanya.`;
