import type { ReactNode } from 'react';
import { createContext, useContext, useId } from 'react';
import { cx } from './cx';

/** What every field of the kit takes beside its own value. */
export interface FieldProps {
  label?: ReactNode;
  /** Read aloud in place of a visible label. */
  'aria-label'?: string;
  hint?: ReactNode;
  error?: ReactNode;
  required?: boolean;
  disabled?: boolean;
  className?: string;
}

interface FieldLink {
  id: string;
  'aria-describedby'?: string;
  'aria-invalid'?: true;
}

const FieldContext = createContext<FieldLink | null>(null);

/** Ties a control to the label, hint and error of the Field around it. */
export function useFieldLink(): FieldLink | null {
  return useContext(FieldContext);
}

/**
 * The look of every text-like control; 16 px on phones, where browsers zoom into smaller text. Its padding doesn't grow with
 * larger letters: they need the room.
 */
export const controlClass = cx(
  'w-full min-w-0 text-ellipsis rounded-control border border-edge bg-card px-[12px] text-base text-ink sm:text-sm',
  'transition-[border-color,box-shadow] placeholder:text-faint hover:border-muted',
  'focus-visible:border-accent focus-visible:outline-none focus-visible:ring-3 focus-visible:ring-accent/20',
  'aria-invalid:border-trouble aria-invalid:focus-visible:ring-trouble/20',
  'disabled:border-line disabled:bg-sunken disabled:text-muted',
);

/** Label above, control, then its error or else its hint. Text fields bring their own; use it around other controls. */
export function Field({
  label,
  hint,
  error,
  required,
  className,
  children,
}: FieldProps & { children: ReactNode }) {
  const id = useId();
  const note = error || hint;
  const link: FieldLink = { id };
  if (note) link['aria-describedby'] = `${id}-note`;
  if (error) link['aria-invalid'] = true;
  return (
    <div className={cx('min-w-0', className)}>
      {label && (
        <label htmlFor={id} className="mb-1.5 block font-medium text-sm">
          {label}
          {required && (
            <span aria-hidden="true" className="text-trouble">
              {' '}
              *
            </span>
          )}
        </label>
      )}
      <FieldContext value={link}>{children}</FieldContext>
      {note && (
        <p
          id={`${id}-note`}
          role={error ? 'alert' : undefined}
          className={cx('mt-1.5 text-sm', error ? 'text-trouble' : 'text-muted')}
        >
          {note}
        </p>
      )}
    </div>
  );
}
