import { DEFAULT_MASTER_KOP, type MasterKopConfig } from '@/core/lib/letterhead';
import type { FinanceLetterhead } from './financeLetterhead';

/** A school may use both upper lines for its foundation; its own name must stand somewhere all the same. */
export const namesSchool = ({ baris1, baris2, namaSekolah }: FinanceLetterhead): boolean =>
  `${baris1}\n${baris2}`.toLowerCase().includes(namaSekolah.toLowerCase());

/** The school's letterhead as all papers draw it, with the lines that were typed for those of finance. */
export function schoolKop(kop: FinanceLetterhead): MasterKopConfig {
  const isNamed = namesSchool(kop);
  return {
    ...DEFAULT_MASTER_KOP,
    mode: kop.mode,
    bannerUrl: kop.bannerUrl ?? '',
    kopUrl: kop.logo,
    kopUrl2: kop.logo2 ?? '',
    baris1: kop.baris1,
    baris2: isNamed ? '' : kop.baris2,
    namaSekolah: isNamed ? kop.baris2 : kop.namaSekolah,
    alamatSekolah: kop.baris3,
    garisPembatas: kop.garisPembatas as MasterKopConfig['garisPembatas'],
    namaKepsek: kop.namaKepsek ?? '',
    nipKepsek: kop.nipKepsek ?? '',
    sebutanKepala: kop.sebutanKepala ?? '',
  };
}
