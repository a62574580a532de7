import { type FinanceLetterhead, resolveFinanceLetterhead } from '../shared/financeLetterhead';

/**
 * The letterhead for reports, which have room for one name. A school may use both upper lines for its foundation: an
 * auditor looks for the school's own name all the same.
 */
export function reportLetterhead(idSekolah: string): FinanceLetterhead {
  const kop = resolveFinanceLetterhead(idSekolah);
  const isNamed = [kop.baris1, kop.baris2].some(line => line.includes(kop.namaSekolah));
  return isNamed ? kop : { ...kop, baris2: kop.namaSekolah };
}
