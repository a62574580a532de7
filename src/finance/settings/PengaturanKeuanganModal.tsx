/*
 * Loads the finance settings, lets the tabs edit them and saves them together. The first reading
 * is kept in `opened`, changes gather in `typed`, and the tabs are given the two laid over each
 * other as `form`. The gateway tab stands apart: it gets only the school's id, and the panel
 * offers no save action while it is shown.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { AsyncView } from '@/ui/AsyncView';
import { SkeletonList } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { CategoriesTab } from './CategoriesTab';
import { LetterheadTab } from './LetterheadTab';
import { PaymentGatewaySettingsTab } from './PaymentGatewaySettingsTab';
import { PayrollTab } from './PayrollTab';
import { SystemTab } from './SystemTab';
import { refusalOf, type SettingsForm, settingsForm, useSaveSettings } from './settingsForm';
import { useFresh } from './useFresh';

/**
 * Apart from 'gateway', each value must also be a key of `views` below, where the content of the
 * open tab is looked up.
 */
const TABS = [
  { value: 'kategori', label: 'Kategori Tagihan' },
  { value: 'sistem', label: 'Dompet & Sistem' },
  { value: 'kop_surat', label: 'Kop Kuitansi' },
  { value: 'penggajian', label: 'Master Penggajian' },
  { value: 'gateway', label: 'QRIS & Payment Gateway' },
] as const;
type SettingsTab = (typeof TABS)[number]['value'];

export interface SettingsTabProps {
  form: SettingsForm;
  /**
   * Merged at the top level only, so a nested value such as `kop` has to be passed whole.
   */
  onChange: (part: Partial<SettingsForm>) => void;
}

interface PengaturanKeuanganModalProps {
  idSekolah: string;
  onClose: () => void;
  onSuccess: () => void;
}

/** The finance settings of a school. One save serves the first four tabs; payments are stored card by card. */
export function PengaturanKeuanganModal({ idSekolah, onClose, onSuccess }: PengaturanKeuanganModalProps) {
  const settings = useFresh(useQuery(settingsForm(idSekolah)));
  /** What the form is filled from: a later reading would pass a colleague's change off as one's own. */
  const [opened, setOpened] = useState(settings.data);
  // Set while rendering, so React renders again at once with the data. The check for `opened` lets
  // this happen just once; without it every new reading would replace the basis of the form.
  if (!opened && settings.data) setOpened(settings.data);
  const [tab, setTab] = useState<SettingsTab>('kategori');
  /** Once opened, its cards keep what was typed into them while another tab is looked at. */
  const [hasGateway, setGateway] = useState(false);
  // The check for `hasGateway` is needed here, since setting state on every render would never
  // come to an end.
  if (tab === 'gateway' && !hasGateway) setGateway(true);
  // Holds only the fields that were touched. A single entry is enough to make `closesByButton`
  // true, even if its value was typed back to what it was.
  const [typed, setTyped] = useState<Partial<SettingsForm>>({});
  const before = opened?.form;
  const form = before && { ...before, ...typed };
  // `before` is undefined until the settings are loaded. `submit` returns early without a form, so
  // no save starts in that time.
  const save = useSaveSettings(idSekolah, before!);
  const onChange = (part: Partial<SettingsForm>) => setTyped(now => ({ ...now, ...part }));

  async function submit() {
    if (!form) return;
    const refusal = refusalOf(form);
    if (refusal) return void dialogService.fire('Error', refusal, 'error');
    // If this rejects, the error goes on to the caller, and neither `onSuccess` nor the success
    // text is reached.
    await save.mutateAsync(form);
    onSuccess();
    return { title: 'Tersimpan', text: 'Pengaturan Keuangan berhasil diperbarui!' };
  }

  // `form` exists only when `opened` does, which is what makes `opened!` hold.
  const views = form && {
    kategori: <CategoriesTab form={form} onChange={onChange} levels={opened!.levels} />,
    sistem: <SystemTab form={form} onChange={onChange} />,
    kop_surat: <LetterheadTab form={form} onChange={onChange} />,
    penggajian: <PayrollTab form={form} onChange={onChange} />,
  };
  return (
    <FormPanel
      onClose={onClose}
      closesByButton={Object.keys(typed).length > 0}
      size="xl"
      title="Pengaturan Keuangan"
      note="Konfigurasi Tagihan & Dompet"
      onSave={submit}
      failure="Error"
      action={tab === 'gateway' ? null : 'Simpan'}
      disabled={!form}
    >
      {/* One height for all tabs, with or without the buttons below. */}
      <div className={tab === 'gateway' ? 'sm:h-[calc(70vh+3.75rem)]' : 'sm:h-[70vh]'}>
        <Tabs value={tab} onChange={setTab} tabs={TABS}>
          {hasGateway && (
            <div hidden={tab !== 'gateway'}>
              <PaymentGatewaySettingsTab idSekolah={idSekolah} />
            </div>
          )}
          {tab !== 'gateway' && (
            <AsyncView
              query={settings}
              errorTitle="Pengaturan belum bisa dimuat"
              loading={<SkeletonList rows={8} />}
            >
              {() => views?.[tab]}
            </AsyncView>
          )}
        </Tabs>
      </div>
    </FormPanel>
  );
}
