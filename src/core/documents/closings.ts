const HOLDS_ON = '[style*="break-before:avoid"]';

/** What comes next in a document, also outside the frames that end here. */
function elementAfter(element: Element): Element | null {
  let place: Element | null = element;
  while (place && !place.nextElementSibling) place = place.parentElement;
  return place?.nextElementSibling ?? null;
}

/**
 * Makes signatures and footers that hold on to a table its last rows. Browsers forget "no page break before" behind a
 * table of three pages: half a signature would stand alone on a sheet.
 */
export function holdClosings(html: string): string {
  const page = document.createElement('template');
  page.innerHTML = html;
  for (const table of page.content.querySelectorAll('table')) {
    const closings: Element[] = [];
    for (let next = elementAfter(table); next?.matches(HOLDS_ON); next = elementAfter(next))
      closings.push(next);
    const rows = [...table.querySelectorAll(':scope > tbody > tr')];
    // A cell that reaches over several rows would be cut off from them.
    if (closings.length === 0 || rows.length < 2 || table.querySelector('tbody [rowspan]')) continue;
    // The last one may hold nothing but sums.
    const last = rows.slice(rows.length > 2 ? -2 : -1);
    const end = document.createElement('tbody');
    end.style.breakInside = 'avoid';
    // Every second line is shaded: an unseen one keeps the count.
    if ((rows.length - last.length) % 2 === 1) end.insertRow().hidden = true;
    end.append(...last);
    const cell = end.insertRow().insertCell();
    cell.colSpan = [...last[0]!.children].reduce(
      (sum, { colSpan }: Element & { colSpan?: number }) => sum + (colSpan ?? 1),
      0,
    );
    cell.style.cssText = 'all:unset;display:table-cell';
    cell.append(...closings);
    table.append(end);
  }
  return page.innerHTML;
}
