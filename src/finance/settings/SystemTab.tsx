import { FormSection } from '@/ui/FormSection';
import { Switch } from '@/ui/Switch';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { SettingsTabProps } from './PengaturanKeuanganModal';

/** Wallets, work units, the school's name and words, and how strict the budget is. */
export const SystemTab = ({ form, onChange }: SettingsTabProps) => (
  <div>
    <div className="mb-5 grid gap-x-6 sm:grid-cols-2">
      <FormSection title="Pengaturan Dompet Kas" columns={1}>
        <TextArea
          label="Daftar Dompet (Pisahkan dengan koma)"
          hint="Daftar ini akan muncul sebagai opsi Metode Bayar saat kasir melakukan transaksi penerimaan atau pengeluaran."
          rows={2}
          value={form.dompet}
          onChange={dompet => onChange({ dompet })}
        />
      </FormSection>
      <FormSection
        title="Pengaturan Unit Kerja (Cost Center)"
        columns={1}
        className="max-sm:mt-5 sm:border-t-0 sm:pt-0"
      >
        <TextArea
          label="Daftar Unit Kerja (Pisahkan dengan koma)"
          placeholder="Contoh: Umum, Kesiswaan, Kurikulum, Sarpras"
          hint="Unit Kerja digunakan untuk memecah jatah anggaran RKAS dan sistem approval pengajuan dana BKU."
          rows={2}
          value={form.unitKerja}
          onChange={unitKerja => onChange({ unitKerja })}
        />
      </FormSection>
    </div>
    <FormSection className="border-t! pt-4!" title="Istilah & Terminologi">
      <TextField
        label="Nama Sekolah / Instansi"
        value={form.namaSekolah}
        onChange={namaSekolah => onChange({ namaSekolah })}
      />
      <TextField
        label="Sebutkan Istilah SPP"
        placeholder="Contoh: SPP / Syahriyah / Infaq"
        value={form.sebutanSpp}
        onChange={sebutanSpp => onChange({ sebutanSpp })}
      />
    </FormSection>
    <div className="border-line border-t pt-3">
      <Switch
        label="Hard Budget Lock"
        hint="Tolak transaksi pengeluaran (BKU) jika melebihi plafon RAPBS/RKAS."
        checked={form.budgetLock}
        onChange={budgetLock => onChange({ budgetLock })}
      />
    </div>
  </div>
);
