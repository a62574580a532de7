/*
 * Rates how dark a bubble is compared with the paper right beside it. measureBubbleFill estimates
 * the paper's grey from ringMean and sideMean, looks for the darkest spot near the given point,
 * then blends the share of dark pixels there with the depth of the darkness. The paper estimate
 * comes first because every later limit is derived from it.
 */
import { boxMean, boxSum, type GreyImage, meanAround } from './image';
import { clamp } from './layout';

/** Mean grey between two squares around a point. */
function ringMean(image: GreyImage, x: number, y: number, inner: number, outer: number): number {
  const whole = boxSum(image, x - outer, y - outer, x + outer, y + outer);
  const core = boxSum(image, x - inner, y - inner, x + inner, y + inner);
  const area = whole.area - core.area;
  // With hardly any area between the squares, the whole outer square stands in, and the divisor of
  // at least 1 avoids dividing by zero.
  return area > 4 ? (whole.sum - core.sum) / area : whole.sum / Math.max(1, whole.area);
}

/** The darker sides count, so that a shadow's edge beside a bubble doesn't make it look marked. */
function sideMean(image: GreyImage, x: number, y: number, c: number): number {
  const [near, far, half] = [1.2 * c, 2.25 * c, 0.85 * c];
  const left = boxMean(image, x - far, y - half, x - near, y + half);
  const right = boxMean(image, x + near, y - half, x + far, y + half);
  const top = boxMean(image, x - half, y - far, x + half, y - near);
  const bottom = boxMean(image, x - half, y + near, x + half, y + far);
  const darkest = Math.min(left, right, top, bottom);
  // The second darkest of the four sides. For 200, 120, 190 and 210 it is 190, and the result is
  // 0.35 * 120 + 0.65 * 190 = 165.5.
  const second = Math.min(
    Math.max(Math.min(left, right), Math.min(top, bottom)),
    Math.min(Math.max(left, right), Math.max(top, bottom)),
  );
  return 0.35 * darkest + 0.65 * second;
}

/** How filled a bubble is, from 0 (paper) to 1 (solidly dark). With a step the darkest place nearby counts. */
export function measureBubbleFill(image: GreyImage, x: number, y: number, radius: number, step = 0): number {
  const { gray, width, height } = image;
  const c = Math.max(2.5, radius);
  const near = ringMean(image, x, y, 1.18 * c, 2.05 * c);
  const wide = ringMean(image, x, y, 1.18 * c, 3.8 * c);
  // The darkest estimate wins, so shade around a bubble lowers its fill.
  const paper = Math.min(near, 0.9 * wide + 0.1 * near, 1.04 * sideMean(image, x, y, c));

  const core = Math.max(1.8, 0.68 * c);
  const reach = step > 1 ? step : 0;
  let darkest = 255;
  let centreX = x;
  let centreY = y;
  // Without a reach the step falls back to 1, or the loop would never end.
  for (let dy = -reach; dy <= reach; dy += reach || 1) {
    for (let dx = -reach; dx <= reach; dx += reach || 1) {
      const [cx, cy] = [x + dx, y + dy];
      // If every place is skipped here, darkest stays 255 and the depth below becomes 0.
      if (cx < 1 || cy < 1 || cx > width - 2 || cy > height - 2) continue;
      const mean = meanAround(image, cx, cy, core);
      if (mean < darkest) {
        darkest = mean;
        centreX = cx;
        centreY = cy;
      }
    }
  }

  // On paper of 200, a pixel under 164 is dark, and soft credit grows from a depth of 17 to full
  // at 89.
  const darkCeiling = Math.min(212, 0.82 * paper);
  const softFloor = Math.max(12, 0.085 * paper);
  const softSpan = Math.max(36, 0.36 * paper);
  const strongFloor = Math.max(12, 0.08 * paper);
  const limit = 0.64 * c * c;
  let [total, dark, strong, soft] = [0, 0, 0, 0];
  const lastRow = Math.min(height - 1, Math.floor(centreY + 0.8 * c));
  const lastColumn = Math.min(width - 1, Math.floor(centreX + 0.8 * c));
  for (let row = Math.max(0, Math.ceil(centreY - 0.8 * c)); row <= lastRow; row++) {
    for (let column = Math.max(0, Math.ceil(centreX - 0.8 * c)); column <= lastColumn; column++) {
      if ((column - centreX) ** 2 + (row - centreY) ** 2 > limit) continue;
      const grey = gray[row * width + column]!;
      const depth = paper - grey;
      total++;
      if (grey < darkCeiling) dark++;
      if (depth > strongFloor) strong++;
      if (depth > softFloor) soft += Math.min(1, (depth - softFloor) / softSpan);
    }
  }
  // Stays 0 when the disc lies wholly outside the picture.
  const share = total > 0 ? 1 / total : 0;
  const bonus = Math.max(0, strong * share - 0.32) * 0.38;
  const area = Math.max(dark * share, 0.92 * soft * share + bonus);
  const depth = clamp((paper - darkest) / Math.max(26, 0.48 * paper), 0, 1);
  // An even grey of 140 on paper of 200 has area 1 and depth 60 / 96, which gives about 0.84. The
  // clamp is needed because area can exceed 1 through the bonus.
  return clamp(0.58 * area + 0.42 * depth, 0, 1);
}
