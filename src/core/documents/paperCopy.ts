/** Classes that hide parts of a screen on narrow displays; paper shows them all. */
const DISPLAY_CLASSES = ['hidden', 'sm:hidden', 'md:hidden', 'lg:hidden', 'sm:block', 'md:block', 'lg:block'];

/** A copy of a part of the screen as paper shows it. */
export function paperCopy(element: HTMLElement): HTMLElement {
  const copy = element.cloneNode(true) as HTMLElement;
  for (const part of [copy, ...copy.querySelectorAll('*')]) part.classList.remove(...DISPLAY_CLASSES);
  for (const aid of copy.querySelectorAll('[class~="print:hidden"]')) aid.remove();
  return copy;
}
