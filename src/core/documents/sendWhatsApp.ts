import { isStillTrue } from '../app/dialogService';
import type { RestsOn } from '../backend/readAnew';
import { buildWaChatLink } from '../lib/whatsapp';
import { isNative } from '../shell/nativeShell';
import { hybridOpenUrl } from './hybridDownload';

/** Opens a chat with the text in it: with a number, or with whom the sender chooses there. Resolves to whether it did. */
export async function sendWhatsApp(text: string, phone?: string | null, restsOn?: RestsOn): Promise<boolean> {
  // At once: browsers soon allow none any more.
  const page = isNative() ? null : window.open('', '_blank');
  if (!(await isStillTrue('Isi pesan adalah data terakhir di perangkat ini.', restsOn))) {
    page?.close();
    return false;
  }
  const link = buildWaChatLink(text, phone);
  if (!page) await hybridOpenUrl(link);
  else {
    page.opener = null;
    page.location.href = link;
  }
  return true;
}
