import { createCipheriv, createHash, randomBytes } from 'node:crypto';
import { Refused } from './frame.ts';

/** Seals a gateway's key for storage: a copy of the database alone opens no payment account. */
export function sealKey(text: string): string {
  const secret = process.env.PAYMENT_ENCRYPTION_KEY;
  if (!secret) throw new Refused('Penyimpanan key pembayaran belum diatur pada server ini.');
  const iv = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', createHash('sha256').update(secret).digest(), iv);
  const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([iv, cipher.getAuthTag(), sealed]).toString('base64');
}
