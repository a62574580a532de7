import type { ReactNode } from 'react';
import { Card } from '@/ui/Card';

interface StepProps {
  number: number;
  title: string;
  note?: string;
  children: ReactNode;
}

/** One of the few steps of a form that people fill in standing, on a phone. */
export function Step({ number, title, note, children }: StepProps) {
  return (
    <Card
      title={
        <span className="flex items-center gap-2.5">
          <span
            aria-hidden
            className="grid size-6 shrink-0 place-items-center rounded-full bg-accent-soft font-semibold text-accent-strong text-sm"
          >
            {number}
          </span>
          {title}
        </span>
      }
      note={note}
    >
      <div className="space-y-4">{children}</div>
    </Card>
  );
}
