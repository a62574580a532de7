import { type ComponentProps, type ReactNode, useState } from 'react';
import { Button } from '@/ui/Button';
import type { Icon } from '@/ui/icon';
import { Panel } from '@/ui/Panel';
import { messageOf } from '../lib/text';
import { usePeriodHold } from '../lib/usePeriod';
import { dialogService } from './dialogService';
import type { DialogOptions } from './dialogStore';

interface FormPanelProps
  extends Omit<ComponentProps<typeof Panel>, 'open' | 'footer' | 'onSubmit' | 'dismissible'> {
  /** Only for a panel that stays mounted while it is closed. */
  open?: boolean;
  /**
   * Stores the form and answers what to report: in a toast, unless that is refused by `toast: false`. Without an answer
   * the form stays open, as it does after a failure, unless it was closed on the way.
   */
  onSave: () => Promise<DialogOptions | undefined> | Promise<void>;
  /** Above the reason why it could not be stored. */
  failure?: string;
  /** Puts the reason into words; it is empty when the failure has none. */
  reason?: (message: string) => string;
  /** The words on the button that saves, and while it does; null leaves the buttons out while nothing can be saved. */
  action?: string | null;
  busyAction?: string;
  icon?: Icon;
  /** The words on the button that leaves it; null for one large button, pressed while standing. */
  cancel?: string | null;
  /** Nothing can be saved yet. */
  disabled?: boolean;
  /** Before the buttons: sums, a last hint. */
  beside?: ReactNode;
}

const TOAST = { toast: true, position: 'top-end', timer: 3000 } as const;

/**
 * A form that keeps all that was typed until it is stored, and tells how that went. Nothing closes it meanwhile, and a
 * second press stores nothing.
 */
export function FormPanel({
  open = true,
  onSave,
  failure = 'Gagal',
  reason = message => message || 'Gagal menyimpan data.',
  action = 'Simpan',
  busyAction = 'Menyimpan...',
  icon,
  cancel = 'Batal',
  disabled,
  beside,
  ...panel
}: FormPanelProps) {
  const [isSaving, setSaving] = useState(false);
  usePeriodHold(open);

  async function save() {
    if (isSaving || disabled || action === null) return;
    setSaving(true);
    try {
      const done = await onSave();
      if (!done) return;
      panel.onClose();
      void dialogService.fire({ icon: 'success', ...(done.toast !== false && TOAST), ...done });
    } catch (error) {
      console.error(error);
      void dialogService.fire(failure, reason(messageOf(error)), 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      {...panel}
      open={open}
      dismissible={!isSaving}
      onSubmit={() => void save()}
      footer={
        action !== null && (
          <>
            {beside}
            {cancel !== null && (
              <Button disabled={isSaving} onClick={panel.onClose}>
                {cancel}
              </Button>
            )}
            <Button
              type="submit"
              variant="primary"
              size={cancel === null ? 'lg' : 'md'}
              icon={icon}
              busy={isSaving}
              disabled={disabled}
            >
              {isSaving ? busyAction : action}
            </Button>
          </>
        )
      }
    />
  );
}
