const SMALL = [
  '',
  'Satu',
  'Dua',
  'Tiga',
  'Empat',
  'Lima',
  'Enam',
  'Tujuh',
  'Delapan',
  'Sembilan',
  'Sepuluh',
  'Sebelas',
];

/** Below the size `unit` the words of the rest follow; "Seratus" and "Seribu" are words of their own. */
const UNITS = [
  [1e9, 'Miliar'],
  [1e6, 'Juta'],
  [1000, 'Ribu', 'Seribu'],
  [100, 'Ratus', 'Seratus'],
  [10, 'Puluh'],
] as const;

function wordsOf(amount: number): string[] {
  if (amount < 12) return [SMALL[amount]!];
  if (amount < 20) return [SMALL[amount - 10]!, 'Belas'];
  const [size, name, single] = UNITS.find(([unit]) => amount >= unit)!;
  const count = Math.floor(amount / size);
  const head = single && count === 1 ? [single] : [...wordsOf(count), name];
  return [...head, ...wordsOf(amount % size)];
}

/** A whole amount in words, as receipts carry it against later changes; nothing from a trillion on. */
export const terbilang = (amount: number): string =>
  amount < 1e12 ? wordsOf(amount).filter(Boolean).join(' ') : '';
