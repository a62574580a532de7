import { type Block, pagesOf } from '@/core/documents/pageCuts';
import { A4, MM } from '@/core/documents/paper';

const sheetOf = (card: Element) => card.closest<HTMLElement>('[data-sheet]')!;
const sheetsOf = (card: Element) => pagesOf(sheetOf(card), A4.height * MM);

/**
 * In a table that comes from an earlier sheet browsers look for no better place to break it: a third one would hold
 * nothing but signatures. In Firefox already the second would: it keeps no row with what follows the table.
 */
function beginLastSheet(card: Element, pages: readonly Block[]): void {
  const rows = [...card.querySelectorAll('tr')];
  let first: Element | undefined;
  if (pages.length > 1) {
    const sheet = sheetOf(card);
    const frame = sheet.getBoundingClientRect();
    const begin = frame.top + (pages.at(-1)!.top - 1) * (frame.width / sheet.offsetWidth);
    first = rows.find(row => row.getBoundingClientRect().top >= begin);
    const isLastSubject = first?.matches('tbody:last-child > :last-child');
    if (pages.length === 2 && !isLastSubject) first = undefined;
  }
  for (const row of rows) row.style.breakBefore = row === first ? 'page' : '';
}

/** All cards at once: each measurement after a change lays out the whole class. */
function fitAll(cards: readonly Element[]): void {
  for (const card of cards) card.removeAttribute('data-tight');
  const pages = new Map(cards.map(card => [card, sheetsOf(card)]));
  const long = cards.filter(card => pages.get(card)!.length > 1);
  for (const card of long) card.setAttribute('data-tight', '');
  const tight = new Map(long.map(card => [card, sheetsOf(card)]));
  for (const card of long) {
    if (tight.get(card)!.length < pages.get(card)!.length) pages.set(card, tight.get(card)!);
    else card.removeAttribute('data-tight');
  }
  for (const card of cards) beginLastSheet(card, pages.get(card)!);
}

let watcher: ResizeObserver | undefined;

/**
 * Marks a card's content as `data-tight` where less room saves a sheet. A card that needs its further one all the same
 * keeps the usual room.
 */
export function fitSheets(card: HTMLElement | null) {
  if (!card) return;
  // A frame later: an observer must not resize what it observes.
  watcher ??= new ResizeObserver(entries =>
    requestAnimationFrame(() => fitAll(entries.map(({ target }) => target))),
  );
  watcher.observe(card);
  return () => watcher?.unobserve(card);
}
