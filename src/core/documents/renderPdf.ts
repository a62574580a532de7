import { jsPDF } from 'jspdf';
import { base64Of } from '../lib/files';
import { cutOut, drawPicture } from './drawPicture';
import { type Block, pagesOf } from './pageCuts';
import { PAGE_MARGIN } from './paper';
import { drawSheets } from './sheetPdf';

const RESOURCE_WAIT_MS = 2500;
/** Phones run out of memory, and browsers give blank pictures, when a class's report cards become one picture. */
const PAGES_PER_PICTURE = 6;

/**
 * Draws a document off screen and returns it as a PDF of page images, in base64: a page for each of its sheets, or, when
 * it has none, A4 pages that end between its rows.
 */
export async function renderPdf(
  head: string,
  body: string,
  landscape: boolean,
  onProgress: (percent: number) => void = () => {},
): Promise<string> {
  const width = landscape ? 1123 : 794;
  const frame = document.createElement('iframe');
  frame.style.cssText = `position:fixed;left:-9999px;top:-9999px;width:${width}px;height:1500px;border:0`;
  document.body.append(frame);
  try {
    const page = frame.contentDocument;
    if (!page) throw new Error('Gagal membuat iframe dokumen');
    page.open();
    page.write(
      `<!doctype html><html><head><meta charset="utf-8">${head}</head><body style="margin:0">
<div id="print-container" style="width:${width}px;padding:${PAGE_MARGIN}mm;background:#fff">${body}</div></body></html>`,
    );
    page.close();
    await resourcesLoaded(page);
    const container = page.getElementById('print-container');
    if (!container) throw new Error('Gagal merender container');
    const sheets = [...container.querySelectorAll<HTMLElement>('[data-sheet]')];
    if (sheets.length === 0) return await drawPages(container, width, landscape);
    container.style.padding = '0';
    return base64Of((await drawSheets(sheets, landscape, onProgress)).output('datauristring'));
  } finally {
    frame.remove();
  }
}

/** Whether something came within the time that one waits for it. */
const settled = (subscribe: (done: () => void) => void) =>
  new Promise<boolean>(resolve => {
    subscribe(() => resolve(true));
    setTimeout(() => resolve(false), RESOURCE_WAIT_MS);
  });

/**
 * Waits for all pictures and styles together, then for the fonts. What does not answer is taken out: drawing would wait
 * for it again, without end.
 */
async function resourcesLoaded(page: Document): Promise<void> {
  const resources = [
    ...page.querySelectorAll<HTMLImageElement | HTMLLinkElement>('img, link[rel="stylesheet"]'),
  ];
  const pending = resources.filter(
    resource => !('complete' in resource ? resource.complete : resource.sheet),
  );
  await Promise.all(
    pending.map(async resource => {
      const hasAnswered = await settled(done => {
        resource.addEventListener('load', done);
        resource.addEventListener('error', done);
      });
      if (!hasAnswered) resource.remove();
    }),
  );
  if (await settled(done => page.fonts.ready.then(done))) return;
  for (const style of page.querySelectorAll('style')) {
    style.textContent = style.textContent.replace(/@import url\("[^"]*"\);/g, '');
  }
}

async function drawPages(container: HTMLElement, width: number, landscape: boolean): Promise<string> {
  const pdf = new jsPDF({
    unit: 'mm',
    format: 'a4',
    orientation: landscape ? 'landscape' : 'portrait',
    compress: true,
  });
  const paper = { width: pdf.internal.pageSize.getWidth(), height: pdf.internal.pageSize.getHeight() };
  const pages = pagesOf(container, (paper.height * width) / paper.width);
  const above = Number.parseFloat(getComputedStyle(container).paddingTop);
  const heads = new Map<Block, HTMLCanvasElement>();

  for (let first = 0; first < pages.length; first += PAGES_PER_PICTURE) {
    const group = pages.slice(first, first + PAGES_PER_PICTURE);
    const begin = Math.floor(group[0]!.top);
    const end = Math.ceil(group.at(-1)!.bottom);
    const picture = await drawPicture(container, { width, y: begin, height: end - begin });
    const inPicture = ({ top, bottom }: Block) => ({ top: top - begin, bottom: bottom - begin });
    // A long table goes on in pictures that don't show its head any more.
    for (const { head } of pages) {
      const isShown = head && head.top >= begin && head.bottom <= end;
      if (isShown && !heads.has(head)) heads.set(head, cutOut(picture, inPicture(head)));
    }
    for (const page of group) {
      const isFirst = page === pages[0];
      if (!isFirst) pdf.addPage();
      const part = cutOut(picture, inPicture(page), {
        above: isFirst ? 0 : above,
        head: page.head && heads.get(page.head),
      });
      const height = (part.height / part.width) * paper.width;
      pdf.addImage(part.toDataURL('image/jpeg', 0.82), 'JPEG', 0, 0, paper.width, height, undefined, 'FAST');
    }
  }
  return base64Of(pdf.output('datauristring'));
}
