import { MM } from '@/core/documents/paper';
import { buildNisBubbleLayout, buildQrSheetLayout, NIS_BLOCK_LAYOUT } from '../engine/layout';
import { columnSeparators, SHEET_PARTS, sheetForm } from '../engine/sheetForm';
import { sheetPlane } from './sheetPlane';

/** Room around the plane for the outer halves of the squares. */
export const EDGE = 4;

const FONT = "font-family='Inter,Arial,sans-serif' font-weight='700' text-anchor='middle'";

interface DrawnSheet {
  questionCount: number;
  optionCount: number;
  halfPage: boolean;
  /** With the block in which a student without a sheet of their own marks the number. */
  isSpare: boolean;
}

/**
 * All that the camera reads of a sheet but its code: squares, numbers and bubbles, as one drawing that every sheet of an
 * exam shares. Two hundred sheets would otherwise be a hundred thousand elements.
 */
export function answerDrawing({ questionCount, optionCount, halfPage, isSpare }: DrawnSheet): string {
  const form = sheetForm(questionCount, halfPage);
  const { width, height } = sheetPlane(questionCount, halfPage);
  const px = (pixels: number) => round(pixels / MM);
  const at = (u: number, v: number) => [round(u * width), round(v * height)] as const;
  const circle = (x: number, y: number, diameter: number, outline: number, colour: string) =>
    `<circle cx='${x}' cy='${y}' r='${px((diameter - outline) / 2)}' fill='#fff' stroke='${colour}' stroke-width='${px(outline)}'/>`;
  // Capitals stand 0.72 of their size above the line.
  const word = (text: string, x: number, y: number, size: number, look: string) =>
    `<text x='${x}' y='${round(y + (0.36 * size) / MM)}' font-size='${px(size)}' ${look}>${text}</text>`;

  const parts: string[] = [];
  const side = px(form.markerSide);
  for (const [u, v] of [
    [0, 0],
    [1, 0],
    [0, 1],
    [1, 1],
  ] as const) {
    const [x, y] = at(u, v);
    parts.push(
      `<rect x='${round(x - side / 2)}' y='${round(y - side / 2)}' width='${side}' height='${side}' fill='#0f172a'/>`,
    );
  }
  for (const u of columnSeparators(questionCount)) {
    const [x, top] = at(u, SHEET_PARTS.separator.top);
    const [, bottom] = at(u, SHEET_PARTS.separator.bottom);
    parts.push(
      `<path d='M${x} ${top}V${bottom}' stroke='#cbd5e1' stroke-opacity='.8' stroke-width='${px(1)}' stroke-dasharray='.8 .8'/>`,
    );
  }
  for (const { questionNumber, option, u, v } of buildQrSheetLayout(questionCount, optionCount)) {
    const [x, y] = at(u, v);
    parts.push(circle(x, y, form.bubble, form.bubbleOutline, '#334155'));
    parts.push(word(option, x, y, form.letter, `${FONT} fill='#475569'`));
    if (option === 'A')
      parts.push(
        word(
          `${questionNumber}.`,
          round(x - form.labelGap / MM),
          y,
          form.questionLabel,
          "font-family='Inter,Arial,sans-serif' font-weight='800' text-anchor='end' fill='#1e293b'",
        ),
      );
  }
  if (isSpare)
    for (const { digitValue, u, v } of buildNisBubbleLayout(NIS_BLOCK_LAYOUT)) {
      const [x, y] = at(u, v);
      parts.push(circle(x, y, form.nisBubble, form.nisOutline, '#475569'));
      parts.push(word(String(digitValue), x, y, form.nisDigit, `${FONT} fill='#475569'`));
      if (digitValue > 0) continue;
      const box = { width: px(form.nisBox.width), height: px(form.nisBox.height) };
      const [, middle] = at(0, SHEET_PARTS.nisBoxes);
      parts.push(
        `<rect x='${round(x - box.width / 2)}' y='${round(middle - box.height / 2)}' width='${box.width}' height='${box.height}' rx='.8' fill='#fff' stroke='#64748b' stroke-width='${px(1)}'/>`,
      );
    }

  const size = { width: round(width + 2 * EDGE), height: round(height + 2 * EDGE) };
  // With a size of its own, so that phones, which draw their PDF themselves, draw it whole.
  const box = `viewBox='${-EDGE} ${-EDGE} ${size.width} ${size.height}' width='${size.width}mm' height='${size.height}mm'`;
  return `data:image/svg+xml,${encodeURIComponent(`<svg xmlns='http://www.w3.org/2000/svg' ${box}>${parts.join('')}</svg>`)}`;
}

const round = (value: number) => Math.round(value * 1000) / 1000;
