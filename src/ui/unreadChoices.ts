import type { Loadable } from './AsyncView';

/** The error of a field whose choices couldn't be read: an empty list would say that there are none. */
export const unreadChoices = (...lists: readonly Omit<Loadable<unknown>, 'refetch'>[]): string | undefined =>
  lists.some(({ data, isError, isPaused }) => data === undefined && (isError || isPaused))
    ? 'Pilihan belum bisa dimuat.'
    : undefined;
