/*
 * Draws one entry of the conversation. The content goes through readMessage, which yields the text
 * to show, the actions and the answer options. A message with the role 'user' shows its text
 * beside the user's avatar; any other gets ChatText, followed by ActionCards and option buttons
 * where there are some. A chosen option goes out through onAnswer, and a changed answer comes up
 * from ActionCards through onCorrect.
 */
import { Check, Copy, Sparkles } from 'lucide-react';
import { useMemo } from 'react';
import { Avatar } from '@/ui/Avatar';
import { Button } from '@/ui/Button';
import { useCopy } from '@/ui/useCopy';
import { ActionCards } from './ActionCards';
import { ChatText } from './ChatText';
import type { NeloChatMessage } from './protocol';
import { readMessage } from './tags';

/**
 * Stands beside the waiting line in ChatPanel too; hidden from screen readers because the text
 * next to it says enough.
 */
export const NeloAvatar = () => (
  <span
    aria-hidden
    className="accent-gradient grid size-7 shrink-0 place-items-center rounded-full text-white"
  >
    <Sparkles className="size-4" />
  </span>
);

interface ChatMessageProps {
  message: NeloChatMessage;
  userName: string;
  /**
   * Disables the option buttons, so that a click can't start a second question during the first.
   */
  isSending: boolean;
  onAnswer: (text: string) => void;
  onCorrect: (id: string, content: string) => void;
}

/** A question, or an answer with what it offers. */
export function ChatMessage({ message, userName, isSending, onAnswer, onCorrect }: ChatMessageProps) {
  // Stands before the branch on the role because hooks must run in the same order on each render.
  // The content is read again when it changes, not when isSending does.
  const { cleanContent, actions, options } = useMemo(() => readMessage(message.content), [message.content]);
  const [isCopied, copy] = useCopy();
  if (message.role === 'user') {
    return (
      <article aria-label="Pertanyaan Anda" className="flex flex-row-reverse items-start gap-2">
        <Avatar name={userName} size="sm" />
        <div className="min-w-0 max-w-[85%]">
          <p className="whitespace-pre-wrap rounded-card rounded-tr-sm bg-accent-soft px-3.5 py-2">
            {cleanContent}
          </p>
          <p className="mt-1 text-right text-faint text-xs tabular-nums">{message.timestamp}</p>
        </div>
      </article>
    );
  }
  // Copying takes cleanContent as it is, so the asterisks of bold and italic go along.
  return (
    <article aria-label="Jawaban Nelo" className="flex items-start gap-2.5">
      <NeloAvatar />
      <div className="min-w-0 flex-1 space-y-2.5 pt-0.5">
        <div className="select-text">
          <ChatText text={cleanContent} />
        </div>
        {actions.length > 0 && <ActionCards message={message} actions={actions} onCorrect={onCorrect} />}
        {options.length > 0 && (
          <div className="flex flex-wrap gap-2">
            {options.map(option => (
              <Button key={option} disabled={isSending} onClick={() => onAnswer(option)}>
                {option}
              </Button>
            ))}
          </div>
        )}
        <p className="-ml-2.5 flex items-center text-faint text-xs tabular-nums">
          <Button
            variant="ghost"
            size="sm"
            icon={isCopied ? Check : Copy}
            title="Salin Teks"
            onClick={() => void copy(cleanContent)}
            className="text-xs"
          >
            {isCopied ? 'Tersalin' : 'Salin'}
          </Button>
          {message.timestamp}
        </p>
      </div>
    </article>
  );
}
