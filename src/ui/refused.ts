import { flushSync } from 'react-dom';

/** A part that is folded away follows the button that opens it. */
function unfold(field: HTMLElement): void {
  for (let part: Element | null = field; part; part = part.parentElement) {
    if (getComputedStyle(part).display !== 'none') continue;
    const opener = part.previousElementSibling;
    if (opener instanceof HTMLElement && opener.ariaExpanded === 'false') flushSync(() => opener.click());
  }
}

/**
 * Whether a field of the form, or of the whole page, refuses what stands in it, as those marked `data-refused` do: then
 * nothing is saved. Shows which.
 */
export function hasRefused(form: ParentNode = document): boolean {
  const field = form.querySelector<HTMLElement>('[data-refused]:enabled');
  if (field) unfold(field);
  // What is wrong is told when a field is left.
  field?.blur();
  field?.focus();
  return field !== null;
}
