import { useMutation } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { isDemoSession } from '@/core/session/sessionRecord';
import type { ReportPrintLog } from './loadRaporData';

/** Storing the same records again changes nothing: the answer to the first time may have got lost. */
async function storePrintRecords(records: readonly ReportPrintLog[]): Promise<void> {
  // Visitors of the demo may print to see how it looks.
  if (records.length === 0 || isDemoSession()) return;
  rowsOf(
    await supabase
      .from('log_dokumen_rapor')
      .upsert([...records], { ignoreDuplicates: true, defaultToNull: false }),
  );
}

/** Records the cards as soon as they are shown. What is not recorded must not be printed: a scan would call it false. */
export function usePrintRecords(records: readonly ReportPrintLog[] | undefined) {
  const { mutate, mutateAsync, isSuccess, isError, isPending } = useMutation({
    mutationFn: storePrintRecords,
    retry: 2,
    networkMode: 'always',
  });
  useEffect(() => {
    if (records) mutate(records);
  }, [records, mutate]);
  return {
    isStored: isSuccess,
    isStoring: isPending,
    isFailed: isError,
    store: () => mutateAsync(records ?? []),
  };
}
