/*
 * Holds the assistant's dialog. The lens decides the class, the greeting, the colours and the
 * quick prompts; useBriefing supplies what scopedContext turns into context for the questions, and
 * useConversation keeps the messages. Typed text, quick prompts, shortcut cards and answer options
 * all meet in send, and their controls are disabled while isSending is true. Messages scrolls the
 * list, Question looks after focus and submitting. The hooks run on while nothing is drawn, which
 * keeps the draft and the conversation between two openings.
 */
import { Eraser, Maximize2, Minus, SendHorizontal, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { useClosableLayer } from '@/ui/layers';
import { Spinner } from '@/ui/Spinner';
import { TextField } from '@/ui/TextField';
import { LensStrip } from '../LensStrip';
import type { NeloLensResolution, NeloRole } from '../shared/neloRoleAccess';
import { normalizeKelasName } from '../shared/neloText';
import { ChatMessage, NeloAvatar } from './ChatMessage';
import { DragStrip } from './DragStrip';
import { FACES, greetingFor, quickPromptsForLens } from './prompts';
import { scopedContext } from './protocol';
import { getSapaanNama } from './sapaan';
import { useBriefing } from './useBriefing';
import { useConversation } from './useConversation';

/**
 * The lens that gets its own face, accent colour and subtitle; the others share the general ones.
 */
const FINANCE = 'admin_keuangan';

/**
 * A role without an entry gets the book sign where LensStrip asks for it.
 */
const SIGNS: Partial<Record<NeloRole, string>> = { admin_keuangan: '💰', wali_kelas: '👥' };

/**
 * Leaves out the border colour and background, which the button adds through cx. Touch screens get
 * a taller target.
 */
const chip =
  'min-h-8 rounded-full border px-3 font-medium text-sm transition-colors disabled:opacity-50 pointer-coarse:min-h-10';

interface ChatPanelProps {
  user: SessionUser;
  lens: NeloRole;
  /**
   * availableRoles needs at least one entry, because the panel falls back to the first.
   */
  lenses: NeloLensResolution;
  /** Left out where the lens is fixed. */
  onLens?: (lens: NeloRole) => void;
  /**
   * When false the panel draws nothing but has to stay mounted: unmounting it would drop the draft
   * held here.
   */
  open: boolean;
  onClose: () => void;
}

/** The conversation with the assistant. It stays while the panel is closed; the page beneath stays in use. */
export function ChatPanel({ user, lens, lenses, onLens, open, onClose }: ChatPanelProps) {
  const { availableRoles, defaultTargetKelas } = lenses;
  // A lens missing from the list is shown as the first role, while the prompts and the
  // conversation still go by the lens itself.
  const shown = availableRoles.find(({ role }) => role === lens) ?? availableRoles[0]!;
  // The class of the shown role wins over the general default.
  const kelas = shown.targetKelas ?? defaultTargetKelas;
  // The normalized name serves the subtitle, the prompts and the conversation; useBriefing gets
  // the name as it came.
  const targetKelas = normalizeKelasName(kelas);
  const sapaan = getSapaanNama(user.nama, user.gender, user.jk);

  // isWanted follows open, so a closed panel doesn't ask for a briefing. Until one is there, the
  // conversation below gets a falsy context.
  const { briefing } = useBriefing({
    user,
    lens,
    kelas,
    isWanted: open,
    failure: '[NeloChatWidget] Gagal memuat konteks scoped:',
  });
  // Kept here and not in Question, which is unmounted when the panel is made small or closed; a
  // half-typed question would be lost with it.
  const [text, setText] = useState('');
  const { messages, isSending, sendChatMessage, correct, reset } = useConversation(
    greetingFor(lens, sapaan),
    {
      user,
      lens,
      lenses: availableRoles,
      targetKelas,
      context: briefing && scopedContext(briefing),
    },
  );

  // Empties the field whichever way the question came, so a tap on a quick prompt also discards a
  // draft. The question is passed as an argument and doesn't depend on the cleared state.
  const send = (question: string) => {
    setText('');
    void sendChatMessage(question);
  };

  // Small means that just the header is drawn; the messages and the field are unmounted until it
  // is enlarged.
  const [isSmall, setSmall] = useState(false);
  // Closing resets the size, so the next opening is a full one. Setting state while rendering
  // makes React render again at once; the check of isSmall ends this after one round.
  if (!open && isSmall) setSmall(false);
  // A small panel doesn't count as a closable layer, as it leaves the page beneath free.
  useClosableLayer(open && !isSmall, onClose);

  const face = lens === FINANCE ? FACES.keuangan : FACES.umum;
  // Shortcut cards take every second prompt: card 0 sends prompt 0, card 1 prompt 2, card 2 prompt
  // 4. With n shortcuts in a face this list needs at least 2n - 1 entries, in matching order.
  const prompts = quickPromptsForLens(lens, targetKelas);

  // Has to come after all the hooks above, since their number may not change between renders.
  if (!open) return null;
  return (
    <section
      role="dialog"
      aria-label={face.title}
      data-accent={lens === FINANCE ? 'teal' : 'blue'}
      className={cx(
        'fixed inset-x-0 bottom-0 z-panel flex animate-rise flex-col overflow-hidden rounded-t-panel border border-line bg-card shadow-panel',
        'sm:inset-x-auto sm:right-4 sm:bottom-4 sm:w-[440px] sm:rounded-panel print:hidden',
        !isSmall && 'h-[92dvh] sm:h-[620px] sm:max-h-[85dvh]',
      )}
    >
      <header className="accent-gradient flex shrink-0 items-center gap-1 py-2.5 pr-2 pl-4">
        <div className="min-w-0 flex-1">
          <h2 className="flex flex-wrap items-center gap-x-2 gap-y-0.5 text-base leading-tight">
            {face.title}
            <Badge className="shrink-0 bg-white/20 text-white">{face.badge}</Badge>
          </h2>
          <p className="truncate text-sm text-white/90">
            {lens === FINANCE ? 'Akuntan Pintar Sekolah' : shown.label || 'Guru'}
            {targetKelas && ` • ${targetKelas}`}
          </p>
        </div>
        {!isSmall && (
          <IconButton variant="light" icon={Eraser} label="Bersihkan Percakapan" onClick={reset} />
        )}
        <IconButton
          variant="light"
          icon={isSmall ? Maximize2 : Minus}
          label={isSmall ? 'Perbesar' : 'Perkecil'}
          onClick={() => setSmall(!isSmall)}
        />
        <IconButton variant="light" icon={X} label="Tutup Chatbot" onClick={onClose} />
      </header>
      {!isSmall && (
        <>
          {onLens && availableRoles.length > 1 && (
            <div className="flex shrink-0 items-center gap-2 border-line border-b px-4 py-2">
              <span className="text-muted text-sm">Mode:</span>
              <LensStrip
                label="Mode"
                lenses={availableRoles}
                chosen={lens}
                onChoose={onLens}
                signOf={role => SIGNS[role] ?? '📖'}
                className="min-w-0 flex-1 max-sm:mx-0 max-sm:px-1"
              />
            </div>
          )}
          <Messages length={messages.length} isSending={isSending}>
            {messages.length <= 1 && (
              <div className="space-y-3 rounded-card bg-sunken p-4">
                <p className="font-semibold text-base">Halo, {sapaan}! 👋</p>
                <p className="text-muted">{face.welcome}</p>
                <div className="grid grid-cols-2 gap-2">
                  {face.shortcuts.map(([sign, title, line], index) => (
                    <button
                      key={title}
                      type="button"
                      disabled={isSending}
                      onClick={() => send(prompts[index * 2]!.prompt)}
                      className="rounded-control border border-line bg-card px-3 py-2.5 text-left transition-colors hover:border-edge"
                    >
                      <span className="block font-medium">
                        {sign} {title}
                      </span>
                      <span className="block text-muted text-xs">{line}</span>
                    </button>
                  ))}
                </div>
              </div>
            )}
            {messages.map(message => (
              <ChatMessage
                key={message.id}
                message={message}
                userName={user.nama || 'Guru'}
                isSending={isSending}
                onAnswer={send}
                onCorrect={correct}
              />
            ))}
            {isSending && (
              <p role="status" className="flex items-center gap-2.5 text-muted">
                <NeloAvatar />
                <Spinner className="size-4" />
                Nelo sedang menganalisis data...
              </p>
            )}
          </Messages>
          <footer className="shrink-0 space-y-2.5 border-line border-t px-4 pt-2.5 pb-[calc(var(--safe-bottom)+0.75rem)] sm:pb-3">
            <DragStrip label="Pertanyaan cepat">
              {prompts.map(({ label, prompt }) => (
                <button
                  key={label}
                  type="button"
                  disabled={isSending}
                  onClick={() => send(prompt)}
                  className={cx(chip, 'border-line bg-card hover:border-edge hover:bg-sunken')}
                >
                  {label}
                </button>
              ))}
            </DragStrip>
            <Question text={text} onType={setText} isSending={isSending} onSend={() => send(text)} />
          </footer>
        </>
      )}
    </section>
  );
}

interface MessagesProps {
  /**
   * Not displayed; a change of it starts the scrolling, as does isSending, which adds or removes
   * the waiting line.
   */
  length: number;
  isSending: boolean;
  children: React.ReactNode;
}

/** Follows the conversation to its last entry; a long one is read from its beginning. */
function Messages({ length, isSending, children }: MessagesProps) {
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end moves with them
  useEffect(() => {
    // 'nearest' brings an entry taller than the list into view by its top edge when it lies below.
    // The entries must stay direct children of the list, or lastElementChild would find a wrapper
    // instead.
    const timer = setTimeout(
      () => list.current?.lastElementChild?.scrollIntoView({ block: 'nearest', behavior: 'smooth' }),
      100,
    );
    // When both values change within 100 ms, the earlier timer is dropped and one scroll remains.
    return () => clearTimeout(timer);
  }, [length, isSending]);
  return (
    <div
      ref={list}
      role="log"
      className="min-h-0 flex-1 space-y-5 scroll-py-4 overflow-y-auto overscroll-contain px-4 py-4 text-sm"
    >
      {children}
    </div>
  );
}

interface QuestionProps {
  text: string;
  onType: (text: string) => void;
  isSending: boolean;
  onSend: () => void;
}

function Question({ text, onType, isSending, onSend }: QuestionProps) {
  const field = useRef<HTMLInputElement>(null);
  // Runs on mount and whenever sending starts or ends. The field is disabled during sending and
  // can't hold the focus, so it is given back afterwards.
  useEffect(() => {
    // On a touch screen the keyboard would cover what there is to read.
    if (isSending || !matchMedia('(pointer: fine)').matches) return;
    const timer = setTimeout(() => {
      // The page beneath stays in use: whoever types there meanwhile isn't called away.
      if (!document.activeElement?.matches('input, textarea, [contenteditable]')) field.current?.focus();
    }, 250);
    // Sending again or closing within the 250 ms cancels the pending focus.
    return () => clearTimeout(timer);
  }, [isSending]);
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={event => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // Enter and the button both arrive here. Text of nothing but spaces is dropped; other text
        // is sent untrimmed.
        if (!isSending && text.trim()) onSend();
      }}
    >
      <TextField
        ref={field}
        aria-label="Pertanyaan"
        placeholder="Tanyakan jadwal, nilai, presensi, atau siswa..."
        autoComplete="off"
        value={text}
        onChange={onType}
        disabled={isSending}
        className="min-w-0 flex-1"
      />
      <IconButton
        type="submit"
        icon={SendHorizontal}
        label="Kirim Pesan"
        busy={isSending}
        disabled={!text.trim()}
        className="bg-accent text-white hover:bg-accent-strong hover:text-white"
      />
    </form>
  );
}
