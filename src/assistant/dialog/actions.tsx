import { dialogService } from '@/core/app/dialogService';
import { callFunction } from '@/core/backend/functions';
import type { SessionUser } from '@/core/session/sessionRecord';
import { loadNeloScopedData } from '../briefing/loadNeloScopedData';
import type { DigestWish } from './digest';

const REPORTS = 'cron-laporan-nelo';

/** Asks the server for a report of its own and has the day's records read anew; false when the server had none. */
export async function runNeloAnalysis({ user, date, role, kelas }: DigestWish): Promise<boolean> {
  const { ok, error } = await callFunction(REPORTS, {
    id_sekolah: user.id_sekolah,
    target_kelas: kelas,
    target_username: user.username,
    tanggal: date,
    scope: role === 'wali_kelas' ? 'class' : 'school',
    skip_notif: true,
    trigger_by: 'manual',
  });
  if (!ok) console.warn('[NELO-AI] Error trigger:', error);
  const request = { idSekolah: user.id_sekolah, role, targetKelas: kelas, date, user };
  // What fails here fails once more for the digest, which says so.
  await loadNeloScopedData({ ...request, forceRefresh: true }).catch(() => undefined);
  return ok;
}

/** Without a connection there is only the browser's own, English word for it. */
const reasonOf = ({ status, error }: { status: number; error: string | null }) =>
  status === 0 ? 'Periksa koneksi internet Anda, lalu coba lagi.' : error;

/** Sends the class's learning notes of the day to all its parents, once the teacher has read them and agrees. */
export async function broadcastClassParents(
  { id_sekolah, nama }: SessionUser,
  kelas: string,
  tanggal: string,
  onStart: () => void,
): Promise<void> {
  const wish = {
    mode: 'broadcast_class_parents',
    id_sekolah,
    kelas,
    tanggal,
    sender_name: nama || 'Wali Kelas',
  };
  dialogService.loading('Menyiapkan catatan...');
  const draft = await callFunction<{ pesan: string }>(REPORTS, { ...wish, pratinjau: true });
  if (!draft.ok || !draft.data) {
    const text = ['Catatan belum bisa disiapkan.', reasonOf(draft)].filter(Boolean).join(' ');
    return void dialogService.fire({ icon: 'info', title: 'Info', text });
  }
  const { isConfirmed } = await dialogService.fire({
    icon: 'question',
    title: `Kirim Catatan ke Ortu Kelas ${kelas}?`,
    html: (
      <>
        <p>
          Nelo AI akan mengirimkan rangkuman belajar ananda, intisari materi KBM, dan pemantik obrolan santai
          langsung ke HP seluruh orang tua via push notifikasi.
        </p>
        <p className="mt-3 max-h-60 overflow-y-auto whitespace-pre-wrap border-accent-line border-l-2 pl-3 text-left text-ink">
          {draft.data.pesan}
        </p>
      </>
    ),
    showCancelButton: true,
    confirmButtonText: 'Ya, Kirim Sekarang',
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  onStart();
  const reply = await callFunction<{ queued?: boolean }>(REPORTS, wish);
  if (reply.ok && reply.data?.queued === true) {
    const text = `Catatan belajar kelas ${kelas} sudah masuk antrean pengiriman ke orang tua.`;
    dialogService.toast('Masuk Antrean', 'success', text);
    return;
  }
  console.warn('[BROADCAST-ERR]', reply.error ?? 'Broadcast tidak masuk antrean');
  const text = 'Fitur pesan orang tua terhubung ke aplikasi Vororu Dira TaviNelo.';
  void dialogService.fire({
    icon: 'info',
    title: 'Info',
    text: ['Catatan belum terkirim.', reasonOf(reply), text].filter(Boolean).join(' '),
  });
}
