/*
 * Draws a small key from a fixed list, each entry a coloured letter beside its word; it takes no
 * props and keeps no state.
 */
import { cx } from '@/ui/cx';

/**
 * The letter is also the React key, so each must be listed once.
 */
const LETTERS = [
  ['H', 'Hadir', 'border border-line bg-card text-ink'],
  ['S', 'Sakit', 'bg-care-soft text-care'],
  ['I', 'Izin', 'bg-info-soft text-info'],
  ['A', 'Alpha', 'bg-trouble-soft text-trouble'],
  ['T', 'Telat', 'bg-attention-soft text-attention'],
] as const;

/** What the letters of the month's table mean, drawn like its cells. */
export function LetterLegend() {
  return (
    <span className="mt-1 flex flex-wrap gap-x-2 gap-y-1 text-xs sm:gap-x-3">
      {LETTERS.map(([letter, word, look]) => (
        <span key={letter} className="inline-flex items-center gap-0.5 sm:gap-1">
          <span className={cx('grid size-5 place-items-center rounded-sm font-semibold', look)}>
            {letter}
          </span>
          = {word}
        </span>
      ))}
    </span>
  );
}
