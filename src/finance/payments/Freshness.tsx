/*
 * Shows when a list was last read and lets the user read it again. The caller owns the data and
 * its time; only the button's progress is kept here, going from idle to busy to done and, after a
 * pause, back to idle.
 */
import { RotateCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';

const SHORTEST_MS = 450;
const DONE_MS = 2200;
const time = new Intl.DateTimeFormat('id-ID', { hour: '2-digit', minute: '2-digit', second: '2-digit' });

interface FreshnessProps {
  updatedAt: number;
  isFetching: boolean;
  onRefresh: () => Promise<unknown>;
}

/** How new the list is, and the button that reads it now. */
export function Freshness({ updatedAt, isFetching, onRefresh }: FreshnessProps) {
  const [state, setState] = useState<'idle' | 'busy' | 'done'>('idle');
  useEffect(() => {
    if (state !== 'done') return;
    const timer = setTimeout(() => setState('idle'), DONE_MS);
    return () => clearTimeout(timer);
  }, [state]);
  async function refresh() {
    setState('busy');
    // Waits for the slower of the two: a read of 80 ms still shows as busy for 450 ms, so the
    // change can be seen.
    await Promise.all([onRefresh(), new Promise(done => setTimeout(done, SHORTEST_MS))]);
    setState('done');
  }
  // With `updatedAt` at 0 nothing has been read yet, so a first load does not count as a re-check.
  const isBusy = state === 'busy' || (isFetching && updatedAt > 0);
  const at = time.format(updatedAt || Date.now());
  return (
    <p className="flex flex-1 items-center justify-between gap-2 text-muted text-xs tabular-nums sm:text-sm">
      <span>
        {isBusy
          ? 'Memeriksa konfirmasi terbaru...'
          : state === 'done'
            ? `Berhasil dimuat • ${at}`
            : `Sinkron otomatis • Cek: ${at}`}
      </span>
      <Button
        size="sm"
        icon={RotateCw}
        disabled={state === 'busy'}
        onClick={() => void refresh()}
        className={cx('min-w-28 shrink-0', isBusy && '[&>svg]:animate-spin')}
      >
        {state === 'busy' ? 'Memuat...' : state === 'done' ? 'Terbarui' : 'Muat Ulang'}
      </Button>
    </p>
  );
}
