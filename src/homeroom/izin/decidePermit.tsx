import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { callFunction, notifyParents } from '@/core/backend/functions';
import { changedRows } from '@/core/backend/paged';
import { refusalOf } from '@/core/lib/parentNotices';
import { messageOf } from '@/core/lib/text';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Facts } from '@/ui/Facts';
import { refreshPermits, type StudentPermit } from '../queries';

export const categoryTone = (kategori: string | null) => (kategori === 'Sakit' ? 'attention' : 'info');

const GONE = 'Izin ini tidak ditemukan lagi. Segarkan halaman lalu periksa kembali.';

type Decision = Pick<StudentPermit, 'status' | 'petugas_piket' | 'alasan'>;

/** Stores a decision and tells the parents; false, with the reason on the screen, when it could not be stored. */
async function decide(
  permit: StudentPermit,
  decision: Decision,
  beforeParents?: () => void,
): Promise<boolean> {
  const { id, id_sekolah, nis, kategori_izin } = permit;
  const { status, alasan } = decision;
  try {
    const update = supabase.from('izin_siswa').update(decision).match({ id, id_sekolah });
    changedRows(await update.select('id'), GONE);
  } catch (error) {
    const reason = messageOf(error) || 'Terjadi kesalahan sistem.';
    await dialogService.fire('Gagal Memproses', reason, 'error');
    return false;
  }
  beforeParents?.();
  void notifyParents('izin_siswa', [{ id, id_sekolah, nis, kategori_izin, status, alasan }], 'UPDATE');
  refreshPermits();
  return true;
}

/** A class without a homeroom teacher has the school's leaders to decide for it. */
const officeOf = (user: SessionUser) => (homeroomClass(user) ? 'Wali Kelas' : 'Pimpinan Sekolah');
const decider = (user: SessionUser) => `${officeOf(user)} (${user.nama || officeOf(user)})`;

export async function approveParentRequest(permit: StudentPermit, teacher: SessionUser): Promise<void> {
  const { nama_siswa, kelas, kategori_izin, tanggal, alasan } = permit;
  const { isConfirmed } = await dialogService.fire({
    icon: 'question',
    title: 'Setujui Permohonan Izin?',
    html: (
      <div className="text-left text-ink">
        <Facts
          facts={[
            ['Siswa:', `${nama_siswa ?? '-'} (${kelas ?? '-'})`],
            [
              'Kategori:',
              <Badge key="kategori" tone={categoryTone(kategori_izin)}>
                {kategori_izin || 'Izin'}
              </Badge>,
            ],
            ['Tanggal:', tanggal],
          ]}
        />
        <p className="border-line border-t py-2">
          <span className="text-muted">Keterangan:</span> {alasan || '-'}
        </p>
        <p className="text-muted text-xs">
          *Setelah disetujui, dispensasi ini otomatis tercatat di Meja Piket & Presensi Kelas.
        </p>
      </div>
    ),
    confirmButtonText: 'Ya, Setujui Sekarang',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  const decision = { status: 'Disetujui', petugas_piket: decider(teacher), alasan };
  const record = { ...permit, ...decision, nama_kelas: kelas };
  const tellClass = () =>
    void callFunction('kirim-notif-wali', {
      ...{ type: 'UPDATE', table: 'izin_siswa', record },
      old_record: permit,
    });
  if (!(await decide(permit, decision, tellClass))) return;
  void dialogService.fire({
    toast: true,
    timer: 2500,
    icon: 'success',
    title: 'Izin Disetujui! ✅',
    text: `Dispensasi ananda ${nama_siswa} telah disetujui dan kini aktif di Meja Piket & Presensi Kelas.`,
  });
}

/** `typed` is the note of an attempt that failed: nobody writes it twice. */
export async function rejectParentRequest(
  permit: StudentPermit,
  teacher: SessionUser,
  typed?: string,
): Promise<void> {
  const { nama_siswa, alasan } = permit;
  const { isConfirmed, value: note } = await dialogService.fire<string>({
    icon: 'warning',
    title: 'Tolak Permohonan Izin?',
    text: `Masukkan catatan atau alasan penolakan untuk orang tua ananda ${nama_siswa}:`,
    input: 'textarea',
    inputValue: typed,
    inputPlaceholder: 'Contoh: Izin belum dapat diberikan karena ada agenda penilaian penting...',
    inputValidator: text =>
      text.trim() ? null : 'Catatan penolakan wajib diisi agar orang tua memahami alasannya.',
    confirmButtonText: 'Tolak Izin',
    danger: true,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  const decision = {
    status: 'Ditolak',
    petugas_piket: decider(teacher),
    alasan: `${alasan ?? ''} ${refusalOf(officeOf(teacher), note!)}`,
  };
  if (!(await decide(permit, decision))) return rejectParentRequest(permit, teacher, note);
  void dialogService.fire({
    toast: true,
    timer: 2500,
    icon: 'info',
    title: 'Permohonan Ditolak',
    text: `Permohonan izin ananda ${nama_siswa} telah ditandai ditolak.`,
  });
}
