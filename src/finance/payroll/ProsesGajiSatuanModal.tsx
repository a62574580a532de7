/*
 * Turns one employee's hours and one-off components for a month into a draft payslip. The pay is
 * recomputed from the tariff and the entered month on every render, so the totals beside the save
 * button follow each change. Saving builds the slip, runs it through the second-slip check, asks
 * for confirmation and only then sends it. From the moment of sending, the tariff is held still
 * until the server has clearly refused the slip.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { isNetworkError } from '@/core/backend/filters';
import { useNewEntry } from '@/core/backend/writes';
import { localDate } from '@/core/lib/dates';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { FormSection } from '@/ui/FormSection';
import { Money } from '@/ui/Money';
import { MonthField } from '@/ui/MonthField';
import { askName, ComponentFields } from './ComponentFields';
import { useIssuePayslips } from './mutations';
import {
  computeTakeHomePay,
  type Employee,
  type MonthOfWork,
  payslipOf,
  rupiah,
  type SalaryTariff,
} from './payslip';
import { useSecondSlips } from './useSecondSlips';
import { WorkFields } from './WorkFields';

interface ProsesGajiSatuanModalProps {
  idSekolah: string;
  /**
   * The tariff is required here although an Employee may lack one, so the caller must rule out
   * people without a tariff before opening the form.
   */
  pegawai: Employee & { tarif: SalaryTariff };
  onClose: () => void;
}

