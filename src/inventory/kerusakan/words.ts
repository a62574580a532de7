/*
 * Holds the damage levels and ticket statuses with their words for the screen. The types are
 * derived from the lists, so a new entry widens its type as well.
 */
import type { Tone } from '@/ui/Badge';

export const LEVELS = [
  { value: 'rusak_ringan', label: 'Rusak Ringan', text: 'Masih bisa dipakai sementara' },
  { value: 'rusak_berat', label: 'Rusak Berat', text: 'Tidak bisa digunakan' },
] as const;
export type DamageLevel = (typeof LEVELS)[number]['value'];

/**
 * Null or an unknown level gives undefined, not the raw value.
 */
export const levelLabel = (level: string | null): string | undefined =>
  LEVELS.find(({ value }) => value === level)?.label;

export const TICKET_STATUSES = [
  { value: 'pending', label: 'Menunggu', tone: 'attention' },
  { value: 'diproses', label: 'Diproses', tone: 'info' },
  { value: 'selesai', label: 'Selesai', tone: 'good' },
] as const satisfies { value: string; label: string; tone: Tone }[];
export type TicketStatus = (typeof TICKET_STATUSES)[number]['value'];
