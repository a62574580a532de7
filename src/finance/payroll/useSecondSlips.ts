import { useQueryClient } from '@tanstack/react-query';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { secondSlips } from './payslip';
import { monthlySlips } from './queries';

/** Looks up, right before a question, who has a slip of the month already; null when that can't be read. */
export function useSecondSlips(idSekolah: string) {
  const client = useQueryClient();
  return async (periode: string, numbers: readonly string[]): Promise<string | null> => {
    try {
      return secondSlips(await client.fetchQuery(monthlySlips(idSekolah, periode)), numbers);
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
