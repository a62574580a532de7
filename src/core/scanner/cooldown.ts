/** Drops a code that is still held in front of the camera. */
export function createCooldown(now: () => number = Date.now) {
  const reported = new Map<string, number>();
  return {
    /** Whether the text is news; counts it as reported when it is. */
    admits(text: string, cooldownMs: number): boolean {
      const key = text.trim();
      const last = reported.get(key);
      if (last !== undefined && now() - last < cooldownMs) return false;
      reported.set(key, now());
      return true;
    },
    reset(text?: string): void {
      if (text === undefined) reported.clear();
      else reported.delete(text.trim());
    },
  };
}
