/*
 * Checks the search within a tab and the order of rows held under a pointer, on small made-up
 * invoices.
 */
import { expect, test } from 'vitest';
import { findInvoices, steadyOrder } from './invoices';

/**
 * Fields in more come last and so replace the defaults.
 */
const invoice = (id: string, status: string, more: object = {}) => ({
  id,
  status,
  nama_siswa: 'Budi Santoso',
  nis: '10234',
  reference: `QRIS-${id}`,
  kode_unik: 0,
  total_bayar: 150_000,
  ...more,
});

const INVOICES = [
  invoice('a', 'waiting_verification', { kode_unik: 247, total_bayar: 150_247 }),
  invoice('b', 'waiting_verification', { nama_siswa: 'Ayu', nis: '247', kode_unik: null }),
  invoice('c', 'waiting_verification', { total_bayar: 350_311, kode_unik: 311 }),
  invoice('d', 'pending'),
];

// The search 247 finds a by its code and b by its nis. Budi in d is not found by the second case,
// because d is pending.
test.each([
  ['waiting_verification', '247', ['a', 'b']],
  ['waiting_verification', ' BUDI ', ['a', 'c']],
  ['waiting_verification', 'qris-c', ['c']],
  ['pending', '', ['d']],
] as const)('in the tab %s, "%s" finds %s', (tab, search, ids) => {
  expect(findInvoices(INVOICES, tab, search).map(({ id }) => id)).toEqual(ids);
});

// The held b is no longer among the rows, so it drops out and leaves no gap.
test('what arrives under a pointer goes to the end', () => {
  expect(steadyOrder([{ id: 'new' }, { id: 'a' }, { id: 'c' }], ['a', 'b', 'c'])).toEqual([
    { id: 'a' },
    { id: 'c' },
    { id: 'new' },
  ]);
});
