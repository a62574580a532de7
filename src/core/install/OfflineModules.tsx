import { CloudCheck, CloudDownload } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '@/ui/Button';
import { lazily } from '@/ui/lazily';
import { HAND_OVER } from '../app/chunkRecovery';
import { dialogService } from '../app/dialogService';
import { ownDetector } from '../scanner/ownDetector';
import { fetchFiles, isLineMetered, missingFiles } from './moduleFiles';
import { PromptCard } from './PromptCard';
import { isSnoozed, snooze } from './snooze';

/** By then the first page has all that it asked for. */
const REST_MS = 10_000;
const GOOD_NEWS_MS = 8000;
const TOLD = 'tavinelo_offline_ready';
const ASK_AGAIN = 'ask_offline_modules_after';

const megabytes = lazily(
  () => new Intl.NumberFormat('id-ID', { maximumFractionDigits: 1, minimumFractionDigits: 1 }),
);

interface OfflineModulesProps {
  /** Names of the screens that have to open without a connection. */
  screens: readonly string[];
  /** Visitors have no home screen for a card. */
  isSignedIn: boolean;
}

/**
 * Brings the user's modules onto the device while it rests, after each start: a new version has new files. On a line that
 * costs money it asks first.
 */
export function OfflineModules({ screens, isSignedIn }: OfflineModulesProps) {
  const [state, setState] = useState<'quiet' | 'asking' | 'fetching' | 'ready'>('quiet');
  const [missing, setMissing] = useState<Awaited<ReturnType<typeof missingFiles>>>([]);
  const leaving = useRef<AbortController>(undefined);
  const wanted = screens.join();

  const tell = () => {
    const isNews = isSignedIn && !localStorage.getItem(TOLD);
    if (isNews) localStorage.setItem(TOLD, 'true');
    setState(isNews ? 'ready' : 'quiet');
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: begins anew for another user's screens
  useEffect(() => {
    const control = new AbortController();
    leaving.current = control;
    // Each file that is asked for keeps the earlier version awake. The next one has others anyway.
    const handOver = new BroadcastChannel(HAND_OVER);
    handOver.onmessage = () => {
      control.abort();
      setState('quiet');
    };
    const work = async () => {
      const { serviceWorker } = navigator;
      if (!serviceWorker) return;
      // On a slow line the first visit is served by the worker only long after this page has come to rest.
      if (!serviceWorker.controller)
        await new Promise(resolve =>
          serviceWorker.addEventListener('controllerchange', resolve, { once: true, signal: control.signal }),
        );
      if (control.signal.aborted) return;
      const needed = wanted.split(',');
      if (isSignedIn && !(await ownDetector())) needed.push('codeReader');
      const files = await missingFiles(needed);
      if (control.signal.aborted) return;
      if (files.length > 0 && isLineMetered()) {
        setMissing(files);
        if (isSignedIn && !isSnoozed(ASK_AGAIN)) setState('asking');
        return;
      }
      await fetchFiles(files, control.signal);
      tell();
    };
    // Without a connection, or with one that breaks, the next start goes on with what is left.
    const timer = setTimeout(() => work().catch(() => undefined), REST_MS);
    return () => {
      clearTimeout(timer);
      control.abort();
      handOver.close();
      setState('quiet');
    };
  }, [wanted, isSignedIn]);

  useEffect(() => {
    if (state !== 'ready') return;
    // Good news that asks for nothing goes by itself.
    const timer = setTimeout(() => setState('quiet'), GOOD_NEWS_MS);
    return () => clearTimeout(timer);
  }, [state]);

  async function fetchNow() {
    setState('fetching');
    try {
      await fetchFiles(missing, leaving.current!.signal);
      tell();
    } catch {
      if (leaving.current?.signal.aborted) return;
      setState('asking');
      dialogService.toast(
        'Belum semua modul tersimpan',
        'error',
        'Periksa koneksi internet, lalu coba lagi.',
      );
    }
  }

  const close = () => setState('quiet');
  if (state === 'quiet') return null;
  if (state === 'ready') {
    return (
      <PromptCard
        icon={CloudCheck}
        title="Aplikasi Siap Offline"
        onClose={close}
        actions={
          <Button size="sm" onClick={close}>
            Tutup
          </Button>
        }
      >
        Seluruh modul telah tersimpan di perangkat untuk akses offline. Data mengikuti sinkronisasi terakhir.
      </PromptCard>
    );
  }
  const later = () => {
    close();
    snooze(ASK_AGAIN, 24);
  };
  const size = megabytes().format(Math.max(0.1, missing.reduce((sum, [, bytes]) => sum + bytes, 0) / 1e6));
  return (
    <PromptCard
      icon={CloudDownload}
      title="Simpan Modul untuk Offline?"
      onClose={later}
      actions={
        <>
          <Button size="sm" variant="primary" busy={state === 'fetching'} onClick={fetchNow}>
            Simpan Sekarang
          </Button>
          <Button size="sm" onClick={later}>
            Nanti Saja
          </Button>
        </>
      }
    >
      Modul Anda tetap terbuka saat sinyal hilang. Perlu sekitar {size} MB data seluler.
    </PromptCard>
  );
}
