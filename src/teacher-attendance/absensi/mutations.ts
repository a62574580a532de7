import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { bucketOf } from '@/core/backend/storage';
import { activePeriod } from '@/core/lib/period';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { sendWrite } from '@/core/offline/queue';
import type { WaitingFile } from '@/core/offline/queueStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import { isAccepted } from '@/ui/fileKinds';
import type { AttendanceSettings } from '../shared/attendanceSettings';
import { deviceId } from './deviceId';
import { type AttendanceDay, DAY_COLUMNS, readToday, showDay } from './queries';

export type NewDay = RowOf<'absensi_guru'>;

/** What every new row of the day says of its owner. */
export const dayOf = (user: SessionUser, tanggal: string) => ({
  id_sekolah: user.id_sekolah,
  username: user.username,
  tanggal,
  ...activePeriod(user),
});

/** The school has a row for this day already: the first one holds. */
export class DayTaken extends Error {
  override message = 'Anda sudah memiliki rekam jejak absensi hari ini.';
}

const PATIENCE_MS = 10_000;

/**
 * The first device on which somebody checks in or out becomes the account's own. Merely looking at the page doesn't bind:
 * nobody could undo it for a teacher who has opened it on the office's computer. While the school has the binding
 * switched off, a new phone takes the old one's place.
 */
export async function bindDevice(
  { username, id_sekolah }: SessionUser,
  { anti_titip_absen }: AttendanceSettings,
): Promise<void> {
  const binding = { username, id_sekolah, device_fingerprint: deviceId() };
  const { error } = await supabase
    .from('absensi_devices')
    .upsert(binding, { ignoreDuplicates: anti_titip_absen !== false });
  if (error) console.error('Perangkat belum terikat:', error.message);
}

interface WithFiles {
  files: WaitingFile[];
  /** Sends them, and resolves to the row with their addresses. */
  send: () => Promise<NewDay>;
}

/**
 * Stores a check-in or a leave request; null when it waits on this device for a connection. Waiting is safe also when
 * only the answer was lost: a row that has arrived is not written again.
 */
export async function storeDay(
  user: SessionUser,
  day: NewDay,
  attached?: WithFiles,
): Promise<AttendanceDay | null> {
  const insert = async () => {
    const row = attached ? await attached.send() : day;
    const patience = AbortSignal.timeout(PATIENCE_MS);
    const reply = await supabase.from('absensi_guru').insert(row).select(DAY_COLUMNS).abortSignal(patience);
    if (reply.error?.code === '23505') {
      const stored = await readToday(user, row.tanggal, AbortSignal.timeout(PATIENCE_MS));
      if (stored) showDay(user, stored);
      throw new DayTaken();
    }
    const [stored] = changedRows(reply, 'Absensi tidak tersimpan. Muat ulang halaman, lalu coba lagi.');
    showDay(user, stored!);
    return stored!;
  };
  const files = attached?.files;
  return sendWrite(
    { module: 'absensi', table: 'absensi_guru', action: 'insert', payload: [day], files },
    insert,
    { waits: 'lost' },
  );
}

export async function storeCheckOut(user: SessionUser, id: string, now: Date): Promise<AttendanceDay> {
  const payload = { jam_pulang: now.toISOString() };
  const matchQuery = { id, id_sekolah: user.id_sekolah };
  const stored = await sendWrite(
    { module: 'absensi', table: 'absensi_guru', action: 'update', payload, matchQuery },
    async () => {
      const change = supabase.from('absensi_guru').update(payload).match(matchQuery);
      const reply = await change.select(DAY_COLUMNS).abortSignal(AbortSignal.timeout(PATIENCE_MS));
      return changedRows(reply, 'Absen pulang tidak tersimpan. Muat ulang halaman, lalu coba lagi.')[0]!;
    },
    { waits: 'never' },
  );
  showDay(user, stored!);
  return stored!;
}

export const EVIDENCE_KINDS = 'image/*,.pdf';
export const TASK_KINDS = '.pdf,.doc,.docx,.xls,.xlsx,.jpg,.jpeg,.png';

const ENDINGS = 'jpg,jpeg,png,webp,gif,heic,heif,pdf,doc,docx,xls,xlsx'.split(',');

const plain = (name: string) => name.replace(/[^\w-]/g, '_');

const BUCKET = 'izin_bukti';

/** A file beside a leave request, on its way to an address that only the random part of its name protects. */
export function evidenceFile(
  place: WaitingFile['place'],
  name: readonly string[],
  file: File,
  kinds: string,
): WaitingFile {
  const ending = file.name.split('.').at(-1)?.toLowerCase() || 'jpg';
  if (!isAccepted(file, kinds) || !ENDINGS.includes(ending)) throw new Error('Jenis file tidak didukung.');
  const [random] = crypto.getRandomValues(new BigUint64Array(1));
  return { place, bucket: BUCKET, path: `${[...name.map(plain), random].join('_')}.${ending}`, file };
}

/** Stores it, and returns its address. */
export async function uploadEvidence({ path, file }: WaitingFile): Promise<string> {
  const bucket = bucketOf(BUCKET);
  const { error } = await bucket.upload(path, file, { contentType: file.type || undefined });
  if (error) throw new Error(error.message);
  return bucket.getPublicUrl(path).data.publicUrl;
}
