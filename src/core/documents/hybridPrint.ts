import { dialogService, isStillTrue } from '../app/dialogService';
import type { RestsOn } from '../backend/readAnew';
import { escapeHtml } from '../lib/html';
import { isNative, shareFile, writeCacheFile } from '../shell/nativeShell';
import { holdClosings } from './closings';
import { paperCopy } from './paperCopy';
import { printPageFor } from './printArea';
import { buildPrintFooter, printHead } from './printStyle';
import { runExport } from './runExport';

export const OLD_PAPER = 'Yang dicetak adalah data terakhir di perangkat ini.';

const hasSheets = (html: string) => /\sdata-sheet\b/.test(html);

/**
 * Prints an HTML text: in a print window of the browser, as a shared PDF in the phone shell, which cannot print.
 * Callers escape what they put into the text. An element with `data-sheet` is a sheet: it begins a new page, has it to
 * itself and brings its own margins. The footer stands below other documents, unless it is left out.
 */
export async function hybridPrintHtml(
  html: string,
  title = 'Document',
  landscape = false,
  withPageStyles = true,
  { footer = !hasSheets(html), into, restsOn }: { footer?: boolean; into?: Window; restsOn?: RestsOn } = {},
): Promise<void> {
  // At once: browsers soon allow none any more.
  const page = isNative() ? undefined : (into ?? openPrintWindow());
  if (page === null) return;
  if (!(await isStillTrue(OLD_PAPER, restsOn))) return page?.close();
  const head = printHead(landscape, withPageStyles);
  const body = holdClosings(footer ? html + buildPrintFooter() : html);
  if (page) return printIn(page, title, head, body);
  await runExport({
    loading: 'Memproses PDF...',
    build: async showProgress => {
      const { renderPdf } = await import('./renderPdf');
      const fileName = `${title.replace(/[^a-zA-Z0-9]/g, '_')}_${Date.now()}.pdf`;
      return writeCacheFile(fileName, await renderPdf(head, body, landscape, showProgress));
    },
    deliver: url =>
      shareFile({
        title,
        text: 'Berikut adalah lampiran laporan PDF Anda.',
        url,
        dialogTitle: 'Simpan / Bagikan PDF',
      }),
    failure: { title: 'Gagal Render', text: 'Terjadi kesalahan saat memproses PDF: ' },
  });
}

/** Null when the browser allows none; then the user has been told. */
function openPrintWindow(): Window | null {
  const page = window.open('', '_blank', 'width=1200,height=800');
  if (!page) {
    const text = 'Browser Anda memblokir pop-up. Mohon izinkan pop-up untuk mencetak.';
    void dialogService.fire({ title: 'Jendela cetak terblokir', text, icon: 'warning' });
  }
  return page;
}

/**
 * Computers print within the call, phones after it, and some browsers say early that they have: the window closes a
 * moment after the later of both, and on Android not while the print dialog lies over it, which draws each chosen paper
 * anew. Where one of them never comes, its user closes it.
 */
const CLOSING = `<style>@media print{#tutup{display:none}}</style>
<input id="tutup" type="button" value="Tutup" hidden onclick="window.close()" style="position:fixed;right:16px;bottom:16px;padding:12px 20px;border:1px solid #64748b;border-radius:8px;background:#fff;font:16px sans-serif">
<script>
var ends = 0;
function ended() {
  document.getElementById('tutup').hidden = false;
  if (++ends === 2) setInterval(function () { if (!document.hidden) window.close(); }, 1000);
}
onafterprint = ended;
onload = function () { setTimeout(function () { print(); ended(); }, 600); };
</script>`;

function printIn({ document: page }: Window, title: string, head: string, body: string): void {
  page.write(`<!doctype html>
<html lang="id">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title>
${head}
</head>
<body style="background:#fff">
${body}
${CLOSING}
</body>
</html>`);
  page.close();
}

interface LateDocument {
  /** Caption of the busy screen, and of the window that waits. */
  loading: string;
  /** Makes the document; null when there is nothing to print. */
  build: () => Promise<string | null>;
  /** Says so. */
  onNothing: () => void;
  title: string;
  /** For one that brings no sheets of its own. */
  page?: 'portrait' | 'landscape';
  /** Whether the house's footer stands below it. */
  footer?: boolean;
  /** What of the screen goes into it; most read all that they need. */
  restsOn?: RestsOn;
  failure: { title: string; text: string };
}

/** Prints a document that is read only after the tap. Its window opens at once: browsers soon allow none any more. */
export async function hybridPrintLater(late: LateDocument) {
  const { loading, build, onNothing, title, page, footer = Boolean(page), restsOn = [], failure } = late;
  const into = isNative() ? undefined : openPrintWindow();
  if (into === null) return;
  if (into) into.document.body.textContent = loading;
  if (!(await isStillTrue(OLD_PAPER, restsOn))) return into?.close();
  const isDone = await runExport({
    loading,
    build,
    deliver: html => {
      if (html)
        return hybridPrintHtml(html, title, page === 'landscape', Boolean(page), {
          footer,
          into,
          restsOn: [],
        });
      into?.close();
      onNothing();
    },
    failure,
  });
  if (!isDone) into?.close();
}

/** For `restsOn`: what an element of the screen shows. */
export const drawnIn = (id: string) => () => document.getElementById(id)?.outerHTML;

/** Prints an element of the screen. In a browser the screen's own print rules decide what of the page is printed. */
export async function hybridPrintElement(
  id: string,
  title?: string,
  landscape = false,
  restsOn: RestsOn = drawnIn(id),
): Promise<void> {
  if (!(await isStillTrue(OLD_PAPER, restsOn))) return;
  const element = document.getElementById(id);
  if (!element) {
    void dialogService.fire({
      title: 'Error',
      text: 'Komponen cetak tidak ditemukan di layar.',
      icon: 'error',
    });
    return;
  }
  if (!isNative()) {
    printPageFor(id, title);
    return;
  }
  const copy = paperCopy(element).outerHTML;
  await hybridPrintHtml(copy, title, landscape, true, { restsOn: [] });
}
