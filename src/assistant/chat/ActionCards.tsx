import { useQuery } from '@tanstack/react-query';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import { NeloActionCard } from './NeloActionCard';
import { askNelo, type NeloChatMessage } from './protocol';
import { factsOf, type NeloAction } from './tags';

interface ActionCardsProps {
  message: NeloChatMessage;
  actions: readonly NeloAction[];
  onCorrect: (id: string, content: string) => void;
}

/** What an answer offers to do. Before any of it reaches a family, the same question is asked anew. */
export function ActionCards({ message, actions, onCorrect }: ActionCardsProps) {
  const { id, content, request } = message;
  const queryKey = ['nelo_jawaban', id];
  useQuery({
    queryKey,
    queryFn: async () => {
      const newest = request && (await askNelo(request));
      if (!newest || newest.isFailure) throw new Error(newest?.content);
      if (factsOf(newest.content) === factsOf(content)) return content;
      onCorrect(id, newest.content);
      return newest.content;
    },
    initialData: content,
    // Asked again for its own cards, and for nothing else.
    ...AROUND_THE_WORK,
    staleTime: 'static',
    gcTime: 0,
    retry: false,
    refetchInterval: false,
    networkMode: 'always',
  });
  return (
    // On phones the cards need the room below the picture too.
    <div className="space-y-2.5 max-sm:-ml-9.5">
      {actions.map((action, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a message's cards keep their order
        <NeloActionCard key={index} action={action} restsOn={[queryKey]} />
      ))}
    </div>
  );
}
