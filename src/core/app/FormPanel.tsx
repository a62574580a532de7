import { type ComponentProps, useState } from 'react';
import { SavePanel } from '@/ui/SavePanel';
import { messageOf } from '../lib/text';
import { usePeriodHold } from '../lib/usePeriod';
import { dialogService } from './dialogService';

interface FormPanelProps extends Omit<ComponentProps<typeof SavePanel>, 'open' | 'onSave' | 'isSaving'> {
  /** Only for a panel that stays mounted while it is closed. */
  open?: boolean;
  /**
   * Stores the form and answers what to report. Without an answer the form stays open, as it does after a failure,
   * unless it was closed on the way.
   */
  onSave: () => Promise<{ title: string; text?: string } | undefined> | Promise<void>;
  /** Above the reason why it could not be stored. */
  failure?: string;
}

/** A form that keeps all that was typed until it is stored, and tells how that went. */
export function FormPanel({ open = true, onSave, failure = 'Gagal', ...panel }: FormPanelProps) {
  const [isSaving, setSaving] = useState(false);
  usePeriodHold(open);

  async function save() {
    setSaving(true);
    try {
      const done = await onSave();
      if (!done) return;
      panel.onClose();
      dialogService.toast(done.title, 'success', done.text);
    } catch (error) {
      void dialogService.fire(failure, messageOf(error) || 'Gagal menyimpan data.', 'error');
    } finally {
      setSaving(false);
    }
  }

  return <SavePanel {...panel} open={open} isSaving={isSaving} onSave={save} />;
}
