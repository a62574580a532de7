export function isStale(folder: string, ...further: string[]): boolean;
export function findBrowser(): string | undefined;
export const LOCAL_APP: string;
