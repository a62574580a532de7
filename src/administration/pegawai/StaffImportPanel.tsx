/*
 * Draws the panel that accompanies an import through its phases, working only from the state it is
 * given. It asks before writing, shows a progress bar while rows are written and ends with the
 * number stored. Refused rows are listed below in whichever phase there are some. The buttons only
 * call back, so the import itself runs elsewhere.
 */
import { Button } from '@/ui/Button';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { Progress } from '@/ui/Progress';
import { useLast } from '@/ui/useLast';
import type { StaffImport } from './useStaffImport';

interface StaffImportPanelProps {
  /**
   * Null closes the panel.
   */
  state: StaffImport | null;
  onProceed: () => void;
  onClose: () => void;
}

/** How an import goes: which rows stay out and why, and how far it has come. */
export function StaffImportPanel({ state, onProceed, onClose }: StaffImportPanelProps) {
  // The content is drawn from this value but the open flag from state itself, so the panel still
  // has something to show while it closes after state has turned null.
  const shown = useLast(state);
  if (!shown) return null;
  // With a total of 0 in the asking phase there is nothing to import: the proceed button is left
  // out and the other one reads Tutup instead of Batal. During writing the footer disappears and
  // the panel cannot be dismissed.
  const { phase, total, done, refused } = shown;
  // In the done phase, 37 stored of 40 reads "37 dari 40" in the milder tone; 0 stored switches
  // the notice to trouble.
  return (
    <Panel
      open={state !== null}
      onClose={onClose}
      title="Impor Data Pegawai"
      dismissible={phase !== 'writing'}
      footer={
        phase !== 'writing' && (
          <>
            <Button onClick={onClose}>{phase === 'asking' && total > 0 ? 'Batal' : 'Tutup'}</Button>
            {phase === 'asking' && total > 0 && (
              <Button variant="primary" onClick={onProceed}>
                Impor {total} Pegawai
              </Button>
            )}
          </>
        )
      }
    >
      <div className="space-y-4">
        {phase === 'writing' && (
          <Progress label="Mengimpor..." value={done} max={total} figure={`${done} dari ${total}`} />
        )}
        {phase === 'done' && (
          <Notice tone={done > 0 ? 'attention' : 'trouble'}>
            {done} dari {total} pegawai tersimpan. Setelah diperbaiki, file yang sama dapat diimpor lagi.
          </Notice>
        )}
        {refused.length > 0 && (
          <section>
            <h3 className="mb-2 font-semibold text-sm">{refused.length} baris tidak diimpor</h3>
            <ul className="divide-y divide-line rounded-card border border-line text-sm">
              {refused.map(({ row, nama, reason }) => (
                <li key={row} className="flex gap-3 px-3 py-2">
                  <span className="w-16 shrink-0 text-muted tabular-nums">Baris {row}</span>
                  <span className="min-w-0">
                    {nama && <b className="block font-medium">{nama}</b>}
                    {reason}
                  </span>
                </li>
              ))}
            </ul>
          </section>
        )}
      </div>
    </Panel>
  );
}
