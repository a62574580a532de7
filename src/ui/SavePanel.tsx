import type { ComponentProps, ReactNode } from 'react';
import { Button } from './Button';
import type { Icon } from './icon';
import { Panel } from './Panel';

interface SavePanelProps extends Omit<ComponentProps<typeof Panel>, 'footer' | 'onSubmit' | 'dismissible'> {
  onSave: () => unknown;
  isSaving?: boolean;
  /** The words on the button that saves, and while it does. */
  action?: string;
  busyAction?: string;
  icon?: Icon;
  /** The words on the button that leaves it. */
  cancel?: string;
  /** Nothing can be saved yet. */
  disabled?: boolean;
  /** Before the buttons: sums, a last hint. */
  beside?: ReactNode;
}

/** A panel that saves what was typed into it; nothing closes it meanwhile. */
export function SavePanel({
  onSave,
  isSaving,
  action = 'Simpan',
  busyAction = 'Menyimpan...',
  icon,
  cancel = 'Batal',
  disabled,
  beside,
  ...panel
}: SavePanelProps) {
  return (
    <Panel
      {...panel}
      dismissible={!isSaving}
      onSubmit={() => isSaving || disabled || onSave()}
      footer={
        <>
          {beside}
          <Button disabled={isSaving} onClick={panel.onClose}>
            {cancel}
          </Button>
          <Button type="submit" variant="primary" icon={icon} busy={isSaving} disabled={disabled}>
            {isSaving ? busyAction : action}
          </Button>
        </>
      }
    />
  );
}
