import { MM } from '@/core/documents/paper';
import { sheetForm } from '../engine/sheetForm';

/**
 * Where the plane of a sheet lies on A4, in mm from the paper's edges. Its corners are the centres of the four squares;
 * everything on the sheet, and everything that is read from it, stands in fractions of it.
 */
export interface SheetPlane {
  left: number;
  top: number;
  width: number;
  height: number;
}

const A4_WIDTH = 210;
const HALF = 148.5;

/** With two on a page, the second sheet lies half a page lower, and the cut goes through the middle. */
export function sheetPlane(questionCount: number, halfPage: boolean, isSecond = false): SheetPlane {
  const { frameHeight, insetX, insetY } = sheetForm(questionCount, halfPage);
  const frameWidth = halfPage ? 195.3 : 194.8;
  const width = frameWidth - (2 * insetX) / MM;
  const height = frameHeight - (2 * insetY) / MM;
  const room = halfPage ? HALF : 2 * HALF;
  return {
    width,
    height,
    left: (A4_WIDTH - width) / 2,
    top: (room - height) / 2 + (isSecond ? HALF : 0),
  };
}
