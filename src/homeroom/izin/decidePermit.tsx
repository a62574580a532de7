/*
 * Carries out a teacher's answer to a parent's leave request, from the confirming dialog to the
 * notices that follow. `approveParentRequest` and `rejectParentRequest` build a `Decision` and
 * hand it to `decide`, which writes it only if the status is still the one that was shown. Notices
 * go out after a confirmed write. If the network fails the outcome is unknown, so the decision
 * waits in `unanswered` until a later reading of the list, passed to `followArrived`, shows its
 * status.
 */
import { dialogService } from '@/core/app/dialogService';
import { isNetworkError } from '@/core/backend/filters';
import { callFunction, notifyParents, type ParentNoticeEvent } from '@/core/backend/functions';
import { ChangedMeanwhile, updateRow } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import type { PermitStatus } from '@/duty-desk/shared/permits';
import { Badge } from '@/ui/Badge';
import { Facts } from '@/ui/Facts';
import { refreshPermits, type StudentPermit } from '../queries';
import { formatDateIndo } from '../roomDates';
import { cleanPermitReason } from '../shared/permitReason';
import { refusalOf } from '../shared/refusal';

export const categoryTone = (kategori: string | null) => (kategori === 'Sakit' ? 'attention' : 'info');

const GONE = 'Izin ini tidak ditemukan lagi. Segarkan halaman lalu periksa kembali.';

/**
 * `alasan` belongs to the decision because a refusal is written into the reason text; an approval
 * passes it on unchanged.
 */
type Decision = { status: PermitStatus } & Pick<StudentPermit, 'petugas_piket' | 'alasan'>;

/** A request that somebody else has answered since it was shown keeps that answer. */
export const storeDecision = ({ id, id_sekolah, status }: StudentPermit, decision: Decision) =>
  updateRow('izin_siswa', { id, id_sekolah }, decision, { onlyIf: { status }, gone: GONE });

/** Decisions that were sent and not answered, and what follows them. */
const unanswered = new Map<string, { status: string; follow: () => void }>();

/** Once the list shows that such a decision has arrived, the class and the parents hear of it. */
export function followArrived(permits: readonly StudentPermit[]): void {
  for (const { id, status } of permits) {
    const decision = unanswered.get(id);
    // Also skips requests that have no waiting decision, as undefined never equals a status. If
    // 'Disetujui' was sent and the list still shows the old status, the entry stays for the next
    // reading.
    if (decision?.status !== status) continue;
    // Removed before following, so that the next reading of the list can't send the same notices
    // again.
    unanswered.delete(id);
    decision.follow();
  }
}

/** Stores a decision and tells the parents. When it couldn't be stored the reason is on the screen. */
async function decide(
  permit: StudentPermit,
  decision: Decision,
  beforeParents?: () => void,
): Promise<'stored' | 'failed' | 'answered'> {
  const { id, id_sekolah, nis, kategori_izin } = permit;
  const { status, alasan } = decision;
  // Bundles the notices so that they can run right after the write or much later from
  // `followArrived`, with the values of this decision either way.
  const follow = () => {
    beforeParents?.();
    void notifyParents('izin_siswa', [{ id, id_sekolah, nis, kategori_izin, status, alasan }], 'UPDATE');
  };
  try {
    await storeDecision(permit, decision);
  } catch (error) {
    // The write may have reached the server although no reply came back. The teacher still sees a
    // failure below, and the notices wait for proof from the list.
    if (isNetworkError(error)) unanswered.set(id, { status, follow });
    // An entry from an earlier attempt is left in place here. If that attempt did arrive, a retry
    // meets its own stored status and ends in this branch, and the refreshed list then lets
    // `followArrived` send the notices.
    if (error instanceof ChangedMeanwhile) {
      refreshPermits();
      const text = `Permohonan ini baru saja dijawab orang lain (${error.now.status}). Jawaban itu tetap berlaku.`;
      await dialogService.fire('Sudah Dijawab', text, 'info');
      return 'answered';
    }
    const reason = messageOf(error) || 'Terjadi kesalahan sistem.';
    await dialogService.fire('Gagal Memproses', reason, 'error');
    return 'failed';
  }
  // An earlier attempt at the same request may have left an entry; were it kept, the next list
  // would trigger the notices a second time.
  unanswered.delete(id);
  follow();
  refreshPermits();
  return 'stored';
}

/** A class without a homeroom teacher has the school's leaders to decide for it. */
const officeOf = (user: SessionUser) => (homeroomClass(user) ? 'Wali Kelas' : 'Pimpinan Sekolah');
/**
 * Gives for example 'Wali Kelas (Wati)'. Without a name the office is repeated in the brackets, so
 * they are never empty.
 */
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
            ['Tanggal:', formatDateIndo(tanggal, true)],
          ]}
        />
        <p className="border-line border-t py-2">
          <span className="text-muted">Keterangan:</span> {cleanPermitReason(alasan)}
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
  const decision: Decision = { status: 'Disetujui', petugas_piket: decider(teacher), alasan };
  // The row as it stands after the decision, with the untouched `permit` sent beside it as the old
  // state. The class name is added under a second key, `nama_kelas`.
  const record = { ...permit, ...decision, nama_kelas: kelas };
  // Only a function at this point: `decide` runs it before the notice to the parents, and not at
  // all while the decision is unconfirmed.
  const tellClass = () =>
    void callFunction('kirim-notif-wali', {
      type: 'UPDATE',
      table: 'izin_siswa',
      record,
      old_record: permit,
    } satisfies ParentNoticeEvent);
  // The other two outcomes have already shown their own dialog, so no further message is due.
  if ((await decide(permit, decision, tellClass)) !== 'stored') return;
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
    // Trimmed for the check, so spaces alone don't pass as a note.
    inputValidator: text =>
      text.trim() ? null : 'Catatan penolakan wajib diisi agar orang tua memahami alasannya.',
    confirmButtonText: 'Tolak Izin',
    danger: true,
    restsOn: [],
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  // The refusal is appended to the parent's own reason, which keeps that reason and any proof
  // address in it. It is built from the unchanged `permit`, so a second attempt doesn't append a
  // second refusal.
  const decision: Decision = {
    status: 'Ditolak',
    petugas_piket: decider(teacher),
    alasan: `${alasan ?? ''} ${refusalOf(officeOf(teacher), note!)}`,
  };
  const outcome = await decide(permit, decision);
  // Asks again with the note filled in, and repeats until the refusal is stored, somebody else's
  // answer is found or the teacher cancels.
  if (outcome === 'failed') return rejectParentRequest(permit, teacher, note);
  if (outcome === 'answered') return;
  void dialogService.fire({
    toast: true,
    timer: 2500,
    icon: 'info',
    title: 'Permohonan Ditolak',
    text: `Permohonan izin ananda ${nama_siswa} telah ditandai ditolak.`,
  });
}
