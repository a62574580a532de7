const PROOF = /Bukti:\s*(https?:\/\/\S+)/i;
const PROOF_PART = /\| Bukti: https?:\/\/\S*/i;
const SENDER = /^\[Dispensasi Ortu\]:\s*/i;

/** The photo of a letter that parents attach to the reason of their request. */
export const extractProofUrl = (alasan: string | null): string | null =>
  PROOF.exec(alasan ?? '')?.[1] ?? null;

/** The parents' own words. */
export const cleanPermitReason = (alasan: string | null): string =>
  alasan ? alasan.replace(PROOF_PART, '').replace(SENDER, '') : '-';
