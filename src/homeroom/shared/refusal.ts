/** How a refusal is stored, behind what the parents had written. */
export const refusalOf = (office: string, note: string): string => `[Ditolak ${office}: ${note}]`;

const REFUSAL = /\[Ditolak [^:\]]+: ([\s\S]*)\]\s*$/;

/** What the parents had written, for those who aren't to read what they were answered. */
export const withoutRefusal = (alasan: string): string => alasan.replace(REFUSAL, '');

/** Why a request was refused. */
export const refusalNote = (alasan: string | null): string | undefined => REFUSAL.exec(alasan ?? '')?.[1];
