import { useEffect, useState } from 'react';

const SHOWN_MS = 2000;

/** Puts a text on the clipboard and says for two seconds that it is there. A refusal changes nothing. */
export function useCopy(): [isCopied: boolean, copy: (text: string) => void] {
  const [copies, setCopies] = useState(0);
  const [isCopied, setCopied] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another copy begins the time anew
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isCopied, copies]);
  const copy = async (text: string) => {
    try {
      await navigator.clipboard.writeText(text);
      setCopies(count => count + 1);
      setCopied(true);
    } catch {
      // The text stands on the screen and can be taken by hand.
    }
  };
  return [isCopied, text => void copy(text)];
}
