/*
 * Replaces a screen that threw while rendering with an explanation and a button to reload. The
 * error is first sorted into missing code or a fault: missing code may start a reload by itself,
 * while a fault waits for the button, which also clears the kept query answers when online. The
 * button ends in openNewestVersion, which can ask whether the boundary is still mounted.
 */
import { CloudOff, TriangleAlert } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button } from '@/ui/Button';
import { queryClient, removeUserQueryCache } from '../backend/queryClient';
import { readAdminOriginal, readSession } from '../session/sessionRecord';
import { isMissingCode, openNewestVersion, reloadForNewCode } from './chunkRecovery';
import { ModuleLoader } from './ModuleLoader';

interface State {
  hasError: boolean;
  isChunkLoadError: boolean;
  isReloading: boolean;
  error: Error | null;
  errorInfo: ErrorInfo | null;
}

/** An answer that an earlier version kept may be what the screen failed over: it would come back with the page. */
async function forgetAnswers() {
  queryClient.clear();
  // The original admin record goes before the session's: while it exists, its auth_id names the
  // cache to remove.
  await removeUserQueryCache((readAdminOriginal() ?? readSession())?.auth_id);
}

/** Keeps the rest of the page alive when one screen fails. Its owner gives it a new key to try again. */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = {
    hasError: false,
    isChunkLoadError: false,
    isReloading: false,
    error: null,
    errorInfo: null,
  };

  /**
   * React calls this while rendering, so it must stay pure; logging and reloading wait for
   * componentDidCatch, which also brings the component stack.
   */
  static getDerivedStateFromError(error: Error): Partial<State> {
    return { hasError: true, isChunkLoadError: isMissingCode(error), error };
  }

  override componentDidCatch(error: Error, errorInfo: ErrorInfo) {
    console.error('Uncaught error:', error, errorInfo);
    // reloadForNewCode is asked only for missing code; its answer decides between the loader and
    // the error screen with its button.
    this.setState({ errorInfo, isReloading: isMissingCode(error) && reloadForNewCode(this.openNewest) });
  }

  private isLeft = false;
  override componentDidMount() {
    // In development, React's strict mode unmounts and mounts the same instance once more, which
    // would otherwise leave isLeft true.
    this.isLeft = false;
  }
  override componentWillUnmount() {
    this.isLeft = true;
  }

  private openNewest = (isHurried = false) =>
    void openNewestVersion({ isHurried, isWanted: () => !this.isLeft });

  reload = () => {
    // Offline this is false, so the kept answers are not thrown away while they cannot be fetched
    // again.
    const isFault = !this.state.isChunkLoadError && navigator.onLine;
    this.setState({ isReloading: true });
    // A failed clearing is swallowed, because the reload must follow anyway.
    const isReady = isFault ? forgetAnswers().catch(() => undefined) : Promise.resolve();
    void isReady.then(() => this.openNewest(isFault));
  };

  override render() {
    const { hasError, isChunkLoadError, isReloading, error, errorInfo } = this.state;
    if (!hasError) return this.props.children;
    if (isReloading)
      return <ModuleLoader caption={isChunkLoadError ? 'Mengambil versi terbaru...' : undefined} />;
    // A fault while offline is shown as an unavailable page too, without its details; the
    // connection is read when drawing, not watched.
    const isMissing = isChunkLoadError || !navigator.onLine;
    const Icon = isMissing ? CloudOff : TriangleAlert;
    return (
      <div
        role="alert"
        className="mx-auto flex min-h-[70dvh] max-w-lg flex-col items-center justify-center gap-3 p-6 text-center"
      >
        <span
          className={`grid size-14 place-items-center rounded-full ${isMissing ? 'bg-accent-soft text-accent-strong' : 'bg-trouble-soft text-trouble'}`}
        >
          <Icon className="size-6" aria-hidden />
        </span>
        <h1 className="text-lg">{isMissing ? 'Modul Tidak Tersedia' : 'Terjadi Kesalahan'}</h1>
        <p className="text-muted">
          {isMissing
            ? navigator.onLine
              ? 'Halaman ini belum dapat diambil dari server. Coba muat ulang sebentar lagi.'
              : 'Anda sedang offline dan halaman ini belum tersimpan di memori lokal. Silakan sambungkan kembali internet Anda untuk membuka halaman ini.'
            : 'Sistem mengalami kendala tak terduga. Silakan muat ulang halaman.'}
        </p>
        <Button variant="primary" onClick={this.reload} className="mt-2">
          {isMissing ? 'Coba Muat Ulang' : 'Muat Ulang'}
        </Button>
        {!isMissing && (
          <details
            className="mt-4 w-full rounded-card border border-line bg-card p-3 text-left text-xs text-muted"
            open
          >
            <summary className="font-semibold">Error Details:</summary>
            <pre className="mt-2 max-h-48 overflow-auto whitespace-pre-wrap">
              {String(error)}
              {errorInfo?.componentStack}
            </pre>
          </details>
        )}
      </div>
    );
  }
}
