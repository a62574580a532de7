/*
 * Draws a bar fixed to the bottom of narrow screens, whose three buttons only call the callbacks
 * they are given; it keeps no state. The unsynced count colours the last button and goes to the
 * mark on its icon. LjkScannerPage looks for the class exam-bar to widen its bottom padding, so
 * renaming it would leave content behind the bar.
 */
import { BookCheck, FilePlus2, ScanLine } from 'lucide-react';
import { CountMark } from '@/ui/CountMark';
import { cx } from '@/ui/cx';

interface ExamBarProps {
  /**
   * Zero only mutes the colour of the send button, which stays pressable.
   */
  unsynced: number;
  onCreate: () => void;
  onScan: () => void;
  onSend: () => void;
}

/**
 * The round scan icon is placed absolutely and needs the "relative" here to hang on its own
 * button.
 */
const SLOT =
  'relative flex h-16 flex-1 flex-col items-center justify-center gap-1 font-semibold text-xs outline-offset-[-4px]';

/** On phones the three steps of every exam lie within the thumb's reach. */
export function ExamBar({ unsynced, onCreate, onScan, onSend }: ExamBarProps) {
  // The nav spans the whole width but lets taps through; only the card inside takes them, so the
  // page beside it stays usable.
  return (
    <nav
      aria-label="Ujian LJK"
      className="exam-bar pointer-events-none fixed inset-x-0 bottom-0 z-bar px-3 pb-[calc(var(--ljk-safe-bottom)+0.75rem)] md:hidden print:hidden"
    >
      <div className="pointer-events-auto mx-auto flex max-w-md rounded-panel border border-line bg-card shadow-float">
        <button type="button" onClick={onCreate} className={cx(SLOT, 'text-muted')}>
          <FilePlus2 className="size-5.5" aria-hidden />
          Paket Baru
        </button>
        <button type="button" aria-label="Scan LJK" title="Scan LJK" onClick={onScan} className={SLOT}>
          <span className="absolute -top-5 grid size-15 place-items-center rounded-full border-4 border-page bg-accent text-white">
            <ScanLine className="size-6.5" aria-hidden />
          </span>
          <span className="mt-8 text-accent-strong">Scan</span>
        </button>
        <button
          type="button"
          onClick={onSend}
          className={cx(SLOT, unsynced > 0 ? 'text-good' : 'text-muted')}
        >
          <span className="relative">
            <BookCheck className="size-5.5" aria-hidden />
            <CountMark count={unsynced} className="-top-2 -right-2.5" />
          </span>
          Kirim Nilai
        </button>
      </div>
    </nav>
  );
}
