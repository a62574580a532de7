import { create } from 'qrcode';

/** How much of a code may be dirty or torn: L 7 %, M 15 %, Q 25 %, H 30 %. */
export type QrLevel = 'L' | 'M' | 'Q' | 'H';

/** The dark squares of a QR code as one drawing, and its width in squares. */
export function qrPath(text: string, level: QrLevel = 'M'): { size: number; path: string } {
  const { size, data } = create(text, { errorCorrectionLevel: level }).modules;
  let path = '';
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      if (!data[row * size + column]) continue;
      let end = column + 1;
      while (end < size && data[row * size + end]) end++;
      path += `M${column} ${row}h${end - column}v1h${column - end}z`;
      column = end;
    }
  }
  return { size, path };
}

/** The same as markup, for documents that are written as text. Readers need the white margin of four squares. */
export function qrSvg(
  text: string,
  { level, margin = 4 }: { level?: QrLevel; margin?: number } = {},
): string {
  const { size, path } = qrPath(text, level);
  const whole = size + 2 * margin;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${-margin} ${-margin} ${whole} ${whole}" width="100%" height="100%" shape-rendering="crispEdges"><path fill="#fff" d="M${-margin} ${-margin}h${whole}v${whole}h${-whole}z"/><path d="${path}"/></svg>`;
}
