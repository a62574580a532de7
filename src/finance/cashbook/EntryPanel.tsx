import type { ComponentProps, ReactNode } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';

const BAND = {
  in: 'bg-good-soft text-good',
  out: 'bg-trouble-soft text-trouble',
  across: 'bg-info-soft text-info',
  back: 'bg-attention-soft text-attention',
};

interface EntryPanelProps extends ComponentProps<typeof FormPanel> {
  /** What the entry does to the money; the band keeps people from filling in the wrong form. */
  way: keyof typeof BAND;
  mark: Icon;
  /** Says so in words. */
  direction: ReactNode;
  /** What could not be done: "menyimpan data". */
  work: string;
}

/** The frame of everything that is entered into the cash book. Only its buttons close it. */
export function EntryPanel({ way, mark: Mark, direction, work, children, ...form }: EntryPanelProps) {
  return (
    <FormPanel {...form} closesByButton reason={message => `Terjadi kesalahan saat ${work}: ${message}`}>
      <div className="space-y-4">
        <div
          className={cx(
            '-mx-4 flex items-start gap-2.5 px-4 py-2.5 text-sm leading-snug sm:-mx-6 sm:px-6',
            BAND[way],
          )}
        >
          <Mark className="mt-px size-4.5 shrink-0" aria-hidden />
          <p className="min-w-0">{direction}</p>
        </div>
        {children}
      </div>
    </FormPanel>
  );
}

/** Refuses what was filled in; it stays. */
export const refuse = (text: string): undefined => void dialogService.fire('Validasi', text, 'warning');
