import type { FocusEvent, MouseEvent } from 'react';

/** The field that has the focus, and the text it was entered with, until the first press in it. */
let entered: { field: HTMLInputElement; text: string | null } | null = null;

/**
 * For a field whose text gives way to what is typed: a number, an amount, a proposed name. It is selected however the field
 * is entered. Another press sets the cursor.
 */
export const replacing = {
  onFocus({ currentTarget: field }: FocusEvent<HTMLInputElement>) {
    // Back from another window or app, one goes on typing where one was.
    if (entered?.field === field) return;
    entered = { field, text: field.value };
    field.select();
  },
  onBlur({ currentTarget: field }: FocusEvent<HTMLInputElement>) {
    if (document.activeElement !== field) entered = null;
  },
  onMouseUp(event: MouseEvent<HTMLInputElement>) {
    const field = event.currentTarget;
    if (entered?.field !== field) return;
    const isFirst = entered.text === field.value;
    entered.text = null;
    const marked = field.selectionEnd! - field.selectionStart!;
    // Drawn over with the mouse, a part of it is what is meant.
    if (!isFirst || (marked > 0 && marked < field.value.length)) return;
    event.preventDefault();
    field.select();
  },
};
