import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';

const readLabelled = async (idSekolah: string) =>
  rowsOf(
    await supabaseFetchAll(
      supabase
        .from('inventaris_aset')
        .select('id,kode_inventaris,nama_barang,kategori,jumlah')
        .eq('id_sekolah', idSekolah)
        .order('id'),
    ),
  );

/** What a label and the list to choose from say of an asset. */
export type LabelledAsset = Awaited<ReturnType<typeof readLabelled>>[number];

/** Every asset of the school: labels are printed for hundreds at once. */
export const labelledAssets = (idSekolah: string) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: ['inventaris_aset', idSekolah, 'label'],
    queryFn: () => readLabelled(idSekolah),
  });
