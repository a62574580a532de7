import type { FinanceLetterhead } from '../shared/financeLetterhead';

const OWN = 'TaviNelo_kop_surat';
const ACTIVE = 'master_kop_active';

/** The address in a letterhead's third line, which also shows the telephone number. */
export const addressOf = (line: string, phone: unknown): string =>
  phone ? line.replace(` | Telp: ${phone}`, '') : line;

/** Keeps the heading of receipts on this device; the school's own letterhead is designed elsewhere. */
export function keepReceiptLetterhead(idSekolah: string, kop: FinanceLetterhead): void {
  try {
    localStorage.setItem(OWN, JSON.stringify(kop));
    const key = `master_kop_${idSekolah}`;
    const copy = JSON.parse(localStorage.getItem(key) ?? localStorage.getItem(ACTIVE) ?? '{}');
    const merged = JSON.stringify({
      ...copy,
      baris1: kop.baris1 || copy.baris1 || '',
      baris2: kop.baris2 || copy.baris2 || '',
      namaSekolah: kop.baris2 || copy.namaSekolah || '',
      alamatSekolah: addressOf(kop.baris3, copy.teleponSekolah) || copy.alamatSekolah || '',
    });
    localStorage.setItem(key, merged);
    localStorage.setItem(ACTIVE, merged);
  } catch {
    // A device without storage prints the school's own letterhead.
  }
}
