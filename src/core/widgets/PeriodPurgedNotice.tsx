import { Archive } from 'lucide-react';
import type { ReactNode } from 'react';
import { EmptyState } from '@/ui/EmptyState';
import { PeriodPurged } from '../lib/schoolPeriods';

/** Stands where a screen would otherwise draw conclusions from a semester whose daily rows are gone. */
export function PeriodPurgedNotice({ action, className }: { action?: ReactNode; className?: string }) {
  return (
    <EmptyState
      icon={Archive}
      title="Semester ini sudah diarsipkan"
      text={new PeriodPurged().message}
      action={action}
      className={className}
    />
  );
}
