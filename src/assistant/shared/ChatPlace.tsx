import type { ComponentProps } from 'react';
import { screen } from '@/core/app/screen';
import { useLatePart } from '@/ui/latePart';
import { isServed } from '../isServed';

const Chat = screen(() => import('../chat/NeloChatWidget'), 'NeloChatWidget');

/** Where the assistant can be asked: the page's lower right corner. */
export function ChatPlace(props: ComponentProps<typeof Chat>) {
  const isWanted = isServed(props.user);
  const isHere = useLatePart(Chat, isWanted);
  return isWanted && isHere && <Chat {...props} />;
}
