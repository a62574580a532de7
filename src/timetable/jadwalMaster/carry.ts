/*
 * Carries a lesson card from one timetable cell to another by mouse, finger or keyboard, working
 * directly on the DOM. A press is remembered first and becomes a carry once the mouse has moved
 * far enough or the finger has rested long enough; the space bar starts one at once. While it
 * lasts, the cell beneath is judged by the host and marked through data attributes. Every way out
 * runs through letGo, which clears the marks and, on a drop over a cell, tells the host.
 */
import type { SlotPlace } from '../slots';

/** What a lesson in the hand would do where it is held now. */
export interface CarryVerdict {
  /**
   * Written to data-drop on the cell and data-kind on the note.
   */
  kind: 'own' | 'free' | 'swap' | 'clash';
  text: string;
}

interface CarryHost {
  judge: (slotId: number, place: SlotPlace) => CarryVerdict;
  /**
   * Called for a drop on any cell, the lesson's own and a clashing one included, so the host has
   * to decide what to do with each.
   */
  onDrop: (slotId: number, place: SlotPlace) => void;
}

/**
 * Slack and edge are in pixels, and the step is the scrolling done per animation frame.
 */
const MOUSE_SLACK = 5;
const TOUCH_SLACK = 10;
const LONG_PRESS_MS = 350;
const EDGE = 56;
const STEP = 14;

const cellOf = (element: Element | null | undefined) =>
  element?.closest<HTMLElement>('[data-hari]') ?? undefined;

/**
 * Relies on each cell carrying data-hari, data-jam and data-kelas.
 */
const placeOf = ({ dataset }: HTMLElement): SlotPlace => ({
  hari: dataset.hari!,
  jam_ke: Number(dataset.jam),
  kelas: dataset.kelas!,
});

/**
 * For an area from 100 to 900, a pointer at 130 gives -14, at 870 it gives 14 and at 500 it gives
 * 0.
 */
const towards = (at: number, from: number, to: number) =>
  at < from + EDGE ? -STEP : at > to - EDGE ? STEP : 0;

/**
 * Lets a lesson be carried from cell to cell: dragged by mouse, after a long press by finger, or picked up with the
 * space bar. It marks elements itself in place of drawing 700 cards anew at each step of the pointer. Returns what
 * detaches it.
 */
