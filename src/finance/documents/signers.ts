import type { Signature } from '@/core/documents/masterKopHtml';
import { paperDay } from '../cashier/moments';

/** Who signs beside the school's head, on the day of printing. */
export const treasurer = (position = 'Bendahara / Keuangan'): Signature => ({
  title: `Dicetak pada: ${paperDay(new Date())}\n${position}`,
});
