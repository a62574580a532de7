/*
 * Builds a labelled select on Base UI's Select, with the value held by the parent. The outer
 * component passes label, hint and error to `Field`; the inner one picks up the ids from that
 * `Field` and draws trigger and list. A choice travels from the list through `onValueChange`,
 * which lets through only changes that the user asked for, to the parent's `onChange`.
 */
import { Select as Base } from '@base-ui/react/select';
import { Check, ChevronDown } from 'lucide-react';
import { Fragment, useMemo, useRef } from 'react';
import { cx } from './cx';
import type { FieldProps } from './Field';
import { controlClass, Field, useFieldLink } from './Field';
import { usePopup } from './layers';
import type { Option } from './options';
import { fullOptions } from './options';
import { popupClass, popupItemClass } from './popup';

interface CustomDropdownProps<T extends string> extends FieldProps {
  options: readonly Option<T>[];
  /**
   * Null, or a value that is not among the options, shows the placeholder.
   */
  value: T | null;
  /**
   * Never called with null: the user can change the choice here but not clear it.
   */
  onChange: (value: T) => void;
  placeholder?: string;
  name?: string;
}

/** "2026/2027" may break after its stroke, rather than within a year. */
const breakable = (text: string) =>
  text.split('/').map((part, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text
    <Fragment key={at}>
      {at > 0 && (
        <>
          /<wbr />
        </>
      )}
      {part}
    </Fragment>
  ));

/** One of a few choices (up to some fifteen; beyond that use Combobox). */
export function CustomDropdown<T extends string>({
  label,
  hint,
  error,
  className,
  ...control
}: CustomDropdownProps<T>) {
  // `required` is used twice: `Field` draws the star by it, and within `control` it reaches the
  // select itself.
  return (
    <Field label={label} hint={hint} error={error} required={control.required} className={className}>
      <DropdownControl {...control} />
    </Field>
  );
}

/**
 * Separate from `CustomDropdown` because `useFieldLink` reads a context that `Field` provides, so
 * it has to be called in a component below `Field`.
 */
function DropdownControl<T extends string>({
  options,
  value,
  onChange,
  placeholder = '-- Pilih --',
  name,
  required,
  disabled,
  'aria-label': ariaLabel,
}: CustomDropdownProps<T>) {
  const link = useFieldLink();
  const popup = usePopup();
  // Recomputed when `options` is another array, even one with equal entries.
  const items = useMemo(() => fullOptions(options), [options]);
  // A ref and not state, because `onValueChange` must see the mark within the same key press,
  // before any new render.
  const isKeyDown = useRef(false);
  // Undefined when nothing fits; the trigger then shows the placeholder in a fainter colour.
  const chosen = items.find(item => item.value === value);
  return (
    <Base.Root
      {...popup}
      items={items}
      value={value}
      onValueChange={(next, { event }) => {
        // Unasked, the list goes back to its first value when the chosen one leaves it. A letter on the closed list chooses.
        const isAsked = event.type !== 'base-ui' || isKeyDown.current;
        // If "b" is chosen and the options shrink to "a" and "c", the list reports "a" with an
        // event of type `base-ui` while no key is down: `isAsked` is false, the parent keeps "b",
        // and the placeholder shows. Without this check the form would silently take "a".
        if (isAsked && next !== null) onChange(next as T);
      }}
      name={name}
      required={required}
      disabled={disabled}
    >
      <Base.Trigger
        {...link}
        aria-label={ariaLabel}
        onKeyDown={() => {
          isKeyDown.current = true;
          // The microtask runs once the handlers of this key press are through, so the mark covers
          // just what they cause. Left standing, it would make a later reset by the list pass for
          // the user's choice.
          queueMicrotask(() => {
            isKeyDown.current = false;
          });
        }}
        className={cx(
          controlClass,
          'flex h-control select-none items-center justify-between gap-px text-left data-disabled:bg-sunken data-disabled:text-muted',
        )}
      >
        {/* Two lines where one is too short: half a name doesn't say what is chosen. */}
        <span className={cx('line-clamp-2 break-words leading-[1.2]', !chosen && 'text-faint')}>
          {breakable(chosen?.label ?? placeholder)}
        </span>
        <ChevronDown aria-hidden="true" className="-mr-[4px] size-[18px] shrink-0 text-muted" />
      </Base.Trigger>
      <Base.Portal>
        <Base.Positioner sideOffset={4} alignItemWithTrigger={false} className="z-popup outline-none">
          <Base.Popup className={cx(popupClass, 'min-w-(--anchor-width)')}>
            {items.length === 0 && <p className="px-2.5 py-2 text-muted text-sm">Tidak ada opsi</p>}
            <Base.List>
              {items.map(item => (
                <Base.Item
                  key={item.value}
                  value={item.value}
                  disabled={item.disabled}
                  className={cx(popupItemClass, 'data-selected:font-medium')}
                >
                  <span className="min-w-0 flex-1">
                    <Base.ItemText>{item.label}</Base.ItemText>
                    {item.note && <span className="block font-normal text-muted text-xs">{item.note}</span>}
                  </span>
                  <span className="size-4 shrink-0 text-accent">
                    <Base.ItemIndicator>
                      <Check className="size-4" strokeWidth={2.5} />
                    </Base.ItemIndicator>
                  </span>
                </Base.Item>
              ))}
            </Base.List>
          </Base.Popup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
