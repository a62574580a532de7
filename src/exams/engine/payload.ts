import type { SheetQrPayload } from './types';

const PREFIX = 'LJK|';

const named = (text = '') => {
  const value = text.trim();
  return value && value.toUpperCase() !== 'BLANK' ? value : null;
};

/** The text in a printed sheet's QR code; a spare sheet names no student. */
export function writeSheetQr(ujianId: string, nis: string | null | 'BLANK'): string {
  return `${PREFIX}${ujianId}|${nis ?? ''}`;
}

/** Reads a sheet's code, or a bare student number such as a student card carries. */
export function parseSheetQr(text: string | null | undefined): SheetQrPayload | null {
  const raw = text?.trim();
  if (!raw) return null;
  if (!raw.startsWith(PREFIX)) return { ujianId: null, nis: named(raw), raw };
  const [, ujianId, nis] = raw.split('|');
  return { ujianId: ujianId?.trim() || null, nis: named(nis), raw };
}
