const PATTERN = '10000000-1000-4000-8000-100000000000';

/** A random version-4 UUID, also on pages without https, where browsers offer none: a school's own machine has no certificate. */
export const randomUuid = (): string =>
  PATTERN.replace(/[018]/g, digit => {
    const random = crypto.getRandomValues(new Uint8Array(1))[0]!;
    return (Number(digit) ^ (random & (15 >> (Number(digit) / 4)))).toString(16);
  });

/** Always the same UUID for the same text: what comes twice is known by it. Not for secrets. */
export const uuidOf = (text: string): string =>
  [1, 2, 3, 4]
    .map(seed => {
      let hash = seed;
      for (let i = 0; i < text.length; i++) {
        hash = Math.imul(hash ^ text.charCodeAt(i), 0x9e3779b1 + 2 * seed);
        hash ^= hash >>> 15;
      }
      return (hash >>> 0).toString(16).padStart(8, '0');
    })
    .join('')
    .replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12})$/, '$1-$2-8$3-8$4-$5');
