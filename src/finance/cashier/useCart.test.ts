/*
 * Checks how matchBills fits a cart to bills that were read again.
 */
import { expect, test } from 'vitest';
import type { Bill } from './bills';
import type { CartLine } from './posting';
import { matchBills } from './useCart';

const owed = (id: string, rest: number) => ({ id, amount: rest, paid: 0 }) as Bill;
const line = (id: string, nominal: number, max = nominal): CartLine => ({
  id,
  name: id,
  nominal,
  max,
  bill: { kind: 'spp', key: id, year: '2627' },
});

test('after another cashier’s payment the cart asks for no more than is owed', () => {
  const savings: CartLine = { id: 'SETOR', name: 'Setor', nominal: 9, max: 99, savings: 'SETOR' };
  // jul has no bill any more and drops out, ags falls from 150 to 50, and sep keeps its 40 under a
  // lower limit of 100. The savings line has no bill and stays.
  const cart = [line('jul', 150), line('ags', 150), line('sep', 40, 150), savings];
  expect(matchBills(cart, [owed('ags', 50), owed('sep', 100)])).toEqual([
    line('ags', 50),
    line('sep', 40, 100),
    savings,
  ]);
  // toBe demands the very same array, not just an equal one.
  expect(matchBills(cart, [owed('jul', 150), owed('ags', 150), owed('sep', 150)])).toBe(cart);
});
