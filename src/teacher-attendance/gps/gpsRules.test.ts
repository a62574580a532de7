/*
 * Pins the limits of the position rules with points laid out north of one fixed place, so that
 * each row can be read in metres.
 */
import { describe, expect, it } from 'vitest';
import { accuracyAfter, haversineMeters, suspicionOf } from './gpsRules';

const GATE = { lat: -6.5898, lng: 106.8062 };
/** So many metres north of the gate. */
const north = (meters: number, accuracy = 10) => ({ ...GATE, lat: GATE.lat + meters / 111_195, accuracy });

it('measures along the ground', () => {
  // One degree on the equator is 6,371,000 × π / 180, or about 111,194.9 metres, which rounds to
  // this.
  expect(haversineMeters({ lat: 0, lng: 0 }, { lat: 0, lng: 1 })).toBe(111_195);
  expect(haversineMeters(GATE, north(0.04), false)).toBeCloseTo(0.04, 3);
});

describe('suspicion', () => {
  // The numbers sit right at the limits: 2.9 is below the 3 metres that count as exact, while 3 is
  // not. In the last row the mean is about 0.08, so a sample at 0.2 lies some 0.12 metres off,
  // beyond the 0.05 allowed.
  it.each([
    ['three samples tell nothing', [0, 0, 0], 1, null],
    ['exact and still', [0, 0, 0, 0], 2.9, 'Pola sinyal'],
    ['still, but rough', [0, 0, 0, 0, 0], 3, null],
    ['still for six samples', [0, 0, 0, 0, 0, 0], 20, 'Koordinat GPS'],
    ['a hand that trembles', [0, 0.2, 0.1, 0, 0.2, 0], 2, null],
  ])('%s', (_, moves, accuracy, reason) => {
    const found = suspicionOf(moves.map(meters => north(meters, accuracy)));
    if (reason) expect(found).toContain(reason);
    else expect(found).toBeNull();
  });
});

it.each([
  ['as exact as the best', north(10, 8), { best: 8 }, 8],
  ['less exact and near', north(20, 12), { best: 8 }, null],
  ['anything after a poor start', north(0, 300), { best: 120 }, 120],
  ['moved by more than its own accuracy', north(60, 40), { best: 8 }, 40],
  ['moved within its own accuracy', north(60, 80), { best: 8 }, null],
  ['old news', north(0, 30), { best: 8, acceptedAt: -12_001 }, 30],
])('takes a position: %s', (_, fix, held, accuracy) => {
  expect(accuracyAfter(fix, { shown: north(0), acceptedAt: 0, ...held }, 0)).toBe(accuracy);
});
