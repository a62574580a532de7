/*
 * Draws a reading in two ways: live on a canvas over the camera's picture, and fixed into a small
 * JPEG for the review. Both use the same outline and disc, and both take positions in pixels of
 * the picture that was read. The live canvas is given that picture's size, so nothing needs
 * scaling there; the preview is smaller and scales every position itself. When no corners were
 * found, the live drawing shows instead where the sheet or its grid should lie.
 */
import { buildExternalGridLayout, clamp } from '../engine/layout';
import type { FrameImage } from '../engine/reader';
import type {
  AnswerMap,
  GridConfig,
  OptionLetter,
  SheetCorners,
  SheetScanResult,
  TemplateMode,
} from '../engine/types';
import { canvasOf } from './pictures';

const GREEN = '#10b981';
const AMBER = '#f59e0b';
const RED = '#f43f5e';
const TEAL = '#2dd4bf';

type Pen = CanvasRenderingContext2D;

/**
 * The corners are taken in turn round the sheet; in another order the lines would cross. The first
 * lineTo of a new path only sets its start. The faint filling stays green whatever the colour of
 * the line.
 */
function outline(pen: Pen, { tl, tr, br, bl }: SheetCorners, colour: string) {
  pen.beginPath();
  for (const { x, y } of [tl, tr, br, bl]) pen.lineTo(x, y);
  pen.closePath();
  pen.fillStyle = 'rgb(16 185 129 / .05)';
  pen.fill();
  pen.strokeStyle = colour;
  pen.lineWidth = 2.5;
  pen.stroke();
}

/**
 * Without a fill only the ring is drawn, and the mark on the paper stays visible inside it.
 */
function disc(pen: Pen, x: number, y: number, radius: number, fill: string | null, ring: string, line = 2) {
  pen.beginPath();
  pen.arc(x, y, radius, 0, 2 * Math.PI);
  if (fill) {
    pen.fillStyle = fill;
    pen.fill();
  }
  pen.strokeStyle = ring;
  pen.lineWidth = line;
  pen.stroke();
}

/** Brackets at the corners of a frame: here the sheet belongs. */
function guide(pen: Pen, box: readonly [number, number, number, number], colour: string, arm: number) {
  const [left, top, width, height] = box;
  pen.strokeStyle = colour;
  pen.setLineDash([8, 6]);
  pen.lineWidth = 1.6;
  pen.strokeRect(left, top, width, height);
  // The dash pattern stays with the context until it is changed, so it is reset before the solid
  // brackets.
  pen.setLineDash([]);
  pen.lineWidth = 3.2;
  // The signs point both arms inwards: from the top right corner one runs left and the other down.
  for (const [x, y, dx, dy] of [
    [left, top, arm, arm],
    [left + width, top, -arm, arm],
    [left, top + height, arm, -arm],
    [left + width, top + height, -arm, -arm],
  ] as const) {
    pen.beginPath();
    pen.moveTo(x + dx, y);
    pen.lineTo(x, y);
    pen.lineTo(x, y + dy);
    pen.stroke();
  }
}

export interface DrawnSettings {
  templateMode: TemplateMode;
  gridConfig: GridConfig;
  questionCount: number;
}

interface Spot {
  questionNumber: number;
  option: OptionLetter;
  x: number;
  y: number;
}

function bubbles(pen: Pen, spots: readonly Spot[], answers: AnswerMap, isLocked: boolean) {
  const colour = isLocked ? GREEN : AMBER;
  for (const { questionNumber, option, x, y } of spots) {
    // There is one entry for a whole question, so 'DOUBLE' rings all its bubbles: the entry
    // doesn't tell which of them were filled.
    const answer = answers[questionNumber];
    if (answer === option) disc(pen, x, y, 6, colour, '#fff');
    else if (answer === 'DOUBLE') disc(pen, x, y, 5, null, AMBER);
    else disc(pen, x, y, 2.4, null, isLocked ? 'rgb(186 230 253 / .9)' : 'rgb(245 158 11 / .5)', 1);
  }
}

