import type { jsPDF } from 'jspdf';
import { dialogService, isStillTrue } from '../app/dialogService';
import type { RestsOn } from '../backend/readAnew';
import { base64Of, readAsDataUrl } from '../lib/files';
import { isSafeUrl } from '../lib/html';
import { isNative, openInAppBrowser, shareFile, writeCacheFile } from '../shell/nativeShell';
import { runExport } from './runExport';

export const OLD_FILE = 'Isi berkas adalah data terakhir di perangkat ini.';

/** Keeps a file: a download in the browser, the share sheet in the phone shell. Resolves to whether it was kept. */
export async function hybridDownloadBlob(blob: Blob, fileName: string, restsOn?: RestsOn): Promise<boolean> {
  if (!(await isStillTrue(OLD_FILE, restsOn))) return false;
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
export async function hybridDownloadPdf(
  pdf: jsPDF | Blob,
  fileName: string,
  restsOn?: RestsOn,
): Promise<boolean> {
  const file = pdf instanceof Blob ? pdf : pdf.output('blob');
  if (!isNative()) return hybridDownloadBlob(file, fileName, restsOn);
  if (!(await isStillTrue(OLD_FILE, restsOn))) return false;
  return runExport({
    loading: 'Menyiapkan PDF...',
    build: async () => writeCacheFile(fileName, base64Of(await readAsDataUrl(file))),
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

/** Opens a page that was made of what the screen shows. Resolves to whether it did. */
export async function openIfTrue(link: string, withoutLine: string, restsOn?: RestsOn): Promise<boolean> {
  // At once: browsers soon allow none any more.
  const page = isNative() ? null : window.open('', '_blank');
  if (!(await isStillTrue(withoutLine, restsOn))) {
    page?.close();
    return false;
  }
  if (page) {
    page.opener = null;
    page.location.href = link;
  } else if (isNative() || (await isPressedAgain())) await hybridOpenUrl(link);
  else return false;
  return true;
}

/** Browsers forget a press after some seconds: what had to be read on a slow line first would open nothing. */
async function isPressedAgain(): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'info',
    title: 'Siap Dibuka',
    text: 'Browser menahan jendela baru karena menunggu terlalu lama.',
    confirmButtonText: 'Buka Sekarang',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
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
