/** What a late arrival counts, everywhere: it stores no points of its own. */
export const LATE_POINTS = 5;

/** What the gate notes where nobody gives a reason. */
export const USUAL_REASON = 'Terlambat Masuk Sekolah';

/** What the duty desk books when it sends a late child to class. The database knows it by the same words. */
export const BOOKED_LATE = {
  bentuk_pelanggaran: 'Terlambat Masuk Sekolah/Kelas',
  tindak_lanjut: 'Tercatat otomatis dari Meja Piket',
} as const;

export const isBookedLate = (record: Record<keyof typeof BOOKED_LATE, string | null>): boolean =>
  record.bentuk_pelanggaran === BOOKED_LATE.bentuk_pelanggaran &&
  record.tindak_lanjut === BOOKED_LATE.tindak_lanjut;

/** Why somebody came late, if anybody has said so. */
export const givenReason = (alasan: string | null): string | null =>
  alasan && alasan !== '-' && alasan !== USUAL_REASON ? alasan : null;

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

/** "+5" for what weighs on a student, "-5" for what takes it away. */
export const signedPoints = (poin: number): string => (poin > 0 ? `+${poin}` : `${poin}`);

interface Weighed {
  tipe: string | null;
  poin: number;
}

/**
 * The records that weigh on a student, oldest first as they came, each with what it changed:
 * - an offence adds its points
 * - restitution makes good what came before it, and is no credit for later
 * - awards stand apart
 *
 * The database ranks by the same rule.
 */
export function weighing<Row extends Weighed>(conduct: readonly Row[]): Row[] {
  let balance = 0;
  return conduct.flatMap(row => {
    const kind = kindOf(row.tipe);
    if (kind === 'penghargaan') return [];
    const poin = kind === 'restitusi' ? 0 - Math.min(row.poin, balance) : row.poin;
    balance += poin;
    return { ...row, poin };
  });
}

export const isAward = ({ tipe }: Pick<Weighed, 'tipe'>): boolean => kindOf(tipe) === 'penghargaan';
export const isOffence = ({ tipe }: Pick<Weighed, 'tipe'>): boolean => kindOf(tipe) === 'pelanggaran';

/** The one total of a student, in rankings, rooms, reports and letters. */
export const burdenOf = (late: readonly unknown[], conduct: readonly Weighed[]): number =>
  late.length * LATE_POINTS + weighing(conduct).reduce((sum, { poin }) => sum + poin, 0);
