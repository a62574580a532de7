import { useEffect, useState } from 'react';

const SHOWN_MS = 2000;

/**
 * Puts a text on the clipboard and says for a while that it is there. A refusal changes nothing but the answer, for
 * texts that can't be taken from the screen by hand.
 */
export function useCopy(shownMs = SHOWN_MS): [isCopied: boolean, copy: (text: string) => Promise<boolean>] {
  const [copies, setCopies] = useState(0);
  const [isCopied, setCopied] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another copy begins the time anew
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), shownMs);
    return () => clearTimeout(timer);
  }, [isCopied, copies, shownMs]);
  const copy = async (text: string) => {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return false;
    }
    setCopies(count => count + 1);
    setCopied(true);
    return true;
  };
  return [isCopied, copy];
}
