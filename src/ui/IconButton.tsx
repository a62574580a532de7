import type { ComponentProps, KeyboardEvent } from 'react';
import { cx } from './cx';
import type { Icon } from './icon';
import { Spinner } from './Spinner';

const LOOK = {
  ghost: 'text-muted hover:bg-ink/6 hover:text-ink',
  quiet: 'border border-edge/70 bg-card text-ink hover:bg-sunken',
  danger: 'text-muted hover:bg-trouble-soft hover:text-trouble',
  /** On a coloured header. */
  light: 'text-white/90 hover:bg-white/15 hover:text-white',
};

/**
 * Who types on a bin has left the last field of his row, and means the next row. Its first field takes his words; the blanks
 * between them would remove what stands here. A table's bins have no fields before them, and may stand above cells that are
 * stored at once.
 */
function passWordsOn({ key, ctrlKey, metaKey, currentTarget: bin }: KeyboardEvent<HTMLButtonElement>) {
  if (key.length > 1 || key === ' ' || ctrlKey || metaKey || bin.closest('table')) return;
  const places = [...document.querySelectorAll<HTMLElement>('input, textarea, button, [tabindex]')];
  const next = places[places.indexOf(bin) + 1] as HTMLInputElement | undefined;
  if (!next?.matches(':read-write')) return bin.blur();
  next.focus();
  next.select();
}

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  icon: Icon;
  /** What the button does; read aloud and shown on hover. */
  label: string;
  variant?: keyof typeof LOOK;
  /** `sm` for a place inside a field or a dense row. */
  size?: 'sm' | 'md';
  busy?: boolean;
}

/** A square button with only an icon. */
export function IconButton({
  icon: IconPart,
  label,
  variant = 'ghost',
  size = 'md',
  busy,
  className,
  ...rest
}: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      aria-busy={busy || undefined}
      onKeyDown={variant === 'danger' ? passWordsOn : undefined}
      {...rest}
      disabled={rest.disabled || busy}
      className={cx(
        'inline-flex shrink-0 align-middle items-center justify-center rounded-control transition-colors disabled:pointer-events-none disabled:opacity-50',
        size === 'sm' ? 'size-8 pointer-coarse:size-9' : 'h-control w-[min(var(--spacing-control),44px)]',
        LOOK[variant],
        className,
      )}
    >
      {busy ? <Spinner className="size-5" /> : <IconPart className="size-5" />}
    </button>
  );
}
