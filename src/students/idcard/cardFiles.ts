import { jsPDF } from 'jspdf';
import { drawPicture } from '@/core/documents/drawPicture';
import { A4, ID_CARD, MM } from '@/core/documents/paper';
import { placeOnA4 } from './cards';

/** Card printers set 300 points to an inch; small letters and the code need nearly all of them. */
const SCALE = 3;
const AT_ONCE = 10;
const GAP = 16;

/** The faces of all cards in the preview, each front before its back. */
function facesIn(area: string): HTMLElement[] {
  const all = (mark: string) => [...document.querySelectorAll<HTMLElement>(`#${area} [${mark}]`)];
  // On card-sized sheets each sheet is a face.
  const cut = all('data-face');
  return cut.length > 0 ? cut : all('data-sheet');
}

/** One picture of several faces beside or below each other, at true size however the preview is scaled. */
async function drawTogether(faces: readonly HTMLElement[], isColumn: boolean): Promise<HTMLCanvasElement> {
  const bench = document.createElement('div');
  bench.style.cssText = `position:fixed;left:-20000px;top:0;display:flex;width:max-content;gap:${GAP}px;background:#fff;flex-direction:${isColumn ? 'column' : 'row'}`;
  for (const face of faces) {
    const copy = face.cloneNode(true) as HTMLElement;
    copy.style.boxShadow = 'none';
    copy.style.flexShrink = '0';
    copy.style.height = `${ID_CARD.height}mm`;
    bench.append(copy);
  }
  document.body.append(bench);
  try {
    return await drawPicture(bench, {
      scale: SCALE,
      // The whole page is copied for every picture: without this a class's cards would take minutes.
      ignoreElements: element =>
        document.body.contains(element) && !element.contains(bench) && !bench.contains(element),
    });
  } finally {
    bench.remove();
  }
}

/** The first card of the preview, its front above its back. */
export async function cardPicture(area: string): Promise<Blob> {
  const picture = await drawTogether(facesIn(area).slice(0, 2), true);
  const blob = await new Promise<Blob | null>(resolve => picture.toBlob(resolve, 'image/png'));
  if (!blob) throw new Error('Gambar kartu terlalu besar untuk perangkat ini.');
  return blob;
}

function cutOut(picture: HTMLCanvasElement, index: number): string {
  const face = document.createElement('canvas');
  face.width = ID_CARD.width * MM * SCALE;
  face.height = ID_CARD.height * MM * SCALE;
  const left = index * (ID_CARD.width * MM + GAP) * SCALE;
  const surface = face.getContext('2d')!;
  surface.fillStyle = '#ffffff';
  surface.fillRect(0, 0, face.width, face.height);
  surface.drawImage(picture, -left, 0);
  // The PDF writer takes these as they are; it would unpack and pack every PNG anew, for seconds a class.
  return face.toDataURL('image/jpeg', 0.93);
}

/** All cards: for card printers a face on each page of a card's size, else nine faces on each A4 sheet. */
export async function cardsPdf(
  area: string,
  format: 'pvc' | 'a4',
  onProgress: (percent: number) => void,
): Promise<jsPDF> {
  const faces = facesIn(area);
  // All students of a year share their card's back.
  const looks = new Map(faces.map(face => [face.innerHTML, face]));
  const pictures = new Map<string, string>();
  const different = [...looks];
  for (let start = 0; start < different.length; start += AT_ONCE) {
    const group = different.slice(start, start + AT_ONCE);
    const picture = await drawTogether(
      group.map(([, face]) => face),
      false,
    );
    for (const [index, [look]] of group.entries()) pictures.set(look, cutOut(picture, index));
    // Phones give the memory of a canvas back only when it is small.
    picture.width = picture.height = 1;
    onProgress(((start + group.length) / different.length) * 100);
  }
  const { width, height } = ID_CARD;
  const size: [number, number] = format === 'pvc' ? [width, height] : [A4.width, A4.height];
  const pdf = new jsPDF({ unit: 'mm', format: size, orientation: 'portrait', compress: true });
  for (const [index, face] of faces.entries()) {
    if (index > 0 && (format === 'pvc' || index % 9 === 0)) pdf.addPage(size, 'portrait');
    const { x, y } = format === 'pvc' ? { x: 0, y: 0 } : placeOnA4(index);
    pdf.addImage(pictures.get(face.innerHTML)!, 'JPEG', x, y, width, height, undefined, 'FAST');
  }
  return pdf;
}
