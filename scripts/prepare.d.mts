export function isStale(folder: string): boolean;
