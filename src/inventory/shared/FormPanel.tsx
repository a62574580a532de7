import { type ComponentProps, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import type { Icon } from '@/ui/icon';
import { Panel } from '@/ui/Panel';

interface FormPanelProps extends Pick<ComponentProps<typeof Panel>, 'title' | 'note' | 'size' | 'children'> {
  onClose: () => void;
  /** The words on the button that saves, and while it does. */
  action: string;
  busyAction?: string;
  icon?: Icon;
  disabled?: boolean;
  /** Stores the form and answers what to report; without an answer the form stays open, as it does after a failure. */
  onSave: () => Promise<readonly [title: string, text: string] | undefined>;
}

/** A form of the inventory: open while it is mounted, and it keeps all that was typed until that is stored. */
export function FormPanel({
  onClose,
  action,
  busyAction = 'Menyimpan...',
  icon,
  disabled,
  onSave,
  ...panel
}: FormPanelProps) {
  const [isSaving, setSaving] = useState(false);

  async function save() {
    if (isSaving || disabled) return;
    setSaving(true);
    try {
      const done = await onSave();
      if (!done) return;
      onClose();
      dialogService.toast(done[0], 'success', done[1]);
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      {...panel}
      open
      onClose={onClose}
      dismissible={!isSaving}
      onSubmit={save}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" icon={icon} busy={isSaving} disabled={disabled}>
            {isSaving ? busyAction : action}
          </Button>
        </>
      }
    />
  );
}
