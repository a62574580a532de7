/** How a refusal is stored, behind what the parents had written. */
export const refusalOf = (office: string, note: string): string => `[Ditolak ${office}: ${note}]`;

const REFUSAL = /\[Ditolak [^:\]]+: ([\s\S]*)\]\s*$/;

/** Why a request was refused. */
export const refusalNote = (alasan: string | null): string | undefined => REFUSAL.exec(alasan ?? '')?.[1];
