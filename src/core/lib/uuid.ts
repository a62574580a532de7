const PATTERN = '10000000-1000-4000-8000-100000000000';

/** A random version-4 UUID, also on pages without https, where browsers offer none: a school's own machine has no certificate. */
export const randomUuid = (): string =>
  PATTERN.replace(/[018]/g, digit => {
    const random = crypto.getRandomValues(new Uint8Array(1))[0]!;
    return (Number(digit) ^ (random & (15 >> (Number(digit) / 4)))).toString(16);
  });
