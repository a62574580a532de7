import type { FocusEvent, MouseEvent } from 'react';

/** The field that has the focus, for as long as what it holds is to give way as a whole. */
let entered: { field: HTMLInputElement; isWhole: boolean; isPressed: boolean } | null = null;

/** On touch screens a tap on selected text leaves it selected: only without the selection does it set the cursor. */
export const deselect = (field: HTMLInputElement): void =>
  field.setSelectionRange(field.value.length, field.value.length);

/**
 * For a field whose text gives way to what is typed: a number, an amount, a proposed name. It is selected however the field
 * is entered. Another press sets the cursor.
 */
export const replacing = {
  onFocus({ currentTarget: field }: FocusEvent<HTMLInputElement>) {
    // Back from another window or app, one goes on typing where one was.
    if (entered?.field === field) return;
    entered = { field, isWhole: true, isPressed: false };
    field.select();
  },
  onBlur({ currentTarget: field }: FocusEvent<HTMLInputElement>) {
    if (document.activeElement !== field) entered = null;
  },
  onInput() {
    if (entered) entered.isWhole = false;
  },
  onMouseDown({ currentTarget: field }: MouseEvent<HTMLInputElement>) {
    if (entered?.field === field && entered.isPressed) deselect(field);
  },
  onMouseUp(event: MouseEvent<HTMLInputElement>) {
    const field = event.currentTarget;
    if (entered?.field !== field) return;
    const marked = field.selectionEnd! - field.selectionStart!;
    // Drawn over with the mouse, a part of it is what is meant.
    const isPart = marked > 0 && marked < field.value.length;
    entered.isWhole &&= !entered.isPressed && !isPart;
    entered.isPressed = true;
    if (!entered.isWhole) return;
    event.preventDefault();
    field.select();
  },
};

/** A newer value that arrives in the entered field stands there as the old one did. */
export function selectArrived(): void {
  if (entered?.isWhole) entered.field.select();
}
