/*
 * Renders the sign-in form and takes the user from credentials to the start page. A submit runs
 * signIn, stores and refreshes the branding, then navigates at once in lite mode or after the
 * welcome cover's progress bar. On opening, an effect reads the address: it may announce an
 * update, start a demo sign-in, or send on somebody who already has a session. A demo sign-in
 * clicks the real submit button, so it passes the same checks as a typed one.
 */
import { ArrowRight, CircleAlert, Eye, EyeOff, LockKeyhole, UserRound } from 'lucide-react';
import { type CSSProperties, type FormEvent, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { TextField } from '@/ui/TextField';
import { useAccent } from '@/ui/useAccent';
import { dialogService } from '../app/dialogService';
import { useLiteModeStore } from '../app/stores';
import { storeDeviceCopy, useBranding } from '../branding/BrandingProvider';
import {
  DEFAULT_BRANDING,
  hasOwnColours,
  legibleColour,
  resolveBrandingConfig,
} from '../branding/brandingConfig';
import { messageOf } from '../lib/text';
import { FCM_RESYNC } from '../notifications/pushRoute';
import { settings } from '../settings';
import { signIn } from './login';
import { readSession } from './sessionRecord';
import { isSiteDataBlocked } from './siteData';
import { useTurnstile } from './turnstile';
import { showWelcome } from './WelcomeScreen';
import './login.css';

const APP_ICON = '/pwa-512x512.png';
/**
 * A flag in localStorage that asks for the demo sign-in when the page next opens, as ?demo=true
 * does in the address.
 */
const AUTO_DEMO = 'trigger_auto_demo';
const BLOCKED =
  'Browser ini memblokir data situs, jadi sesi Anda tidak dapat disimpan. Izinkan cookie dan data situs untuk alamat ini di pengaturan browser, lalu muat ulang halaman.';

export function Login() {
  useAccent('blue');
  const branding = useBranding();
  const navigate = useNavigate();
  const { state } = useLocation();
  const [query, setQuery] = useSearchParams();
  const { liteMode } = useLiteModeStore();
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');
  const [isRevealed, setRevealed] = useState(false);
  const [isBusy, setBusy] = useState(false);
  // With site data blocked the message stands from the first render, and submit returns before it
  // would clear it.
  const [problem, setProblem] = useState(isSiteDataBlocked ? BLOCKED : '');
  const [isShaking, setShaking] = useState(false);
  const [isLeaving, setLeaving] = useState(false);
  const submitButton = useRef<HTMLButtonElement>(null);
  // True while filled-in demo credentials wait for the anti-bot token. The callback below resets
  // it first, so a later token doesn't submit the form by itself.
  const isWaitingForToken = useRef(false);
  // A click, not a call of submit: by then React has rendered the new username and password, and
  // the click reaches the handler that sees them. A submit called straight from fillDemo would
  // still hold the old values.
  const submitSoon = (delay: number) => setTimeout(() => submitButton.current?.click(), delay);
  const antiBot = useTurnstile(() => {
    if (!isWaitingForToken.current) return;
    isWaitingForToken.current = false;
    submitSoon(100);
  });

  function fillDemo(delay: number) {
    setUsername('demo');
    setPassword(settings.DEMO_PASSWORD);
    // Without a token yet, the delay is ignored and the token's callback submits 100 ms after it
    // arrives.
    if (antiBot.isOn && !antiBot.hasToken()) isWaitingForToken.current = true;
    else submitSoon(delay);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the address counts as it was when the page opened
  useEffect(() => {
    const isUpdated = query.get('reason') === 'app_updated';
    const wantsDemo = query.get('demo') === 'true' || localStorage.getItem(AUTO_DEMO) === 'true';
    // An empty demo password switches off both ways of asking for the demo.
    const isDemo = wantsDemo && settings.DEMO_PASSWORD !== '';
    if (isUpdated) {
      void dialogService.fire({
        toast: true,
        position: 'top',
        icon: 'info',
        title: 'Aplikasi telah diperbarui',
        text: 'Silakan login kembali.',
        timer: 4000,
        timerProgressBar: true,
      });
    }
    if (isUpdated || isDemo) {
      // The reason goes from the address so that a reload doesn't announce the update again. Other
      // parameters stay, except for a demo, which clears them all: "?reason=app_updated&x=1"
      // becomes "?x=1".
      query.delete('reason');
      setQuery(isDemo ? {} : query, { replace: true });
    }
    if (isDemo) {
      // Removed before use, so the flag starts one demo sign-in and not another at each visit.
      localStorage.removeItem(AUTO_DEMO);
      fillDemo(800);
    } else if (!isUpdated && !query.has('reason') && !query.has('demo') && readSession()?.username) {
      // Reached only without a reason or demo in the address; any other reason keeps the form open
      // even with a session. Replacing the entry keeps Back from returning here.
      navigate('/', { replace: true });
    }
  }, []);

  // Holds the function that lifts the welcome cover. It runs when this page unmounts, so the cover
  // hides the form until the next route has taken its place.
  const endWelcome = useRef<() => void>(undefined);
  useEffect(() => () => endWelcome.current?.(), []);

  async function submit(event: FormEvent) {
    event.preventDefault();
    // isBusy ends with the request, so isLeaving keeps out a second sign-in while the welcome is
    // still showing.
    if (isBusy || isLeaving || isSiteDataBlocked) return;
    setProblem('');
    setBusy(true);
    try {
      const { record, whiteLabel } = await signIn(username, password, antiBot.verify);
      const resolved = resolveBrandingConfig(whiteLabel);
      storeDeviceCopy(resolved);
      void branding.refreshBranding();
      window.dispatchEvent(new Event(FCM_RESYNC));
      // The finally block below still runs on this return and clears the busy state.
      if (liteMode) return navigate('/');
      // Only an http or https address goes onto the cover; a relative path such as "/logo.png"
      // gives way to the app icon.
      const logo = resolved.config.logoUrl;
      setLeaving(true);
      // Returns at once; the navigation waits for onDone.
      endWelcome.current = showWelcome({
        name: record.nama,
        logoUrl: /^https?:/i.test(logo) ? logo : APP_ICON,
        onDone: () => navigate('/', { state: { fromPath: '/login' } }),
      });
    } catch (error) {
      setProblem(messageOf(error) || 'Terjadi kesalahan saat login.');
      // Cleared when the card's own animation ends, so the next failure can shake it again.
      // Animations of its children bubble up too, hence the comparison of target and currentTarget
      // there.
      setShaking(true);
    } finally {
      setBusy(false);
    }
  }

  // Only the default name gets the two-part heading; another name is coloured whole.
  const isDefaultName = branding.appName === DEFAULT_BRANDING.appName;
  const hasColours = hasOwnColours(branding);
  // Set on the page in every case, but the submit button uses the gradient only when hasColours is
  // true.
  const gradient = {
    '--brand-from': legibleColour(branding.primaryColor),
    '--brand-to': legibleColour(branding.secondaryColor),
  } as CSSProperties;

  return (
    <main className="login-page grid min-h-dvh place-items-center px-4 py-10" style={gradient}>
      <div
        className={cx(
          'login-card w-full max-w-sm rounded-panel border border-line bg-card p-6 shadow-float sm:p-8',
          state?.fromLogoutSplash && 'after-logout',
          isShaking && 'is-shaking',
          isLeaving && 'is-leaving',
        )}
        onAnimationEnd={event => event.target === event.currentTarget && setShaking(false)}
      >
        <header className="flex flex-col items-center text-center">
          <img
            src={branding.logoUrl || APP_ICON}
            alt={`${branding.appName} Logo`}
            className="size-16 object-contain"
          />
          <h1 className="mt-4 font-bold text-2xl">
            {isDefaultName ? (
              <>
                Tavi<span className="brand-text">Nelo</span>
              </>
            ) : (
              <span className="brand-text">{branding.appName}</span>
            )}
          </h1>
          <p className="text-muted text-sm">{branding.appTagline}</p>
        </header>
        {problem && (
          <p
            role="alert"
            className="mt-6 flex items-start gap-2 rounded-control border border-trouble-line bg-trouble-soft px-3 py-2.5 text-sm text-trouble"
          >
            <CircleAlert className="mt-0.5 size-4.5 shrink-0" aria-hidden />
            {problem}
          </p>
        )}
        <form onSubmit={submit} className="mt-6 space-y-3">
          <TextField
            aria-label="Nama Pengguna"
            placeholder="Nama Pengguna"
            name="username"
            autoComplete="username"
            autoCapitalize="none"
            spellCheck={false}
            icon={UserRound}
            required
            value={username}
            onChange={setUsername}
          />
          <TextField
            aria-label="Kata Sandi"
            placeholder="Kata Sandi"
            name="password"
            type={isRevealed ? 'text' : 'password'}
            autoComplete="current-password"
            icon={LockKeyhole}
            required
            value={password}
            onChange={setPassword}
            end={
              <IconButton
                icon={isRevealed ? EyeOff : Eye}
                label={isRevealed ? 'Sembunyikan kata sandi' : 'Tampilkan kata sandi'}
                onClick={() => setRevealed(!isRevealed)}
              />
            }
          />
          {antiBot.isOn && <div ref={antiBot.container} className="min-h-16" />}
          {antiBot.hasFailed && (
            <Button size="sm" variant="ghost" onClick={antiBot.reset}>
              Muat ulang verifikasi keamanan
            </Button>
          )}
          <Button
            ref={submitButton}
            type="submit"
            variant="primary"
            size="lg"
            wide
            busy={isBusy}
            className={hasColours ? 'bg-linear-to-r from-(--brand-from) to-(--brand-to)' : undefined}
          >
            {isBusy ? 'Memverifikasi...' : 'Masuk ke Portal'}
            {!isBusy && <ArrowRight className="size-4.5" aria-hidden />}
          </Button>
        </form>
        {settings.DEMO_PASSWORD && (
          <Button wide variant="ghost" className="mt-2" disabled={isBusy} onClick={() => fillDemo(150)}>
            Gunakan Akun Demo
          </Button>
        )}
      </div>
    </main>
  );
}
