/*
 * Picks the parents' number, checks that it can be used and hands the greeting to sendWhatsApp.
 * Without a usable number it shows a warning that names the child, and nothing is sent.
 */
import { dialogService } from '@/core/app/dialogService';
import type { RestsOn } from '@/core/backend/readAnew';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { contactMessage } from '@/core/lib/parentMessages';
import { parentPhone } from '@/core/lib/students';
import { normalizeWaNumber } from '@/core/lib/whatsapp';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { RoomStudent } from '../queries';

/** Opens a chat with the parents, with the teacher's greeting already written. */
export async function handleContactWhatsApp(
  student: RoomStudent,
  kelas: string,
  teacher: Pick<SessionUser, 'nama' | 'nama_sekolah'>,
  restsOn: RestsOn,
) {
  const { nama } = student;
  const phone = parentPhone(student);
  // The normalised form serves as a check here; sendWhatsApp is given the number as it was stored.
  if (!normalizeWaNumber(phone)) {
    const text = `Data nomor kontak Orang Tua untuk ananda ${nama} belum terisi lengkap di database.`;
    return void dialogService.fire('Nomor WhatsApp Belum Terdaftar', text, 'warning');
  }
  const sender = { sender: teacher.nama || 'Wali Kelas', school: teacher.nama_sekolah || 'sekolah' };
  await sendWhatsApp(contactMessage({ nama, kelas }, sender), phone, restsOn);
}
