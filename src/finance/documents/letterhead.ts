import { type FinanceLetterhead, resolveFinanceLetterhead } from '../shared/financeLetterhead';
import { namesSchool } from '../shared/letterheadHtml';

/** The letterhead of reports, which have room for two lines: an auditor looks for the school's own name there. */
export function reportLetterhead(idSekolah: string): FinanceLetterhead {
  const kop = resolveFinanceLetterhead(idSekolah);
  return namesSchool(kop) ? kop : { ...kop, baris2: kop.namaSekolah };
}
