import { showAmount } from '@/ui/numbers';
import { isDeposit } from '../history';
import type { SavingsLedgerEntry } from './queries';

type Entry = Pick<SavingsLedgerEntry, 'jenis' | 'nominal'>;

export const SHORTEST_REASON = 5;
export const isReason = (text: string): boolean => text.trim().length >= SHORTEST_REASON;

/** What the student would have if the entry had another amount; 0 takes it out. */
export const projectedBalance = (saldo: number, entry: Entry, nominal: number): number =>
  saldo + (isDeposit(entry) ? nominal - entry.nominal : entry.nominal - nominal);

interface Correction {
  entry: Pick<SavingsLedgerEntry, 'nominal' | 'keterangan'>;
  nominal: number;
  alasan: string;
  petugas: string;
  /** "19 Des 2026". */
  tanggal: string;
}

/** The note of a corrected entry: what it said before, and who changed what and why. */
export function correctedNote({ entry, nominal, alasan, petugas, tanggal }: Correction): string {
  const note = `[KOREKSI: Rp ${showAmount(entry.nominal)} -> Rp ${showAmount(nominal)} oleh ${petugas} pd ${tanggal}. Alasan: ${alasan.trim()}]`;
  return entry.keterangan ? `${entry.keterangan} ${note}` : note;
}
