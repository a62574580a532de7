import type { ReactNode } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';
import { SavePanel } from '@/ui/SavePanel';

const BAND = {
  in: 'bg-good-soft text-good',
  out: 'bg-trouble-soft text-trouble',
  across: 'bg-info-soft text-info',
  back: 'bg-attention-soft text-attention',
};

interface EntryPanelProps {
  title: string;
  note: string;
  /** What the entry does to the money; the band keeps people from filling in the wrong form. */
  way: keyof typeof BAND;
  icon: Icon;
  /** Says so in words. */
  direction: ReactNode;
  save: string;
  /** What is being done, while it is. */
  busy?: string | false;
  disabled?: boolean;
  onSave: () => void;
  onClose: () => void;
  children: ReactNode;
}

/** The frame of everything that is entered into the cash book. Only its buttons close it. */
export function EntryPanel({
  title,
  note,
  way,
  icon: IconPart,
  direction,
  save,
  busy,
  disabled,
  onSave,
  onClose,
  children,
}: EntryPanelProps) {
  return (
    <SavePanel
      open
      closesByButton
      onClose={onClose}
      title={title}
      note={note}
      onSave={onSave}
      isSaving={Boolean(busy)}
      action={save}
      busyAction={busy || save}
      disabled={disabled}
    >
      <div className="space-y-4">
        <div
          className={cx(
            '-mx-4 flex items-start gap-2.5 px-4 py-2.5 text-sm leading-snug sm:-mx-6 sm:px-6',
            BAND[way],
          )}
        >
          <IconPart className="mt-px size-4.5 shrink-0" aria-hidden />
          <p className="min-w-0">{direction}</p>
        </div>
        {children}
      </div>
    </SavePanel>
  );
}

/** Refuses what was filled in; it stays. */
export const refuse = (text: string): void => void dialogService.fire('Validasi', text, 'warning');

export const reportFailure = (what: string, error: unknown): void => {
  console.error(error);
  void dialogService.fire('Gagal', `Terjadi kesalahan saat ${what}: ${messageOf(error)}`, 'error');
};
