/**
 * QRIS codes as text: the Indonesian profile of the EMVCo code that merchants present. A code is a row of objects, each
 * a tag of two digits, the length of its value in two digits, and the value; the last holds a checksum.
 */

export interface TlvNode {
  tag: string;
  length: number;
  value: string;
}

export interface ParsedQris {
  raw: string;
  isStatic: boolean;
  isDynamic: boolean;
  merchantName: string;
  merchantCity: string;
  countryCode: string;
  currencyCode: string;
  /** The merchant's national number; empty when the code has none. */
  nmid: string;
  crcValid: boolean;
  nodes: TlvNode[];
}

const CRC_LENGTH = 4;
const SHORTEST = 40;
const LONGEST = 1024;
const MAX_AMOUNT = 1_000_000_000;

/** CRC-16/CCITT-FALSE over the text's bytes. */
export function crc16Ccitt(text: string): string {
  let crc = 0xffff;
  for (const byte of new TextEncoder().encode(text)) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++) crc = ((crc << 1) ^ (crc & 0x8000 ? 0x1021 : 0)) & 0xffff;
  }
  return crc.toString(16).toUpperCase().padStart(4, '0');
}

export function parseTlv(text: string): TlvNode[] {
  const payload = text.trim();
  const nodes: TlvNode[] = [];
  for (let position = 0; position < payload.length; ) {
    const start = position + 4;
    if (payload.length < start) throw new Error('Format TLV QRIS terpotong / tidak valid');
    const [tag, digits] = [payload.slice(position, position + 2), payload.slice(position + 2, start)];
    if (!/^\d{4}$/.test(tag + digits)) throw new Error(`Tag/panjang TLV tidak valid pada posisi ${position}`);
    const length = Number(digits);
    if (start + length > payload.length) throw new Error(`Nilai TLV tag ${tag} melebihi panjang payload`);
    nodes.push({ tag, length, value: payload.slice(start, start + length) });
    position = start + length;
  }
  return nodes;
}

export const encodeTlv = (tag: string, value: string): string =>
  `${tag}${String(value.length).padStart(2, '0')}${value}`;

const fieldOf = (nodes: readonly TlvNode[], wanted: string) => nodes.find(({ tag }) => tag === wanted)?.value;

export function extractNmid(nodes: readonly TlvNode[]): string {
  try {
    return fieldOf(parseTlv(fieldOf(nodes, '51') ?? ''), '02') ?? '';
  } catch {
    return '';
  }
}

/** Reads a merchant's code; whatever is wrong with it is thrown in words for the treasurer. */
export function parseQrisPayload(text: string | null | undefined): ParsedQris {
  const raw = (text ?? '').trim();
  if (raw.length < SHORTEST || raw.length > LONGEST)
    throw new Error('String QRIS tidak valid (pastikan hasil scan QRIS resmi bank/merchant)');
  const nodes = parseTlv(raw);
  if (fieldOf(nodes, '00') !== '01') throw new Error('Payload bukan QRIS standar EMVCo (Tag 00 harus 01)');
  const last = nodes.at(-1)!;
  if (last.tag !== '63' || last.length !== CRC_LENGTH)
    throw new Error('Payload QRIS tidak memiliki checksum CRC (Tag 63)');
  const crc = crc16Ccitt(raw.slice(0, -CRC_LENGTH));
  if (last.value.toUpperCase() !== crc)
    throw new Error(`Checksum CRC QRIS tidak cocok (${last.value} ≠ ${crc})`);
  if (!nodes.some(({ tag }) => tag >= '26' && tag <= '51'))
    throw new Error('Payload QRIS tidak memuat data rekening merchant (Tag 26-51)');
  const initiation = fieldOf(nodes, '01') || '11';
  return {
    raw,
    isStatic: initiation === '11',
    isDynamic: initiation === '12',
    merchantName: fieldOf(nodes, '59') || 'Merchant Sekolah',
    merchantCity: fieldOf(nodes, '60') || 'Indonesia',
    countryCode: fieldOf(nodes, '58') || 'ID',
    currencyCode: fieldOf(nodes, '53') || '360',
    nmid: extractNmid(nodes),
    crcValid: true,
    nodes,
  };
}

/** The same merchant's code for one amount, which the payer's application then locks. */
export function buildDynamicQris(staticPayload: string, amount: number): string {
  if (!Number.isInteger(amount) || amount < 1 || amount > MAX_AMOUNT)
    throw new Error('Nominal transaksi QRIS harus bilangan bulat positif');
  const kept = parseQrisPayload(staticPayload).nodes.filter(({ tag }) => tag !== '54' && tag !== '63');
  const hasInitiation = kept.some(({ tag }) => tag === '01');
  const fields = kept.flatMap(({ tag, value }) => {
    if (tag === '01') return encodeTlv(tag, '12');
    const field = encodeTlv(tag, value);
    return tag === '00' && !hasInitiation ? [field, encodeTlv('01', '12')] : field;
  });
  const country = fields.findIndex(field => field.startsWith('58'));
  fields.splice(country < 0 ? fields.length : country, 0, encodeTlv('54', String(amount)));
  const payload = `${fields.join('')}6304`;
  return payload + crc16Ccitt(payload);
}
