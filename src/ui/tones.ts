import type { Tone } from './Badge';

/** Coloured text says a direction or an exception; what is usual stays in ink. */
export const TEXT_TONE: Record<Tone, string> = {
  neutral: 'text-muted',
  good: 'text-good',
  attention: 'text-attention',
  trouble: 'text-trouble',
  info: 'text-info',
  care: 'text-care',
  accent: 'text-accent-strong',
};

/** Filled surfaces, as bars and chosen buttons have them. */
export const FILL_TONE: Record<Tone, string> = {
  neutral: 'bg-muted',
  good: 'bg-good',
  attention: 'bg-chart-3',
  trouble: 'bg-trouble',
  info: 'bg-info',
  care: 'bg-care',
  accent: 'bg-accent',
};
