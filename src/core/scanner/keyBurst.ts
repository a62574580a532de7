/** Hand scanners type a character every few milliseconds; people don't. */
const LONGEST_GAP_MS = 60;
const SHORTEST_CODE = 4;

/** Tells what a hand scanner types, ended by Enter, from the keys that a person presses. */
export function createKeyBurst() {
  let text = '';
  let last = Number.NEGATIVE_INFINITY;
  return {
    /** Hears a key at its time in ms. Answers the code that it completes. */
    press(key: string, time: number): string | null {
      if (time - last > LONGEST_GAP_MS) text = '';
      last = time;
      if (key !== 'Enter') {
        // Shift and its like come between the characters. No code begins with a blank, which ticks boxes, too.
        if (key.length === 1) text = (text + key).trimStart();
        return null;
      }
      const code = text.trim();
      text = '';
      return code.length >= SHORTEST_CODE ? code : null;
    },
    /** How many characters have come at a scanner's speed. */
    length: () => text.length,
  };
}
