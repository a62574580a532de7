/** The next cell in a direction where one can write. */
export function cellFrom(from: Element, down: number, right: number): HTMLTableCellElement | undefined {
  const cell = from.closest('td')!;
  const line = cell.parentElement as HTMLTableRowElement;
  const lines = (line.parentElement as HTMLTableSectionElement).rows;
  let [y, x] = [line.sectionRowIndex + down, cell.cellIndex + right];
  while (lines[y]?.cells[x] && !('open' in lines[y]!.cells[x]!.dataset)) {
    y += down;
    x += right;
  }
  return lines[y]?.cells[x];
}

/** Enter runs down a column and goes on at the top of the next. */
export function cellBelow(from: Element): HTMLTableCellElement | undefined {
  const below = cellFrom(from, 1, 0);
  if (below) return below;
  const { cellIndex } = from.closest('td')!;
  const open = [...from.closest('tbody')!.querySelectorAll<HTMLTableCellElement>('[data-open]')];
  const next = Math.min(...open.map(cell => cell.cellIndex).filter(x => x > cellIndex));
  return open.find(cell => cell.cellIndex === next);
}

/** Tab runs across and goes on in the next line; past the last cell it leaves the table. */
export function cellBeside(from: Element, way: 1 | -1): HTMLTableCellElement | undefined {
  const open = [...from.closest('tbody')!.querySelectorAll<HTMLTableCellElement>('[data-open]')];
  return open[open.indexOf(from.closest('td')!) + way];
}
