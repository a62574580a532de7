/**
 * Gives TypeScript callers the types of some exports of `prepare.mjs`.
 */
export function isStale(folder: string, ...further: string[]): boolean;
export function again(settings: Record<string, string | number>): string;
export function findBrowser(): string | undefined;
export const LOCAL_APP: string;
