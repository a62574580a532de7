/*
 * Gives buttons and router links one common look. `Button` and `ButtonLink` both pass their
 * variant, size, width and extra classes to `look`, which joins them with the shared classes. What
 * they don't use themselves goes on to the underlying element; only `Button` has a busy state.
 */
import type { ComponentProps, MouseEvent, ReactNode } from 'react';
import { Link } from 'react-router';
import { cx } from './cx';
import type { Icon } from './icon';
import { Spinner } from './Spinner';

const LOOK = {
  primary: 'bg-accent text-white hover:bg-accent-strong',
  quiet: 'border border-edge/70 bg-card text-ink hover:border-edge hover:bg-sunken',
  ghost: 'text-muted hover:bg-ink/6 hover:text-ink',
  danger: 'bg-trouble text-white hover:bg-trouble-strong',
  /** On a coloured header. */
  light: 'bg-white/16 text-white hover:bg-white/25',
  'danger-quiet': 'border border-trouble-line bg-card text-trouble hover:bg-trouble-soft',
};

/**
 * On touch screens `sm` grows to 2.25rem, and an invisible layer adds 0.25rem on each side: with a
 * 16px root, 36 + 4 + 4 = 44px to tap. The layer is placed against the `relative` in `look`.
 */
const SIZE = {
  sm: 'min-h-8 px-2.5 text-sm pointer-coarse:min-h-9 pointer-coarse:after:absolute pointer-coarse:after:-inset-1',
  md: 'min-h-control px-3.5 text-sm',
  lg: 'min-h-12 px-5 text-base',
};

export type ButtonVariant = keyof typeof LOOK;

interface Look {
  /** The one filled button of a view is `primary`; everything else is `quiet` (default) or `ghost`. */
  variant?: ButtonVariant;
  size?: keyof typeof SIZE;
  icon?: Icon;
  /** As wide as its surroundings. */
  wide?: boolean;
  className?: string;
  children: ReactNode;
}

/**
 * Native props with the same name as one in `Look` are dropped first, so the types here replace
 * them instead of being intersected with them.
 */
type ButtonProps = Look & Omit<ComponentProps<'button'>, keyof Look> & { busy?: boolean };
type ButtonLinkProps = Look & Omit<ComponentProps<typeof Link>, keyof Look>;

function look({ variant = 'quiet', size = 'md', wide, className }: Omit<Look, 'children'>) {
  return cx(
    'relative inline-flex select-none align-middle items-center justify-center gap-2 rounded-control py-1 text-center font-medium leading-tight',
    'transition-[background-color,border-color,color,transform] active:scale-[.98]',
    'disabled:pointer-events-none disabled:opacity-50 aria-disabled:opacity-70',
    LOOK[variant],
    SIZE[size],
    wide && 'w-full',
    className,
  );
}

/** A button. While `busy` it shows a spinner, keeps the focus and ignores presses. */
export function Button({
  variant,
  size,
  icon: IconPart,
  wide,
  className,
  busy,
  children,
  onClick,
  ...rest
}: ButtonProps) {
  // A busy button is not really `disabled`, so clicks still arrive. Cancelling the default keeps a
  // submit button from sending its form again, and the caller's `onClick` is not run.
  const press = (event: MouseEvent<HTMLButtonElement>) => (busy ? event.preventDefault() : onClick?.(event));
  // The order around `rest` matters: a caller can replace `type`, for example with `submit`, but
  // not the press handler or the busy attributes. `busy || undefined` leaves those attributes out
  // altogether when the button is idle.
  return (
    <button
      type="button"
      {...rest}
      aria-busy={busy || undefined}
      aria-disabled={busy || undefined}
      onClick={press}
      className={look({ variant, size, wide, className })}
    >
      {busy ? (
        <Spinner className="size-4.5 shrink-0" />
      ) : (
        IconPart && <IconPart className="size-4.5 shrink-0" />
      )}
      {children}
    </button>
  );
}

/** A link within the application that looks like a button. */
export function ButtonLink({
  variant,
  size,
  icon: IconPart,
  wide,
  className,
  children,
  ...rest
}: ButtonLinkProps) {
  // `className` comes after `rest`, so the link keeps the joined classes.
  return (
    <Link {...rest} className={look({ variant, size, wide, className })}>
      {IconPart && <IconPart className="size-4.5 shrink-0" />}
      {children}
    </Link>
  );
}