export function attachCarrying(root: HTMLElement, note: HTMLElement, host: CarryHost): () => void {
  let carried: { id: number; home: HTMLElement; byKeyboard: boolean } | null = null;
  let over: HTMLElement | undefined;
  // Stays set during a carry by pointer, which is how the contextmenu handler knows of a finger
  // still down.
  let pressed: { card: HTMLElement; x: number; y: number; isTouch: boolean } | null = null;
  let pointer = { x: 0, y: 0 };
  let longPress: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;
  const life = new AbortController();
  const { signal } = life;

  /** Beside a point of the page, and never over its edge. */
  function placeNote(x: number, y: number): void {
    // In a window 1000 wide, a note of 200 at x = 900 would start at 914 and is pulled back to
    // 792.
    const left = Math.max(8, Math.min(x + 14, innerWidth - note.offsetWidth - 8));
    const top = y + 22 + note.offsetHeight > innerHeight ? y - 22 - note.offsetHeight : y + 22;
    note.style.translate = `${left}px ${top}px`;
  }

  function hold(cell: HTMLElement | undefined): void {
    // Runs on every frame of a carry, so the host is asked only when the cell has changed.
    if (!carried || cell === over) return;
    delete over?.dataset.drop;
    over = cell;
    if (!cell) {
      note.textContent = 'Lepaskan di salah satu kotak jadwal.';
      delete note.dataset.kind;
      return;
    }
    const { kind, text } = host.judge(carried.id, placeOf(cell));
    cell.dataset.drop = kind;
    note.dataset.kind = kind;
    note.textContent = text;
    if (!carried.byKeyboard) return;
    const { left, bottom } = cell.getBoundingClientRect();
    // The offsets offset those in placeNote: the note lines up with the cell's left edge, 6 pixels
    // below it.
    placeNote(left - 14, bottom - 16);
  }

  function take(card: HTMLElement, byKeyboard: boolean): void {
    const home = cellOf(card);
    if (!home) return;
    carried = { id: Number(card.dataset.slot), home, byKeyboard };
    root.dataset.carrying = '';
    home.dataset.home = '';
    note.hidden = false;
    // Cleared so that hold sees the home cell as new and judges it. The carry must be set by then,
    // or hold returns at once.
    over = undefined;
    hold(home);
    if (!byKeyboard) frame = requestAnimationFrame(follow);
  }

  function letGo(isDropped: boolean): void {
    clearTimeout(longPress);
    cancelAnimationFrame(frame);
    pressed = null;
    if (!carried) return;
    const { id, home } = carried;
    // Read before the state is cleared, while the host is told last, when no trace of the carry is
    // left. Without a carry, only the waiting press is cancelled.
    const target = over;
    carried = null;
    over = undefined;
    delete root.dataset.carrying;
    delete home.dataset.home;
    delete target?.dataset.drop;
    note.hidden = true;
    if (isDropped && target) host.onDrop(id, placeOf(target));
  }

  /** The page comes along when the lesson is held at its edge. */
  function follow(): void {
    // Runs per frame rather than per pointer event, because the cells also move beneath a resting
    // pointer while the page scrolls.
    const { x, y } = pointer;
    const under = document.elementFromPoint(x, y);
    const grid = under?.closest('[data-grid]');
    if (grid) {
      const { left, right } = grid.getBoundingClientRect();
      const step = towards(x, left, right);
      if (step) grid.scrollLeft += step;
    }
    const page = root.closest('main');
    if (page) {
      const { top, bottom } = page.getBoundingClientRect();
      const step = towards(y, top, bottom);
      if (step) page.scrollTop += step;
    }
    const cell = cellOf(under);
    hold(cell && root.contains(cell) ? cell : undefined);
    placeNote(x, y);
    frame = requestAnimationFrame(follow);
  }

  const on = <K extends keyof HTMLElementEventMap>(
    target: HTMLElement | Window,
    type: K,
    handle: (event: HTMLElementEventMap[K]) => void,
    options: AddEventListenerOptions = {},
  ) => target.addEventListener(type, handle as EventListener, { ...options, signal });

  on(root, 'pointerdown', event => {
    const card = (event.target as Element).closest<HTMLElement>('[data-slot]');
    if (!card || event.button !== 0 || carried) return;
    // A pen counts as touch and needs the long press too.
    const isTouch = event.pointerType !== 'mouse';
    pointer = { x: event.clientX, y: event.clientY };
    pressed = { card, ...pointer, isTouch };
    if (!isTouch) return;
    longPress = setTimeout(() => {
      navigator.vibrate?.(30);
      take(card, false);
    }, LONG_PRESS_MS);
  });
  on(window, 'pointermove', event => {
    pointer = { x: event.clientX, y: event.clientY };
    if (!pressed || carried) return;
    // A mouse moved by 3 and 4 pixels has gone 5, which is not yet more than the slack.
    const way = Math.hypot(event.clientX - pressed.x, event.clientY - pressed.y);
    // A finger that moves at once wants to scroll.
    if (pressed.isTouch && way > TOUCH_SLACK) letGo(false);
    else if (!pressed.isTouch && way > MOUSE_SLACK) take(pressed.card, false);
  });
  on(window, 'pointerup', () => {
    if (carried?.byKeyboard) return;
    if (carried) {
      // The same press must not open the lesson as well.
      const swallow = (event: Event) => event.stopPropagation();
      window.addEventListener('click', swallow, { capture: true, once: true });
      // If no click follows the release, the listener would otherwise swallow the next real one.
      setTimeout(() => window.removeEventListener('click', swallow, { capture: true }));
    }
    letGo(true);
  });
  on(window, 'pointercancel', () => letGo(false));
  // Only a listener that is not passive may stop the browser from scrolling.
  on(root, 'touchmove', event => carried && event.preventDefault(), { passive: false });
  on(root, 'contextmenu', event => pressed?.isTouch && event.preventDefault());

  on(root, 'focusin', event => {
    if (carried?.byKeyboard) hold(cellOf(event.target as Element));
  });
  on(
    window,
    'keydown',
    event => {
      if (carried && event.key === 'Escape') {
        event.preventDefault();
        // Caught at the window in the capture phase, so the space bar that drops a lesson never
        // reaches the handler below, which would pick it up again.
        event.stopPropagation();
        letGo(false);
      } else if (carried?.byKeyboard && (event.key === ' ' || event.key === 'Enter')) {
        event.preventDefault();
        event.stopPropagation();
        letGo(true);
      } else if (carried?.byKeyboard && event.key === 'Tab') letGo(false);
    },
    { capture: true },
  );
  on(root, 'keydown', event => {
    const card = (event.target as Element).closest<HTMLElement>('[data-slot]');
    if (event.key !== ' ' || !card || event.defaultPrevented) return;
    event.preventDefault();
    take(card, true);
  });
  // The browser presses a button when its space bar comes up again.
  on(root, 'keyup', event => {
    if (event.key === ' ' && (event.target as Element).closest('[data-slot]')) event.preventDefault();
  });

  return () => {
    // Aborting removes the listeners only; the timer, the frame and the marks are cleared here.
    letGo(false);
    life.abort();
  };
}
