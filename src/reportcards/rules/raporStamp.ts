/** What a printed report card proves itself with. */

const encode = (text: string) => new TextEncoder().encode(text);

/** One byte a character, as older cards have it; texts beyond that by their UTF-8 bytes. */
function toBase64(text: string): string {
  const isNarrow = [...text].every(character => character.charCodeAt(0) < 256);
  return btoa(isNarrow ? text : String.fromCharCode(...encode(text)));
}

/** Pages that were opened over plain HTTP have no digest. */
async function digestCode(fields: readonly string[]): Promise<string | null> {
  try {
    const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', encode(fields.join('|'))));
    return [...digest.subarray(0, 8)]
      .map(byte => byte.toString(16).padStart(2, '0'))
      .join('')
      .toUpperCase();
  } catch {
    return null;
  }
}

const plainCode = (fields: readonly string[]) => toBase64(fields.join('-')).slice(0, 15).toUpperCase();

/** The check code of a student and period: the same on every card, however often it is printed. */
export async function computeDataHash(
  nis: string,
  semester: string,
  tahunAjaran: string,
  idSekolah: string,
): Promise<string> {
  const fields = [nis, semester, tahunAjaran, idSekolah];
  return (await digestCode(fields)) ?? plainCode(fields);
}

const PREFIX = 'RPR-';

/** What older cards carry in their link, where the page could make no document id. */
export interface RaporToken {
  nis: string;
  idSekolah: string;
  semester: string;
  tahunAjaran: string;
  hash: string;
}

export const isRaporToken = (id: string): boolean => id.startsWith(PREFIX);

const MAX_LENGTH = 512;

function fieldsOf(id: string): string[] | null {
  try {
    const base64 = id.slice(PREFIX.length).replaceAll('-', '+').replaceAll('_', '/');
    const bytes = Uint8Array.from(atob(base64), character => character.charCodeAt(0));
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes).split('|');
  } catch {
    return null;
  }
}

/** The fields of a token whose check code fits them; null for everything else. `present` fills an empty period. */
export async function decodeRaporToken(
  id: string,
  present: { semester: string; tahunAjaran: string },
): Promise<RaporToken | null> {
  const fields = isRaporToken(id) && id.length <= MAX_LENGTH ? fieldsOf(id) : null;
  if (!fields) return null;
  const [nis = '', idSekolah = '', givenSemester, givenYear, code = ''] = fields;
  if (!nis || !idSekolah || !code) return null;
  const semester = givenSemester || present.semester;
  const tahunAjaran = givenYear || present.tahunAjaran;
  const checked = [nis, semester, tahunAjaran, idSekolah];
  const hash = code.trim().toUpperCase();
  if (hash !== (await digestCode(checked)) && hash !== plainCode(checked)) return null;
  return {
    nis: nis.trim(),
    idSekolah: idSekolah.trim(),
    semester: semester.trim(),
    tahunAjaran: tahunAjaran.trim(),
    hash,
  };
}
