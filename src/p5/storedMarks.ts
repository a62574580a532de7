/*
 * Types the columns of p5_nilai that make up a mark, names them for a select, and turns a fetched
 * row into a mark whose null fields became '' or {}.
 */
import type { Database } from '@/core/backend/database.types';

export type StoredMark = Pick<
  Database['public']['Tables']['p5_nilai']['Row'],
  'nis' | 'projek_id' | 'dimensi' | 'capaian' | 'capaian_detail' | 'catatan'
>;

export const MARK_COLUMNS = 'nis,projek_id,dimensi,capaian,capaian_detail,catatan';

export const asMark = ({ nis, projek_id, dimensi, capaian, capaian_detail, catatan }: StoredMark) => ({
  nis,
  projek_id,
  dimensi,
  capaian: capaian ?? '',
  capaian_detail: (capaian_detail ?? {}) as Record<string, string>,
  catatan: catatan ?? '',
});
