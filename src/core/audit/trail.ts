import { supabase } from '../backend/client';
import type { Database } from '../backend/database.types';
import { rowsOf } from '../backend/paged';
import { comparePlain } from '../lib/text';

/** What the log tells of one event. */
export type AuditLogEntry = Pick<
  Database['public']['Tables']['audit_log']['Row'],
  'id' | 'created_at' | 'username' | 'action' | 'entity' | 'details'
>;

/**
 * A school's newest entries, or those of some actions. Failed sign-ins are read apart: strangers cause them at will, so
 * they never take more than half of the places.
 */
export async function readAuditTrail(
  idSekolah: string,
  places: number,
  actions?: readonly string[],
): Promise<AuditLogEntry[]> {
  const newest = () =>
    supabase
      .from('audit_log')
      .select('id,created_at,username,action,entity,details')
      .eq('id_sekolah', idSekolah)
      .order('created_at', { ascending: false })
      .order('id');
  const [failed, others] = await Promise.all([
    newest()
      .eq('action', 'FAILED_LOGIN')
      .limit(places / 2),
    (actions ? newest().in('action', actions) : newest().neq('action', 'FAILED_LOGIN')).limit(places),
  ]);
  return [...rowsOf(failed), ...rowsOf(others)]
    .sort((a, b) => comparePlain(b.created_at, a.created_at))
    .slice(0, places);
}
