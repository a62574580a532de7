/*
 * Sends a call for one student and can pass the same request on by WhatsApp. The user first picks
 * a student, which brings up the reason and the WhatsApp choice; the form stays disabled until
 * there is a reason. Sending stores the call first and opens WhatsApp afterwards.
 */
import { Megaphone } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type ChosenStudent, StudentField } from '@/discipline/shared/StudentField';
import { Checkbox } from '@/ui/Checkbox';
import { TextArea } from '@/ui/TextArea';
import { callStudent } from './mutations';

/**
 * The asterisks are WhatsApp's marks for bold text, and the empty strings become blank lines once
 * joined.
 */
const callText = ({ nama, nis, kelas }: ChosenStudent, reason: string): string =>
  [
    '*PANGGILAN SISWA - MEJA PIKET*',
    '',
    `Mohon bantuannya Bapak/Ibu Guru yang sedang mengajar di kelas *${kelas}*,`,
    'Siswa berikut:',
    `- *Nama:* ${nama}`,
    `- *NIS:* ${nis}`,
    `- *Keperluan:* ${reason}`,
    '',
    'Harap siswa tersebut diizinkan menuju Meja Piket sekarang. Terima kasih.',
  ].join('\n');

/** Calls a student to the desk through whoever is teaching the class right now. */
export function PanggilSiswaModal({ user, onClose }: { user: SessionUser; onClose: () => void }) {
  // The table counts its rows from 1: microseconds are far from there.
  const callFor = useNewEntry(() => String(Date.now() * 1000 + Math.floor(Math.random() * 1000)));
  const [student, setStudent] = useState<ChosenStudent | null>(null);
  // Kept apart from the student, so picking another one does not lose the reason already typed.
  const [reason, setReason] = useState('');
  const [withWhatsApp, setWhatsApp] = useState(true);

  async function send() {
    if (!student) return;
    // Awaited, so if it fails neither the message nor the success dialog follows. The number
    // behind the new entry is the time in milliseconds times 1000 plus 0 to 999, about 1.7 million
    // billion, which is below 2^53 and so keeps every digit.
    await callStudent(user, callFor(student.nis), student, reason);
    // Not awaited: the dialog appears without waiting for WhatsApp and speaks only of the stored
    // call.
    if (withWhatsApp) void sendWhatsApp(callText(student, reason), null, []);
    return {
      title: 'Terkirim!',
      text: `Panggilan untuk ${student.nama} telah dikirim ke guru kelas.`,
      position: 'top' as const,
      timer: 2000,
    };
  }

  return (
    <FormPanel
      onClose={onClose}
      title="Panggil Siswa"
      note="Notifikasi via Roruzo Guru"
      onSave={send}
      action={student && 'Kirim Panggilan ke Guru'}
      icon={Megaphone}
      cancel={null}
      disabled={!reason}
    >
      <StudentField
        idSekolah={user.id_sekolah}
        label={student ? 'Siswa yang dipanggil' : 'Cari Siswa'}
        placeholder="Ketik minimal 3 huruf nama siswa..."
        student={student}
        onChoose={setStudent}
        limit={5}
      />
      {student && (
        <div className="mt-4 space-y-4">
          <TextArea
            label="Pesan Panggilan (Alasan)"
            placeholder="Cth: Ditunggu di ruang lobi karena dijemput orang tua..."
            value={reason}
            onChange={setReason}
          />
          <Checkbox
            checked={withWhatsApp}
            onChange={setWhatsApp}
            label="Push Notifikasi via WhatsApp"
            hint="Buka WA untuk meneruskan pesan ini ke kontak guru."
          />
        </div>
      )}
    </FormPanel>
  );
}
