/*
 * Builds the texts of a permit slip: the address behind its code, the time labels and the whole
 * message. The message is made of one permit row, and passesGate decides both how the time is
 * labelled and whether the link comes with instructions for the guard.
 */
import { publicAddress } from '@/core/lib/publicAddress';
import { passesGate, returnTime, shortTime } from '../shared/permits';
import type { PermitRow } from './mutations';

/** What the slip's code opens: the guard's page, which any phone camera finds. */
export const permitGateUrl = (id: string): string => publicAddress(`/gate?id=${id}`);

export const wib = (time: string | null): string => `${shortTime(time)} WIB`;

export const timeLabel = (izin: PermitRow): string => (passesGate(izin) ? 'Waktu Keluar' : 'Waktu');

const RULE = '-'.repeat(39);

/** The slip as a message. */
export function buildPermitSlipText(izin: PermitRow, heading: string, link: string): string {
  // The return line is spread in only if there is a return time, so no blank line is left without
  // one. The link closes the slip either way. Asterisks and underscores are the marks that chat
  // apps show as bold and italic.
  return [
    `*SLIP DIGITAL IZIN SISWA — ${heading.toUpperCase()}*`,
    RULE,
    `👤 *Nama:* ${izin.nama_siswa}`,
    `🏫 *Kelas:* ${izin.kelas} (NIS: ${izin.nis || '-'})`,
    `📋 *Kategori:* ${izin.kategori_izin || 'Izin Keluar'}`,
    `📝 *Keperluan:* ${izin.alasan}`,
    `⏰ *${timeLabel(izin)}:* ${wib(izin.waktu_keluar)}`,
    ...(returnTime(izin) ? [`⏱️ *Waktu Kembali:* ${wib(returnTime(izin))}`] : []),
    `📌 *Status:* ${izin.status}`,
    `👮 *Petugas Piket:* ${izin.petugas_piket || '-'}`,
    RULE,
    ...(passesGate(izin)
      ? [
          '🌐 *Link Validasi Pos Satpam:*',
          link,
          '',
          '_Petugas satpam cukup arahkan kamera HP ke QR Code atau klik link di atas saat siswa keluar & kembali ke sekolah._',
        ]
      : [link]),
  ].join('\n');
}
