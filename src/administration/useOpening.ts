import { useState } from 'react';

/**
 * What a dialog is about. Each opening has a key of its own, so that its form begins anew; a closing dialog keeps its
 * content until it has left the screen.
 */
export function useOpening<Value>() {
  const [{ key, isOpen, value }, setState] = useState({
    key: 0,
    isOpen: false,
    value: undefined as Value | undefined,
  });
  return {
    key,
    isOpen,
    value,
    open: (next: Value) => setState({ key: key + 1, isOpen: true, value: next }),
    close: () => setState(state => ({ ...state, isOpen: false })),
  };
}
