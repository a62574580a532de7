import { useState } from 'react';
import { type Bill, restOf } from './bills';
import type { CartLine } from './posting';

const MOST_SAVED = 999_999_999;

const billLine = (bill: Bill): CartLine => ({
  id: bill.id,
  name: bill.name,
  nominal: restOf(bill),
  max: restOf(bill),
  bill,
});

/** After the student's bills were read again: what somebody else has taken meanwhile is asked for no more. */
export function matchBills(lines: readonly CartLine[], bills: readonly Bill[]): readonly CartLine[] {
  const matched = lines.flatMap(line => {
    const bill = bills.find(({ id }) => id === line.id);
    const max = bill ? restOf(bill) : 0;
    if (!line.bill || line.max === max) return line;
    return max > 0 ? { ...line, max, nominal: Math.min(line.nominal, max) } : [];
  });
  // An unchanged cart stays the same, and may be sent again as it was.
  return matched.length === lines.length && matched.every(line => lines.includes(line)) ? lines : matched;
}

/** The lines of the cart, in the order in which they came. */
export function useCart() {
  const [lines, setLines] = useState<readonly CartLine[]>([]);
  const put = (line: CartLine, isIn: boolean) =>
    setLines(current => {
      const others = current.filter(({ id }) => id !== line.id);
      return isIn ? [...others, line] : others;
    });
  return {
    lines,
    picked: new Set(lines.map(({ id }) => id)),
    pickBill: (bill: Bill, isIn: boolean) => put(billLine(bill), isIn),
    pickSavings: (savings: 'SETOR' | 'TARIK', isIn: boolean, balance: number) =>
      put(
        {
          id: savings,
          name: savings === 'SETOR' ? 'Setor Tabungan' : 'Tarik Tabungan',
          nominal: 0,
          max: savings === 'SETOR' ? MOST_SAVED : balance,
          savings,
        },
        isIn,
      ),
    setNominal: (id: string, nominal: number | null) =>
      setLines(current =>
        current.map(line => (line.id === id ? { ...line, nominal: Math.min(nominal ?? 0, line.max) } : line)),
      ),
    remove: (id: string) => setLines(current => current.filter(line => line.id !== id)),
    match: (bills: readonly Bill[]) => setLines(current => matchBills(current, bills)),
  };
}

export type Cart = ReturnType<typeof useCart>;
