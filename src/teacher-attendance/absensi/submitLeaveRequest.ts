/*
 * Stores a teacher's leave request for today, together with the evidence letter and the substitute
 * tasks. It first builds the day's record with empty file addresses, then describes the files, and
 * hands both to storeDay along with a send function that uploads the files and returns the record
 * with their addresses filled in. Order ties the parts together: a task, its entry in data_inval
 * and its file share one index. Every failure ends in the one catch, which tells the user and
 * answers false.
 */
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { localDate } from '@/core/lib/dates';
import { shrinkPhoto } from '@/core/lib/photos';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import {
  DayTaken,
  dayOf,
  EVIDENCE_KINDS,
  evidenceFile,
  storeDay,
  TASK_KINDS,
  uploadEvidence,
} from './mutations';
import { periodsOf, type TeachingBlock } from './teachingBlocks';

export const LEAVE_CATEGORIES = [
  { value: 'Sakit', label: 'Sakit' },
  { value: 'Izin', label: 'Izin Keperluan Pribadi' },
  { value: 'Dinas Luar', label: 'Dinas Luar (DL)' },
] as const;

export type LeaveCategory = (typeof LEAVE_CATEGORIES)[number]['value'];

export interface SubstituteTask {
  block: TeachingBlock;
  tugas: string;
  file: File | null;
}

export interface LeaveRequest {
  category: LeaveCategory;
  reason: string;
  evidence: File | null;
  tasks: readonly SubstituteTask[];
}

/** Photos grow smaller; one in a format that this browser can't read goes out as it is. */
export const compressEvidenceImage = (file: File): Promise<File> =>
  shrinkPhoto(file, { width: 1200, quality: 0.7 }).catch(() => file);

/**
 * Names a task in the question about missing files, such as "X-1 (Jam 3 - 4)".
 */
const classOf = ({ block }: SubstituteTask) => `${block.kelas} (Jam ${periodsOf(block)})`;

/**
 * Stands in as the catch handler of a task upload: the null becomes that task's file_url, so one
 * failed file doesn't stop the loop over the others.
 */
function tellMissing(error: unknown): null {
  console.error('File tugas gagal diunggah:', error);
  return null;
}

/** Its author wants to send it otherwise. */
class TakenBack extends Error {}

/** A stored request can't be changed, so its author decides whether it may go without a file. */
async function mayGoWithout(tasks: readonly SubstituteTask[]): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    title: 'File Tugas Belum Terunggah',
    text: `File tugas untuk ${tasks.map(classOf).join(', ')} tidak dapat diunggah. Kirim pengajuan tanpa file itu?`,
    icon: 'warning',
    confirmButtonText: 'Kirim Tanpa File',
    showCancelButton: true,
    cancelButtonText: 'Kembali',
  });
  return isConfirmed;
}

/** Sends today's leave request, or keeps it here until there is a connection; false, with the reason told, when neither. */
export async function submitLeaveRequest(
  user: SessionUser,
  { category, reason, evidence, tasks }: LeaveRequest,
  onUploading: (isUploading: boolean) => void,
): Promise<'sent' | 'waiting' | false> {
  // Only the evidence letter is held to a connection here; a request whose tasks alone carry files
  // goes on to storeDay.
  if (evidence && !navigator.onLine) {
    void dialogService.fire(
      'Offline',
      'Anda tidak dapat mengirim lampiran saat sedang offline. Harap cari koneksi internet.',
      'warning',
    );
    return false;
  }
  const today = localDate();
  // The addresses start as null and this object is never changed: send returns a copy that has
  // them.
  const day = {
    ...dayOf(user, today),
    status: `Pending - ${category}`,
    keterangan: reason,
    foto_bukti: null,
    data_inval: tasks.map(({ block, tugas }) => ({
      kelas: block.kelas,
      jam_ke: periodsOf(block),
      mapel: block.mapel,
      tugas,
      file_url: null as string | null,
    })),
  };
  try {
    // Files are described inside the try, so an error thrown for one of them is told in the dialog
    // below. The first argument repeats the place of the address within the record.
    const letter =
      evidence &&
      evidenceFile(['foto_bukti'], [user.id_sekolah, user.username, today], evidence, EVIDENCE_KINDS);
    // Keeps one entry per task, null where no file was chosen. Dropping the empty ones here would
    // shift the indexes that send relies on.
    const taskFiles = tasks.map(({ block, file }, index) => {
      const name = ['inval', user.id_sekolah, user.username, block.id];
      return file && evidenceFile(['data_inval', index, 'file_url'], name, file, TASK_KINDS);
    });
    const files = [letter, ...taskFiles].filter(file => file !== null);
    const send = async () => {
      onUploading(files.length > 0);
      // Unlike a task file, a letter that fails stops the whole sending, before any task file is
      // uploaded.
      const foto_bukti =
        letter &&
        (await uploadEvidence(letter).catch(error => {
          throw new Error(`Gagal mengunggah lampiran: ${messageOf(error)}`);
        }));
      const data_inval: typeof day.data_inval = [];
      for (const [index, task] of day.data_inval.entries()) {
        const file = taskFiles[index];
        const file_url = file ? await uploadEvidence(file).catch(tellMissing) : null;
        data_inval.push({ ...task, file_url });
      }
      // Cleared before the question below, which may stay open for as long as the user likes.
      onUploading(false);
      // Counts only tasks that had a file and got no address. With files on tasks 0 and 2 and a
      // failure on 2, missing holds task 2 alone; task 1 never had one.
      const missing = tasks.filter((_, index) => taskFiles[index] && !data_inval[index]!.file_url);
      if (missing.length > 0 && !(await mayGoWithout(missing))) throw new TakenBack();
      return { ...day, foto_bukti, data_inval };
    };
    // Without files there is nothing to upload, so the record goes alone and send is never passed
    // on.
    const stored = await storeDay(user, day, files.length > 0 ? { files, send } : undefined);
    void logActivity(
      'CREATE',
      'Izin Guru',
      `${user.nama || user.username} mengajukan ${category} - ${reason}`,
    );
    return stored ? 'sent' : 'waiting';
  } catch (error) {
    // The user has just chosen to go back, so no dialog follows.
    if (error instanceof TakenBack) return false;
    if (error instanceof DayTaken) void dialogService.fire('Info', error.message, 'info');
    else void dialogService.fire('Gagal', `Terjadi kesalahan saat mengirim: ${messageOf(error)}`, 'error');
    return false;
  } finally {
    // An upload that throws skips the reset inside send; this one runs on every way out of the
    // try.
    onUploading(false);
  }
}
