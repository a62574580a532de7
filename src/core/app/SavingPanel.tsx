import { type ComponentProps, useState } from 'react';
import { FormPanel } from '@/ui/FormPanel';
import { messageOf } from '../lib/text';
import { dialogService } from './dialogService';

interface SavingPanelProps extends Omit<ComponentProps<typeof FormPanel>, 'onSave' | 'isSaving'> {
  /** Stores the form and answers what to report; without an answer the form stays open, as it does after a failure. */
  onSave: () => Promise<{ title: string; text?: string } | undefined>;
}

/** A form that stores itself and says how that went; it keeps all that was typed until it is stored. */
export function SavingPanel({ onSave, ...panel }: SavingPanelProps) {
  const [isSaving, setSaving] = useState(false);

  async function save() {
    setSaving(true);
    try {
      const done = await onSave();
      if (!done) return;
      panel.onClose();
      dialogService.toast(done.title, 'success', done.text);
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error) || 'Gagal menyimpan data.', 'error');
    } finally {
      setSaving(false);
    }
  }

  return <FormPanel {...panel} isSaving={isSaving} onSave={save} />;
}
