import { useQueryClient } from '@tanstack/react-query';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import type { NewPayslip } from './mutations';
import { secondSlips } from './payslip';
import { monthlySlips } from './queries';

/** Looks up, right before a question, who has a slip of the month already; null when that can't be read. */
export function useSecondSlips(idSekolah: string) {
  const client = useQueryClient();
  return async (periode: string, slips: readonly NewPayslip[]): Promise<string | null> => {
    try {
      const stored = await client.fetchQuery(monthlySlips(idSekolah, periode));
      // Those that are sent again after a lost answer may be there already.
      const others = stored.filter(({ id }) => !slips.some(slip => slip.id === id));
      return secondSlips(
        others,
        slips.map(({ detail }) => detail),
      );
    } catch (error) {
      void dialogService.fire(
        'Gagal',
        `Slip periode ${periode} belum bisa diperiksa: ${messageOf(error)}`,
        'error',
      );
      return null;
    }
  };
}
