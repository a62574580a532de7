/**
 * Supplies repeatable random choices and ids from text keys. The key is hashed into a 32-bit
 * state, each draw advances that state, and the other choices are all built on draws. Two
 * generators with the same key therefore agree only while they are asked the same things in the
 * same order.
 */
function hash(text: string): number {
  let value = 0x811c9dc5;
  for (let i = 0; i < text.length; i++) value = Math.imul(value ^ text.charCodeAt(i), 0x01000193);
  return value >>> 0;
}

export class Random {
  private state: number;

  constructor(seed: string) {
    this.state = hash(seed);
  }

  /** From 0 up to, but not including, 1. */
  draw(): number {
    this.state = (this.state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  int(min: number, max: number): number {
    // Both ends are included: int(1, 3) with a draw of 0.99 gives 1 + floor(2.97) = 3.
    return min + Math.floor(this.draw() * (max - min + 1));
  }

  chance(share: number): boolean {
    return this.draw() < share;
  }

  pick<T>(list: readonly T[]): T {
    return list[this.int(0, list.length - 1)]!;
  }

  /** A choice by weight. */
  weighed<T>(list: readonly (readonly [T, number])[]): T {
    let left = this.draw() * list.reduce((sum, [, weight]) => sum + weight, 0);
    for (const [choice, weight] of list) {
      // With weights 1, 5, 12 and 5, a draw of 0.25 starts at 5.75, falls to 4.75, then to -0.25:
      // the second choice.
      left -= weight;
      if (left < 0) return choice;
    }
    return list[0]![0];
  }

  shuffled<T>(list: readonly T[]): T[] {
    const mixed = [...list];
    for (let i = mixed.length - 1; i > 0; i--) {
      const j = this.int(0, i);
      [mixed[i], mixed[j]] = [mixed[j]!, mixed[i]!];
    }
    return mixed;
  }
}

/** Repeatable chance: the same key always gives the same sequence, whatever was drawn elsewhere. */
export const random = (...key: (string | number)[]): Random => new Random(key.join('|'));

export function uuid(...key: (string | number)[]): string {
  const next = random('uuid', ...key);
  const hex = Array.from({ length: 32 }, () => next.int(0, 15).toString(16)).join('');
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-8${hex.slice(17, 20)}-${hex.slice(20)}`;
}
