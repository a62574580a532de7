import { createContext, type SyntheticEvent, use, useEffect, useEffectEvent, useState } from 'react';

/** Asks whether what was entered may go. The application puts its own dialog in place of the browser's box. */
export const unsaved = {
  ask: async (): Promise<boolean> => window.confirm('Tutup tanpa menyimpan? Isian Anda akan hilang.'),
};

/** What an open panel holds that isn't stored. */
export const UnsavedContext = createContext<Set<symbol> | null>(null);

/**
 * For what saves within a panel that is no form itself: the panel asks before it goes with something unsaved, and so does the
 * list beside it that is told by `onEdited`.
 */
export function useUnsaved(isUnsaved: boolean, onEdited?: (isEdited: boolean) => void): void {
  const marks = use(UnsavedContext);
  const tell = useEffectEvent((isEdited: boolean) => onEdited?.(isEdited));
  useEffect(() => {
    if (!isUnsaved) return;
    tell(true);
    return () => tell(false);
  }, [isUnsaved]);
  useEffect(() => {
    if (!isUnsaved || !marks) return;
    const mark = Symbol();
    marks.add(mark);
    return () => void marks.delete(mark);
  }, [isUnsaved, marks]);
}

/** For a list whose entries are edited beside it: another one takes the place of what isn't saved only after a question. */
export function useReplacing() {
  const [isEdited, setEdited] = useState(false);
  const replacing =
    <Args extends unknown[]>(replace: (...args: Args) => void) =>
    async (...args: Args) => {
      if (!isEdited || (await unsaved.ask())) replace(...args);
    };
  return { isEdited, setEdited, replacing };
}

/** What enters something without an `input` event, and at once: an option, a stroke of a signature. */
const ENTRIES = '[role="option"], canvas';
/** Buttons that show another part of the form. */
const VIEWS = '[aria-haspopup], [aria-expanded], [role="tab"]';
/** A part that stores itself, and says by `useUnsaved` what it hasn't stored yet. */
const APART = '[data-own-save]';
/** Where the panel's own buttons stand. */
const FRAME = '[role="dialog"] > header, footer';

/** What a panel says and holds: chips, switches, rows, photos, and what a button wrote into a field. */
const contentOf = (panel: Element) => {
  const parts = panel.querySelectorAll<HTMLInputElement>('input, textarea, img, [aria-pressed]');
  const states = Array.from(parts, ({ value, checked, src, ariaPressed }) => [
    value,
    checked,
    src,
    ariaPressed,
  ]);
  return panel.textContent + JSON.stringify(states);
};

interface Press {
  panel: Element;
  before: string;
}

/**
 * Whether something was entered into a form since it opened, and the handlers of the form that notice it. A button that
 * leaves all as it was has entered nothing: it tried, showed or fetched something.
 */
export function useEntered(isForm: boolean) {
  const [entered, setEntered] = useState<true | Press | null>(null);
  if (!isForm && entered) setEntered(null);
  const isEntered = () =>
    entered === true || (entered !== null && contentOf(entered.panel) !== entered.before);
  const enter = ({ target }: SyntheticEvent) => {
    if (!(target as Element).closest(APART)) setEntered(true);
  };
  const look = (event: SyntheticEvent) => {
    if ((event.target as Element).closest(ENTRIES)) enter(event);
  };
  const press = ({ target, currentTarget: panel }: SyntheticEvent) => {
    const button = (target as Element).closest('button');
    if (!button || button.closest(`${FRAME}, ${APART}`)) return;
    if (button.matches(VIEWS)) setEntered(isEntered() || null);
    else if (!entered) setEntered({ panel, before: contentOf(panel) });
  };
  return [
    isEntered,
    {
      onInput: enter,
      // A tab changes as soon as it is touched.
      onPointerDownCapture: press,
      onClickCapture: press,
      onClick: look,
      // A stroke of a finger ends without a click.
      onPointerUp: look,
      // Lists take Enter without one, too.
      onKeyDown: (event: SyntheticEvent<Element, KeyboardEvent>) => {
        if (event.nativeEvent.key === 'Enter') look(event);
      },
    },
  ] as const;
}
