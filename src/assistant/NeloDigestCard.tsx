/*
 * Picks the user's lens, loads the briefing for it and shows its headline in the frame, with the
 * details dialog beside it. A press, the address or `defaultOpen`, and a window event all end in
 * the same `details.open`.
 */
import { useEffect, useEffectEvent } from 'react';
import { todayWib } from '@/core/lib/dates';
import { OPEN_BRIEFING } from '@/core/notifications/pushRoute';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { useBriefing } from './chat/useBriefing';
import { DigestFrame } from './DigestFrame';
import { MOODS } from './dialog/tones';
import { resolveNeloRoleLens } from './shared/neloRoleAccess';
import { useNeloBriefing } from './shared/useNeloBriefing';

/** Addresses in notices carry one of these. */
const isAsked = () => {
  const query = new URLSearchParams(location.search);
  // An empty value does not count, but `open_nelo=0` does: "0" is a non-empty string.
  return Boolean(query.get('nelo_briefing') || query.get('open_nelo'));
};

interface NeloDigestCardProps {
  user: SessionUser;
  /** Whether an address can open the briefing. */
  autoOpenIfParam?: boolean;
  /** The briefing was asked for before the card was there. */
  defaultOpen?: boolean;
}

/** What matters today in one sentence; a press opens the whole briefing, and so does a notice. */
export function NeloDigestCard({ user, autoOpenIfParam = true, defaultOpen }: NeloDigestCardProps) {
  const { primaryRole, availableRoles, defaultTargetKelas } = resolveNeloRoleLens(user);
  // Falls back to the first lens when the primary role is not listed; the list must hold at least
  // one.
  const lens = availableRoles.find(({ role }) => role === primaryRole) ?? availableRoles[0]!;
  const { briefing, isBuilding } = useBriefing({
    user,
    lens: primaryRole,
    kelas: defaultTargetKelas,
    // The page itself comes first.
    delay: 250,
    failure: '[NELO-CARD] Error fetch scoped digest:',
  });

  const details = useNeloBriefing({ user, initialRole: primaryRole, defaultDate: todayWib() });
  // Lets both effects call the newest `open` without depending on it; as a dependency, a changed
  // function would run them again and could reopen a closed dialog.
  const open = useEffectEvent(details.open);
  // Runs on mount and when either prop changes, so closing the dialog lasts although the address
  // still carries its parameter.
  useEffect(() => {
    if (defaultOpen || (autoOpenIfParam && isAsked())) open();
  }, [defaultOpen, autoOpenIfParam]);
  useEffect(() => {
    const hear = (event: Event) => {
      console.log('[NELO-CARD] Received open-nelo-briefing event:', (event as CustomEvent).detail);
      open();
    };
    window.addEventListener(OPEN_BRIEFING, hear);
    return () => window.removeEventListener(OPEN_BRIEFING, hear);
  }, []);

  // Undefined before a briefing is there and null when nothing was recorded; both leave the badge
  // out.
  const mood = briefing?.statusMood;
  return (
    <>
      <DigestFrame
        badge={mood && <Badge tone={MOODS[mood][0]}>{mood.toUpperCase()}</Badge>}
        scope={
          <>
            {lens.shortLabel}
            {lens.badge !== lens.shortLabel && <span className="max-sm:hidden"> • {lens.badge}</span>}
          </>
        }
        onOpen={details.open}
      >
        {isBuilding ? 'Nelo AI sedang menganalisis data hari ini...' : briefing?.headline}
      </DigestFrame>
      {details.dialog}
    </>
  );
}
