/*
 * Edits an employee's monthly tariff: base amounts, the advance still owed, and named income and
 * deduction components. The form is derived on each render from three layers: defaults and the
 * offered component names, the stored tariff over them, and what the user has typed on top. Saving
 * sends the whole form. If the save is refused because the advance has changed meanwhile, the new
 * advance is taken into the form and the error is still shown as a failure.
 */
import { useQuery } from '@tanstack/react-query';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { ChangedMeanwhile } from '@/core/backend/writes';
import { AmountField } from '@/ui/AmountField';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { FormSection } from '@/ui/FormSection';
import { SkeletonList } from '@/ui/Skeleton';
import { askName, ComponentFields } from './ComponentFields';
import { type TariffForm, useSaveTariff } from './mutations';
import { type Employee, inColumns } from './payslip';
import { componentNames } from './queries';

interface SetelTarifGajiModalProps {
  idSekolah: string;
  pegawai: Employee;
  onClose: () => void;
}

/**
 * The tariff's plain number fields, so that one helper can draw and write any of them by key.
 */
type BaseAmount = 'gaji_pokok' | 'tarif_jtm' | 'potongan_wajib' | 'potongan_bpjs' | 'sisa_kasbon';

/** What one member of staff earns every month, and owes. */
export function SetelTarifGajiModal({ idSekolah, pegawai, onClose }: SetelTarifGajiModalProps) {
  // A copy of the prop, because a refused save puts a newer advance into it. The save hook gets
  // this copy, so its next call works from the updated tariff.
  const [employee, setEmployee] = useState(pegawai);
  const { tarif } = employee;
  // The panel's save action stays disabled until these names have loaded, so a form without the
  // offered components cannot be saved.
  const names = useQuery(componentNames(idSekolah));
  const save = useSaveTariff(idSekolah, employee);
  // Holds only the parts that were touched. Untouched parts keep following the tariff and the
  // loaded names, which arrive after the first render.
  const [typed, setTyped] = useState<Partial<TariffForm>>({});

  // Offers the school's component names together with the employee's own. The own amounts are
  // spread last and win: if a name is offered and the employee has 500 for it, the form shows 500.
  const offered = (own: TariffForm['komponen_pendapatan'] | undefined, master: readonly string[]) => ({
    ...inColumns({}, master),
    ...own,
  });
  const form: TariffForm = {
    gaji_pokok: tarif?.gaji_pokok ?? 0,
    tarif_jtm: tarif?.tarif_jtm ?? 0,
    potongan_wajib: tarif?.potongan_wajib ?? 0,
    potongan_bpjs: tarif?.potongan_bpjs ?? 0,
    sisa_kasbon: tarif?.sisa_kasbon ?? 0,
    komponen_pendapatan: offered(tarif?.komponen_pendapatan, names.data?.pendapatan ?? []),
    komponen_potongan: offered(tarif?.komponen_potongan, names.data?.potongan ?? []),
    ...typed,
  };
  // Merges at the top level only, so a component list is replaced as a whole and callers must pass
  // the full list, not just the changed entry.
  const change = (part: Partial<TariffForm>) => setTyped({ ...typed, ...part });

  async function add(kind: 'Pemasukan' | 'Potongan') {
    const name = await askName({
      title: `Tambah Komponen ${kind} Khusus`,
      placeholder: 'Cth: Lembur, Hutang Pribadi, dll',
    });
    const list = kind === 'Pemasukan' ? 'komponen_pendapatan' : 'komponen_potongan';
    // Starts from the form's list and not from the typed one, which may not exist yet; otherwise
    // the offered and stored components would drop out. A name already present keeps its amount.
    if (name) change({ [list]: { ...form[list], [name]: form[list][name] ?? 0 } });
  }

  /** Payslips take from the advance while the form is open: the next press rests on what is left. */
  function showAdvance(error: unknown): never {
    // Other failures, and conflicts that say nothing about the advance, pass through with the form
    // untouched.
    if (tarif && error instanceof ChangedMeanwhile && 'sisa_kasbon' in error.now) {
      const { sisa_kasbon } = error.now as Pick<typeof tarif, 'sisa_kasbon'>;
      setEmployee({ ...employee, tarif: { ...tarif, sisa_kasbon } });
      // Both places need the new value, because typed parts lie over the tariff. If the advance
      // was 500,000 and a payslip took 100,000, the field now shows 400,000 even if another figure
      // had been typed there; the other typed parts remain.
      change({ sisa_kasbon });
    }
    // Always rethrows, so submit never reaches its success message after a failed save.
    throw error;
  }

  async function submit() {
    await save.mutateAsync(form).catch(showAdvance);
    return {
      title: 'Berhasil!',
      text: 'Tarif gaji & komponen dinamis berhasil disimpan.',
      timer: 1500,
    };
  }

  // Shows 0 as an empty field with a placeholder, and stores a cleared field as 0.
  const amount = (key: BaseAmount, label: string) => (
    <AmountField
      label={label}
      placeholder="0"
      value={form[key] || null}
      onChange={value => change({ [key]: value ?? 0 })}
    />
  );
  const adder = (kind: 'Pemasukan' | 'Potongan') => (
    <Button size="sm" icon={Plus} onClick={() => void add(kind)}>
      Tambah Khusus
    </Button>
  );

  return (
    <FormPanel
      open
      onClose={onClose}
      size="lg"
      title="Setel Tarif Gaji"
      note={pegawai.nama}
      onSave={submit}
      failure="Gagal Menyimpan"
      action="Simpan Tarif"
      disabled={!names.data}
    >
      <AsyncView
        query={names}
        errorTitle="Daftar komponen gaji belum bisa dimuat"
        loading={<SkeletonList rows={6} />}
      >
        {() => (
          <>
            <FormSection title="Komponen Dasar">
              {amount('gaji_pokok', 'Gaji Pokok')}
              {amount('tarif_jtm', 'Tarif Jam Tatap Muka (JTM)')}
            </FormSection>
            <div className="grid gap-x-6 border-line border-t pt-4 sm:grid-cols-2">
              <FormSection title="Pemasukan Tambahan" columns={1} actions={adder('Pemasukan')}>
                <ComponentFields
                  components={form.komponen_pendapatan}
                  onChange={komponen_pendapatan => change({ komponen_pendapatan })}
                />
                {Object.keys(form.komponen_pendapatan).length === 0 && (
                  <p className="text-muted text-sm">Belum ada pemasukan tambahan.</p>
                )}
              </FormSection>
              <FormSection
                title="Potongan & Beban"
                columns={1}
                actions={adder('Potongan')}
                className="sm:border-t-0 sm:pt-0"
              >
                {amount('potongan_wajib', 'Potongan Wajib')}
                {amount('potongan_bpjs', 'Potongan BPJS')}
                {amount('sisa_kasbon', 'Sisa Kasbon')}
                <ComponentFields
                  components={form.komponen_potongan}
                  onChange={komponen_potongan => change({ komponen_potongan })}
                />
              </FormSection>
            </div>
            <p className="mt-4 text-muted text-sm">
              Nilai 0 (Nol) pada Pemasukan/Potongan Dinamis akan otomatis dihapus saat disimpan untuk
              menghemat ruang.
            </p>
          </>
        )}
      </AsyncView>
    </FormPanel>
  );
}
