import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';

export type BillCategory = Database['public']['Tables']['kategori_keuangan']['Row'];

/** The school's bills, oldest first: the first monthly fee that fits a class is its rate. */
export async function readBillCategories(idSekolah: string): Promise<BillCategory[]> {
  const all = supabase.from('kategori_keuangan').select('*').eq('id_sekolah', idSekolah).order('urut');
  return rowsOf(await supabaseFetchAll(all));
}

/** The same for choices; whoever asks for money reads them afresh. */
export const billCategories = (idSekolah: string) =>
  queryOptions({
    queryKey: ['keuangan', 'kategori', idSekolah],
    queryFn: () => readBillCategories(idSekolah),
  });
