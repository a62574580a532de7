import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { byPersonName } from '../rules/people';

const PRINCIPAL = /kepala\s*(sekolah|madrasah)|kepsek|kamad/i;

export interface StaffSignatureRegistry {
  /** The stored signature of a member of staff. */
  of: (nama: string) => string | undefined;
  /** Of whoever leads the school by the staff list. */
  principal: string | undefined;
}

/** The signatures that the school keeps of its staff. */
export const loadStaffSignatures = (idSekolah: string) =>
  queryOptions({
    queryKey: ['preview_ttd_pegawai', idSekolah],
    queryFn: async (): Promise<StaffSignatureRegistry> => {
      const staff = rowsOf(
        await supabaseFetchAll(
          supabase
            .from('pegawai')
            .select('nama,ttd_url,jabatan_struktural')
            .eq('id_sekolah', idSekolah)
            .neq('ttd_url', '')
            .order('nama')
            .order('id'),
        ),
      );
      const isPrincipal = (position: string | null) =>
        PRINCIPAL.test(position ?? '') && !/wakil/i.test(position ?? '');
      return {
        of: byPersonName(staff.map(({ nama, ttd_url }) => [nama, ttd_url ?? ''] as const)),
        principal:
          staff.find(({ jabatan_struktural }) => isPrincipal(jabatan_struktural))?.ttd_url ?? undefined,
      };
    },
  });

/** The principal's signature. Under a name only its owner's will do: better an empty line than another's hand. */
export function principalSignature(kop: MasterKopConfig, staff: StaffSignatureRegistry | undefined): string {
  if (kop.ttdKepsekUrl) return kop.ttdKepsekUrl;
  return (kop.namaKepsek.trim() ? staff?.of(kop.namaKepsek) : staff?.principal) ?? '';
}
