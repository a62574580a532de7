/*
 * Finds the homeroom teacher of the class in `scope`, words a message about the given students and
 * hands it to WhatsApp. A missing contact or number doesn't stop this: the message still goes out,
 * and a toast then asks the user to pick the recipient there. `isBusy` covers the whole path,
 * failures included.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewest } from '@/core/backend/useNewest';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import type { SessionUser } from '@/core/session/sessionRecord';
import { findWaliKelasContact, type ScanScope } from './queries';
import type { WaliReminderEntry } from './remedialRows';
import { buildWaliReminderText } from './waliReminder';

interface Reminder {
  teacher: SessionUser;
  scope: ScanScope;
  kkm: number;
  students: readonly WaliReminderEntry[];
}

/** Prepares a message about these students to their homeroom teacher; the user sends it. */
export function useWaliReminder({ teacher, scope, kkm, students }: Reminder) {
  const { id_sekolah, kelas, mapel, semester, tahun_ajaran: tahunAjaran } = scope;
  const [isBusy, setBusy] = useState(false);
  const newest = useNewest(students);

  async function openWaliReminder() {
    setBusy(true);
    try {
      const contact = await findWaliKelasContact(id_sekolah, kelas);
      const text = buildWaliReminderText({
        waliNama: contact?.nama,
        guruNama: teacher.nama ?? '',
        kelas,
        mapel,
        semester,
        tahunAjaran,
        kkm,
        students,
      });
      // Ends here when `sendWhatsApp` reports no success, or when a number was known and there is
      // nobody left to pick. The toast therefore follows only a message without a number: a
      // contact with an empty `noHp` is named in it, while a null contact is told by class.
      if (!(await sendWhatsApp(text, contact?.noHp, newest)) || contact?.noHp) return;
      dialogService.toast(
        contact
          ? `Nomor WA ${contact.nama} belum diisi di Data Pegawai — silakan pilih kontak di WhatsApp.`
          : `Wali Kelas ${kelas} belum terhubung nomor WA — silakan pilih kontak di WhatsApp.`,
        'info',
      );
    } catch (error) {
      console.error('Gagal membuka tagihan WA wali kelas:', error);
      void dialogService.fire('Error', 'Gagal menyiapkan pesan WhatsApp ke Wali Kelas.', 'error');
    } finally {
      setBusy(false);
    }
  }

  return {
    isBusy,
    // The promise can be dropped because `openWaliReminder` catches its own errors, and a caller
    // can use this directly as a click handler.
    open: () => void openWaliReminder(),
    count: students.length,
    hint: `Kirim pengingat WhatsApp ke Wali Kelas ${kelas} untuk ${students.length} siswa (kosong, nilai 0, atau di bawah KKM ${kkm})`,
  };
}
