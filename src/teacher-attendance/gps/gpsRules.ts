import type { Fix } from './location';

const EARTH_RADIUS = 6_371_000;

export interface Point {
  lat: number;
  lng: number;
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The distance between two points along the ground; whole metres unless told otherwise. */
export function haversineMeters(from: Point, to: Point, rounded = true): number {
  const half = (a: number, b: number) => Math.sin(radians(b - a) / 2) ** 2;
  const chord =
    half(from.lat, to.lat) + Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * half(from.lng, to.lng);
  const meters = 2 * EARTH_RADIUS * Math.asin(Math.min(1, Math.sqrt(chord)));
  return rounded ? Math.round(meters) : meters;
}

/** As many of the last positions as are judged together. */
export const SAMPLES = 10;

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** Satellites always leave a position trembling a little: what stands still to the centimetre was typed in. */
export function suspicionOf(samples: readonly Fix[]): string | null {
  if (samples.length < 4) return null;
  const centre = { lat: mean(samples.map(({ lat }) => lat)), lng: mean(samples.map(({ lng }) => lng)) };
  if (samples.some(sample => haversineMeters(sample, centre, false) >= 0.05)) return null;
  if (samples.every(({ accuracy }) => accuracy < 3))
    return 'Pola sinyal GPS mencurigakan (akurasi & stabilitas tidak natural)';
  return samples.length >= 6 ? 'Koordinat GPS tidak bergeser sama sekali (tidak natural)' : null;
}

export interface Held {
  shown: Fix | null;
  /** The best accuracy since the start, in metres. */
  best: number;
  acceptedAt: number;
}

const POOR_ACCURACY = 100;
const LEAST_MOVE = 25;
const STALE_MS = 12_000;

/** The new best accuracy when a fix replaces the one shown, or null when it is dropped. */
export function accuracyAfter(fix: Fix, { shown, best, acceptedAt }: Held, now: number): number | null {
  const hasMoved = shown !== null && haversineMeters(shown, fix) > Math.max(LEAST_MOVE, fix.accuracy);
  if (hasMoved || now - acceptedAt > STALE_MS) return fix.accuracy;
  return fix.accuracy <= best || best > POOR_ACCURACY ? Math.min(fix.accuracy, best) : null;
}
