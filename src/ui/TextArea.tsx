/*
 * Wraps a textarea in a Field, which takes the label, hint, error and class, while everything else
 * goes on to the control.
 */
import type { ComponentProps } from 'react';
import { cx } from './cx';
import type { FieldProps } from './Field';
import { controlClass, Field, useFieldLink } from './Field';

interface TextAreaProps extends FieldProps, Omit<ComponentProps<'textarea'>, keyof FieldProps | 'onChange'> {
  onChange?: (value: string) => void;
}

/** Several lines of text; grows with what is written. */
export function TextArea({ label, hint, error, className, ...control }: TextAreaProps) {
  return (
    <Field label={label} hint={hint} error={error} required={control.required} className={className}>
      <Control {...control} />
    </Field>
  );
}

/**
 * A component of its own, so that useFieldLink is called beneath Field. Rows also sets the least
 * height: 3 rows give 3lh plus 1.125rem, below which neither short text nor resizing takes it.
 */
function Control({ onChange, rows = 3, ...rest }: TextAreaProps) {
  const link = useFieldLink();
  return (
    <textarea
      {...link}
      {...rest}
      rows={rows}
      onChange={onChange && (event => onChange(event.target.value))}
      className={cx(controlClass, 'field-sizing-content block max-h-96 resize-y py-2')}
      style={{ minHeight: `calc(${rows}lh + 1.125rem)` }}
    />
  );
}
