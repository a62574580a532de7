/*
 * Stores a changed position and marks every cached query under the pegawai key as stale, whatever
 * school or view it belongs to.
 */
import { queryClient } from '@/core/backend/queryClient';
import { updateStaff } from '../staff/updateStaff';
import type { Holder } from './queries';

export interface PositionDraft {
  jabatan_struktural: string;
  mata_pelajaran: string;
}

export async function savePosition(holder: Holder, draft: PositionDraft): Promise<void> {
  await updateStaff(holder, draft);
  void queryClient.invalidateQueries({ queryKey: ['pegawai'] });
}
