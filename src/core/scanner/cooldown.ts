/** Drops a code that is still held in front of the camera. */
export function createCooldown(now: () => number = Date.now) {
  const reported = new Map<string, number>();
  return {
    /**
     * Whether the text is news; counts it as reported when it is. With `renews` every sighting begins the cooldown
     * anew, so that a code is news only after it was taken away.
     */
    admits(text: string, cooldownMs: number, renews = false): boolean {
      const key = text.trim();
      const last = reported.get(key);
      const isNews = last === undefined || now() - last >= cooldownMs;
      if (isNews || renews) reported.set(key, now());
      return isNews;
    },
    reset(text?: string): void {
      if (text === undefined) reported.clear();
      else reported.delete(text.trim());
    },
  };
}
