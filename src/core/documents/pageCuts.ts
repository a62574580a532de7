export interface Block {
  top: number;
  bottom: number;
}

/**
 * Where a sheet that is longer than its paper goes on on the next page: never through a block, such as a table's row,
 * unless it is longer than a page itself. `room` is what a page holds, the first one and those after it.
 */
export function pageCuts(
  height: number,
  room: { first: number; next: number },
  blocks: readonly Block[],
): number[] {
  const cuts: number[] = [];
  let from = 0;
  let end = room.first;
  // Sizes in millimetres and in pixels never meet exactly.
  while (height > end + 2) {
    let cut = end;
    const isCut = ({ top, bottom }: Block) => top > from + 1 && top < cut - 1 && bottom > cut + 1;
    for (let block = blocks.find(isCut); block; block = blocks.find(isCut)) cut = block.top;
    cuts.push(cut);
    from = cut;
    end = cut + room.next;
  }
  return cuts;
}

const WHOLE = 'tr, img, svg, li, p, h1, h2, h3, h4, .break-inside-avoid, [style*="break-inside"]';

/** The page cuts of a sheet on the screen, in its own pixels, however it is scaled. */
export function cutsOf(sheet: HTMLElement, paperHeight: number): number[] {
  const { paddingTop, paddingBottom } = getComputedStyle(sheet);
  const [above, below] = [Number.parseFloat(paddingTop), Number.parseFloat(paddingBottom)];
  const height = sheet.offsetHeight - below;
  const room = { first: paperHeight - below, next: paperHeight - above - below };
  if (height <= room.first + 2) return [];
  const frame = sheet.getBoundingClientRect();
  const scale = frame.height / sheet.offsetHeight;
  const blocks = [...sheet.querySelectorAll(WHOLE)].map(part => {
    const { top, bottom } = part.getBoundingClientRect();
    return { top: (top - frame.top) / scale, bottom: (bottom - frame.top) / scale };
  });
  return pageCuts(height, room, blocks);
}
