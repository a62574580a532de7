/*
 * Lets a school edit its attendance rules on two tabs and store them with one button. The school
 * comes from the session, its stored rules from a query, and the form is mounted once they have
 * loaded. From then on the form lives in local state: both tabs send partial changes to the same
 * object, so switching tabs loses nothing. Saving checks the whole form, sends it along with the
 * last known stored rules, and takes the answer as the new basis.
 */
import { useQuery } from '@tanstack/react-query';
import { Save } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { usePlace } from '@/core/app/usePlace';
import { changedFields } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';
import { useSession } from '@/core/session/useSession';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonCard } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import type { AttendanceSettings } from '../shared/attendanceSettings';
import { LocationRules } from './LocationRules';
import { attendanceForm, saveAbsensiSettings, withDefaults } from './queries';
import { checkForm, type SettingsForm } from './settingsForm';
import { TimeRules } from './TimeRules';

export function PengaturanAbsensi() {
  const user = useSession();
  // Without a session nothing is rendered, so no query starts without a school's id.
  return user && <SchoolRules idSekolah={user.id_sekolah} />;
}

function SchoolRules({ idSekolah }: { idSekolah: string }) {
  const stored = useQuery(attendanceForm(idSekolah));
  return (
    <div className="mx-auto max-w-3xl space-y-4 px-4 pt-[calc(var(--safe-top)+0.75rem)] [--page-end:var(--safe-bottom)] sm:px-6 lg:pt-5">
      <PageHeader title="Pengaturan Absensi" note="Sistem & Keamanan PWA" back="/absensi" />
      <AsyncView query={stored} loading={<SkeletonCard />} errorTitle="Pengaturan belum bisa dimuat">
        {settings => <Rules idSekolah={idSekolah} settings={settings} />}
      </AsyncView>
    </div>
  );
}

const TABS = [
  { value: 'lokasi', label: 'Lokasi & Anti-Kecurangan' },
  { value: 'waktu', label: 'Waktu & Kedisiplinan' },
] as const;

function Rules({ idSekolah, settings }: { idSekolah: string; settings: Partial<AttendanceSettings> }) {
  // Kept apart from the form and still without defaults: a save compares against this, so a
  // default that is on show but not stored yet counts as a difference.
  const [stored, setStored] = useState(settings);
  const [form, setForm] = useState<SettingsForm>(() => withDefaults(settings));
  const [tab, setTab] = usePlace<(typeof TABS)[number]['value']>('tab', 'lokasi');
  const [isSaving, setSaving] = useState(false);
  const [isChanged, setChanged] = useState(false);
  const change = (part: Partial<SettingsForm>) => {
    // Merges into the latest state, not the rendered one, so two changes in quick succession both
    // survive.
    setForm(before => ({ ...before, ...part }));
    setChanged(true);
  };

  // Throughout one run, form stays as it was at the click. If the tolerance was 15 then and
  // becomes 20 while the request is under way, 15 is sent and 20 stays in the field.
  async function save() {
    const checked = checkForm(form);
    // A string from checkForm is the message to show. Leaving here, before the busy state is set,
    // means there is nothing to undo.
    if (typeof checked === 'string') return void dialogService.fire('Periksa Isian', checked, 'warning');
    setSaving(true);
    try {
      const now = await saveAbsensiSettings(idSekolah, stored, checked);
      // The next save has to compare with what is stored now, not with what was loaded at the
      // opening.
      setStored(now);
      // What was changed while the save was on its way waits for the next one.
      setForm(current => ({ ...now, ...changedFields(form, current) }));
      setChanged(false);
      void dialogService.fire(
        'Berhasil Disimpan!',
        'Pengaturan absensi guru telah diperbarui secara global.',
        'success',
      );
    } catch (error) {
      void dialogService.fire('Error', `Gagal menyimpan pengaturan: ${messageOf(error)}`, 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <>
      <Tabs tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'lokasi' ? (
          <LocationRules form={form} onChange={change} />
        ) : (
          <TimeRules form={form} onChange={change} />
        )}
      </Tabs>
      <ActionBar>
        <Button
          variant={isChanged ? 'primary' : 'quiet'}
          size="lg"
          wide
          icon={Save}
          busy={isSaving}
          onClick={() => void save()}
          className="mb-[calc(var(--safe-bottom)+0.75rem)]"
        >
          SIMPAN
        </Button>
      </ActionBar>
    </>
  );
}
