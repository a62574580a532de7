import type { BaseUIEvent } from '@base-ui/react/types';
import type { KeyboardEvent } from 'react';
import { cx } from './cx';

/** The look of lists and menus that float beside their trigger. */
export const popupClass = cx(
  'max-h-(--available-height) max-w-(--available-width) origin-(--transform-origin) overflow-y-auto overscroll-contain rounded-xl border border-line bg-card p-1 shadow-float outline-none',
  'transition-[transform,opacity] duration-120 data-ending-style:scale-[.98] data-starting-style:scale-[.98] data-ending-style:opacity-0 data-starting-style:opacity-0',
);

export const popupItemClass = cx(
  'flex min-h-9 cursor-default select-none items-center gap-2.5 rounded-control px-2.5 py-1.5 text-sm outline-none pointer-coarse:min-h-11',
  'data-disabled:opacity-45 data-highlighted:bg-sunken',
);

/** For the popup's `ref`: the library names the hidden buttons that close a list in English, and takes no other name. */
export function nameClosers(popup: Element | null): void {
  for (const closer of popup?.ownerDocument.querySelectorAll('[aria-label="Dismiss"]') ?? [])
    closer.setAttribute('aria-label', 'Tutup daftar');
}

/** For a field with a list: once that is closed, Escape is for what lies around the field. The library would empty it. */
export function keepOnEscape(event: BaseUIEvent<KeyboardEvent>, isListOpen: boolean): void {
  if (event.key === 'Escape' && !isListOpen) event.preventBaseUIHandler();
}
