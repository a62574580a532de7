/** What a late arrival counts, everywhere: it stores no points of its own. */
export const LATE_POINTS = 5;

/** A record without a kind is a violation, and so is one whose kind nobody knows. */
export type ConductKind = 'pelanggaran' | 'penghargaan' | 'restitusi';

export const kindOf = (tipe: string | null | undefined): ConductKind =>
  tipe === 'penghargaan' || tipe === 'restitusi' ? tipe : 'pelanggaran';

/** What parents read of a record: praise must not read like an offence. */
export function conductText(tipe: string | null, form: string, poin: number): string {
  if (tipe === 'penghargaan') return `Apresiasi: ${form} (+${poin} Poin Karakter)`;
  if (tipe === 'restitusi') return `Restitusi: ${form} (-${poin} Poin)`;
  return form;
}

/** Stands beside `recordedPoints`: the same student has another total in the ranking. */
export const RECORDED_POINTS_NOTE =
  'Jumlah poin semua catatan dan keterlambatan, penghargaan dan restitusi termasuk.';

/**
 * The total of letters and reports to parents: every record counts with its points, whatever its kind. Rankings weigh
 * awards and restitution apart; the database does that.
 */
export const recordedPoints = (late: readonly unknown[], conduct: readonly { poin: number }[]): number =>
  late.length * LATE_POINTS + conduct.reduce((sum, { poin }) => sum + poin, 0);
