import { Delete } from 'lucide-react';
import { cx } from './cx';

interface LetterKeysProps {
  letters: readonly string[];
  /** An empty text clears the cell. */
  onPress: (letter: string) => void;
}

const KEY =
  'flex h-12 flex-1 items-center justify-center rounded-control border border-edge/70 bg-card font-semibold text-base active:bg-accent-soft';

/** The few letters that a cell can hold, for thumbs; they save the device's keyboard, which would hide half the table. */
export function LetterKeys({ letters, onPress }: LetterKeysProps) {
  return (
    // Pressing a key must leave the focus in the cell.
    <div
      role="toolbar"
      aria-label="Tombol isi sel"
      onMouseDown={event => event.preventDefault()}
      className="sticky bottom-0 z-sticky hidden gap-1.5 border-line border-t bg-sunken p-2 pb-[calc(var(--safe-bottom)+0.5rem)] pointer-coarse:flex"
    >
      {letters.map(letter => (
        <button key={letter} type="button" tabIndex={-1} onClick={() => onPress(letter)} className={KEY}>
          {letter}
        </button>
      ))}
      <button
        type="button"
        tabIndex={-1}
        aria-label="Kosongkan"
        onClick={() => onPress('')}
        className={cx(KEY, 'text-muted')}
      >
        <Delete className="size-5" />
      </button>
    </div>
  );
}
