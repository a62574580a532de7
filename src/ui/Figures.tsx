import type { ReactNode } from 'react';
import type { Loadable } from './AsyncView';
import type { Tone } from './Badge';
import { cx } from './cx';
import { figureOf } from './figureOf';
import { Skeleton } from './Skeleton';
import { TEXT_TONE } from './tones';

export interface Figure {
  key: string;
  label: string;
  value: ReactNode;
  /** What the figure means, in one short line. */
  note?: ReactNode;
  /** Colours the figure; only for the one that asks for attention. */
  tone?: Tone;
  /** Opens the detail behind the figure. */
  onClick?: () => void;
  /** Of its element, for tours that point at it. */
  id?: string;
}

interface FiguresProps {
  /** What the figures are about; read aloud. */
  label: string;
  figures: readonly Figure[];
  /** Makes the figures the filter of the list below; null while none is chosen. A second tap lets go. */
  selected?: string | null;
  onSelect?: (key: string | null) => void;
  /** Amounts are too wide for half a phone: there they stand under each other, like a sum on paper. */
  amounts?: boolean;
  loading?: boolean;
  /** What all figures come from: they are a dash when it can't be read. */
  of?: Loadable<unknown>;
  className?: string;
}

const WIDE = ['', 'sm:grid-cols-1', 'sm:grid-cols-2', 'sm:grid-cols-3', 'sm:grid-cols-4', 'sm:grid-cols-5'];

/** The two to five figures that head a page, in one card. */
export function Figures(props: FiguresProps) {
  const { label, figures, selected, onSelect, amounts, loading, of, className } = props;
  const count = Math.min(figures.length, 5);
  return (
    // The lines between the figures are the ground that shows between the cells.
    <section
      aria-label={label}
      className={cx(
        'max-sm:whole-words gap-px overflow-hidden rounded-card border border-line bg-line sm:grid',
        amounts ? '[--share:100%]' : count === 3 && '[--share:30%]',
        WIDE[count],
        className,
      )}
    >
      {figures.map(figure => (
        <Cell
          key={figure.key}
          figure={of ? { ...figure, value: figureOf(of, () => figure.value) } : figure}
          amounts={amounts}
          loading={loading}
          pressed={onSelect && selected === figure.key}
          onClick={onSelect ? () => onSelect(selected === figure.key ? null : figure.key) : figure.onClick}
        />
      ))}
    </section>
  );
}

interface CellProps {
  figure: Figure;
  amounts?: boolean;
  loading?: boolean;
  pressed?: boolean;
  onClick?: () => void;
}

function Cell({ figure, amounts, loading, pressed, onClick }: CellProps) {
  const { id, label, value, note, tone } = figure;
  const look = cx(
    'flex px-3 py-2.5 text-left sm:min-w-0 sm:flex-col sm:items-start sm:px-4 sm:py-3',
    amounts ? 'flex-wrap items-baseline gap-x-3 sm:gap-0' : 'flex-col',
    pressed ? 'bg-accent-soft shadow-[inset_0_-2px_0_var(--color-accent)]' : 'bg-card',
  );
  const content = (
    <>
      <span
        className={cx(
          'text-muted leading-snug',
          amounts ? 'text-sm max-sm:flex-1 max-sm:basis-24' : 'text-xs sm:text-sm',
        )}
      >
        {label}
      </span>
      <span
        className={cx(
          'font-semibold text-lg tabular-nums leading-snug tracking-tight',
          amounts ? 'max-sm:ml-auto' : 'sm:text-2xl sm:leading-tight',
          tone && TEXT_TONE[tone],
        )}
      >
        {loading ? <Skeleton className="my-1 h-5 w-14" /> : value}
      </span>
      {note !== undefined && (
        <span className={cx('text-muted text-xs', amounts && 'max-sm:hidden')}>{note}</span>
      )}
    </>
  );
  return onClick ? (
    <button
      id={id}
      type="button"
      aria-pressed={pressed}
      onClick={onClick}
      className={cx(look, !pressed && 'hover:bg-sunken', 'transition-colors focus-visible:-outline-offset-2')}
    >
      {content}
    </button>
  ) : (
    <div id={id} className={look}>
      {content}
    </div>
  );
}
