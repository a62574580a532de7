import { dialogService } from '@/core/app/dialogService';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import { greetingAt } from '@/core/lib/greeting';
import { parentPhone } from '@/core/lib/students';
import { whatsappLink, whatsappNumber } from '@/core/lib/whatsapp';
import type { RoomStudent } from '../queries';

const LEAST_DIGITS = 8;

interface Sender {
  wali: string;
  kelas: string;
  appName: string;
}

/** Opens a chat with the parents, with the teacher's greeting already written. */
export async function handleContactWhatsApp(student: RoomStudent, { wali, kelas, appName }: Sender) {
  const { nama } = student;
  const number = whatsappNumber(parentPhone(student));
  if (number.length < LEAST_DIGITS) {
    const text = `Data nomor kontak Orang Tua untuk ananda ${nama} belum terisi lengkap di database.`;
    return void dialogService.fire('Nomor WhatsApp Belum Terdaftar', text, 'warning');
  }
  const greeting = greetingAt(new Date())
    .replace(/^Selamat /, '')
    .toLowerCase();
  const message = `Assalamu'alaikum Wr. Wb. Selamat ${greeting} Bapak/Ibu wali dari ananda *${nama}* (Kelas ${kelas}). Saya *${wali}* selaku Wali Kelas di ${appName}. Mohon izin mengabarkan perkembangan ananda terkait pembelajaran dan kehadiran di kelas. Terima kasih.`;
  await hybridOpenUrl(whatsappLink(message, number));
}
