/*
 * Turns a letterhead into its non-empty lines, in order and unescaped.
 */
import type { MasterKopConfig } from '../lib/letterhead';

export type LetterheadPart = 'baris1' | 'baris2' | 'nama' | 'alamat' | 'kontak';

/**
 * Blank texts drop out with their labels: without an address, the phone '021' gives 'Telp: 021'
 * and no leading separator.
 */
const joined = (separator: string, ...parts: [label: string, text: string][]) =>
  parts.flatMap(([label, text]) => (text?.trim() ? label + text.trim() : [])).join(separator);

/** The lines of a letterhead from above, whatever draws them. The first three stand in capitals. */
export function letterheadLines(kop: MasterKopConfig): [part: LetterheadPart, text: string][] {
  const lines: [LetterheadPart, string][] = [
    ['baris1', joined('', ['', kop.baris1])],
    ['baris2', joined('', ['', kop.baris2])],
    ['nama', joined('', ['', kop.namaSekolah]) || 'NAMA SEKOLAH'],
    ['alamat', joined(' | ', ['', kop.alamatSekolah], ['Telp: ', kop.teleponSekolah])],
    ['kontak', joined(' • ', ['Website: ', kop.websiteSekolah], ['Email: ', kop.emailSekolah])],
  ];
  // The name always remains, thanks to its fallback.
  return lines.filter(([, text]) => text);
}