/** Where a grid printed by others is expected, with its columns and their questions. */
function calibrationFrame(pen: Pen, { gridConfig, questionCount }: DrawnSettings) {
  const { width, height } = pen.canvas;
  const [left, top] = [gridConfig.roiLeft * width, gridConfig.roiTop * height];
  const [wide, high] = [gridConfig.roiWidth * width, gridConfig.roiHeight * height];
  pen.fillStyle = 'rgb(2 6 23 / .28)';
  pen.fillRect(0, 0, width, height);
  // Cuts the frame out of the dark layer so that the camera shows through clearly. It must come
  // before the guide, whose lines lie half inside and would be wiped away.
  pen.clearRect(left, top, wide, high);
  guide(pen, [left, top, wide, high], TEAL, clamp(0.12 * Math.min(wide, high), 14, 28));

  // A missing or zero count becomes 4 columns; missing rows follow from the questions, so 40 in 4
  // columns give 10.
  const columns = clamp(gridConfig.columns || 4, 1, 5);
  const rows = Math.max(1, gridConfig.rowsPerCol || Math.ceil(questionCount / columns));
  pen.font = `bold ${Math.max(10, 0.014 * width)}px sans-serif`;
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  for (let column = 0; column < columns; column++) {
    const x = left + (column * wide) / columns;
    if (column > 0) {
      pen.setLineDash([4, 4]);
      pen.lineWidth = 1;
      pen.beginPath();
      pen.moveTo(x, top + 6);
      pen.lineTo(x, top + high - 6);
      pen.stroke();
      pen.setLineDash([]);
    }
    // With 40 questions in 4×13 the columns begin at 1, 14, 27 and 40, and the last label reads K4
    // (40–40). In 5×10 the fifth would begin at 41: it keeps its dividing line but gets no label.
    const first = column * rows + 1;
    if (first > questionCount) continue;
    pen.fillStyle = '#fff';
    const label = `K${column + 1} (${first}–${Math.min(questionCount, first + rows - 1)})`;
    pen.fillText(label, x + wide / columns / 2, top + Math.min(18, 0.1 * high));
  }

  const size = Math.max(11, Math.round(0.016 * width));
  pen.font = `bold ${size}px sans-serif`;
  const caption = `Posisikan kotak jawaban di bingkai • ${columns}×${rows} (${questionCount} soal)`;
  const box = pen.measureText(caption).width + 18;
  // Centred over the frame, but at least 8 pixels from the sides: in a picture 1000 wide a box of
  // 300 has its middle between 158 and 842.
  const x = clamp(left + wide / 2, 8 + box / 2, width - 8 - box / 2);
  // The box is size + 10 high, which leaves 6 pixels above the frame. If the frame lies too near
  // the top, the caption stays at 6 and may reach into it.
  const y = Math.max(6, top - size - 16);
  pen.fillStyle = 'rgb(2 6 23 / .85)';
  pen.fillRect(x - box / 2, y, box, size + 10);
  pen.fillStyle = '#fff';
  pen.fillText(caption, x, y + size / 2 + 5);
}

/** Draws over the camera's picture what was read in it, or where the sheet belongs. */
export function drawScanOverlay(
  canvas: HTMLCanvasElement,
  image: { width: number; height: number },
  reading: SheetScanResult,
  settings: DrawnSettings,
): void {
  // Setting a canvas's size empties it even when the value is the same, so it is done only on a
  // change; the clearing below serves the other frames.
  if (canvas.width !== image.width) canvas.width = image.width;
  if (canvas.height !== image.height) canvas.height = image.height;
  const { width, height } = image;
  const pen = canvas.getContext('2d');
  if (!pen) return;
  pen.clearRect(0, 0, width, height);
  const { cornersFound, corners, overlayBubbles, answers, detectedLayout } = reading;
  const isLocked = detectedLayout.structureLocked;
  // The reader may have gone over to a grid by itself while the setting still says otherwise.
  const isGrid = settings.templateMode === 'external_grid' || detectedLayout.autoSwitchedFromQr === true;
  if (cornersFound) {
    outline(pen, corners, isLocked ? GREEN : AMBER);
    bubbles(pen, overlayBubbles, answers, isLocked);
  } else if (isGrid) {
    calibrationFrame(pen, settings);
    const places = buildExternalGridLayout(settings.questionCount, settings.gridConfig);
    // The layout gives places as fractions of the picture; here they become pixels, as bubbles
    // expects.
    const spots = places.map(({ u, v, ...place }) => ({ ...place, x: u * width, y: v * height }));
    // Bubbles from the reading go before the expected places. Without corners nothing is certain,
    // so they are drawn as not locked.
    bubbles(pen, overlayBubbles.length > 0 ? overlayBubbles : spots, answers, false);
  } else {
    const arm = clamp(0.1 * Math.min(0.84 * width, 0.84 * height), 16, 30);
    guide(pen, [0.08 * width, 0.08 * height, 0.84 * width, 0.84 * height], GREEN, arm);
  }
}

const PREVIEW_WIDTH = 900;

/** The picture of a sheet with its answers marked right or wrong, as a data address; null when it can't be drawn. */
export function buildReviewPreview(
  image: FrameImage | null,
  { cornersFound, corners, overlayBubbles, answers }: SheetScanResult,
  key: Readonly<Record<string, unknown>>,
): string | null {
  if (!image || image.width === 0 || image.height === 0) return null;
  try {
    // Only ever makes smaller: 2000 pixels wide gives 0.45 and so 900, while a picture of 600
    // stays as it is.
    const scale = Math.min(1, PREVIEW_WIDTH / image.width);
    const canvas = canvasOf(image, Math.round(image.width * scale), Math.round(image.height * scale));
    const pen = canvas.getContext('2d')!;
    if (cornersFound) {
      const scaled = Object.entries(corners).map(([name, { x, y }]) => [
        name,
        { x: x * scale, y: y * scale },
      ]);
      outline(pen, Object.fromEntries(scaled), GREEN);
    }
    for (const { questionNumber, option, x, y } of overlayBubbles) {
      const answer = answers[questionNumber];
      const right = key[questionNumber];
      const [left, top] = [x * scale, y * scale];
      if (answer === 'DOUBLE') disc(pen, left, top, Math.max(3, 4.5 * scale), null, AMBER);
      else if (answer === option) {
        // A question without a key can't be wrong and is marked green.
        const isRight = !right || right === option;
        const fill = isRight ? 'rgb(16 185 129 / .45)' : 'rgb(244 63 94 / .45)';
        // The lower limit keeps marks visible in a small preview: at a scale of 0.45 the radius
        // would be about 2.5, and 4 is used.
        disc(pen, left, top, Math.max(4, 5.5 * scale), fill, isRight ? GREEN : RED);
      }
    }
    return canvas.toDataURL('image/jpeg', 0.8);
  } catch {
    return null;
  }
}
