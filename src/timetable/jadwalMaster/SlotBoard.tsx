/*
 * Handles clicks, keys and dragging for all grids inside it through one wrapper, instead of
 * handlers in each cell. Presses bubble up here and are told apart by the data attributes on the
 * buttons and cells. Carrying a lesson asks for a verdict at each place and shows it in a floating
 * note; dropping judges the place again and passes the resulting moves to onMove. Nothing is
 * stored here: the owner applies moves and returns them through slots.
 */
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { createPortal } from 'react-dom';
import { dialogService } from '@/core/app/dialogService';
import type { SlotPlace, TimetableSlot } from '../slots';
import { attachCarrying, type CarryVerdict } from './carry';
import { judgeMove, type Moves } from './clashes';
import { keepOneTabStop, walkGrid } from './gridKeys';

interface SlotBoardProps {
  /** The timetable with the moves that wait to be saved. */
  slots: readonly TimetableSlot[];
  onMove: (moves: Moves) => void;
  onOpenSlot: (slot: TimetableSlot) => void;
  onOpenCell: (place: SlotPlace) => void;
  onDelete: (id: number) => void;
  children: ReactNode;
}

/** Around the grids: opens, deletes and moves their lessons, whichever grid they lie in. */
export function SlotBoard({ slots, onMove, onOpenSlot, onOpenCell, onDelete, children }: SlotBoardProps) {
  const root = useRef<HTMLDivElement>(null);
  const note = useRef<HTMLDivElement>(null);
  // Gives undefined for NaN too, which is what Number makes of a missing data-slot.
  const slotOf = (id: number) => slots.find(slot => slot.id === id);

  // An effect event, so it sees the current slots although the carrying is attached only once.
  const judge = useEffectEvent((id: number, place: SlotPlace): CarryVerdict => {
    const slot = slotOf(id);
    const verdict = slot && judgeMove(slots, slot, place);
    // Covers an unknown lesson as well as a place that would change nothing.
    if (!verdict || verdict.moves.size === 0) {
      return { kind: 'own', text: `${slot?.mapel || 'Pelajaran'}: tempat semula` };
    }
    const where = `${place.hari} jam ke-${place.jam_ke}, ${place.kelas}`;
    if (verdict.clashes.length > 0) return { kind: 'clash', text: verdict.clashes.join('\n') };
    // Keys come in insertion order, so this relies on judgeMove entering the carried lesson first;
    // a second key is then the lesson it trades places with.
    const [, other] = [...verdict.moves.keys()];
    return other === undefined
      ? { kind: 'free', text: `Pindah ke ${where}` }
      : { kind: 'swap', text: `Tukar dengan ${slotOf(other)?.mapel || 'pelajaran lain'}, ${where}` };
  });

  // Judges anew on dropping instead of reusing the last note. Clashes open a warning and move
  // nothing; an empty set of moves ends silently.
  const moveSlot = useEffectEvent((id: number, place: SlotPlace) => {
    const slot = slotOf(id);
    const { moves, clashes } = slot ? judgeMove(slots, slot, place) : { moves: new Map(), clashes: [] };
    if (clashes.length > 0) {
      void dialogService.fire({
        icon: 'warning',
        title: 'Pindah Gagal!',
        text: clashes.join('\n'),
        width: 448,
        confirmButtonText: 'Batal Pindah',
      });
    } else if (moves.size > 0) onMove(moves);
  });

  useEffect(
    () =>
      attachCarrying(root.current!, note.current!, {
        judge: (id, place) => judge(id, place),
        onDrop: (id, place) => moveSlot(id, place),
      }),
    [],
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys and presses of the buttons in its grids
    <div
      ref={root}
      className="group/board space-y-4 lg:space-y-5"
      onClick={event => {
        // A click outside a button yields an empty dataset and falls through all branches. The
        // cell supplies the place for adding, since the add button carries no place of its own.
        const dataset: DOMStringMap = (event.target as Element).closest('button')?.dataset ?? {};
        const cell = (event.target as Element).closest<HTMLElement>('[data-hari]');
        const slot = slotOf(Number(dataset.slot));
        if (dataset.delete) onDelete(Number(dataset.delete));
        else if (slot) onOpenSlot(slot);
        else if ('add' in dataset && cell) {
          const { hari, jam, kelas } = cell.dataset;
          onOpenCell({ hari: hari!, jam_ke: Number(jam), kelas: kelas! });
        }
      }}
      onFocus={event => {
        const grid = event.target.closest('table');
        if (grid && event.target.closest('[data-hari]')) keepOneTabStop(grid, event.target);
      }}
      onKeyDown={event => {
        const button = event.target as HTMLElement;
        // The default action is stopped only for keys that walkGrid reports as handled. Delete
        // works on a lesson's own button alone, as the other buttons have no data-slot.
        if (walkGrid(event.currentTarget, button, event.key)) event.preventDefault();
        if (event.key === 'Delete' && button.dataset.slot) onDelete(Number(button.dataset.slot));
      }}
    >
      {children}
      {createPortal(
        <div
          ref={note}
          role="status"
          hidden
          className="pointer-events-none fixed top-0 left-0 z-toast max-w-80 whitespace-pre-line rounded-card bg-ink px-3 py-2 text-sm text-white shadow-float data-[kind=clash]:bg-trouble"
        />,
        document.body,
      )}
    </div>
  );
}
