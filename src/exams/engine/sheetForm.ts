import { defaultColumnsFor } from './layout';

/** Sizes of a printed sheet, in CSS pixels unless said otherwise. */
export interface SheetForm {
  /** Height of the frame around the plane, in millimetres. */
  frameHeight: number;
  /** From the frame to the plane, whose corners are the centres of the four squares. */
  insetX: number;
  insetY: number;
  markerSide: number;
  bubble: number;
  bubbleOutline: number;
  letter: number;
  questionLabel: number;
  /** From the right end of a question's number to the centre of its first bubble. */
  labelGap: number;
  /** The QR picture as it is made, and as it is shown. */
  qrImage: number;
  qrShown: number;
  nisBubble: number;
  nisOutline: number;
  nisDigit: number;
  nisBox: { width: number; height: number };
  schoolName: number;
  footer: number;
}

/** Two sheets on a page leave room for twenty rows; more would run into each other. */
export const HALF_PAGE_QUESTIONS = 80;

export function sheetForm(questionCount: number, halfPage: boolean): SheetForm {
  const isShort = questionCount <= 25;
  const common = { bubbleOutline: 1.35, nisOutline: 1.1 };
  return halfPage
    ? {
        ...common,
        frameHeight: 131,
        insetX: 9,
        insetY: 7,
        markerSide: 12,
        bubble: isShort ? 13 : 12.5,
        letter: 7.2,
        questionLabel: 8.8,
        labelGap: isShort ? 11.5 : 11.3,
        qrImage: 88,
        qrShown: 56,
        nisBubble: 6.4,
        nisDigit: 4.5,
        nisBox: { width: 12, height: 10 },
        schoolName: 10.5,
        footer: 6.8,
      }
    : {
        ...common,
        frameHeight: 274,
        insetX: 11,
        insetY: 10,
        markerSide: 15,
        bubble: isShort ? 16.5 : 15,
        letter: 8.2,
        questionLabel: 10.2,
        labelGap: isShort ? 13.3 : 12.5,
        qrImage: 114,
        qrShown: 72,
        nisBubble: 12,
        nisDigit: 6.8,
        nisBox: { width: 18, height: 16 },
        schoolName: 13.5,
        footer: 7.8,
      };
}

/** Parts of the plane, as fractions of its width and height. */
export const SHEET_PARTS = {
  header: { left: 0.02, right: 0.98, top: 0.01, bottom: 0.213 },
  /** Beside the block for the student's number. */
  spareHeader: { left: 0.268, right: 0.98, top: 0.01, bottom: 0.213 },
  nisPanel: { left: 0.02, right: 0.256, top: 0.01, bottom: 0.213 },
  nisTitleTop: 0.0165,
  /** Centre line of the boxes in which the digits are written. */
  nisBoxes: 0.0435,
  separator: { top: 0.248, bottom: 0.944 },
  footer: { left: 0.022, right: 0.978, bottom: 0.997 },
} as const;

/** Where the dashed lines between the columns stand. */
export function columnSeparators(questionCount: number): number[] {
  const columns = defaultColumnsFor(questionCount);
  const width = 0.92 / columns;
  return Array.from({ length: columns - 1 }, (_, at) => 0.045 + (at + 1) * width + 0.025 * width);
}