/** One payslip, from hours entered by hand. */
export function ProsesGajiSatuanModal({ idSekolah, pegawai, onClose }: ProsesGajiSatuanModalProps) {
  const { nama, jabatan_struktural } = pegawai;
  /** After a lost answer the advance may be taken already, by this very slip. */
  const [sent, setSent] = useState<SalaryTariff | null>(null);
  // Without the held tariff, a refreshed prop with a smaller advance would make a retry compute a
  // different deduction for a slip that may already be stored.
  const tarif = sent ?? pegawai.tarif;
  // The tariff's components are only the starting values, read at the first render. Edits stay in
  // this month and do not touch the tariff, and a later change of the prop reaches the base
  // amounts but not these two lists.
  const [month, setMonth] = useState<MonthOfWork>({
    bebanJam: 0,
    izin: 0,
    alpa: 0,
    customPendapatan: tarif.komponen_pendapatan,
    customPotongan: tarif.komponen_potongan,
  });
  // A period is year and month: for a local date of 2025-03-14 the first seven characters give
  // 2025-03.
  const [periode, setPeriode] = useState(() => localDate().slice(0, 7));
  const issue = useIssuePayslips(idSekolah);
  const findSecond = useSecondSlips(idSekolah);
  const pay = computeTakeHomePay(tarif, month);

  // Asks for a name and puts it in the matching list of the month; the amount is then typed in the
  // field that appears for it.
  async function add(kind: 'Pemasukan' | 'Potongan') {
    const name = await askName({
      title: `Tambah Komponen ${kind} Insidentil`,
      placeholder: 'Cth: Bonus Kinerja, Denda Terlambat',
    });
    const list = kind === 'Pemasukan' ? 'customPendapatan' : 'customPotongan';
    // A cancelled prompt leaves the month alone. A name that is already listed keeps its amount:
    // adding a bonus that stands at 50,000 leaves 50,000, while a new name starts at 0.
    if (name) setMonth({ ...month, [list]: { ...month[list], [name]: month[list][name] ?? 0 } });
  }

  const entryOf = useNewEntry();
  async function submit() {
    // The check and the send get this same object, so what was checked is exactly what is issued.
    const slip = { id: entryOf().id, periode, detail: payslipOf(pegawai, tarif, month) };
    const existing = await findSecond(periode, [slip]);
    // Null ends the save before the question is asked. Any other answer is text that is added to
    // the question, and text that is not empty turns the icon into a warning.
    if (existing === null) return;
    const { isConfirmed } = await dialogService.fire({
      icon: existing ? 'warning' : 'question',
      title: 'Proses Slip Gaji?',
      text: `Slip gaji akan diterbitkan dengan status DRAFT untuk periode ${periode}. ${existing}`,
      confirmButtonText: 'Ya, Terbitkan',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    // This has to come before the request, because a refreshed employee may arrive while the
    // answer is still under way.
    setSent(tarif);
    try {
      await issue.mutateAsync([slip]);
    } catch (error) {
      // Any error other than a network one counts as a refusal, so the next press may use the
      // current tariff again. After a network error nobody knows whether the slip was stored, so
      // the tariff stays held.
      if (!isNetworkError(error)) setSent(null);
      // Rethrown so that the panel does not get the success message below.
      throw error;
    }
    return { title: 'Tersimpan!', text: 'Draf Slip Gaji berhasil diterbitkan.', timer: 1500 };
  }

  const adder = (kind: 'Pemasukan' | 'Potongan') => (
    <Button size="sm" icon={Plus} onClick={() => void add(kind)} className="justify-self-start">
      {kind} Insidentil
    </Button>
  );
  // Builds a label and amount pair for a deduction, or false when the amount is 0, so a tariff
  // without BPJS contributes no pair. The minus sign is only drawn; the amounts themselves are
  // positive.
  const taken = (label: string, amount: number, note?: string) =>
    amount > 0 &&
    ([
      <>
        {label} {note && <span className="block text-xs">{note}</span>}
      </>,
      <span key={label} className="whitespace-nowrap">
        - {rupiah(amount)}
      </span>,
    ] as const);

  return (
    <FormPanel
      open
      onClose={onClose}
      size="lg"
      title="Proses Gaji Satuan"
      note={`${nama} • ${jabatan_struktural || 'Pegawai'}`}
      onSave={submit}
      reason={message => `Terjadi kesalahan: ${message}`}
      action="Terbitkan Slip Draf"
      beside={
        <dl className="mr-auto grid w-full grid-cols-3 gap-3 text-sm max-sm:flex-none! sm:w-auto sm:gap-6">
          <Sum label="Total Pendapatan" amount={pay.pendapatan} />
          <Sum label="Total Potongan" amount={pay.potongan} isOut />
          <Sum label="Take Home Pay" amount={pay.thp} strong />
        </dl>
      }
    >
      <FormSection
        title="Data Kehadiran"
        columns={1}
        actions={
          <span className="flex items-center gap-2 text-sm">
            <span className="text-muted max-sm:sr-only">Periode Gaji:</span>
            <MonthField aria-label="Periode Gaji" value={periode} onChange={setPeriode} className="w-42" />
          </span>
        }
      >
        <WorkFields hours={month} onChange={hours => setMonth({ ...month, ...hours })} />
        <p className="text-muted text-sm">
          Jam Tatap Muka Efektif: <b className="text-ink tabular-nums">{pay.jtmEfektif} Jam</b>
        </p>
      </FormSection>
      <div className="grid gap-x-6 border-line border-t pt-4 sm:grid-cols-2">
        <FormSection title="Komponen Pemasukan" columns={1}>
          <Facts
            facts={[
              ['Gaji Pokok', rupiah(tarif.gaji_pokok)],
              [`Honor JTM (${pay.jtmEfektif} x ${rupiah(tarif.tarif_jtm)})`, rupiah(pay.honorJtm)],
            ]}
          />
          <ComponentFields
            components={month.customPendapatan}
            onChange={customPendapatan => setMonth({ ...month, customPendapatan })}
          />
          {adder('Pemasukan')}
        </FormSection>
        <FormSection title="Komponen Potongan" columns={1} className="sm:border-t-0 sm:pt-0">
          <Facts
            facts={[
              taken('Potongan Wajib', tarif.potongan_wajib),
              taken('BPJS Kesehatan/TK', tarif.potongan_bpjs),
              taken('Potongan Kasbon', pay.kasbon, `(Sisa: ${rupiah(tarif.sisa_kasbon)})`),
            ]}
          />
          <ComponentFields
            components={month.customPotongan}
            onChange={customPotongan => setMonth({ ...month, customPotongan })}
          />
          {adder('Potongan')}
        </FormSection>
      </div>
    </FormPanel>
  );
}

/**
 * A total with its label. With isOut, a total of 150,000 is shown with a minus in front, so
 * callers pass deductions as positive numbers.
 */
const Sum = ({
  label,
  amount,
  isOut,
  strong,
}: {
  label: string;
  amount: number;
  isOut?: boolean;
  strong?: boolean;
}) => (
  <div>
    <dt className="text-muted text-xs">{label}</dt>
    <dd>
      {isOut && '- '}
      <Money value={amount} strong={strong} />
    </dd>
  </div>
);
