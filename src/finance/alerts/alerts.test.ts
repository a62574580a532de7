/*
 * Pins down which alerts the facts raise and in what order, how the tax countdown runs, and how
 * the read marker lowers the unread count.
 */
import { expect, test } from 'vitest';
import { type AlertFacts, financeAlerts, unreadAlerts } from './alerts';

/**
 * The 15th lies past the tax day, so no tax alert joins the expected ids. Month 0 is January.
 */
const midMonth = new Date(2027, 0, 15);
const ids = (facts: AlertFacts, today = midMonth) => financeAlerts(facts, today).map(({ id }) => id);

test.each<[AlertFacts, string[]]>([
  [{}, []],
  [{ balance: 5_000_000 }, []],
  [{ balance: 4_999_999 }, ['liq-1']],
  [{ unproven: 1, pending: 2, qris: 1, balance: 0 }, ['qris-waiting-1', 'auth-1', 'kuitansi-1', 'liq-1']],
])('alerts of %o', (facts, expected) => {
  expect(ids(facts)).toEqual(expected);
});

test('cash differences tell their size, whichever way they went', () => {
  // 03:00 UTC is still 5 January in time zones from UTC-3 eastwards, which the expected time
  // relies on.
  const [alert] = financeAlerts(
    { differences: [{ selisih: -150_000, waktu: '2027-01-05T03:00:00Z' }] },
    midMonth,
  );
  expect(alert).toMatchObject({ id: 'fraud-0', time: '5/1/2027' });
  expect(alert!.message).toContain('sebesar Rp 150.000 pada');
});

test.each([
  [1, 'H-9 Hari'],
  [9, 'H-1 Hari'],
  [10, 'Hari Ini'],
  [11, undefined],
])('the tax deadline on day %d', (day, time) => {
  expect(financeAlerts({}, new Date(2027, 0, day))[0]?.time).toBe(time);
});

test.each([
  [3, '1', 2],
  [2, '5', 0],
  [2, null, 2],
])('%d alerts, %s read', (count, marker, unread) => {
  expect(unreadAlerts(count, marker)).toBe(unread);
});
