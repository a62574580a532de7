/** The payment gateways that the system knows, and what each offers. */

export const METHOD_CATEGORIES = {
  va: 'Virtual Account',
  qris: 'QRIS',
  ewallet: 'E-Wallet',
  retail: 'Minimarket',
} as const;

/**
 * Follows the table's keys, so a new category there is accepted here without a second edit.
 */
export type MethodCategory = keyof typeof METHOD_CATEGORIES;

/**
 * Each method listed below carries either fee or feePercent, depending on whether flat or share
 * built it.
 */
export interface GatewayMethod {
  /**
   * Unique within one gateway only: BCAVA appears in both lists.
   */
  code: string;
  name: string;
  category: MethodCategory;
  /** In Rupiah, or in percent. Told to the cashier; no amount is raised by it. */
  fee?: number;
  /**
   * Written as percent, so 0.7 means 0.7%, not 70%.
   */
  feePercent?: number;
}

export interface Gateway {
  /**
   * Sent to the server as provider and matched with the provider column of payment_config.
   * Changing it alone would make a school's active gateway disappear from the list.
   */
  id: string;
  name: string;
  description: string;
  /**
   * The order counts, since categoriesOf lists categories by first appearance.
   */
  supportedMethods: GatewayMethod[];
}

type Named = [code: string, name: string];

/**
 * Gives several methods one category and one fixed fee: the pair BCAVA with 4000 becomes a va
 * method whose fee is 4000.
 */
const flat = (category: MethodCategory, fee: number, ...methods: Named[]) =>
  methods.map(([code, name]): GatewayMethod => ({ code, name, category, fee }));
/**
 * The counterpart for percentages. It leaves fee unset, which sends feeText on to its second line.
 */
const share = (category: MethodCategory, feePercent: number, ...methods: Named[]) =>
  methods.map(([code, name]): GatewayMethod => ({ code, name, category, feePercent }));

/**
 * Both gateways spread this array and so share the same method objects; altering one in place
 * would show in both.
 */
const RETAIL = flat('retail', 5000, ['ALFAMART', 'Alfamart'], ['INDOMARET', 'Indomaret']);
/**
 * Only a pair, not yet a method: share adds the category and rate for each gateway.
 */
const QRIS: Named = ['QRIS', 'QRIS (Semua Aplikasi)'];

/**
 * The plugins in payment.ts are built from this list and keyed by id, so two entries with one id
 * would leave only the later.
 */
export const GATEWAYS: readonly Gateway[] = [
  {
    id: 'midtrans',
    name: 'Midtrans',
    description: 'Payment gateway terpopuler di Indonesia. Support VA, QRIS, GoPay, ShopeePay.',
    supportedMethods: [
      ...flat(
        'va',
        4000,
        ['BCAVA', 'BCA Virtual Account'],
        ['BNIVA', 'BNI Virtual Account'],
        ['BRIVA', 'BRI Virtual Account'],
        ['MANDIRIVA', 'Mandiri Bill Payment'],
        ['PERMATAVA', 'Permata Virtual Account'],
        ['CIMBVA', 'CIMB Niaga Virtual Account'],
      ),
      ...share('qris', 0.7, QRIS),
      ...share('ewallet', 2, ['GOPAY', 'GoPay'], ['SHOPEEPAY', 'ShopeePay']),
      ...RETAIL,
    ],
  },
  {
    id: 'tripay',
    name: 'Tripay',
    description: 'Payment gateway mudah & murah. Daftar cukup KTP. Support VA, QRIS, Alfamart, Indomaret.',
    supportedMethods: [
      ...flat(
        'va',
        4000,
        ['BRIVA', 'BRI Virtual Account'],
        ['BCAVA', 'BCA Virtual Account'],
        ['BNIVA', 'BNI Virtual Account'],
        ['MANDIRIVA', 'Mandiri Virtual Account'],
        ['BSIVA', 'BSI Virtual Account'],
        ['PERMATAVA', 'Permata Virtual Account'],
        ['CIMBVA', 'CIMB Niaga Virtual Account'],
      ),
      ...share('qris', 0.7, QRIS, ['QRISC', 'QRIS Customizable'], ['QRIS_SHOPEEPAY', 'QRIS ShopeePay']),
      ...RETAIL,
    ],
  },
];

const rupiah = new Intl.NumberFormat('id-ID', {
  style: 'currency',
  currency: 'IDR',
  maximumFractionDigits: 0,
});

/** "+ Rp 4.000", "+ 0.7%" or "Gratis". */
export function feeText({ fee, feePercent }: GatewayMethod): string {
  // A fixed fee wins if both are set; a fee of 0 counts as none and falls through.
  if (fee) return `+ ${rupiah.format(fee)}`;
  // The percentage skips the Rupiah formatter and keeps its decimal point, as in + 0.7%.
  return feePercent ? `+ ${feePercent}%` : 'Gratis';
}

/** The kinds of payment that a gateway offers, in the order of its methods. */
export const categoriesOf = ({ supportedMethods }: Gateway): MethodCategory[] => [
  ...new Set(supportedMethods.map(({ category }) => category)),
];
