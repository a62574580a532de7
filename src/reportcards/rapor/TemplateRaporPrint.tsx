import { Panel } from '@/ui/Panel';
import type { RaporRequest } from './loadRaporData';

export interface TemplateRaporPrintProps extends RaporRequest {
  onClose: () => void;
}

/** The print preview of report cards: one card for each student. */
export function TemplateRaporPrint({ students, kurikulum, onClose }: TemplateRaporPrintProps) {
  if (students.length === 0) return null;
  return (
    <Panel open size="full" title={`Cetak E-Raport (${kurikulum})`} onClose={onClose}>
      {students.map(({ nis, nama }) => (
        <p key={nis}>{nama}</p>
      ))}
    </Panel>
  );
}
