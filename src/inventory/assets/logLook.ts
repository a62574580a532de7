import type { Tone } from '@/ui/Badge';
import { type LogTone, logActionTone } from './assetHistory';
import { showWord } from './assets';

const TONES: Record<LogTone, Tone> = {
  green: 'good',
  amber: 'attention',
  sky: 'info',
  indigo: 'accent',
  rose: 'trouble',
  grey: 'neutral',
};

/** The colour of an event in the histories. */
export const actionTone = (action: string | null): Tone => TONES[logActionTone(action)];

/** An event's name as the histories write it: "PINDAH LOKASI". */
export const showAction = (action: string | null): string => showWord(action || 'log').toUpperCase();
