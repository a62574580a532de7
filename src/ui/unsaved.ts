import { type SyntheticEvent, useState } from 'react';

/** Asks whether what was entered may go. The application puts its own dialog in place of the browser's box. */
export const unsaved = {
  ask: async (): Promise<boolean> => window.confirm('Tutup tanpa menyimpan? Isian Anda akan hilang.'),
};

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
