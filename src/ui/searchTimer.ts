export type Search = (text: string, signal: AbortSignal) => unknown;

/**
 * Waits until typing pauses, then searches. A newer search aborts the one before, and only the newest may say that the
 * work is done.
 */
export function searchTimer(delay: number, search: Search, onBusy: (busy: boolean) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let current = new AbortController();

  async function run(text: string) {
    clearTimeout(timer);
    current.abort();
    current = new AbortController();
    const { signal } = current;
    onBusy(true);
    try {
      await search(text, signal);
    } finally {
      if (!signal.aborted) onBusy(false);
    }
  }

  return {
    /** Search after the pause. */
    later(text: string) {
      clearTimeout(timer);
      current.abort();
      timer = setTimeout(() => void run(text), delay);
    },
    now: run,
    stop() {
      clearTimeout(timer);
      current.abort();
    },
  };
}
