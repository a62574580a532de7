import { dialogService } from '@/core/app/dialogService';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import { parentPhone } from '@/core/lib/students';
import { whatsappLink } from '@/core/lib/whatsapp';
import type { RoomStudent } from '../queries';

const LEAST_DIGITS = 8;

/** Digits with the country code; null for what is too short to be a number. */
export function internationalNumber(phone: string): string | null {
  const digits = phone.replace(/\D/g, '');
  if (digits.length < LEAST_DIGITS) return null;
  return /^(0|62)/.test(digits) ? digits : `62${digits}`;
}

export const greetingAt = (hour: number): string =>
  hour < 11 ? 'pagi' : hour < 15 ? 'siang' : hour < 18 ? 'sore' : 'malam';

interface Sender {
  wali: string;
  kelas: string;
  appName: string;
}

/** Opens a chat with the parents, with the teacher's greeting already written. */
export async function handleContactWhatsApp(student: RoomStudent, { wali, kelas, appName }: Sender) {
  const { nama } = student;
  const number = internationalNumber(parentPhone(student));
  if (!number) {
    const text = `Data nomor kontak Orang Tua untuk ananda ${nama} belum terisi lengkap di database.`;
    return void dialogService.fire('Nomor WhatsApp Belum Terdaftar', text, 'warning');
  }
  const greeting = greetingAt(new Date().getHours());
  const message = `Assalamu'alaikum Wr. Wb. Selamat ${greeting} Bapak/Ibu wali dari ananda *${nama}* (Kelas ${kelas}). Saya *${wali}* selaku Wali Kelas di ${appName}. Mohon izin mengabarkan perkembangan ananda terkait pembelajaran dan kehadiran di kelas. Terima kasih.`;
  await hybridOpenUrl(whatsappLink(message, number));
}
