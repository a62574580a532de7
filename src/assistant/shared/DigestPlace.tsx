import { screen } from '@/core/app/screen';
import type { SessionUser } from '@/core/session/sessionRecord';
import { DigestFrame } from './DigestFrame';
import { isServed, useLatePart } from './useLatePart';

const Digest = screen(() => import('./NeloDigestCard'), 'NeloDigestCard');

/** Where the assistant's card of the day stands; its room is there before it is. */
export function DigestPlace({ user }: { user: SessionUser }) {
  const isWanted = isServed(user);
  const isHere = useLatePart(Digest, isWanted);
  if (!isWanted) return null;
  return isHere ? <Digest user={user} /> : <DigestFrame />;
}
