const ARROWS: Record<string, [down: number, right: number]> = {
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

const buttonsIn = (element: Element) => [...element.querySelectorAll<HTMLElement>('[data-slot], [data-add]')];

/** Each grid is one stop for Tab: the cell that was in use last. */
export function keepOneTabStop(grid: HTMLElement, current?: HTMLElement): void {
  const old = grid.querySelector<HTMLElement>('[tabindex="0"]');
  const next = current ?? old ?? buttonsIn(grid)[0];
  if (old && old !== next) old.tabIndex = -1;
  if (next) next.tabIndex = 0;
}

/** The arrows walk through the cells, from one day's grid into the next; true when the key was one of them. */
export function walkGrid(root: HTMLElement, from: HTMLElement, key: string): boolean {
  const step = ARROWS[key];
  const cell = from.closest<HTMLTableCellElement>('[data-hari]');
  if (!step || !cell) return false;
  const [down, right] = step;
  // Of several lessons in one cell each can be reached.
  const own = buttonsIn(cell);
  const beside = own[own.indexOf(from) + down];
  if (down !== 0 && beside) {
    beside.focus();
    return true;
  }
  const rows = [...root.querySelectorAll<HTMLTableRowElement>('tr[data-row]')];
  let y = rows.indexOf(cell.parentElement as HTMLTableRowElement);
  let x = cell.cellIndex;
  let next: HTMLElement | undefined;
  do {
    y += down;
    x += right;
    const target = rows[y]?.cells[x];
    if (!target) return true;
    const buttons = buttonsIn(target);
    next = down < 0 ? buttons.at(-1) : buttons[0];
  } while (!next);
  next.focus();
  return true;
}
