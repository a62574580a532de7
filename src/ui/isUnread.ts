import type { Loadable } from './AsyncView';

/**
 * Whether there is no answer, and none on its way. Without a connection a read doesn't fail: it is paused. Nothing may be
 * concluded then, or typed over, as if there were nothing.
 */
export const isUnread = ({
  data,
  isError,
  isPaused,
}: Pick<Loadable<unknown>, 'data' | 'isError' | 'isPaused'>): boolean =>
  data === undefined && (isError || isPaused === true);
