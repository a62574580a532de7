/** Tells the server's log of a fault, and nothing of what was sent: the database's errors carry it all, passwords too. */
export function logFailure(where: string, error: unknown): void {
  const { code, stack } = error as { code?: string; stack?: string };
  console.error(`[${where}]`, ...[code, stack ?? String(error)].filter(Boolean));
}
