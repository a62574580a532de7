export interface PageSlice {
  top: number;
  height: number;
}

/**
 * Cuts a tall picture into pages of the given proportions, at fixed heights: whole pixel rows, in order, the last
 * one only as high as what is left. An empty picture still gives one page.
 */
export function pageSlices(
  picture: { width: number; height: number },
  page: { width: number; height: number },
): PageSlice[] {
  const rows = Math.floor((page.height * picture.width) / page.width);
  const count = Math.max(1, Math.ceil(picture.height / rows));
  return Array.from({ length: count }, (_, index) => ({
    top: index * rows,
    height: Math.min(rows, picture.height - index * rows),
  }));
}
