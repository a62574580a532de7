import { queryClient } from './queryClient';

/** A channel of its own for every open screen: two screens of one name would share and close each other's. */
function channelName(prefix: string, idSekolah: string): string {
  return `${prefix}${idSekolah}_${Date.now()}_${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
}

export interface RowChange {
  eventType: 'INSERT' | 'UPDATE' | 'DELETE';
  table: string;
  new: Record<string, unknown>;
  old: Record<string, unknown>;
}

interface TableChanges {
  table: string;
  event?: 'INSERT' | 'UPDATE' | 'DELETE' | '*';
}

/** Joins all calls within `delay` ms into one. A stream of changes that never rests is still answered in between. */
export function joinBursts(run: () => void, delay = 800): { (): void; cancel(): void } {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const joined = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      run();
    }, delay);
  };
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  return Object.assign(joined, { cancel });
}

/** What changed while the line was down was told to nobody. All channels of a page join again together. */
const readMissed = joinBursts(() => void queryClient.invalidateQueries());

/**
 * Listens to row changes of the school's tables; the returned function removes the channel. `onChanges` gets a burst in one
 * piece: a semester that is closed sends thousands, and costs one read. After a break, all that is in sight is read again.
 * `onJoined` is for what isn't among the queries, or for what may have changed before the first time.
 */
export function listenToChanges(
  prefix: string,
  idSekolah: string,
  tables: readonly TableChanges[],
  onChanges: (changes: readonly RowChange[]) => void,
  onJoined?: (isAgain: boolean) => void,
): () => void {
  let stop: (() => void) | undefined;
  let isOver = false;
  let heard: RowChange[] = [];
  const tell = joinBursts(() => {
    const changes = heard;
    heard = [];
    onChanges(changes);
  });
  const hear = (change: RowChange) => {
    heard.push(change);
    tell();
  };
  const begin = async () => {
    const { live } = await import('./liveClient');
    // A channel that is joined before its user is known hears only what visitors may.
    await live.setAuth();
    if (isOver) return;
    const channel = live.channel(channelName(prefix, idSekolah));
    for (const { table, event = '*' } of tables) {
      channel.on(
        'postgres_changes' as never,
        { event, schema: 'public', table, filter: `id_sekolah=eq.${idSekolah}` } as never,
        hear as never,
      );
    }
    let isAgain = false;
    channel.subscribe(status => {
      if (status !== 'SUBSCRIBED') return;
      if (isAgain) readMissed();
      onJoined?.(isAgain);
      isAgain = true;
    });
    stop = () => void live.removeChannel(channel);
  };
  // Without a connection there is nothing to hear.
  begin().catch(error => console.warn('Data langsung belum tersambung:', error));
  return () => {
    isOver = true;
    tell.cancel();
    stop?.();
  };
}
