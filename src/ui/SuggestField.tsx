import { Autocomplete } from '@base-ui/react/autocomplete';
import { ChevronDown } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { cx } from './cx';
import type { FieldProps } from './Field';
import { controlClass, Field, useFieldLink } from './Field';
import { usePopup } from './layers';
import type { FullOption, Option } from './options';
import { fullOptions } from './options';
import { keepOnEscape, nameClosers, popupClass, popupItemClass } from './popup';
import { replacing } from './replacing';
import { searchTimer } from './searchTimer';

interface SuggestFieldProps extends FieldProps {
  /** Whatever was typed, whether or not it was proposed. */
  value: string;
  onChange: (value: string) => void;
  /** Proposals that are at hand; those that hold the typed text are shown. */
  options?: readonly Option[];
  /** Proposals that the backend has to be asked for. A failure only means that there are none. */
  find?: (text: string, signal: AbortSignal) => Promise<readonly Option[]>;
  /** Called in place of `onChange` when a proposal is taken, for those that stand for more than their text. */
  onPick?: (value: string, option: FullOption) => void;
  onBlur?: () => void;
  /** Says that what was typed is none of the proposals; it counts all the same. */
  emptyText?: string;
  placeholder?: string;
  maxLength?: number;
}

/** Free text with proposals: a room, a category, a substitute. */
export function SuggestField({ label, hint, error, className, ...control }: SuggestFieldProps) {
  return (
    <Field label={label} hint={hint} error={error} required={control.required} className={className}>
      <SuggestControl {...control} />
    </Field>
  );
}

function useFound(text: string, find: SuggestFieldProps['find']) {
  const [found, setFound] = useState<{ text: string; options: readonly Option[] | null }>({
    text: '',
    options: [],
  });
  const timer = useRef<ReturnType<typeof searchTimer>>(null);
  const ask = useEffectEvent(async (asked: string, signal: AbortSignal) => {
    const answer = asked.trim() ? await find?.(asked, signal).catch(() => null) : [];
    if (!signal.aborted) setFound({ text: asked, options: answer === undefined ? [] : answer });
  });
  useEffect(() => {
    timer.current = searchTimer(
      250,
      (asked, signal) => ask(asked, signal),
      () => undefined,
    );
    return timer.current.stop;
  }, []);
  useEffect(() => timer.current?.later(text), [text]);
  return found;
}

function SuggestControl({
  value,
  onChange,
  options = [],
  find,
  onPick,
  onBlur,
  emptyText,
  placeholder,
  maxLength,
  required,
  disabled,
  'aria-label': ariaLabel,
}: SuggestFieldProps) {
  const link = useFieldLink();
  const popup = usePopup();
  const found = useFound(value, find);
  const text = value.trim().toLowerCase();
  const proposals = fullOptions(find ? (found.options ?? []) : options);
  // One that has been taken hides none of the others.
  const isTaken = proposals.some(item => item.value === value);
  const items = proposals.filter(item => find || isTaken || item.label.toLowerCase().includes(text));
  const isUnknown = Boolean(emptyText) && text !== '' && (!find || found.text === value);
  // Tells that a touch opens a list, as the other choices do.
  const hasList = options.length > 0;
  // An open list hides the rest of the page from screen readers, also when it is empty and can't be seen.
  const isOpen = popup.open && items.length > 0;
  return (
    <Autocomplete.Root
      {...popup}
      open={isOpen}
      items={items}
      filter={null}
      limit={40}
      openOnInputClick
      value={value}
      itemToStringValue={(item: FullOption) => item.value}
      onValueChange={(next, { reason }) => {
        if (!onPick || reason !== 'item-press') onChange(next);
      }}
      required={required}
      disabled={disabled}
    >
      <div className="relative">
        <Autocomplete.Input
          {...link}
          {...replacing}
          aria-label={ariaLabel}
          placeholder={placeholder}
          maxLength={maxLength}
          onKeyDown={event => {
            keepOnEscape(event, isOpen);
            if (event.key !== 'Enter' || !isOpen) return;
            // Enter is for the list, also where none of it is marked: the form would be saved half filled in.
            event.preventDefault();
            const [named, namesake] = items.filter(({ label }) => label.toLowerCase() === text);
            if (event.currentTarget.hasAttribute('aria-activedescendant') || !named || namesake) return;
            if (onPick) onPick(named.value, named);
            else onChange(named.value);
          }}
          onBlur={event => {
            replacing.onBlur(event);
            // A list without proposals isn't there to be closed: it would open by itself once one comes.
            if (items.length === 0) popup.onOpenChange(false);
            onBlur?.();
          }}
          className={cx(controlClass, 'h-control', hasList && 'pr-[28px]')}
        />
        {hasList && (
          <ChevronDown
            aria-hidden
            className="pointer-events-none absolute inset-y-0 right-[8px] my-auto size-[18px] text-muted"
          />
        )}
      </div>
      <Autocomplete.Portal>
        <Autocomplete.Positioner
          sideOffset={4}
          className={cx('z-popup outline-none', items.length === 0 && !isUnknown && 'hidden')}
        >
          <Autocomplete.Popup ref={nameClosers} className={cx(popupClass, 'w-(--anchor-width)')}>
            <Autocomplete.Empty className="px-2.5 py-2 text-muted text-sm empty:p-0">
              {isUnknown && (found.options ? emptyText : 'Pencarian belum berhasil.')}
            </Autocomplete.Empty>
            <Autocomplete.List>
              {(item: FullOption) => (
                <Autocomplete.Item
                  key={item.value}
                  value={item}
                  onClick={() => onPick?.(item.value, item)}
                  className={popupItemClass}
                >
                  <span className="min-w-0 flex-1">
                    {item.label}
                    {item.note && <span className="block text-muted text-xs">{item.note}</span>}
                  </span>
                </Autocomplete.Item>
              )}
            </Autocomplete.List>
          </Autocomplete.Popup>
        </Autocomplete.Positioner>
      </Autocomplete.Portal>
    </Autocomplete.Root>
  );
}
