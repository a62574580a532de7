import { type CashBookLine, SAVINGS_ENTRIES } from '../cashbook/ledger';

export type ReportKind = 'arus_kas' | 'buku_besar' | 'audit_rkas' | 'detektif' | 'log_aktivitas';

/** What counts in the books of a month: posted lines without savings entries, oldest first. */
export const postedLines = (lines: readonly CashBookLine[]): CashBookLine[] =>
  lines
    .filter(
      ({ status_approval, kategori }) => status_approval === 'CAIR' && !SAVINGS_ENTRIES.includes(kategori),
    )
    .toReversed();

export interface WalletFlow {
  dompet: string;
  masuk: number;
  keluar: number;
}

/** Income and expenses of each wallet, in the order in which the wallets appear. */
export function walletFlows(lines: readonly CashBookLine[]): WalletFlow[] {
  const flows = new Map<string, WalletFlow>();
  for (const { sumber_dana, masuk, keluar } of lines) {
    const dompet = sumber_dana || 'Umum';
    const flow = flows.get(dompet) ?? { dompet, masuk: 0, keluar: 0 };
    flow.masuk += masuk;
    flow.keluar += keluar;
    flows.set(dompet, flow);
  }
  return [...flows.values()];
}

export const ALL_OFFICERS = 'Semua';

export const officersOf = (lines: readonly CashBookLine[]): string[] => [
  ...new Set(lines.flatMap(({ petugas }) => petugas || [])),
];

export const linesOfOfficer = (lines: readonly CashBookLine[], officer: string): readonly CashBookLine[] =>
  officer === ALL_OFFICERS ? lines : lines.filter(({ petugas }) => petugas === officer);
