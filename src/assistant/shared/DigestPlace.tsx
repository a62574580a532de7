import { useEffect, useState } from 'react';
import { screen } from '@/core/app/screen';
import { OPEN_BRIEFING } from '@/core/notifications/pushRoute';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useLatePart } from '@/ui/latePart';
import { DigestFrame } from '../DigestFrame';
import { isServed } from '../isServed';

const Digest = screen(() => import('../NeloDigestCard'), 'NeloDigestCard');

/** Where the assistant's card of the day stands; its room is there before it is. */
export function DigestPlace({ user }: { user: SessionUser }) {
  const isWanted = isServed(user);
  const isHere = useLatePart(Digest, isWanted);
  // A tapped notice that starts the application is heard before the card is there to open its briefing.
  const [isAsked, setAsked] = useState(false);
  useEffect(() => {
    if (isHere) return;
    const hear = () => setAsked(true);
    window.addEventListener(OPEN_BRIEFING, hear);
    return () => window.removeEventListener(OPEN_BRIEFING, hear);
  }, [isHere]);
  if (!isWanted) return null;
  return isHere ? <Digest user={user} defaultOpen={isAsked} /> : <DigestFrame />;
}
