/*
 * Gives a caller that knows the shared key the waiting notices, and passes on what it lists in
 * `terkirim`, in one transaction as `SERVICE`.
 */
import { createHash, timingSafeEqual } from 'node:crypto';
import { SERVICE } from './caller.ts';
import { Refused, type ServerFunction } from './frame.ts';
import { textOf } from './input.ts';
import { takeNotices } from './outbox.ts';

/**
 * `timingSafeEqual` throws on inputs of unequal length; SHA-256 makes 32 bytes of both, so a short
 * key is refused like another wrong one.
 */
const digest = (text: string) => createHash('sha256').update(text).digest();

/** For the school's own message service: what waits for families and teachers, true at this moment. */
export const ambilNotifikasi: ServerFunction = async ({ body, db }) => {
  const secret = process.env.NOTICE_SERVICE_KEY;
  if (!secret) throw new Refused('Layanan notifikasi belum diatur pada server ini.', 403);
  if (!timingSafeEqual(digest(textOf(body.kunci)), digest(secret)))
    throw new Refused('Kunci layanan notifikasi salah.', 403);
  const receipts = Array.isArray(body.terkirim) ? body.terkirim.map(each => textOf(each, 50)) : [];
  return { notifikasi: await db.as(SERVICE, tx => takeNotices(tx, receipts)) };
};
