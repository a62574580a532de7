import type { ComponentProps } from 'react';
import { Button } from '@/ui/Button';
import type { Icon } from '@/ui/icon';
import { Panel } from '@/ui/Panel';

interface FormPanelProps extends Pick<ComponentProps<typeof Panel>, 'title' | 'note' | 'size' | 'children'> {
  isOpen: boolean;
  onClose: () => void;
  onSave: () => void;
  isSaving: boolean;
  /** The words on the button that saves, and while it does. */
  action: string;
  busyAction?: string;
  icon?: Icon;
}

/** A dialog that saves what was typed into it; nothing closes it meanwhile. */
export function FormPanel({
  isOpen,
  onClose,
  onSave,
  isSaving,
  action,
  busyAction = action,
  icon,
  ...panel
}: FormPanelProps) {
  return (
    <Panel
      {...panel}
      open={isOpen}
      onClose={onClose}
      dismissible={!isSaving}
      onSubmit={onSave}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" icon={icon} busy={isSaving}>
            {isSaving ? busyAction : action}
          </Button>
        </>
      }
    />
  );
}
