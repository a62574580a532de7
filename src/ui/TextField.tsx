import { mergeProps } from '@base-ui/react/merge-props';
import { type ComponentProps, type ReactNode, useLayoutEffect } from 'react';
import { cx } from './cx';
import type { FieldProps } from './Field';
import { controlClass, Field, useFieldLink } from './Field';
import type { Icon } from './icon';
import { replacing, selectArrived } from './replacing';

export interface TextFieldProps
  extends FieldProps,
    Omit<ComponentProps<'input'>, keyof FieldProps | 'onChange' | 'size'> {
  onChange?: (value: string) => void;
  icon?: Icon;
  /** A short sign before the text, such as "Rp". */
  start?: string;
  /** A unit or a button at the field's end. */
  end?: ReactNode;
  /** Stands in place of the field's own text until the field is being edited. */
  cover?: string;
  /** What it holds is a proposal, which what is typed replaces. Other texts are come back to, to put a letter right. */
  preset?: boolean;
}

/** One line of text with its label: `<TextField label="Nama" value={name} onChange={setName} />`. */
export function TextField({ label, hint, error, className, ...control }: TextFieldProps) {
  return (
    <Field label={label} hint={hint} error={error} required={control.required} className={className}>
      <TextControl {...control} />
    </Field>
  );
}

/** Where a form puts right what is typed, such as into capitals, the browser moves the cursor to the end. */
function keepCursor(field: HTMLInputElement) {
  const { value, selectionEnd } = field;
  // Days and times have none.
  if (selectionEnd === null) return;
  const behind = value.length - selectionEnd;
  queueMicrotask(() => {
    const at = Math.max(0, field.value.length - behind);
    if (field.value !== value) field.setSelectionRange(at, at);
  });
}

function TextControl({
  onChange,
  icon: IconPart,
  start,
  end,
  cover,
  preset,
  ...rest
}: Omit<TextFieldProps, 'label' | 'className'>) {
  const link = useFieldLink();
  const { value } = rest;
  useLayoutEffect(() => {
    if (preset && value) selectArrived();
  }, [preset, value]);
  return (
    <div className="relative">
      {IconPart && (
        <IconPart className="pointer-events-none absolute top-1/2 left-3 size-4.5 -translate-y-1/2 text-faint" />
      )}
      {start && (
        <span className="pointer-events-none absolute inset-y-0 left-[13px] flex items-center text-base text-muted sm:text-sm">
          {start}
        </span>
      )}
      <input
        {...link}
        {...(preset ? mergeProps<'input'>(replacing, rest) : rest)}
        onChange={
          onChange &&
          (({ target }) => {
            keepCursor(target);
            onChange(target.value);
          })
        }
        className={cx(
          controlClass,
          'peer h-control read-only:bg-sunken',
          (!!IconPart || !!start) && 'pl-10',
          !!end && 'pr-11',
          !!cover && 'not-focus:text-transparent',
        )}
      />
      {cover && (
        <span
          aria-hidden="true"
          className={cx(
            'pointer-events-none absolute inset-y-0 left-[13px] flex items-center text-base tabular-nums peer-focus:hidden sm:text-sm',
            rest.value ? 'text-ink' : 'text-faint',
          )}
        >
          {cover}
        </span>
      )}
      {end && (
        <div className="absolute inset-y-0 right-0 flex items-center pr-1 text-muted text-sm">{end}</div>
      )}
    </div>
  );
}
