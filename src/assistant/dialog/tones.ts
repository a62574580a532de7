import type { Tone } from '@/ui/Badge';
import type { BriefingColor, BriefingMood } from '../briefing/briefing';

/** What the briefing's colours mean in the look that all screens share. */
export const COLOR_TONES: Record<BriefingColor | 'cyan', Tone> = {
  emerald: 'good',
  teal: 'info',
  cyan: 'info',
  blue: 'info',
  indigo: 'accent',
  purple: 'care',
  amber: 'attention',
  rose: 'trouble',
  slate: 'neutral',
};

/** Figures are coloured only where they ask for something. */
export const figureTone = (color: BriefingColor): Tone | undefined =>
  color === 'amber' || color === 'rose' ? COLOR_TONES[color] : undefined;

export const MOODS: Record<BriefingMood, readonly [tone: Tone, text: string]> = {
  aman: ['good', '✓ Kondusif'],
  perhatian: ['attention', '⚠ Perhatian'],
  kritis: ['trouble', '🚨 Kritis'],
};
