import { Combobox as Base } from '@base-ui/react/combobox';
import { Check, ChevronDown, X } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { cx } from './cx';
import type { FieldProps } from './Field';
import { controlClass, Field, useFieldLink } from './Field';
import { usePopup } from './layers';
import type { FullOption, Option } from './options';
import { fullOptions, isSameOption } from './options';
import { keepOnEscape, nameClosers, popupClass, popupItemClass } from './popup';

interface ComboboxProps<T extends string> extends FieldProps {
  options: readonly Option<T>[];
  value: T | null;
  /** Null when the user clears the field. */
  onChange: (value: T | null) => void;
  placeholder?: string;
  /** Shown when nothing fits what was typed. */
  emptyText?: string;
}

/** One of many choices, found by typing: students, teachers, subjects. */
export function Combobox<T extends string>({ label, hint, error, className, ...control }: ComboboxProps<T>) {
  return (
    <Field label={label} hint={hint} error={error} required={control.required} className={className}>
      <ComboboxControl {...control} />
    </Field>
  );
}

/** Keeps the first of equal values: whatever is new makes the field forget what is being typed. */
function useHeld<T>(next: T, isSame: (a: T, b: T) => boolean): T {
  const held = useRef(next);
  if (!isSame(held.current, next)) held.current = next;
  return held.current;
}

/** Without blanks, hyphens and apostrophes, which everybody sets in his own way. */
const bare = (text: string) => text.replace(/[^\p{L}\p{N}]/gu, '');

const areSame = (a: readonly FullOption[], b: readonly FullOption[]) =>
  a.length === b.length && a.every((option, at) => isSameOption(option, b[at]!));

function ComboboxControl<T extends string>({
  options,
  value,
  onChange,
  placeholder = 'Cari…',
  emptyText = 'Tidak ada yang cocok.',
  required,
  disabled,
  'aria-label': ariaLabel,
}: ComboboxProps<T>) {
  const link = useFieldLink();
  const popup = usePopup();
  // Screens often make their list anew each time they are drawn.
  const items = useHeld(fullOptions(options), areSame);
  const chosen = useHeld(items.find(item => item.value === value) ?? null, isSameOption);
  /** What was typed since the list opened, and stands for no choice yet. */
  const [typed, setTyped] = useState('');
  const { contains } = Base.useFilter();
  const text = typed.toLowerCase();
  /** Hurried people press Enter: "Ani" isn't "Anita", and "A'la" not "Al-An'am", though "yasin" is "Ya Sin". */
  const likeness = (item: FullOption) => {
    const [label, words] = [item.label.toLowerCase(), item.words?.toLowerCase()];
    // "Kelas X-1" is meant by "x-1", and "Kelas X-10" isn't.
    if (label === text || item.value.toLowerCase() === text) return 3;
    if (label.includes(text) || words?.includes(text)) return 2;
    return Number(contains(item, typed, () => label) || bare(label).includes(bare(text) || text));
  };
  const found = typed
    ? items
        .map(item => ({ item, likeness: likeness(item) }))
        .filter(found => found.likeness > 0)
        .sort((a, b) => b.likeness - a.likeness)
        .map(({ item }) => item)
    : items;
  // A school has a thousand students; a phone should not draw them all to show the first few. A list that closes stays
  // as it was.
  const shown = useHeld(found.slice(0, 60), (a, b) => !popup.open || areSame(a, b));
  /** Who goes on without choosing means the one that fits, and never the old one, which he has written over. */
  const leave = () => {
    const [first, second] = found.filter(({ disabled }) => !disabled);
    if (typed) onChange(first && (!second || likeness(first) > likeness(second)) ? first.value : null);
  };
  const field = useRef<HTMLInputElement>(null);
  /** The name of a choice is no text to write on: what is typed next replaces it. */
  const selectChoice = () => {
    if (!typed && document.activeElement === field.current) field.current?.select();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once another choice stands there, or the old one again
  useLayoutEffect(selectChoice, [chosen, typed === '']);
  return (
    <Base.Root
      open={popup.open}
      onOpenChange={(next, { reason }) => {
        popup.onOpenChange(next);
        if (reason === 'outside-press' || reason === 'focus-out') leave();
      }}
      items={items}
      filteredItems={shown}
      onInputValueChange={(next, { reason }) => setTyped(reason === 'input-change' ? next.trim() : '')}
      value={chosen}
      isItemEqualToValue={(a, b) => a.value === b.value}
      onValueChange={next => onChange(next?.value ?? null)}
      required={required}
      disabled={disabled}
      autoHighlight
    >
      <Base.InputGroup className="relative">
        <Base.Input
          {...link}
          aria-label={ariaLabel}
          placeholder={placeholder}
          ref={field}
          onFocus={selectChoice}
          onMouseUp={event => {
            // The browser would set the cursor now.
            if (!typed) event.preventDefault();
            selectChoice();
          }}
          onKeyDown={event => {
            keepOnEscape(event, popup.open);
            // A field that this choice opens is the next one.
            if (event.key === 'Tab') {
              flushSync(leave);
              // Or it has come in place of this one, and has the focus already.
              if (!field.current && document.activeElement !== document.body) event.preventDefault();
            }
            // The form would be saved with the old choice.
            if (event.key !== 'Enter' || !typed || event.currentTarget.hasAttribute('aria-activedescendant'))
              return;
            event.preventDefault();
            event.preventBaseUIHandler();
          }}
          className={cx(controlClass, 'h-control pr-18')}
        />
        <div className="absolute inset-y-0 right-1 flex items-center text-muted">
          <Base.Clear
            aria-label="Kosongkan"
            className="grid size-8 place-items-center rounded-control hover:text-ink"
          >
            <X className="size-4" />
          </Base.Clear>
          <Base.Trigger
            aria-label="Buka daftar"
            className="grid size-8 place-items-center rounded-control hover:text-ink"
          >
            <ChevronDown className="size-4.5" />
          </Base.Trigger>
        </div>
      </Base.InputGroup>
      <Base.Portal>
        <Base.Positioner sideOffset={4} className="z-popup outline-none">
          <Base.Popup ref={nameClosers} className={cx(popupClass, 'w-(--anchor-width)')}>
            <Base.Empty className="px-2.5 py-2 text-muted text-sm empty:p-0">{emptyText}</Base.Empty>
            <Base.List>
              {(item: FullOption<T>) => (
                <Base.Item
                  key={item.value}
                  value={item}
                  disabled={item.disabled}
                  className={cx(popupItemClass, 'data-selected:font-medium')}
                >
                  <span className="min-w-0 flex-1">
                    {item.label}
                    {item.note && <span className="block font-normal text-muted text-xs">{item.note}</span>}
                  </span>
                  <Base.ItemIndicator className="text-accent">
                    <Check className="size-4" strokeWidth={2.5} />
                  </Base.ItemIndicator>
                </Base.Item>
              )}
            </Base.List>
          </Base.Popup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
