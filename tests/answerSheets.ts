import type { Page } from '@playwright/test';
import { buildQrSheetLayout } from '../src/exams/engine/layout.ts';
import { sheetForm } from '../src/exams/engine/sheetForm.ts';
import { drawMark, type Paper } from '../src/exams/engine/testing/paper.ts';
import { photograph, type Shot } from '../src/exams/engine/testing/photograph.ts';
import { randomFrom } from '../src/exams/engine/testing/random.ts';
import { drawPrintedGrid, type Mark } from '../src/exams/engine/testing/sheets.ts';
import type { AnswerMap, OptionLetter, Pixels } from '../src/exams/engine/types.ts';
import { sheetPlane } from '../src/exams/sheet/sheetPlane.ts';

const PER_MM = 6;

/** A page of a PDF as it comes out of the printer at 100 %. `page` is any page of the application's address. */
export async function printedPaper(page: Page, pdf: Buffer, number: number): Promise<Paper> {
  await page.goto('/tests/pages/pdf.html');
  await page.waitForFunction(() => 'drawPdf' in window);
  const { width, height, rgba } = await page.evaluate(
    ([text, at, perMm]) => window.drawPdf(text as string, at as number, perMm as number),
    [pdf.toString('base64'), number, PER_MM],
  );
  const pixels = Buffer.from(rgba, 'base64');
  const data = new Uint8ClampedArray(width * height * 3);
  for (let at = 0; at < width * height; at++)
    for (let plane = 0; plane < 3; plane++) data[at * 3 + plane] = pixels[at * 4 + plane]!;
  return { width: 210, height: 297, data, columns: width, rows: height, perMm: PER_MM };
}

interface PrintedExam {
  questionCount: number;
  optionCount: number;
  halfPage?: boolean;
}

/** A student's pencil on a printed sheet. */
export function fillInSheet(
  paper: Paper,
  { questionCount, optionCount, halfPage = false }: PrintedExam,
  answers: AnswerMap,
  seed = 1,
): Paper {
  const random = randomFrom(seed);
  const filled = { ...paper, data: paper.data.slice() };
  const plane = sheetPlane(questionCount, halfPage);
  const radius = ((sheetForm(questionCount, halfPage).bubble / 2) * 25.4) / 96;
  for (const { questionNumber, option, u, v } of buildQrSheetLayout(questionCount, optionCount)) {
    const answer = answers[questionNumber];
    if (answer !== option && !(answer === 'DOUBLE' && 'AB'.includes(option))) continue;
    drawMark(filled, plane.left + u * plane.width, plane.top + v * plane.height, radius, 'full', random);
  }
  return filled;
}

/** What a phone sees of a sheet on a desk. */
export function photographSheet(paper: Paper, seed = 1, shot: Partial<Shot> = {}): Pixels {
  const usual = { width: 1200, height: 1600, zoom: 0.95, roll: 1.5, tiltX: 3, blur: 0.5, noise: 2 };
  return photograph(paper, { ...usual, ...shot }, randomFrom(seed));
}

/**
 * A sheet of somebody else's, two columns of ten, as one student filled it in and a phone sees it; a finger may hold it at its
 * lower edge, its tip on an option such as "10B".
 */
export function photographOtherSheet(answers: AnswerMap, seed: number, held?: string): Pixels {
  const marks = Object.entries(answers).map(([number, option]): Mark => {
    return { question: Number(number), option: option as OptionLetter, kind: 'full' };
  });
  const { paper, area, places } = drawPrintedGrid(
    randomFrom(seed),
    { questionCount: 20, optionCount: 4, columns: 2, rows: 10, ink: [90, 90, 95], ring: 4.6, pitch: 7 },
    marks,
  );
  const place = held && places.get(held);
  const finger = place && {
    tip: { x: place[0] / paper.width, y: place[1] / paper.height },
    from: 'below' as const,
    skin: [98, 64, 48] as const,
    width: 16,
    shade: 0.4,
  };
  return photographSheet(paper, seed, { width: 880, height: 1173, area, finger: finger || undefined });
}
