/*
 * Loads Cloudflare's Turnstile script when needed, renders its widget into the element that holds
 * `container`, and has the resulting token checked by the server. The token sits in a ref: the
 * widget's callback fills it, while expiry, an error or a reset empties it. `container` must be
 * attached when the effect runs, or nothing is rendered. `verify` spends the token and then resets
 * the widget, so another try has to wait for a new one.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { settings } from '../settings';
import { isNative } from '../shell/nativeShell';

interface Turnstile {
  render(container: HTMLElement, options: Record<string, unknown>): string;
  reset(widget: string): void;
  remove(widget: string): void;
}

declare global {
  interface Window {
    turnstile?: Turnstile;
  }
}

const SCRIPT_URL = 'https://challenges.cloudflare.com/turnstile/v0/api.js?render=explicit';

function isTurnstileOn(host = location.hostname): boolean {
  const { TURNSTILE_SITE_KEY: key, TURNSTILE_HOST: exact, TURNSTILE_PREVIEW_SUFFIX: suffix } = settings;
  const name = host.toLowerCase();
  // Every name ends with an empty suffix, so without the check for '' an unset suffix would turn
  // the widget on for all hosts.
  return Boolean(key) && !isNative() && (name === exact || (suffix !== '' && name.endsWith(suffix)));
}

function loadScript(): Promise<void> {
  if (window.turnstile) return Promise.resolve();
  return new Promise((resolve, reject) => {
    let script = document.querySelector<HTMLScriptElement>('script[data-cf-turnstile="true"]');
    if (!script) {
      script = document.createElement('script');
      script.src = SCRIPT_URL;
      script.async = true;
      script.defer = true;
      script.dataset.cfTurnstile = 'true';
      document.head.append(script);
    }
    script.addEventListener('load', () => resolve());
    script.addEventListener('error', () => {
      // A failed tag fires no further event. Taking it out lets the next attempt append a new one
      // instead of waiting on it forever.
      script.remove();
      reject(new Error('Skrip verifikasi gagal dimuat'));
    });
  });
}

/** The anti-bot widget of the sign-in page. Each token serves one check. */
export function useTurnstile(onToken: () => void) {
  const isOn = isTurnstileOn();
  const container = useRef<HTMLDivElement>(null);
  const widget = useRef<string | undefined>(undefined);
  const token = useRef('');
  const notify = useRef(onToken);
  // The widget keeps the callback it was rendered with; going through this ref, it reaches the
  // `onToken` of the latest render.
  notify.current = onToken;
  const [hasFailed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads the widget once more
  useEffect(() => {
    if (!isOn) return;
    let isGone = false;
    loadScript()
      .then(() => {
        // The page may have closed while the script was loading, and a second widget must not join
        // one that already stands.
        if (isGone || !container.current || widget.current) return;
        widget.current = window.turnstile?.render(container.current, {
          sitekey: settings.TURNSTILE_SITE_KEY,
          action: 'login',
          theme: 'auto',
          size: 'flexible',
          callback: (value: string) => {
            token.current = value;
            setFailed(false);
            notify.current();
          },
          'expired-callback': () => {
            token.current = '';
          },
          'error-callback': () => {
            token.current = '';
            setFailed(true);
          },
        });
      })
      .catch(error => {
        console.error('[Turnstile] Gagal merender widget:', error);
        setFailed(true);
      });
    return () => {
      isGone = true;
      if (widget.current) window.turnstile?.remove(widget.current);
      // The next run of the effect renders only while this is empty.
      widget.current = undefined;
    };
  }, [isOn, attempt]);

  const reset = useCallback(() => {
    token.current = '';
    setFailed(false);
    // Without a widget, as after a failed load, there is nothing to reset; a raised `attempt` runs
    // the effect again and loads anew.
    if (widget.current) window.turnstile?.reset(widget.current);
    else setAttempt(count => count + 1);
  }, []);

  /** Throws the text to show when the visitor is not confirmed. */
  const verify = useCallback(async () => {
    if (!isOn) return;
    if (!token.current) {
      throw new Error(
        hasFailed
          ? 'Verifikasi keamanan Cloudflare gagal dimuat. Muat ulang halaman atau periksa koneksi Anda.'
          : 'Mohon tunggu hingga verifikasi keamanan Cloudflare selesai.',
      );
    }
    const body = JSON.stringify({ token: token.current, action: 'login' });
    try {
      const response = await fetch('/api/verify-turnstile', {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body,
      });
      // A body that isn't JSON becomes null and counts as a refusal, even with an OK status.
      const reply = (await response.json().catch(() => null)) as { success?: boolean } | null;
      if (!response.ok || reply?.success !== true) {
        throw new Error('Verifikasi keamanan anti-bot gagal atau kedaluwarsa. Silakan coba masuk kembali.');
      }
    } finally {
      // Runs after success, refusal and a lost connection alike, because the token may be used up
      // in each case.
      reset();
    }
  }, [isOn, hasFailed, reset]);

  // A ref causes no render, so `hasToken` is a function to be asked anew, and `onToken` tells when
  // that is worthwhile.
  return { isOn, container, hasFailed, hasToken: () => token.current !== '', reset, verify };
}
