import { useState } from 'react';

/** Begins anew each time that a panel opens; while it slides away it keeps what it shows. */
export function useOpening(open: boolean, begin: () => void): void {
  const [wasOpen, setWasOpen] = useState(open);
  if (wasOpen === open) return;
  setWasOpen(open);
  if (open) begin();
}
