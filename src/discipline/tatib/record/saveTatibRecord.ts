/*
 * Stores a lateness or a conduct record and informs the parents once it has been sent. Both ways
 * build their row from the same common fields and take id and time from the entry made when saving
 * began. Both resolve to true if the row has to wait on the device, and in that case no parent
 * notice goes out from here.
 */
import { logActivity } from '@/core/audit/logger';
import { notifyParents } from '@/core/backend/functions';
import { bucketOf } from '@/core/backend/storage';
import { closeEntries, type NewEntry } from '@/core/backend/writes';
import { clockWithPoint, localDate } from '@/core/lib/dates';
import { readAsDataUrl } from '@/core/lib/files';
import { activePeriod } from '@/core/lib/period';
import { sendRows } from '@/core/offline/sendRows';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type ConductKind, conductText, LATE_POINTS } from '../../shared/points';
import type { RollStudent } from '../../shared/roll';
import type { Paradigm } from '../paradigm';
import type { ConductRule } from '../rules/queries';
import { refreshBook, storeLate } from '../storeLate';
import { wordingOf } from './recordForm';

export interface Recording {
  user: SessionUser;
  student: RollStudent;
  /**
   * Supplies the row's id and, through `at`, its date and the time of arrival, so these don't
   * shift while a dialog or upload takes its time.
   */
  entry: NewEntry;
}

/** "PLG_1799024700000_42" */
export const recordId = (prefix: 'PLG' | 'TLT') => () =>
  `${prefix}_${Date.now()}_${Math.floor(Math.random() * 9999)}`;

/**
 * The fields that both kinds of row and the parent notice have in common. A student without a
 * class gets an empty string, not null.
 */
export const about = ({ user, student, entry }: Recording) => ({
  id_sekolah: user.id_sekolah,
  ...activePeriod(user),
  tanggal: localDate(entry.at),
  nis: student.nis,
  nama_siswa: student.nama,
  kelas: student.kelas ?? '',
});

/** Not awaited: what was saved stays saved, whether or not the parents hear of it. */
function sendTatibParentNotice(recording: Recording, id: string, pelanggaran: string, poin: number): void {
  const { id_sekolah, tanggal, nis, nama_siswa, kelas } = about(recording);
  void notifyParents('pelanggaran', [{ id, nis, id_sekolah, pelanggaran, poin, kelas, nama_siswa, tanggal }]);
}

/** Resolves to whether the record waits on this device. */
export async function saveLateRecord(recording: Recording, reason: string): Promise<boolean> {
  const { user, student, entry } = recording;
  const jam_kedatangan = clockWithPoint(entry.at);
  const row = {
    ...about(recording),
    id: entry.id,
    jam_kedatangan,
    alasan: reason.trim() || '-',
    petugas_piket: user.nama,
  };
  const { offline, known } = await storeLate([row]);
  // Runs before the check for a known record, so the entry is closed for a duplicate too.
  closeEntries([row.id]);
  // Throwing skips the notice below, so the parents aren't told of the same lateness again. The
  // form shows this message to the user.
  if (known.length > 0) throw new Error(`${student.nama} Sudah Tercatat Hari Ini`);
  // The notice has its own id, built from student number and time instead of the row's TLT id:
  // number 1234 at 1799024700000 gives PLG_1234_1799024700000.
  const notice = `PLG_${student.nis}_${entry.at.getTime()}`;
  if (!offline) sendTatibParentNotice(recording, notice, `Terlambat hadir (${jam_kedatangan})`, LATE_POINTS);
  return offline;
}

const BUCKET = 'bukti_pelanggaran';

/** The photo's public address; null where it can't be uploaded now. */
async function uploadEvidence(photo: File, { user, student, entry }: Recording): Promise<string | null> {
  const files = bucketOf(BUCKET);
  // Replaces characters outside letters, digits, underscore and hyphen, for the file name only:
  // "12/34 A" becomes "12_34_A". The row keeps the number as it is.
  const nis = student.nis.replace(/[^A-Za-z0-9_-]/g, '_');
  // The id PLG_1799024700000_42 contributes 1799024700000_42. The name depends only on school,
  // student and entry, so a repeated upload for one entry overwrites its own file, which `upsert`
  // permits.
  const name = `${user.id_sekolah}_${nis}_${entry.id.replace('PLG_', '')}.jpg`;
  const { data, error } = await files.upload(name, photo, { contentType: 'image/jpeg', upsert: true });
  if (data) return files.getPublicUrl(data.path).data.publicUrl;
  // A failed upload must not stop the record, so it is only logged and the caller uses the
  // embedded picture instead.
  console.warn('Upload bukti foto gagal:', error);
  return null;
}

interface Conduct {
  kind: ConductKind;
  paradigm: Paradigm;
  rule: ConductRule;
  note: string;
  photo: File | null;
}

/** Resolves to whether the record waits on this device. */
export async function saveConductRecord(
  recording: Recording,
  { kind, paradigm, rule, note, photo }: Conduct,
): Promise<boolean> {
  const { user, student, entry } = recording;
  const wording = wordingOf(kind, paradigm);
  const { jenis_pelanggaran: form, kategori, poin } = rule;
  // Leaves out the photo, which is added below in two different forms. A note of blanks only
  // counts as none and is replaced by the usual note of the kind.
  const row = {
    ...about(recording),
    id: entry.id,
    kategori,
    bentuk_pelanggaran: form,
    poin,
    tipe: kind,
    tindak_lanjut: note.trim() || wording.usualNote,
    pelapor: user.nama,
  };
  // A picture that can't be uploaded now waits with its record, or is stored in it.
  const foto = photo && (await readAsDataUrl(photo));
  // Passed on as a function, so defining it uploads nothing yet. It gives the same row with the
  // address of the uploaded photo, or with the embedded picture if the upload returned null;
  // without a photo the field stays null.
  const complete = async () => [
    { ...row, foto: photo && ((await uploadEvidence(photo, recording)) ?? foto) },
  ];
  // The row given here carries the picture inside it, so it is complete even if no upload ever
  // succeeds. True means it waits, and then the refresh, the log line and the notice below are all
  // skipped.
  if (await sendRows('tatib', 'pelanggaran', [{ ...row, foto }], { complete })) return true;
  refreshBook(user.id_sekolah);
  logActivity('UPDATE', 'Tata Tertib', `Catat ${kind}: ${form} (${student.nama}, poin ${poin})`);
  sendTatibParentNotice(recording, row.id, conductText(kind, form, poin), poin);
  return false;
}
