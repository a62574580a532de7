import { useMutation } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import { changedRows, chunked, rowsOf } from '@/core/backend/paged';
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

/** Notes the final cards that go on paper: a class without them is named before its semester is closed. */
async function noteFinalCards(records: readonly ReportPrintLog[]): Promise<void> {
  if (records.length === 0 || isDemoSession()) return;
  const { id_sekolah } = records[0]!;
  for (const some of chunked(records.map(({ id_dokumen }) => id_dokumen))) {
    const cards = supabase
      .from('log_dokumen_rapor')
      .update({ rapor_akhir: true })
      .eq('id_sekolah', id_sekolah);
    changedRows(await cards.in('id_dokumen', some).select('id_dokumen'), 'Rapor tidak tercatat.');
  }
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
    /** When the final cards are printed. */
    noteFinal: () =>
      void noteFinalCards(records ?? []).catch(error =>
        console.error('Cetak rapor akhir belum tercatat:', error),
      ),
  };
}
