export function isStale(folder: string): boolean;
export function findBrowser(): string | undefined;
