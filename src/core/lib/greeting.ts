const PERIODS: [from: number, greeting: string][] = [
  [18, 'Selamat Malam'],
  [15, 'Selamat Sore'],
  [11, 'Selamat Siang'],
  [5, 'Selamat Pagi'],
  [0, 'Selamat Malam'],
];

export const greetingAt = (time: Date): string => PERIODS.find(([from]) => time.getHours() >= from)![1];
