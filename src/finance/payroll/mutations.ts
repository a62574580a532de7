import { useMutation, useQueryClient } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { changedRows } from '@/core/backend/paged';
import { storeRows, updateRow, useNewEntry } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';
import { randomUuid } from '@/core/lib/uuid';
import { normalizeRoles } from '@/core/session/roles';
import type { Components, Employee, Payslip, PayslipDetail } from './payslip';
import { PAYROLL } from './queries';

const GONE = 'Slip gaji sudah berubah atau dihapus. Muat ulang daftar.';

/** Who may approve: the principal, and every kind of administrator. The database asks again. */
export const mayApprove = (roleText: string): boolean =>
  normalizeRoles(roleText).some(role => role.includes('admin') || role === 'kepala_sekolah');

/** Runs one of the payroll's writes; whatever became of it, the lists are read again. */
function usePayrollWrite<Input, Answer>(write: (input: Input) => Promise<Answer>) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: write,
    networkMode: 'always',
    onSettled: () => void client.invalidateQueries({ queryKey: [PAYROLL] }),
  });
}

export interface NewPayslip {
  id: string;
  periode: string;
  detail: PayslipDetail;
}

/** Stores drafts, all or none. The database takes their cash advances off the tariffs at the same moment. */
export const useIssuePayslips = (idSekolah: string) =>
  usePayrollWrite((slips: readonly NewPayslip[]) => {
    const rows = slips.map(({ detail, ...slip }) => ({
      ...slip,
      id_sekolah: idSekolah,
      detail_json: detail as unknown as Json,
    }));
    // A draft that is thrown away gives its advance back for the next one.
    return storeRows('log_gaji', rows, { isFixed: true });
  });

async function moveOn(idSekolah: string, { id, detail }: Payslip, change: Partial<PayslipDetail>) {
  const detail_json = { ...detail, ...change } as unknown as Json;
  const own = { id, id_sekolah: idSekolah };
  changedRows(await supabase.from('log_gaji').update({ detail_json }).match(own).select('id'), GONE);
}

/** Resolves to what is left to say: whose slips were refused while others went through. */
export const useApprovePayslips = (idSekolah: string) =>
  usePayrollWrite(async (slips: readonly Payslip[]): Promise<string | undefined> => {
    const approved = { status: 'Approved', approved_by: 'Kepala Sekolah' } as const;
    const outcomes = await Promise.allSettled(slips.map(slip => moveOn(idSekolah, slip, approved)));
    const refused = slips.filter((_, index) => outcomes[index]?.status === 'rejected');
    const failed = outcomes.find(outcome => outcome.status === 'rejected');
    if (!failed) return undefined;
    if (refused.length === slips.length) throw failed.reason;
    const names = refused.map(({ detail }) => detail.nama_guru).join('; ');
    return `${slips.length - refused.length} slip gaji disetujui, ${refused.length} belum (${names}). ${messageOf(failed.reason)}`;
  });

/** Throws a draft away; the database gives its cash advance back to the tariff. */
export const useRejectPayslip = (idSekolah: string) =>
  usePayrollWrite(async ({ id }: Payslip) =>
    changedRows(
      await supabase.from('log_gaji').delete().match({ id, id_sekolah: idSekolah }).select('id'),
      GONE,
    ),
  );

export const useMarkPaid = (idSekolah: string) =>
  usePayrollWrite((slip: Payslip) => moveOn(idSekolah, slip, { status: 'Paid' }));

export interface TariffForm {
  gaji_pokok: number;
  tarif_jtm: number;
  potongan_wajib: number;
  potongan_bpjs: number;
  sisa_kasbon: number;
  komponen_pendapatan: Components;
  komponen_potongan: Components;
}

const aboveZero = (components: Components): Components =>
  Object.fromEntries(Object.entries(components).filter(([, amount]) => amount > 0));

export async function saveTariff(
  idSekolah: string,
  { nip_nik, nama, tarif }: Employee,
  form: TariffForm,
  id = randomUuid(),
): Promise<void> {
  if (!nip_nik) throw new Error('Isi NIP/NIK pegawai ini lebih dahulu di Data Pegawai.');
  const row = {
    ...form,
    id_sekolah: idSekolah,
    nip_nik,
    nama_guru: nama,
    komponen_pendapatan: aboveZero(form.komponen_pendapatan),
    komponen_potongan: aboveZero(form.komponen_potongan),
  };
  if (!tarif) return storeRows('tarif_gaji', [{ ...row, id }]);
  const change = changedFields(tarif, row);
  // Payslips take from the advance while the form is open: it is only written over the amount that was shown.
  const shown = 'sisa_kasbon' in change ? { sisa_kasbon: tarif.sisa_kasbon } : {};
  return updateRow('tarif_gaji', { id: tarif.id, id_sekolah: idSekolah }, change, {
    onlyIf: shown,
    filledFrom: tarif,
  });
}

export function useSaveTariff(idSekolah: string, employee: Employee) {
  const entryOf = useNewEntry();
  return usePayrollWrite((form: TariffForm) => saveTariff(idSekolah, employee, form, entryOf().id));
}
