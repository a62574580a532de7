import type { jsPDF } from 'jspdf';
import { dialogService } from '../app/dialogService';
import { base64Of, readAsDataUrl } from '../lib/files';
import { isSafeUrl } from '../lib/html';
import { isNative, openInAppBrowser, shareFile, writeCacheFile } from '../shell/nativeShell';
import { runExport } from './runExport';

/** Keeps a file: a download in the browser, the share sheet in the phone shell. Resolves to whether it was kept. */
export async function hybridDownloadBlob(blob: Blob, fileName: string): Promise<boolean> {
  if (!isNative()) {
    const address = URL.createObjectURL(blob);
    const link = document.createElement('a');
    link.href = address;
    link.download = fileName;
    link.hidden = true;
    document.body.append(link);
    link.click();
    link.remove();
    setTimeout(() => URL.revokeObjectURL(address), 100);
    return true;
  }
  return runExport({
    loading: 'Menyiapkan Unduhan...',
    build: async () => writeCacheFile(fileName, base64Of(await readAsDataUrl(blob))),
    deliver: url =>
      shareFile({
        title: fileName,
        text: `Berikut adalah file dokumen yang Anda unduh: ${fileName}`,
        url,
        dialogTitle: 'Simpan / Bagikan File',
      }),
    failure: { title: 'Gagal', text: 'Terjadi kesalahan saat mengunduh file: ' },
  });
}

/** The same for a document of the PDF writer, or for the file that was made of it. */
export async function hybridDownloadPdf(pdf: jsPDF | Blob, fileName: string): Promise<void> {
  if (!isNative()) {
    if (pdf instanceof Blob) await hybridDownloadBlob(pdf, fileName);
    else pdf.save(fileName);
    return;
  }
  await runExport({
    loading: 'Menyiapkan PDF...',
    build: async () =>
      writeCacheFile(
        fileName,
        base64Of(pdf instanceof Blob ? await readAsDataUrl(pdf) : pdf.output('datauristring')),
      ),
    deliver: url =>
      shareFile({
        title: fileName,
        text: `Berikut adalah dokumen PDF Anda: ${fileName}`,
        url,
        dialogTitle: 'Simpan / Bagikan PDF',
      }),
    failure: { title: 'Gagal', text: 'Terjadi kesalahan saat menyimpan PDF: ' },
  });
}

/** Opens a link in a new tab, or in the browser inside the phone shell. */
export async function hybridOpenUrl(url: string): Promise<void> {
  try {
    // Addresses come from stored records: one with a script in it would run in this page.
    if (!isSafeUrl(url) && !url.startsWith('blob:')) throw new Error(`Unsafe address: ${url}`);
    if (isNative()) await openInAppBrowser(url);
    else window.open(url, '_blank', 'noopener,noreferrer');
  } catch (error) {
    console.error('Failed to open URL', error);
    if (!isNative()) return;
    void dialogService.fire({
      title: 'Info',
      text: 'Tidak dapat membuka tautan. Mungkin membutuhkan aplikasi eksternal.',
      icon: 'info',
    });
  }
}
