/** A kind of sheet, in mm. One without a height is as long as its content, as from a receipt printer. */
export interface Paper {
  width: number;
  height?: number;
  /** What stays white: above, at each side, below. */
  margin: readonly [top: number, side: number, bottom: number];
}

/** What stays white around a page, in mm: printers draw no nearer to the edge, and hands hold it there. */
export const PAGE_MARGIN = 8;

export const A4 = {
  width: 210,
  height: 297,
  margin: [PAGE_MARGIN, PAGE_MARGIN, PAGE_MARGIN],
} as const satisfies Paper;
export const A4_ACROSS = { ...A4, width: 297, height: 210 } as const satisfies Paper;
export const RECEIPT = { width: 80, margin: [5, 5, 5] } as const satisfies Paper;
export const ID_CARD = { width: 54, height: 85.6, margin: [0, 0, 0] } as const satisfies Paper;

/** Pixels in a millimetre, as browsers count them. */
export const MM = 96 / 25.4;

/** Marks an element as a sheet of its own ("210x297", "80x"), for print and for the phone's PDF. */
export const sheetMark = ({ width, height }: Paper) => `${width}x${height ?? ''}`;

/** The sides of a marked sheet; A4 when its mark says nothing. */
export function markedPaper(mark: string | undefined, isAcross: boolean): { width: number; height?: number } {
  const [width, height] = (mark ?? '').split('x').map(Number);
  return width ? { width, height: height || undefined } : isAcross ? A4_ACROSS : A4;
}
