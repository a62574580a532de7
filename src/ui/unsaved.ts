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

/** What changes a form without an `input` event: chosen options, toggles, removed photos, signatures. */
const CHANGES =
  ':is(button:not([aria-haspopup], [aria-expanded], [role="tab"]), [role="option"], canvas):not(footer *, header *)';

/** Whether something was entered into a form since it opened, and the handlers of the form that notice it. */
export function useEntered(isForm: boolean) {
  const [isEntered, setEntered] = useState(false);
  if (!isForm && isEntered) setEntered(false);
  const look = ({ target }: SyntheticEvent) => {
    if ((target as Element).closest(CHANGES)) setEntered(true);
  };
  return [
    isEntered,
    {
      onInput: () => setEntered(true),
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
