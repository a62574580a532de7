import { Printer } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { dialogService } from '../app/dialogService';
import { look, type RestsOn } from '../backend/readAnew';
import { PAGE_MARGIN } from './paper';
import { buildPrintFooter, printHead } from './printStyle';
import { useFit } from './useFit';

interface Preview {
  /** The dialog's title, "Pratinjau …". */
  title: string;
  /** A line about the document, above it. */
  note?: ReactNode;
  html: string;
  confirm: string;
  /** Title of the printed document; in the phone shell its file name. */
  printTitle: string;
  landscape?: boolean;
  width?: number;
  restsOn?: RestsOn;
}

/** Shows a document whole and prints it once the user agrees. */
export async function previewThenPrint({
  title,
  note,
  html,
  confirm,
  printTitle,
  landscape = false,
  width = 1000,
  restsOn,
}: Preview) {
  const asShown = look(restsOn);
  const { isConfirmed } = await dialogService.fire({
    title,
    width,
    html: (
      <>
        {note}
        <PrintedSheet html={html} landscape={landscape} />
      </>
    ),
    confirmButtonText: confirm,
    confirmIcon: Printer,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  const { hybridPrintHtml } = await import('./hybridPrint');
  await hybridPrintHtml(html, printTitle, landscape, true, { restsOn: asShown });
}

/** The document in a frame of its own, so that its styles and the page's leave each other alone, as wide as there is room. */
function PrintedSheet({ html, landscape }: { html: string; landscape: boolean }) {
  const [height, setHeight] = useState(0);
  const paperWidth = landscape ? 1123 : 794;
  const { box, scale } = useFit(paperWidth);

  return (
    <div className="mt-3 max-h-[60dvh] overflow-y-auto rounded-control border border-line bg-white">
      <div ref={box} className="relative overflow-hidden" style={{ height: height * scale || '60dvh' }}>
        <iframe
          title="Pratinjau dokumen"
          // Nothing in a document needs to run before it is printed.
          sandbox="allow-same-origin"
          srcDoc={`<!doctype html>${printHead(landscape, true)}<body style="padding:${PAGE_MARGIN}mm;overflow:hidden">${html}${buildPrintFooter()}`}
          onLoad={({ currentTarget }) =>
            setHeight(currentTarget.contentDocument?.documentElement.scrollHeight ?? 0)
          }
          className="pointer-events-none absolute top-0 left-0 origin-top-left border-0"
          style={{ width: paperWidth, height: height || '100%', transform: `scale(${scale})` }}
        />
      </div>
    </div>
  );
}
