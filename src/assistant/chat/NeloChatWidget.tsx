/*
 * Shows a round button that opens the assistant's chat panel, and decides through which lens the
 * assistant is used. The button and the open panel take turns, while the panel stays mounted from
 * its first opening on. The lens comes from the props or from a choice made in the panel, which
 * returns here through `onLens`, and it also sets the button's words and colour.
 */
import { MessageCircleMore } from 'lucide-react';
import { Suspense, useEffect, useEffectEvent, useRef, useState } from 'react';
import { screen } from '@/core/app/screen';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Spinner } from '@/ui/Spinner';
import { type NeloRole, resolveNeloRoleLens } from '../shared/neloRoleAccess';
import { useLateOpen } from '../useLateOpen';

const ChatPanel = screen(() => import('./ChatPanel'), 'ChatPanel');

interface NeloChatWidgetProps {
  user: SessionUser;
  /** Fixes the lens: the assistant of a place where people have one thing in mind. */
  forcedRole?: NeloRole;
  /** The lens to begin with. */
  initialRole?: NeloRole;
  /**
   * Opens the panel after mounting, or later when it turns true. Turning it back to false doesn't
   * close anything.
   */
  defaultOpen?: boolean;
}

/** The assistant at the page's lower right corner. Its conversation is fetched with the first press. */
export function NeloChatWidget({ user, forcedRole, initialRole, defaultOpen = false }: NeloChatWidgetProps) {
  const panel = useLateOpen(ChatPanel);
  const [wasOpened, setOpened] = useState(false);
  // Set while rendering, so the panel mounts without an extra pass through an effect. The check of
  // `wasOpened` ends the repetition, and as nothing resets it, closing the panel doesn't unmount
  // it.
  if (panel.isOpen && !wasOpened) setOpened(true);
  // Lets the effect below call the current `panel.open` without depending on it. As a dependency,
  // a new function could open a panel that the user has just closed.
  const open = useEffectEvent(panel.open);
  useEffect(() => {
    if (defaultOpen) open();
  }, [defaultOpen]);

  const [picked, setPicked] = useState<NeloRole>();
  // Whoever closes the panel goes on where it was opened.
  const entry = useRef<HTMLButtonElement>(null);
  // `wasOpened` keeps the page from losing its focus to the button at first load. After a close
  // the button is already back in the page when this effect runs, so the ref is filled.
  useEffect(() => {
    if (wasOpened && !panel.isOpen) entry.current?.focus({ preventScroll: true });
  }, [wasOpened, panel.isOpen]);

  // A forced role beats the user's choice, and that beats the initial one. With a forced role the
  // panel gets no `onLens`, so nothing can be picked.
  const preferred = forcedRole ?? picked ?? initialRole;
  const lenses = resolveNeloRoleLens(user, preferred);
  // With no preference at all, the primary role found for the user decides.
  const lens = preferred ?? lenses.primaryRole;
  const isFinance = lens === 'admin_keuangan';
  return (
    <>
      {!panel.isOpen && (
        <button
          ref={entry}
          type="button"
          title={isFinance ? 'Tanya Akuntan Nelo AI' : 'Tanya Nelo AI'}
          data-accent={isFinance ? 'teal' : 'blue'}
          aria-busy={panel.isFetching || undefined}
          onClick={panel.open}
          className="nelo-entry accent-gradient group fixed right-4 bottom-[calc(var(--safe-bottom)+var(--corner-room,1rem))] z-bar flex min-h-13 min-w-13 in-data-demo:md:mb-14 items-center justify-center gap-2.5 rounded-full text-left shadow-float transition-transform active:scale-95 sm:hover:px-4 sm:focus-visible:px-4 print:hidden"
        >
          <span className="relative">
            {panel.isFetching ? (
              <Spinner className="size-6" />
            ) : (
              <MessageCircleMore className="size-6" aria-hidden />
            )}
            <span className="absolute -top-0.5 -right-0.5 size-2.5 animate-pulse rounded-full border-2 border-white bg-[#22c55e]" />
          </span>
          {/* It would lie on the page's figures for good. */}
          <span className="sr-only leading-tight sm:group-hover:not-sr-only sm:group-focus-visible:not-sr-only">
            <span className="block font-semibold text-sm">{isFinance ? 'Akuntan Nelo' : 'Tanya Nelo'}</span>
            <span className="block text-white/90 text-xs">
              {isFinance ? 'Akuntan Pribadi Keuangan' : 'Asisten AI TaviNelo'}
            </span>
          </span>
        </button>
      )}
      {wasOpened && (
        <Suspense>
          <ChatPanel
            user={user}
            lens={lens}
            lenses={lenses}
            onLens={forcedRole ? undefined : setPicked}
            open={panel.isOpen}
            onClose={panel.close}
          />
        </Suspense>
      )}
    </>
  );
}
