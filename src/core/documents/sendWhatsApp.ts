import type { RestsOn } from '../backend/readAnew';
import { buildWaChatLink } from '../lib/whatsapp';
import { openIfTrue } from './hybridDownload';

/** Opens a chat with the text in it: with a number, or with whom the sender chooses there. Resolves to whether it did. */
export const sendWhatsApp = (text: string, phone?: string | null, restsOn?: RestsOn): Promise<boolean> =>
  openIfTrue(buildWaChatLink(text, phone), 'Isi pesan adalah data terakhir di perangkat ini.', restsOn);
