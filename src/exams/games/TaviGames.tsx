/*
 * Fetches a signed token, builds the portal's address from it and opens that beside the
 * application, then leaves this page. Users who may open the question bank get a choice first; for
 * the others the launch starts as soon as the page appears, unless the window is too narrow. The
 * launch runs in an effect and reports through state: `failure` holds a message, `blocked` the
 * address that didn't open, and with neither the waiting line stays.
 */
import { Archive, ExternalLink, Gamepad2, MonitorSmartphone, TriangleAlert } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { useWayBack } from '@/core/app/useWayBack';
import { logActivity } from '@/core/audit/logger';
import { callFunction } from '@/core/backend/functions';
import { messageOf } from '@/core/lib/text';
import { useSession } from '@/core/session/useSession';
import { settings } from '@/core/settings';
import { isNative, openInAppBrowser } from '@/core/shell/nativeShell';
import { Button, ButtonLink } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Spinner } from '@/ui/Spinner';

/**
 * In CSS pixels; a window of exactly this width is still wide enough.
 */
const NARROWEST = 768;
/** By then the new tab covers the page, or the browser has blocked it. */
const OPENING_MS = 1200;

/** The portal's address with the signed identity of this user; the backend alone can sign it. */
async function portalAddress(): Promise<string> {
  if (!settings.GAME_PORTAL_URL) throw new Error('Alamat portal game belum diatur.');
  const { ok, data, error } = await callFunction<{ token: string }>('game-portal-token', {});
  // A reply that succeeded but carries no token counts as a failure too.
  if (!ok || !data?.token) throw new Error(error ?? 'Portal game tidak menjawab.');
  // The page's own address serves as the base, so the setting may be a path such as "/games" as
  // well as a full address, which ignores the base.
  return new URL(`${settings.GAME_PORTAL_URL}/?token=${data.token}`, location.href).href;
}

/** Opens an address beside the application; false when the browser didn't let it. */
async function openBeside(url: string): Promise<boolean> {
  if (isNative()) {
    await openInAppBrowser(url);
    return true;
  }
  // With `noopener` the call returns null even when the tab opens, so its result says nothing.
  // Whether it worked is judged after a pause, by this page being hidden or having lost the focus.
  window.open(url, '_blank', 'noopener,noreferrer');
  await new Promise(resolve => setTimeout(resolve, OPENING_MS));
  return document.hidden || !document.hasFocus();
}

/** Hands the user over to the classroom games, and goes back to where they came from. Teachers also keep questions here. */
export function TaviGames() {
  const user = useSession();
  const keepsQuestions = user !== null && mayOpenPath(user, '/bank-soal');
  // Those without the question bank have nothing to choose, so they count as having asked from the
  // start.
  const [isAsked, setAsked] = useState(!keepsQuestions);
  // Measured once when the page appears; resizing the window later doesn't change the screen.
  const [isNarrow] = useState(() => window.innerWidth < NARROWEST);
  const [blocked, setBlocked] = useState('');
  const [failure, setFailure] = useState('');
  const leave = useWayBack();

  // As an effect event it sees the current `leave` without making the effect run again when that
  // changes. `isOver` is a function because the answer can change during each wait and has to be
  // asked for afresh.
  const launch = useEffectEvent(async (isOver: () => boolean) => {
    try {
      const url = await portalAddress();
      // Leaving while the token was on its way opens no tab.
      if (isOver()) return;
      const isOpen = await openBeside(url);
      // Recorded before the next check, so a user who has left by now is still logged, and so is
      // an opening that was blocked. Nobody waits for the logging.
      void logActivity('GAME_HUB', 'Akses Modul', 'Membuka portal TaviGames');
      if (isOver()) return;
      if (isOpen) leave();
      else setBlocked(url);
    } catch (error) {
      console.error('Failed to launch game portal', error);
      if (!isOver()) setFailure(messageOf(error));
    }
  });
  useEffect(() => {
    if (isNarrow || !isAsked) return;
    // Belongs to this run of the effect alone: its cleanup silences this launch without touching a
    // later one.
    let isOver = false;
    void launch(() => isOver);
    return () => {
      isOver = true;
    };
  }, [isNarrow, isAsked]);

  // Steps back visually when the link to a blocked portal stands beside it as the main action.
  const back = (
    <Button variant={blocked ? 'quiet' : 'primary'} onClick={leave}>
      Kembali
    </Button>
  );
  const questions = keepsQuestions && (
    <ButtonLink to="/bank-soal" icon={Archive}>
      Bank Soal
    </ButtonLink>
  );
  // The order of the conditions counts: a narrow window wins over everything, then the choice,
  // then a failure, then a blocked tab. What remains is a launch still under way.
  return (
    <main className="grid min-h-dvh place-items-center p-4">
      {isNarrow ? (
        <EmptyState
          icon={MonitorSmartphone}
          title="Layar Terlalu Kecil"
          text={
            <>
              Modul <b className="text-accent-strong">TaviGames</b> hanya dapat dijalankan di perangkat dengan
              layar lebar untuk pengalaman terbaik.
              <span className="mt-4 block">HP / Ponsel — Tidak didukung</span>
              <span className="block text-good">Tablet / PC / Laptop — Didukung ✓</span>
            </>
          }
          action={
            <span className="flex gap-2">
              {questions}
              {back}
            </span>
          }
        />
      ) : !isAsked ? (
        <EmptyState
          icon={Gamepad2}
          title="Game Hub"
          text="Mainkan game di kelas, atau siapkan soalnya lebih dulu di bank soal."
          action={
            <span className="flex flex-wrap justify-center gap-2">
              <Button variant="ghost" onClick={leave}>
                Kembali
              </Button>
              {questions}
              <Button variant="primary" onClick={() => setAsked(true)}>
                Buka Portal Game
              </Button>
            </span>
          }
        />
      ) : failure ? (
        <EmptyState
          icon={TriangleAlert}
          title="Portal Game belum dapat dibuka"
          text={failure}
          action={back}
        />
      ) : blocked ? (
        <EmptyState
          icon={ExternalLink}
          title="Portal Game siap dibuka"
          text="Jika tab baru tidak muncul, buka portal dengan tombol ini."
          action={
            <span className="flex gap-2">
              {back}
              <a
                href={blocked}
                target="_blank"
                rel="noopener noreferrer"
                className="inline-flex min-h-control items-center rounded-control bg-accent px-3.5 font-medium text-sm text-white hover:bg-accent-strong"
              >
                Buka Portal Game
              </a>
            </span>
          }
        />
      ) : (
        <p role="status" className="flex items-center gap-3 text-muted">
          <Spinner className="size-6" /> Menuju Portal Game...
        </p>
      )}
    </main>
  );
}
