import type { Loadable } from './AsyncView';
import { isUnread } from './isUnread';

/** The error of a field whose choices couldn't be read: an empty list would say that there are none. */
export const unreadChoices = (...lists: readonly Omit<Loadable<unknown>, 'refetch'>[]): string | undefined =>
  lists.some(isUnread) ? 'Pilihan belum bisa dimuat.' : undefined;
