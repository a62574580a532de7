export function isStale(folder: string): boolean;
export function findBrowser(): string | undefined;
export const LOCAL_APP: string;
