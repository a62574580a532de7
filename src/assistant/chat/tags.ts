/** One thing an answer offers to do, with the values that its card shows. */
export interface NeloAction {
  type: 'wa_ortu' | 'cetak_surat' | 'radar_at_risk';
  values: Partial<Record<string, string>>;
}

const OPSI = /\[OPSI:([^\]]+)\]/gi;
const AKSI = /\[AKSI:([^\]]+)\]/gi;

const piecesOf = (inner: string) => inner.split('|').map(piece => piece.trim());

/** Content without a tag stays as it came, with the blanks around it. */
const without = (content: string, tags: RegExp) => {
  const rest = content.replace(tags, '');
  return rest === content ? content : rest.trim();
};

/** The answers that a message proposes: those of its first `[OPSI: a | b]`. No such tag stays in the text. */
export function parseOpsiTag(content: string): { cleanContent: string; options: string[] } {
  const [first] = content.matchAll(OPSI);
  return { cleanContent: without(content, OPSI), options: piecesOf(first?.[1] ?? '').filter(Boolean) };
}

const isKnown = (type: string): type is NeloAction['type'] =>
  ['wa_ortu', 'cetak_surat', 'radar_at_risk'].includes(type);

/** What a message offers to do: `[AKSI: wa_ortu | nama=… | telp=…]`. Tags of other kinds vanish without a card. */
export function parseAksiTags(content: string): { cleanContent: string; actions: NeloAction[] } {
  const actions = [...content.matchAll(AKSI)].flatMap(([, inner = '']): NeloAction[] => {
    const [type = '', ...pieces] = piecesOf(inner);
    const kind = type.toLowerCase();
    if (!isKnown(kind)) return [];
    const pairs = pieces
      .filter(piece => piece.includes('='))
      .map(piece => {
        const at = piece.indexOf('=');
        return [piece.slice(0, at).trim().toLowerCase(), piece.slice(at + 1).trim()];
      });
    return [{ type: kind, values: Object.fromEntries(pairs) }];
  });
  return { cleanContent: without(content, AKSI), actions };
}

/** A stored message as the conversation shows it. */
export function readMessage(content: string) {
  const { cleanContent, options } = parseOpsiTag(content);
  return { options, ...parseAksiTags(cleanContent) };
}

/** What is worded, and by a language model each time anew: of it only the numbers tell whether something has changed. */
const WORDED = ['judul', 'pesan', 'faktor', 'rekomendasi', 'level'];

/** What the cards of an answer rest on. */
export const factsOf = (content: string): string =>
  JSON.stringify(
    readMessage(content).actions.map(({ type, values }) => [
      type,
      ...Object.entries(values)
        .map(([key, value]) => [key, WORDED.includes(key) ? value?.match(/\d+(?:[.,]\d+)*/g) : value])
        .sort(),
    ]),
  );
