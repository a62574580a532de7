import { type ComponentProps, useState } from 'react';
import { Button } from '@/ui/Button';
import type { Icon } from '@/ui/icon';
import { Panel } from '@/ui/Panel';
import { messageOf } from '../lib/text';
import { dialogService } from './dialogService';

interface FormPanelProps extends Pick<ComponentProps<typeof Panel>, 'title' | 'note' | 'size' | 'children'> {
  /** Only for a panel that stays mounted while it is closed. */
  open?: boolean;
  onClose: () => void;
  /** The words on the button that saves, and while it does. */
  action?: string;
  busyAction?: string;
  icon?: Icon;
  disabled?: boolean;
  /**
   * Stores the form and answers what to report. Without an answer the form stays open, as it does after a failure,
   * unless it was closed on the way.
   */
  onSave: () => Promise<{ title: string; text?: string } | undefined> | Promise<void>;
  /** Above the reason why it could not be stored. */
  failure?: string;
}

/** A form that keeps all that was typed until it is stored; nothing closes it meanwhile. */
export function FormPanel(props: FormPanelProps) {
  const { open = true, onClose, onSave, disabled, icon, failure = 'Gagal', ...rest } = props;
  const { action = 'Simpan', busyAction = 'Menyimpan...', ...panel } = rest;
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
      void dialogService.fire(failure, messageOf(error) || 'Gagal menyimpan data.', 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      {...panel}
      open={open}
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
