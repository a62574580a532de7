/*
 * Plans counselling sessions and marks attendance, both resolving to true when the change still
 * waits on the device. The activity log gets its entry only for a change that went through at
 * once.
 */
import { logActivity } from '@/core/audit/logger';
import { sendWrite } from '@/core/offline/queue';
import type { SessionUser } from '@/core/session/sessionRecord';
import { bkApi, type CounsellingSession, refreshCounselling, type SessionPresence } from './bkApi';

const ENTITY = 'BK Sesi';

export interface PlannedSession {
  id: string;
  siswa_id: string;
  jenis_sesi: string;
  /** YYYY-MM-DDTHH:MM on the device's clock. */
  jadwal: string;
}

/** Resolves to whether the session waits on this device. */
export async function planSession(user: SessionUser, planned: PlannedSession): Promise<boolean> {
  // The spread comes first so that the converted `jadwal` replaces the local one:
  // "2026-03-05T09:30" on a clock at UTC+7 becomes "2026-03-05T02:30:00.000Z". A text that is no
  // date makes `toISOString` throw before anything is sent.
  const row = {
    ...planned,
    id_sekolah: user.id_sekolah,
    jadwal: new Date(planned.jadwal).toISOString(),
    status_kehadiran: 'menunggu',
    guru_bk_id: user.username || 'guru_bk',
  } as const;
  if (await bkApi.createSesi(row)) return true;
  void logActivity('CREATE', ENTITY, `Menjadwalkan sesi BK (${row.jenis_sesi}) untuk siswa ${row.siswa_id}`);
  refreshCounselling(user.id_sekolah);
  return false;
}

/** Resolves to whether the mark waits on this device. */
export async function setKehadiran(session: CounsellingSession, status: SessionPresence): Promise<boolean> {
  const { id, id_sekolah } = session;
  const isStored = await sendWrite(
    {
      module: 'bk',
      table: 'bk_sesi',
      action: 'update',
      payload: { status_kehadiran: status },
      matchQuery: { id, id_sekolah },
    },
    async () => {
      await bkApi.updateStatusKehadiranSesi(session, status);
      return true;
    },
  );
  // The answer is turned round: the callback yields true for a stored mark, while callers expect
  // true for a waiting one.
  if (!isStored) return true;
  void logActivity('UPDATE', ENTITY, `Status sesi BK ${id} diubah ke ${status}`);
  return false;
}
