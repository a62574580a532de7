import { useCallback, useLayoutEffect, useRef } from 'react';

/** For `restsOn`: answers what is about to go out as the screen has it by then. */
export function useNewest<Value>(value: Value): () => Value {
  const newest = useRef(value);
  useLayoutEffect(() => {
    newest.current = value;
  });
  return useCallback(() => newest.current, []);
}
