import type { NewEntry } from '@/core/backend/writes';
import type { Sums } from './posting';

/**
 * Carts that were sent and not answered, by student. They outlive their screen and the page: whoever begins anew hears what
 * became of them, or the same deposit would be taken twice.
 */
export interface SentCart extends NewEntry {
  sums: Sums;
}

const nameOf = (idSekolah: string, nis: string) => `kasir_terkirim_${idSekolah}_${nis}`;

export function rememberCart(idSekolah: string, nis: string, { id, at, sums }: SentCart): void {
  try {
    localStorage.setItem(nameOf(idSekolah, nis), JSON.stringify({ id, at, sums }));
  } catch {
    // A full device takes payments all the same.
  }
}

export const forgetCart = (idSekolah: string, nis: string): void =>
  localStorage.removeItem(nameOf(idSekolah, nis));

export function sentCart(idSekolah: string, nis: string): SentCart | null {
  const cart = JSON.parse(localStorage.getItem(nameOf(idSekolah, nis)) ?? 'null') as SentCart | null;
  return cart && { ...cart, at: new Date(cart.at) };
}
