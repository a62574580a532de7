/*
 * Shows the students without a mark as a pile of cards and hands each swipe or undo to the parent.
 * The deck keeps no state of its own: deckOf works out from the roll and the marks who is on top,
 * who lies beneath and whose mark can be taken back, so it moves on only once the parent passes in
 * changed marks. Each card is keyed by the student number, so a new student starts with a fresh
 * SwipeCard. With nobody left, a closing panel replaces the pile and still offers the undo.
 */
import { CircleCheck, Undo2 } from 'lucide-react';
import type { AttendanceStatus } from '@/core/lib/attendance';
import { Avatar } from '@/ui/Avatar';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';
import { deckOf, type Marks } from './marks';
import type { RollStudent } from './RollList';
import { SwipeCard } from './SwipeCard';

interface SwipeDeckProps {
  roll: readonly RollStudent[];
  marks: Marks;
  /**
   * The parent has to put the status into `marks`, otherwise the same card stays on top.
   */
  onMark: (nis: string, status: AttendanceStatus) => void;
  onUndo: (nis: string) => void;
}

/** One student after the other, for one thumb. */
export function SwipeDeck({ roll, marks, onMark, onUndo }: SwipeDeckProps) {
  // With A, B and C on the roll and only A marked, B is on top, C beneath and A is the one to take
  // back. An empty roll gives three times undefined, which shows the closing panel without an
  // undo.
  const { current, next, previous } = deckOf(roll, marks);
  // Stays undefined while nobody stands before the top card, and both undo buttons are then left
  // out.
  const undo = previous && (() => onUndo(previous.nis));
  return (
    // A card that flies off must not make the page wider.
    <div className="-mx-4 relative min-h-48 flex-1 overflow-clip">
      {current ? (
        <div className="absolute inset-x-4 top-1 bottom-4">
          {next && (
            <div
              aria-hidden
              className="absolute inset-0 flex translate-y-3 scale-95 flex-col items-center justify-center rounded-panel border border-edge/60 bg-sunken p-5 text-center text-muted grayscale"
            >
              <Avatar name={next.nama} size="lg" />
              <p className="mt-3 text-balance font-semibold text-lg uppercase">{next.nama}</p>
            </div>
          )}
          <SwipeCard key={current.nis} student={current} onSwipe={status => onMark(current.nis, status)} />
          {undo && (
            <IconButton
              icon={Undo2}
              label="Undo / Batalkan Swipe Terakhir"
              variant="quiet"
              onClick={undo}
              className="absolute top-3 right-3 rounded-full"
            />
          )}
        </div>
      ) : (
        <div className="absolute inset-x-4 top-1 bottom-4 flex flex-col items-center justify-center rounded-panel border border-line bg-card text-center">
          <CircleCheck className="size-14 text-good" strokeWidth={1.5} aria-hidden />
          <p className="mt-3 font-semibold text-lg">Selesai!</p>
          <p className="text-muted text-sm">Semua siswa sudah dipresensi.</p>
          {undo && (
            <Button icon={Undo2} onClick={undo} className="mt-5">
              Batalkan Terakhir
            </Button>
          )}
        </div>
      )}
    </div>
  );
}
