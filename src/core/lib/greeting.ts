const PERIODS: [from: number, name: string][] = [
  [18, 'Malam'],
  [15, 'Sore'],
  [11, 'Siang'],
  [5, 'Pagi'],
  [0, 'Malam'],
];

/** "Selamat Pagi", by the hour of the device. */
export const greetingAt = (time: Date): string =>
  `Selamat ${PERIODS.find(([from]) => time.getHours() >= from)![1]}`;

/** How people are addressed: "Rini" for "Dra. Rini Nurjanah, M.Pd.". */
export function firstName(name: string | null | undefined, unknown = 'Guru'): string {
  const words = (name ?? '').split(/[\s,]+/).filter(Boolean);
  return words.find(word => !word.endsWith('.')) ?? words[0] ?? unknown;
}
