export interface Block {
  top: number;
  bottom: number;
}

/** A table's head, and where the table ends. */
interface HeadedTable {
  head: Block;
  bottom: number;
}

/** What of a document stands on one page, below the head of the table that goes on there. */
export interface PagePart extends Block {
  head?: Block;
}

/**
 * The pages of a document that is longer than its paper. None ends within a block, such as a table's row, unless that is
 * longer than a page itself. `room` is what a page holds, the first one and those after it.
 */
export function pageParts(
  height: number,
  room: { first: number; next: number },
  blocks: readonly Block[],
  tables: readonly HeadedTable[] = [],
): PagePart[] {
  const pages: PagePart[] = [];
  let page: PagePart = { top: 0, bottom: room.first };
  // Sizes in millimetres and in pixels never meet exactly.
  while (height > page.bottom + 2) {
    let cut = page.bottom;
    const isCut = ({ top, bottom }: Block) => top > page.top + 1 && top < cut - 1 && bottom > cut + 1;
    for (let block = blocks.find(isCut); block; block = blocks.find(isCut)) cut = block.top;
    pages.push({ ...page, bottom: cut });
    const goesOn = ({ head, bottom }: HeadedTable) => head.bottom < cut + 1 && cut < bottom - 1;
    const head = tables.find(goesOn)?.head;
    const taken = head ? head.bottom - head.top : 0;
    page = { top: cut, bottom: cut + room.next - taken, ...(head && { head }) };
  }
  return [...pages, { ...page, bottom: height }];
}

const WHOLE = 'tr, img, svg, li, p, h1, h2, h3, h4, .break-inside-avoid, [style*="break-inside"]';

/** The last line before a part: a signature takes it along, so as never to stand alone on a page. */
function lineBefore(part: Element, sheet: Element): Element | null {
  let place = part;
  // What opens a frame of its own follows what stands before the frame.
  while (!place.previousElementSibling && place.parentElement && place.parentElement !== sheet)
    place = place.parentElement;
  const before = place.previousElementSibling;
  return [...(before?.querySelectorAll(WHOLE) ?? [])].at(-1) ?? before;
}

/** The pages of a sheet on the screen, in its own pixels, however it is scaled. */
export function pagesOf(sheet: HTMLElement, paperHeight: number): PagePart[] {
  const { paddingTop, paddingBottom } = getComputedStyle(sheet);
  const [above, below] = [Number.parseFloat(paddingTop), Number.parseFloat(paddingBottom)];
  const height = sheet.offsetHeight - below;
  const room = { first: paperHeight - below, next: paperHeight - above - below };
  if (height <= room.first + 2) return [{ top: 0, bottom: sheet.offsetHeight }];
  const frame = sheet.getBoundingClientRect();
  const scale = frame.height / sheet.offsetHeight;
  const blockOf = (part: Element): Block => {
    const { top, bottom } = part.getBoundingClientRect();
    return { top: (top - frame.top) / scale, bottom: (bottom - frame.top) / scale };
  };
  const tables = [...sheet.querySelectorAll('table')].flatMap(table => {
    const [head, row] = [table.tHead, table.tBodies[0]?.rows[0]];
    return head && row ? [{ head: blockOf(head), row: blockOf(row), bottom: blockOf(table).bottom }] : [];
  });
  const following = [...sheet.querySelectorAll('div')].flatMap(part => {
    const line = getComputedStyle(part).breakBefore === 'avoid' && lineBefore(part, sheet);
    return line ? [{ top: blockOf(line).top, bottom: blockOf(part).bottom }] : [];
  });
  const blocks = [
    ...following,
    ...[...sheet.querySelectorAll(WHOLE)].map(blockOf),
    // A head stays with its first row.
    ...tables.map(({ head, row }) => ({ top: head.top, bottom: row.bottom })),
  ];
  // Like browsers, which leave out a head that would fill the page.
  const repeated = tables.filter(({ head }) => head.bottom - head.top < paperHeight / 4);
  const pages = pageParts(height, room, blocks, repeated);
  return pages.with(-1, { ...pages.at(-1)!, bottom: sheet.offsetHeight });
}
