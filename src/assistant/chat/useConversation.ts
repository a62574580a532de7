/*
 * Holds a chat in React state and carries each question through chatRequest and askNelo to an
 * answer added at the end. While nothing has been said, the greeting stands in as the single
 * message, and the first question stores it along with itself. A counter in a ref marks which
 * conversation a pending answer belongs to, so reset can start afresh while a call is still under
 * way.
 */
import { useRef, useState } from 'react';
import { clockWithPoint } from '@/core/lib/dates';
import { type Asker, askNelo, chatRequest, type NeloChatMessage } from './protocol';

const AFTER_RESET =
  'Percakapan telah direset. Silakan tanyakan seputar jadwal KBM, absensi, atau catatan kelas hari ini.';

const entry = (
  prefix: string,
  role: NeloChatMessage['role'],
  content: string,
  more?: Pick<NeloChatMessage, 'engine' | 'request'>,
): NeloChatMessage => ({
  id: `${prefix}-${Date.now()}`,
  role,
  content,
  timestamp: clockWithPoint(),
  ...more,
});

/** The conversation of this visit; nothing of it is stored. The greeting follows the user until something is asked. */
export function useConversation(greeting: string, asker: Asker) {
  const [since] = useState(clockWithPoint);
  const [said, setSaid] = useState<readonly NeloChatMessage[]>([]);
  const [isSending, setSending] = useState(false);
  /** Answers to an earlier conversation come to nobody. */
  const conversation = useRef(0);
  const messages: readonly NeloChatMessage[] =
    said.length > 0 ? said : [{ id: 'welcome-1', role: 'assistant', content: greeting, timestamp: since }];

  async function sendChatMessage(text: string) {
    const question = text.trim();
    if (!question || isSending) return;
    // Spreads messages, not said, so that the greeting on screen becomes a stored entry and no
    // longer changes with the prop.
    setSaid([...messages, entry('usr', 'user', question)]);
    setSending(true);
    const mine = conversation.current;
    // In this closure messages is still the list before the question, which is why the question
    // goes in separately.
    const request = chatRequest(question, messages, asker);
    const { content, engine, isFailure } = await askNelo(request);
    // After a reset the counter differs, say 0 against 1. Leaving here also spares isSending,
    // which may by now belong to a newer question.
    if (mine !== conversation.current) return;
    setSaid(now => [...now, entry(isFailure ? 'err' : 'bot', 'assistant', content, { engine, request })]);
    setSending(false);
  }

  /** Puts what is known by now in an answer's place. */
  const correct = (id: string, content: string) =>
    setSaid(now => now.map(message => (message.id === id ? { ...message, content } : message)));

  function reset() {
    conversation.current++;
    setSending(false);
    setSaid([entry('welcome', 'assistant', AFTER_RESET)]);
  }
  return { messages, isSending, sendChatMessage, correct, reset };
}
