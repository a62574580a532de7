import { type ComponentProps, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';

interface FormPanelProps
  extends Pick<ComponentProps<typeof Panel>, 'open' | 'title' | 'note' | 'size' | 'children'> {
  onClose: () => void;
  /** The words on the button that saves. */
  action?: string;
  disabled?: boolean;
  /** Stores the form and answers what to report; without an answer the form stays open, as it does after a failure. */
  onSave: () => Promise<{ title: string; text?: string } | undefined>;
}

/** A form that keeps all that was typed until it is stored. */
export function FormPanel({ onClose, action = 'Simpan', disabled, onSave, ...panel }: FormPanelProps) {
  const [isSaving, setSaving] = useState(false);

  async function save() {
    if (isSaving || disabled) return;
    setSaving(true);
    try {
      const done = await onSave();
      if (!done) return;
      onClose();
      dialogService.toast(done.title, 'success', done.text);
    } catch (error) {
      void dialogService.fire('Error', messageOf(error) || 'Gagal menyimpan data.', 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      {...panel}
      onClose={onClose}
      onSubmit={save}
      dismissible={!isSaving}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" busy={isSaving} disabled={disabled}>
            {isSaving ? 'Menyimpan...' : action}
          </Button>
        </>
      }
    />
  );
}
