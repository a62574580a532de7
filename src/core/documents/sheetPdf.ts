import { jsPDF } from 'jspdf';
import { cutOut, drawPicture } from './drawPicture';
import { pagesOf } from './pageCuts';
import { MM, markedPaper } from './paper';

/** Draws each sheet of a document on a page of its own, as large as the sheet is. */
export async function drawSheets(
  sheets: HTMLElement[],
  isAcross: boolean,
  onProgress: (percent: number) => void,
): Promise<jsPDF> {
  let pdf: jsPDF | undefined;
  for (const [index, sheet] of sheets.entries()) {
    const { width, height = sheet.offsetHeight / MM } = markedPaper(sheet.dataset.sheet, isAcross);
    const pages = pagesOf(sheet, height * MM);
    const margin = Number.parseFloat(getComputedStyle(sheet).paddingTop);
    const picture = await drawPicture(sheet, {
      // The whole document is copied for every picture: without this a class's cards would take minutes.
      ignoreElements: element => element !== sheet && sheets.includes(element as HTMLElement),
    });
    for (const page of pages) {
      const size: [number, number] = [width, height];
      const orientation = width > height ? 'landscape' : 'portrait';
      if (pdf) pdf.addPage(size, orientation);
      else pdf = new jsPDF({ unit: 'mm', format: size, orientation, compress: true });
      const part = cutOut(picture, page, {
        above: page === pages[0] ? 0 : margin,
        head: page.head && cutOut(picture, page.head),
      });
      const drawn = (part.height / part.width) * width;
      pdf.addImage(part.toDataURL('image/jpeg', 0.85), 'JPEG', 0, 0, width, drawn, undefined, 'FAST');
    }
    // Phones give the memory of a canvas back only when it is small.
    picture.width = picture.height = 0;
    onProgress(((index + 1) / sheets.length) * 100);
  }
  return pdf!;
}
