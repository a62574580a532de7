/*
 * Gives the row type of log_revisi_anggaran a shorter name.
 */
import type { Database } from '@/core/backend/database.types';

export type BudgetRevision = Database['public']['Tables']['log_revisi_anggaran']['Row'];
